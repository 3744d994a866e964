export { basket as default } from '../flow/catalogue/basket';
