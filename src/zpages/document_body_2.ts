export { catalogue as default } from '../flow/catalogue/catalogue';
