export { toKasaTipi } from './enums';
export { onEtiketPrintEvent, onTartimAlindiEvent } from './events';
export { stok_ekli_mi } from './evrak';
export { glbPelmorUser } from './user';
export * from './weighedBarcode';
