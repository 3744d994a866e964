export { ceviriGetir } from './index';
