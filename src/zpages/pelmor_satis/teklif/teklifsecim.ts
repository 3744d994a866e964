/*
 * Opens a new quotation through the shared start screen.
 */
import { startScreen } from '../../../flow/start';
import { quotation } from '../../../kinds/sales/quotation';

export default startScreen(quotation);
