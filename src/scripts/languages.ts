export { ceviriGetir, selected_lang } from '../languages/index';
