/*
 * Makes the start screen for customerOrder, using the shared startScreen.
 */
import { startScreen } from '../../../flow/start';
import { customerOrder } from '../../../kinds/sales/customerOrder';

export default startScreen(customerOrder);
