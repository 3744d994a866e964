/*
 * Exports the line list editor that `listEditor` builds from `generalEditor`.
 */
import { generalEditor } from '../flow/editor/general';
import { listEditor } from '../flow/editor/listEditor';

export default listEditor(generalEditor);
