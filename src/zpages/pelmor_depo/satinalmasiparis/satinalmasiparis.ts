/*
 * Builds the document list page of the purchase order kind.
 */
import { documentList } from '../../../flow/list';
import { purchaseOrder } from '../../../kinds/purchasing/purchaseOrder';

export default documentList(purchaseOrder);
