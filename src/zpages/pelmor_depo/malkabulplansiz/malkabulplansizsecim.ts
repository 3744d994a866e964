/*
 * Builds the start page for a new unplanned goods receipt.
 */
import { startScreen } from '../../../flow/start';
import { unplannedReceipt } from '../../../kinds/purchasing/unplannedReceipt';

export default startScreen(unplannedReceipt);
