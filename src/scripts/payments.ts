export { kasa_hareket_detay_getir } from '../templates/payments/cashStatement';
export {
  tahsilattamamla,
  tahsilatyekunhesapla,
  tediyetamamla,
  tediyeyekunhesapla,
} from './own/receipts';
export { gunlukOzetEkle, gunlukOzetSil } from './own/summary';
