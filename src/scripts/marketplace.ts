export { onDremlakFilterAppliedEvent } from '../kinds/marketplace/filters';
export { PAZARYERI_SERVICE_RESPONSE } from '../services/marketplace/client';
export { PAZARYERI_SOCKET_MSG_TYPES } from '../services/marketplace/socket';
export { PazaryeriService } from './own/marketplace';
