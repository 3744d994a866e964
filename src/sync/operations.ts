export { debug_butun_yetkileri_ac } from './maintenance/console';
export { Socket } from './maintenance/deviceSocket';
export { getSunucuAdresi } from './request';
export { veri_gonder_tt } from './upload/documentUpload';
