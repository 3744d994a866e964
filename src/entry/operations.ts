export { valideteNumaricValue } from './line/numericCheck';
export { scanbarcode } from './scan/cameraScan';
export { hariciStokEkle } from './search/pickStock';
export { teraziBilgiPopup } from './weighing/weighingTools';
