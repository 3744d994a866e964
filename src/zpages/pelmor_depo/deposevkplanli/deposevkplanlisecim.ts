/*
 * Builds the start page for a new planned warehouse transfer.
 */
import { startScreen } from '../../../flow/start';
import { plannedTransfer } from '../../../kinds/warehouse/plannedTransfer';

export default startScreen(plannedTransfer);
