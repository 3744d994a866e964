export { glb_document } from './open';
export { terazibarkodmu } from './weighedBarcodes';
