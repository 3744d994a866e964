/*
 * Exports the line list editor that `listEditor` builds from `pickingEditor`.
 */
import { listEditor } from '../flow/editor/listEditor';
import { pickingEditor } from '../kinds/marketplace/pickingEditor';

export default listEditor(pickingEditor);
