/*
 * Gathers the account functions in one module and adds the way to the registration page.
 */
import { navigate } from '../ui/screen';

export { showMyAccount } from '../templates/account/account';
export { aracKmSorgula } from '../templates/account/odometer';
export { logoff } from '../templates/account/session';

export const register = (): void => navigate('/zpages/login/register/');
