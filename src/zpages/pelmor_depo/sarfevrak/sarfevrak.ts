/*
 * Builds the document list page of the stock consumption kind.
 */
import { documentList } from '../../../flow/list';
import { consumption } from '../../../kinds/warehouse/count/consumption';

export default documentList(consumption);
