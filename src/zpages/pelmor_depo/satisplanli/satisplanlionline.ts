import { orderScreen } from '../../../kinds/orders/screen';
import { ordersToSell } from '../../../kinds/sales/plannedSale';

export default orderScreen(ordersToSell);
