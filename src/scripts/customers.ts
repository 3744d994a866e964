export {
  cari_bakiye_getir,
  cari_stok_bakiyesi_getir,
  cari_stok_bakiyesi_yazdir,
} from '../templates/customers/balances';
export { vknSorgula } from '../templates/customers/newCard';
export { cari_ekstre_getir, cari_ekstre_yazdir } from '../templates/customers/statement';
