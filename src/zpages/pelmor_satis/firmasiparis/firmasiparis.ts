import { documentList } from '../../../kinds/flow/list';
import { customerOrder } from '../../../kinds/sales/customerOrder';

export default documentList(customerOrder);
