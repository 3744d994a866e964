export { cardScreen as default } from '../../../kinds/older/cardScreen';
