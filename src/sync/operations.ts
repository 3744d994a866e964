export { isDemoUser, kickPelmorUser } from './account/account';
export { getCurDatetime, kullanici_hareket_logla } from './activityLog';
export {
  online_veri_indir,
  startPreSyncInterval,
  terminal_mesaj_okundu_isaretle,
  terminal_mesaj_timer_baslat,
  terminal_mesaj_timer_durdur,
  update_checker_timer_baslat,
  update_checker_timer_durdur,
} from './jobs';
export { debug_butun_yetkileri_ac } from './maintenance/console';
export { Socket } from './maintenance/deviceSocket';
export { PelmorAPI } from './online/api';
export { mesaj_bildirim_getir, mesaj_okundu_isaretle } from './online/online';
export { GetUrlProtocol, getSunucuAdresi } from './request';
export { veri_gonder_tt } from './upload/documentUpload';
export { gonderim_sonucu_duzenle } from './upload/uploadSteps';
export { showNewVersionAlert } from './version';
