import { customerOrder } from '../../../kinds/customerOrder';
import { documentList } from '../../../kinds/list';

export default documentList(customerOrder);
