import { documentList } from '../../../kinds/flow/list';
import { marketplaceSale } from '../../../kinds/marketplace/sale';

export default documentList(marketplaceSale);
