/*
 * Shows the list of collections by handing their kind to the shared list.
 */
import { documentList } from '../../../flow/list';
import { collection } from '../../../kinds/payments/collection';

export default documentList(collection);
