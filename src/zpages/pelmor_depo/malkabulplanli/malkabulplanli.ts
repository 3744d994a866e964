import { documentList } from '../../../kinds/flow/list';
import { plannedReceipt } from '../../../kinds/purchasing/plannedReceipt';

export default documentList(plannedReceipt);
