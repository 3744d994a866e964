import { documentList } from '../../kinds/flow/list';
import { transfer } from '../../kinds/warehouse/transfer';

export default documentList(transfer);
