/*
 * Gives callers one place to import the account actions from.
 */
import { navigate } from '../../ui/screen';

export { showMyAccount } from './account';
export { aracKmSorgula } from './odometer';
export { logoff } from './session';

export const register = (): void => navigate('/zpages/login/register/');
