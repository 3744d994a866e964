import { documentList } from '../../../kinds/flow/list';
import { purchaseOrder } from '../../../kinds/purchasing/purchaseOrder';

export default documentList(purchaseOrder);
