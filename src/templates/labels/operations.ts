export { etiket_ayarla } from '../../print/labels/design';
export { evrak_etiket_yazdir, scanbarcode_etiket_islem } from './labelFlow';
export { labelQueue } from './queueButton';
