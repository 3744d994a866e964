export { editAddressScreen as default } from '../../../templates/customers/addressPage';
