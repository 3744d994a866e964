export { valideteNumaricValue } from './line/numericCheck';
export { f9MaliyetRaporGoster } from './line/priceAnalysis';
export { scanbarcode } from './scan/cameraScan';
export { hariciStokEkle } from './search/pickStock';
export { teraziBilgiPopup } from './weighing/weighingTools';
