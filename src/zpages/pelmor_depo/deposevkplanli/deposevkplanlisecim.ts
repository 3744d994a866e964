import { startScreen } from '../../../kinds/flow/start';
import { plannedTransfer } from '../../../kinds/warehouse/plannedTransfer';

export default startScreen(plannedTransfer);
