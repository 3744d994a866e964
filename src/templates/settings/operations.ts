export { startbackup, yedek_db_kullan } from './backups';
export {
  deleteDailyReport,
  downloadCustomData,
  log_goruntule,
  sonVeriTarihiSifirla,
  tumKayitlariSil,
  veriCount,
  veriIndırHataGoruntule,
  veriIndırHataSifirla,
} from './maintenance';
export { guncellemeleri_kontrol_et } from './update';
