export { catalogue as default } from '../kinds/catalogue/catalogue';
