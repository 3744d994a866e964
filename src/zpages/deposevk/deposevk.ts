/*
 * Exports the document list screen that `documentList` builds for `transfer`.
 */
import { documentList } from '../../flow/list';
import { transfer } from '../../kinds/warehouse/transfer';

export default documentList(transfer);
