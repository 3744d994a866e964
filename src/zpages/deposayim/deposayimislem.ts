/*
 * Exports the start screen that `startScreen` builds for `count`.
 */
import { startScreen } from '../../flow/start';
import { count } from '../../kinds/warehouse/count/count';

export default startScreen(count);
