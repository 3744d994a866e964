import { documentList } from '../../../kinds/list';
import { sale } from '../../../kinds/sale';

export default documentList(sale);
