/*
 * Opens a new collected sale through the shared start screen.
 */
import { startScreen } from '../../../flow/start';
import { collectedSale } from '../../../kinds/sales/collectedSale';

export default startScreen(collectedSale);
