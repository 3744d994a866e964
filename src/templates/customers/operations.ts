export { cari_bakiye_getir, cari_stok_bakiyesi_getir } from './balances';
