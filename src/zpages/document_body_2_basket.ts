export { basket as default } from '../kinds/catalogue/basket';
