import { startScreen } from '../../../kinds/flow/start';
import { collection } from '../../../kinds/payments/collection';

export default startScreen(collection);
