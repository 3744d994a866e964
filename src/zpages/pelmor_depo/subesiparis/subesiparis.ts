import { documentList } from '../../../kinds/flow/list';
import { branchOrder } from '../../../kinds/warehouse/branchOrder';

export default documentList(branchOrder);
