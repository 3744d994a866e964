export { stockFilter } from '../kinds/warehouse/count/stockFilter';
export { satis_evrak_gonderilen_detay_getir } from './own/sentDetail';
