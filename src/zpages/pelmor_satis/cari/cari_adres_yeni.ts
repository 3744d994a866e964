export { newAddressScreen as default } from '../../../templates/customers/addressPage';
