import { sale } from '../../../kinds/sale';
import { startScreen } from '../../../kinds/start';

export default startScreen(sale);
