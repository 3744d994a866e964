export { siparis_obj } from '../flow/orders/selection';
export { son_evrak_yazdir } from '../flow/print';
