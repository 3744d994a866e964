/*
 * Builds the document list page of the planned goods receipt.
 */
import { documentList } from '../../../flow/list';
import { plannedReceipt } from '../../../kinds/purchasing/plannedReceipt';

export default documentList(plannedReceipt);
