/*
 * Shows the list of quotations by handing over their kind.
 */
import { documentList } from '../../../flow/list';
import { quotation } from '../../../kinds/sales/quotation';

export default documentList(quotation);
