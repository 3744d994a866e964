/*
 * Builds the page of orders from which planned transfers are shipped.
 */
import { orderScreen } from '../../../flow/orders/screen';
import { ordersToShip } from '../../../kinds/warehouse/plannedTransfer';

export default orderScreen(ordersToShip);
