import { orderScreen } from '../../../kinds/orders/screen';
import { ordersToConfirm } from '../../../kinds/warehouse/delivery';

export default orderScreen(ordersToConfirm);
