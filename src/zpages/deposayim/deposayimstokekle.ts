/*
 * Exports the pick page that `pickPage` builds around `stokeklepopup_deposayim`.
 */
import { stokeklepopup_deposayim } from '../../kinds/older/countPopup';
import { pickPage } from '../../kinds/older/pickPage';

export default pickPage(stokeklepopup_deposayim);
