/*
 * Builds the start page for a new stock consumption document.
 */
import { startScreen } from '../../../flow/start';
import { consumption } from '../../../kinds/warehouse/count/consumption';

export default startScreen(consumption);
