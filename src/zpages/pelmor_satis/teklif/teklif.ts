import { documentList } from '../../../kinds/list';
import { quotation } from '../../../kinds/quotation';

export default documentList(quotation);
