export { barkodTanitBirimSec } from './addUnit';
export { onYeniStokEkleClicked } from './cardPages';
