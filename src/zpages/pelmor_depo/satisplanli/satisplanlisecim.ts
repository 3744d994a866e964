/*
 * Makes the start screen for plannedSale, using the shared startScreen.
 */
import { startScreen } from '../../../flow/start';
import { plannedSale } from '../../../kinds/sales/plannedSale';

export default startScreen(plannedSale);
