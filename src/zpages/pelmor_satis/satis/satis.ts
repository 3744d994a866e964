/*
 * Shows the list of sales by handing their kind to the shared list.
 */
import { documentList } from '../../../flow/list';
import { sale } from '../../../kinds/sales/sale';

export default documentList(sale);
