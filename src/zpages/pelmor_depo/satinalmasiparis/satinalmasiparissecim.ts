/*
 * Builds the start page for a new purchase order.
 */
import { startScreen } from '../../../flow/start';
import { purchaseOrder } from '../../../kinds/purchasing/purchaseOrder';

export default startScreen(purchaseOrder);
