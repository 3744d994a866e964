/*
 * Makes the document list screen for plannedSale, using the shared documentList.
 */
import { documentList } from '../../../flow/list';
import { plannedSale } from '../../../kinds/sales/plannedSale';

export default documentList(plannedSale);
