/*
 * Shows the list of collected sales by handing over their kind.
 */
import { documentList } from '../../../flow/list';
import { collectedSale } from '../../../kinds/sales/collectedSale';

export default documentList(collectedSale);
