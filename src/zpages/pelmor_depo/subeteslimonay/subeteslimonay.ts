/*
 * Makes the document list screen for delivery, using the shared documentList.
 */
import { documentList } from '../../../flow/list';
import { delivery } from '../../../kinds/warehouse/delivery';

export default documentList(delivery);
