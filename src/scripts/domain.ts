export { yedek_isminden_zaman_al } from '../domain/backups';
export * from '../domain/enums';
export * from '../domain/events';
export { generate_evrak_uuid } from '../domain/evrak';
export { askida_fatura_var_mi } from '../domain/suspendedInvoice';
export { glbPelmorUser, vergi_bilgileri } from '../domain/user';
export * from '../domain/weighedBarcode';
export { faturaKesilmeyecekCariMi } from '../kinds/sales/eDocuments';
export * from './own/suspendedInvoice';
