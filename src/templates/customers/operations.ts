export { cari_bakiye_getir, cari_stok_bakiyesi_getir, cari_stok_bakiyesi_yazdir } from './balances';
export { vknSorgula } from './newCard';
export { cari_ekstre_getir, cari_ekstre_yazdir } from './statement';
