/*
 * Exports the line list editor that `listEditor` builds from `countEditor`.
 */
import { listEditor } from '../flow/editor/listEditor';
import { countEditor } from '../kinds/warehouse/count/countEditor';

export default listEditor(countEditor);
