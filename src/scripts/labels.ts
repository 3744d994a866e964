export { etiket_ayarla } from '../print/labels/design';
export { evrak_etiket_yazdir, scanbarcode_etiket_islem } from '../templates/labels/labelFlow';
export { labelQueue } from '../templates/labels/queueButton';
