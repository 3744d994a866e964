/*
 * Makes the order screen for ordersToConfirm, using the shared orderScreen.
 */
import { orderScreen } from '../../../flow/orders/screen';
import { ordersToConfirm } from '../../../kinds/warehouse/delivery';

export default orderScreen(ordersToConfirm);
