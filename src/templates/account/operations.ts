export { showMyAccount } from './account';
export { logoff } from './session';
