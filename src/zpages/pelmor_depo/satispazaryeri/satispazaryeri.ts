/*
 * Builds the document list page of the marketplace sale.
 */
import { documentList } from '../../../flow/list';
import { marketplaceSale } from '../../../kinds/marketplace/sale';

export default documentList(marketplaceSale);
