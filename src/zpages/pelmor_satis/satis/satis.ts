import { documentList } from '../../../kinds/flow/list';
import { sale } from '../../../kinds/sales/sale';

export default documentList(sale);
