export { dovizGetir } from './currency';
export { secilen_cari_getir } from './customer';
export { evrakustbilgi_popup, type HeaderEdit } from './edit';
export { DIRECT_DELIVERY, warehouseOption } from './fields';
export {
  chosenText,
  currencyRecord,
  customerRecord,
  entered,
  followDay,
  followDownload,
  headerFault,
  headerRecord,
  lastChosen,
  newHeader,
  notesRecord,
  noWarehouse,
  numberRecord,
  pointAt,
  refillHeader,
  SCANNED_PAST,
  scannedNumber,
  tradeRecord,
  warehouseRecord,
} from './form';
export type { HeaderCheck, HeaderField, HeaderForm, HeaderLayout, SecilenCari } from './types';
export { headerFields, showFault } from './view';
