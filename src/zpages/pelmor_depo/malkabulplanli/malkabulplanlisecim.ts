/*
 * Builds the start page for a new planned goods receipt.
 */
import { startScreen } from '../../../flow/start';
import { plannedReceipt } from '../../../kinds/purchasing/plannedReceipt';

export default startScreen(plannedReceipt);
