import { startScreen } from '../../../kinds/flow/start';
import { customerOrder } from '../../../kinds/sales/customerOrder';

export default startScreen(customerOrder);
