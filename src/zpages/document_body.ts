import { generalEditor } from '../kinds/editor/general';
import { listEditor } from '../kinds/editor/listEditor';

export default listEditor(generalEditor);
