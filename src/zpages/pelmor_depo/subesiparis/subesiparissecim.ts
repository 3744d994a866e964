/*
 * Makes the start screen for branchOrder, using the shared startScreen.
 */
import { startScreen } from '../../../flow/start';
import { branchOrder } from '../../../kinds/warehouse/branchOrder';

export default startScreen(branchOrder);
