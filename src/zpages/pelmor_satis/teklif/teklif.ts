import { documentList } from '../../../kinds/flow/list';
import { quotation } from '../../../kinds/sales/quotation';

export default documentList(quotation);
