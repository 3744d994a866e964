export { siparis_obj } from './orders/selection';
export { son_evrak_yazdir } from './print';
