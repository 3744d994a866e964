/*
 * Exports the line list editor that `listEditor` builds from `transferEditor`.
 */
import { listEditor } from '../flow/editor/listEditor';
import { transferEditor } from '../kinds/warehouse/transferEditor';

export default listEditor(transferEditor);
