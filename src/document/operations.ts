export { glb_document } from './open';
