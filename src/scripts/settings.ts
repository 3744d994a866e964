export { startbackup, yedek_db_kullan } from '../templates/settings/backups';
export {
  downloadCustomData,
  log_goruntule,
  sonVeriTarihiSifirla,
  tumKayitlariSil,
  veriCount,
  veriIndırHataGoruntule,
  veriIndırHataSifirla,
} from '../templates/settings/maintenance';
export { guncellemeleri_kontrol_et } from '../templates/settings/update';
export { deleteDailyReport } from './own/summary';
