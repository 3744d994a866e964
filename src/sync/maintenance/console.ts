import * as v from 'valibot';
import { asText, json } from '../../base/schemas';
import { storeUser } from '../../domain/storedUser';
import { layOver, type UserKey } from '../../domain/user';
import { postToBackOffice } from '../request';

const Verdict = json(v.object({ status: v.boolean(), error_message: asText }));

/** Why the back office does not take this console password; undefined when it does. */
export async function consoleRefusal(pass: string): Promise<string | undefined> {
  try {
    const body = { cloudUri: '', pass };
    const reply = await postToBackOffice('pelmor_konsol_sifre_kontrol', body, { timeout: 30_000 });
    const { status, error_message } = v.parse(Verdict, reply);
    return status ? undefined : error_message;
  } catch {
    return 'Sunucuyla iletişim sağlanamadı!';
  }
}

const DEBUG_RIGHTS: readonly UserKey[] = [
  'yetki_cari',
  'yetki_stok',
  'yetki_fiyat_gor',
  'yetki_satis',
  'yetki_siparis',
  'yetki_tahsilat',
  'yetki_tediye',
  'yetki_depo_sayim',
  'yetki_arac_yukleme',
  'yetki_arac_bosaltma',
  'yetki_evrak_duzenleme',
  'yetki_evrak_silme',
  'yetki_rota',
  'yetki_risklimiti',
  'yetki_seri_degisebilir',
  'yetki_sira_degisebilir',
  'yetki_iskonto_degistirme',
  'yetki_fiyat_degistirme',
  'yetki_tarih_degistirebilir',
  'yetki_depomiktar_satis',
  'yetki_depomiktar_siparis',
  'yetki_depomiktar_deposayim',
  'yetki_depomiktar_aracyuklebosalt',
  'yetki_pazaryeri_satis',
  'yetki_fatura_sirano_barkod_okut',
  'yetki_stok_karti_ekle',
  'yetki_stok_karti_duzenle',
  'yetki_cari_karti_ekle',
  'yetki_cari_karti_duzenle',
  'yetki_satici_carileri_yoksay',
  'yetki_yazdirilan_evrak_kilitle',
  'yetki_depomiktar_deposevk',
  'yetki_sube_siparis',
  'yetki_planli_malkabul',
  'yetki_plansiz_malkabul',
  'yetki_planli_satis',
  'yetki_deposevk_teslim',
  'yetki_kontrol_sayim',
  'yetki_satinalma_siparis',
  'yetki_depomiktar_planli_deposevk',
  'yetki_depomiktar_firmasiparis',
  'yetki_depomiktar_subesiparis',
  'yetki_depomiktar_planli_malkabul',
  'yetki_depomiktar_plansiz_malkabul',
  'yetki_depomiktar_planli_satis',
  'yetki_gunluk_ozet',
  'yetki_stok_miktar_rapor',
  'yetki_satis_sartlari_rapor',
  'yetki_musteri_bazli_gun_sonu_rapor',
  'yetki_birim_barkod',
  'yetki_deposayim_fiyat_gorsun',
];

/** For scripts: grants these rights until the user's record is next downloaded. */
export function debug_butun_yetkileri_ac(): Promise<void> {
  layOver(Object.fromEntries(DEBUG_RIGHTS.map((right) => [right, 1])));
  return storeUser();
}
