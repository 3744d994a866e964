/*
 * Opens a new sale by handing its kind to the shared start screen.
 */
import { startScreen } from '../../../flow/start';
import { sale } from '../../../kinds/sales/sale';

export default startScreen(sale);
