import { startScreen } from '../../../kinds/flow/start';
import { plannedSale } from '../../../kinds/sales/plannedSale';

export default startScreen(plannedSale);
