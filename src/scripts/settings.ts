export { startbackup, yedek_db_kullan } from '../templates/settings/backups';
export {
  deleteDailyReport,
  downloadCustomData,
  log_goruntule,
  sonVeriTarihiSifirla,
  tumKayitlariSil,
  veriCount,
  veriIndırHataGoruntule,
  veriIndırHataSifirla,
} from '../templates/settings/maintenance';
export { guncellemeleri_kontrol_et } from '../templates/settings/update';
