export { barkodTanitBirimSec } from '../templates/stock/addUnit';
export { onYeniStokEkleClicked } from '../templates/stock/cardPages';
