export { isDemoUser, kickPelmorUser } from '../sync/account/account';
export { getCurDatetime, kullanici_hareket_logla } from '../sync/activityLog';
export {
  online_veri_indir,
  startPreSyncInterval,
  terminal_mesaj_okundu_isaretle,
  terminal_mesaj_timer_baslat,
  terminal_mesaj_timer_durdur,
  update_checker_timer_baslat,
  update_checker_timer_durdur,
} from '../sync/jobs';
export { Socket } from '../sync/maintenance/deviceSocket';
export { PelmorAPI } from '../sync/online/api';
export { mesaj_bildirim_getir, mesaj_okundu_isaretle } from '../sync/online/online';
export { GetUrlProtocol, getSunucuAdresi } from '../sync/request';
export { veri_gonder_tt } from '../sync/upload/documentUpload';
export { glb_veri_gonder_status } from '../sync/upload/upload';
export { gonderim_sonucu_duzenle } from '../sync/upload/uploadSteps';
export { showNewVersionAlert } from '../sync/version';
export { debug_butun_yetkileri_ac } from './own/debugRights';
