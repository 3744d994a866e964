import { stokeklepopup_deposayim } from '../../kinds/older/countPopup';
import { pickPage } from '../../kinds/older/pieces';

export default pickPage(stokeklepopup_deposayim);
