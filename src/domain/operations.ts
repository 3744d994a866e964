export { glbPelmorUser } from './user';
export { toKasaTipi } from './enums';
export { stok_ekli_mi } from './evrak';
