export {
  getLatestScale,
  getSeciliTeraziSettings,
  getTeraziSettings,
  updateLatestScale,
} from '../services/scale/settings';
export { terazi } from '../services/scale/terazi';
