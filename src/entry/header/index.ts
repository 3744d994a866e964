export { secilen_cari_getir } from './customer';
export { evrakustbilgi_popup, type HeaderEdit } from './edit';
export { nextCountNumber } from './fields';
export {
  chosenText,
  currencyRecord,
  followDay,
  headerFault,
  headerRecord,
  newHeader,
  nextHeader,
  notesRecord,
  pointAt,
  scannedNumber,
  tradeRecord,
  warehouseRecord,
} from './form';
export type { HeaderCheck, HeaderField, HeaderForm, HeaderLayout, SecilenCari } from './types';
export { headerFields, showFault } from './view';
