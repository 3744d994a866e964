/*
 * Makes the document list screen for customerOrder, using the shared documentList.
 */
import { documentList } from '../../../flow/list';
import { customerOrder } from '../../../kinds/sales/customerOrder';

export default documentList(customerOrder);
