/*
 * Exports the document list screen that `documentList` builds for `count`.
 */
import { documentList } from '../../flow/list';
import { count } from '../../kinds/warehouse/count/count';

export default documentList(count);
