export {
  getLatestScale,
  getSeciliTeraziSettings,
  getTeraziSettings,
  updateLatestScale,
} from './settings';
export { terazi } from './terazi';
