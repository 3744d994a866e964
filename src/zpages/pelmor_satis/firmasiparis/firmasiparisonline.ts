import { orderScreen } from '../../../kinds/orders/screen';
import { quotationsToOrder } from '../../../kinds/sales/quotationCall';

export default orderScreen(quotationsToOrder);
