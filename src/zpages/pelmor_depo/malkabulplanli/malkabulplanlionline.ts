import { orderScreen } from '../../../kinds/orders/screen';
import { supplierOrders } from '../../../kinds/purchasing/plannedReceipt';

export default orderScreen(supplierOrders);
