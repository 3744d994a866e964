/*
 * Makes the document list screen for branchOrder, using the shared documentList.
 */
import { documentList } from '../../../flow/list';
import { branchOrder } from '../../../kinds/warehouse/branchOrder';

export default documentList(branchOrder);
