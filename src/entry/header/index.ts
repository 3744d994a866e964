export { secilen_cari_getir } from './customer';
export { evrakustbilgi_popup, type HeaderEdit } from './edit';
export {
  chosenText,
  currencyRecord,
  followDay,
  headerFault,
  headerRecord,
  newHeader,
  nextHeader,
  pointAt,
  scannedNumber,
  tradeRecord,
} from './form';
export type { HeaderCheck, HeaderField, HeaderForm, HeaderLayout, SecilenCari } from './types';
export { headerFields, showFault } from './view';
