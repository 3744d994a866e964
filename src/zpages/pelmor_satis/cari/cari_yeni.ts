export { newCardScreen as default } from '../../../templates/customers/newCard';
