export { stokBarkodlariGetir } from '../store/stock/stockFigures';
export { barkodTanitBirimSec } from '../templates/stock/addUnit';
export { onYeniStokEkleClicked } from '../templates/stock/cardPages';
export { f9MaliyetRaporGetir, stokDepodakiMiktarGetir } from './own/stockFigures';
