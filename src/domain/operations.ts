export { toKasaTipi } from './enums';
export { stok_ekli_mi } from './evrak';
export { glbPelmorUser } from './user';
