/*
 * Builds the document list page of the unplanned goods receipt.
 */
import { documentList } from '../../../flow/list';
import { unplannedReceipt } from '../../../kinds/purchasing/unplannedReceipt';

export default documentList(unplannedReceipt);
