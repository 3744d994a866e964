import { customerOrder } from '../../../kinds/customerOrder';
import { startScreen } from '../../../kinds/start';

export default startScreen(customerOrder);
