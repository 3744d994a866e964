/*
 * Builds the document list page of the planned warehouse transfer.
 */
import { documentList } from '../../../flow/list';
import { plannedTransfer } from '../../../kinds/warehouse/plannedTransfer';

export default documentList(plannedTransfer);
