import { orderScreen } from '../../../kinds/orders/screen';
import { ordersToShip } from '../../../kinds/warehouse/plannedTransfer';

export default orderScreen(ordersToShip);
