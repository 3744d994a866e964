import { Terazi as Driver } from '../services/scale/terazi';

export {
  getLatestScale,
  getSeciliTeraziSettings,
  getTeraziSettings,
  updateLatestScale,
} from '../services/scale/settings';
export { terazi } from '../services/scale/terazi';

/** A driver of the script's own, which `new` makes as well. */
export const Terazi = (): Driver => new Driver();
