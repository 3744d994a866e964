export { son_evrak_yazdir } from './flow/print';
export { siparis_obj } from './orders/selection';
export { satis_evrak_gonderilen_detay_getir } from './sales/sentDetail';
export { stockFilter } from './warehouse/count/stockFilter';
