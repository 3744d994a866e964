/*
 * Exports the printer settings page that `printerPage` builds for `yazici_ekstre`.
 */
import { printerPage } from '../../templates/printers/printerPage';

export default printerPage('yazici_ekstre');
