export { yedek_isminden_zaman_al } from './backups';
export * from './enums';
export * from './events';
export { generate_evrak_uuid, stok_ekli_mi } from './evrak';
export { askida_fatura_getir } from './suspendedInvoice';
export { glbPelmorUser, vergi_bilgileri } from './user';
export * from './weighedBarcode';
