export { countList as default } from '../../kinds/older/countList';
