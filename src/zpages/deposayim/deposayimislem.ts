import { startScreen } from '../../kinds/flow/start';
import { count } from '../../kinds/warehouse/count/count';

export default startScreen(count);
