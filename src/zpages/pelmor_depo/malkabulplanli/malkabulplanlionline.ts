/*
 * Builds the page of supplier orders that planned receipts start from.
 */
import { orderScreen } from '../../../flow/orders/screen';
import { supplierOrders } from '../../../kinds/purchasing/plannedReceipt';

export default orderScreen(supplierOrders);
