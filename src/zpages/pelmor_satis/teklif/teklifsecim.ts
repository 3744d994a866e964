import { quotation } from '../../../kinds/quotation';
import { startScreen } from '../../../kinds/start';

export default startScreen(quotation);
