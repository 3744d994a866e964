/*
 * Exports the printer settings page that `printerPage` builds for `yazici_evrak_etiket`.
 */
import { printerPage } from '../../templates/printers/printerPage';

export default printerPage('yazici_evrak_etiket');
