/*
 * Makes the order screen for quotationsToOrder, using the shared orderScreen.
 */
import { orderScreen } from '../../../flow/orders/screen';
import { quotationsToOrder } from '../../../kinds/sales/quotationCall';

export default orderScreen(quotationsToOrder);
