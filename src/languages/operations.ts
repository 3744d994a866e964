export { ceviriGetir, selected_lang } from './index';
