import { listEditor } from '../kinds/editor/listEditor';
import { pickingEditor } from '../kinds/marketplace/pickingEditor';

export default listEditor(pickingEditor);
