/*
 * Opens a new collection by handing its kind to the shared start screen.
 */
import { startScreen } from '../../../flow/start';
import { collection } from '../../../kinds/payments/collection';

export default startScreen(collection);
