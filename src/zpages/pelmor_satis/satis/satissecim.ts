import { startScreen } from '../../../kinds/flow/start';
import { sale } from '../../../kinds/sales/sale';

export default startScreen(sale);
