import { startScreen } from '../../../kinds/flow/start';
import { unplannedReceipt } from '../../../kinds/purchasing/unplannedReceipt';

export default startScreen(unplannedReceipt);
