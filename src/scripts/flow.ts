export { backupsWritten } from '../flow/draftBackup';
export { online_siparis_getir } from '../flow/orders/screen';
export { siparis_obj } from '../flow/orders/selection';
export { son_evrak_yazdir } from '../flow/print';
