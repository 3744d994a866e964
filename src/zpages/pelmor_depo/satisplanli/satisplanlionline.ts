/*
 * Makes the order screen for ordersToSell, using the shared orderScreen.
 */
import { orderScreen } from '../../../flow/orders/screen';
import { ordersToSell } from '../../../kinds/sales/plannedSale';

export default orderScreen(ordersToSell);
