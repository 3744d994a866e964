import { documentList } from '../../kinds/flow/list';
import { count } from '../../kinds/warehouse/count/count';

export default documentList(count);
