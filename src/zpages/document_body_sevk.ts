import { listEditor } from '../kinds/editor/listEditor';
import { transferEditor } from '../kinds/warehouse/transferEditor';

export default listEditor(transferEditor);
