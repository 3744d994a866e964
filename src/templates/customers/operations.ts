export { cari_bakiye_getir, cari_stok_bakiyesi_getir } from './balances';
export { vknSorgula } from './newCard';
export { cari_ekstre_getir } from './statement';
