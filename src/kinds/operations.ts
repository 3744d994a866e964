export { satis_evrak_gonderilen_detay_getir } from './sales/sentDetail';
export { stockFilter } from './warehouse/count/stockFilter';
