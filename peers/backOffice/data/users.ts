/*
 * Builds the full demo account that the back office sends at sign-in, and a set of switched-off
 * rights for accounts that may do less. The names of the rights come from the keys of
 * glbPelmorUser when the module loads, so a right added there turns up in both without a change
 * here. createDemoUser lays its values in layers, where a later one overrides an earlier one: all
 * rights, then the particular ones, then the document series, then the named fields. Depots,
 * boxes, plates and VAT rates are taken from the other tables, so the account refers to rows that
 * exist.
 */
import { DEMO_PASSWORD, SETTINGS_PASSWORD } from '../../../src/base/settings';
import { glbPelmorUser, type UserKey } from '../../../src/domain/user';
import { PRINT_HOST } from '../../printer/printServer';
import { ARAC_DEPO, KASALAR, PLAKALAR } from './company';
import { VERGILER } from './words';

/** A user record as the back office keeps and sends it. durum 1: may sign in. */
export interface BackOfficeUser extends Partial<Record<UserKey, number | string>> {
  kullanici_adi: string;
  parola: string;
  durum: number;
  /**
   * A list as JSON text inside the record, not an array, with each rate as text with a decimal
   * comma: 20 goes out as "20,00".
   */
  vergi_bilgileri: string;
}

/** Rights where 1 would take something away, or where the value says more than yes and no. */
const PARTICULAR: Partial<Record<UserKey, number>> = {
  yetki_f9_fiyatlar: 0xffff,
  yetki_yazdirilan_evrak_kilitle: 0,
  yetki_fatura_sirano_barkod_okut: 0,
  yetki_satici_carileri_yoksay: 0,
  yetki_limitli_aracyb: 0,
  yetki_pavo_maksimum_tutar: 0,
  yetki_ts_odeme_araci_secim: 0,
  yetki_tahsilat_odeme_araci_secim: 0,
  yetki_sadece_barkodla_stok: 0,
  yetki_barkod_ara_numerik: 0,
  yetki_hizli_stok_ekle: 0,
};

/**
 * The order counts: createDemoUser derives the last used number from the place in this list, so a
 * series put in the middle changes the numbers of all that follow.
 */
const SERILER = {
  seri_satis: 'FAT',
  seri_iade: 'IAD',
  seri_siparis: 'SIP',
  seri_teklif: 'TEK',
  seri_sarf_evrak: 'SRF',
  seri_tahsilat: 'TAH',
  seri_tediye: 'TED',
  seri_aracyukle: 'ARY',
  seri_aracbosalt: 'ARB',
  seri_planli_deposevk: 'DSPL',
  seri_plansiz_deposevk: 'DSPZ',
  seri_subesiparis: 'SUSP',
  seri_satinalmasiparis: 'SASP',
  seri_planli_malkabul: 'MKBPL',
  seri_plansiz_malkabul: 'MKBPZ',
  seri_planli_satis: 'SATP',
  seri_pazaryeri_satis: 'PSAT',
  seri_yeni_stok: 'STOK.Y.',
  seri_earsiv: 'EAR',
  seri_efatura: 'EFA',
  seri_eirsaliye: 'EIR',
} satisfies Partial<Record<UserKey, string>>;

/** A picture of some lines in a frame, as an image source. */
function lettering(colour: string, size: number, ...lines: string[]): string {
  // Leaves 1.2 times the letter size for each line and 24 for the frame: three lines of 18 give
  // 88.8, with baselines at 28, 49.6 and 71.2.
  const height = lines.length * size * 1.2 + 24;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="220" height="${height}" fill="${colour}"
    font-family="sans-serif" font-weight="bold" font-size="${size}" text-anchor="middle">
    <rect x="2" y="2" width="216" height="${height - 4}" rx="10" fill="none" stroke="${colour}" stroke-width="3"/>
    ${lines.map((line, n) => `<text x="110" y="${size * (1.2 * n + 1) + 10}">${line}</text>`).join('')}</svg>`;
  // The encoding is needed because a bare # in the colour would end the data and start a fragment.
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}

/**
 * Relies on the prefix yetki_, so a right named otherwise would be neither granted here nor
 * withdrawn by NO_RIGHTS.
 */
const RIGHTS = Object.keys(glbPelmorUser).filter((key) => key.startsWith('yetki_'));
/**
 * Meant to be spread over a full account. It sets the rights in PARTICULAR to 0 as well, the price
 * mask included, and leaves every other field alone.
 */
export const NO_RIGHTS = Object.fromEntries(RIGHTS.map((key) => [key, 0]));

/** May do everything. The other accounts are told by how they differ from this one. */
export function createDemoUser(year: number): BackOfficeUser {
  // Each series gives its prefix and, under the same key with a 1 behind it, its last number: FAT
  // stands at 100, IAD at 107. The electronic ones, told by seri_e, get two entries more: for
  // 2030, seri_earsiv_belgeno is EAR2030 and seri_earsiv_belgeno1 is 226.
  const series = Object.entries(SERILER).flatMap(([key, seri], i) => {
    const last = 100 + i * 7;
    const own = [
      [key, seri],
      [`${key}1`, last],
    ];
    // Electronic documents carry a number of their own: series, year, sequence.
    return key.startsWith('seri_e')
      ? [...own, [`${key}_belgeno`, `${seri}${year}`], [`${key}_belgeno1`, last]]
      : own;
  });
  // PARTICULAR must come after the rights, or its zeros would be overwritten with 1. The box codes
  // near the end are matched by place: the five names there must keep the order of the first five
  // KASALAR, so that nakit gets NK01 and kk gets KK01.
  return {
    ...Object.fromEntries(RIGHTS.map((key) => [key, 1])),
    ...PARTICULAR,
    ...Object.fromEntries(series),
    kullanici_adi: 'demo',
    parola: DEMO_PASSWORD,
    durum: 1,
    tam_adi: 'Demo Kullanıcı',
    kod_eki: 'D1',
    pelmor_print_server: PRINT_HOST,
    plasiyer_kodu: 'P01',
    tckn: '10000000146',
    plaka: PLAKALAR[0]?.plaka ?? '',
    firma_no: 1,
    is_demo: 1,
    ayarlar_sifre: SETTINGS_PASSWORD,
    ondalik_basamak_fiyat: 2,
    ondalik_basamak_miktar: 2,
    mali_yil: year,
    vergi_bilgileri: JSON.stringify(
      VERGILER.map(({ id, kdv_oran }) => ({ id, kdv_oran: `${kdv_oran},00` })),
    ),
    tevkifat_bilgileri: JSON.stringify([{ id: 1, kod: '624', tevkifat_oran: 20 }]),
    tum_veri_sil: 1, // nothing of an earlier user's rights survives a sign-in
    online_veri_indir_suresi: 0,
    engelli_veri_tipleri: '',
    cari_filtresi: '',
    stok_filtresi: '',
    evrak_kaydet_ve_gonder: 1,
    gonderilen_evraklari_sakla: 5,
    arac_km_sor: 0,
    barkod_stok_ekle: 1,
    depo_miktarkontrol_satis: 1,
    depo_miktarkontrol_deposevk: 1,
    depo_miktarkontrol_aracyuklebosalt: 1,
    miktarkontrol_planli_satis: 1,
    miktarkontrol_planli_deposevk: 1,
    iptal_islem_pazaryeri_satis: 2,
    alternatif_islem_pazaryeri_satis: 2,
    sip_stokekler_pazaryeri_satis: 1,
    sip_picker_tel: '05000000000',
    toptan_ticaret_tercihi: 2,
    perakende_ticaret_tercihi: 1,
    taxfree_ticaret_tercihi: 1,
    varsayilan_kaynak_depo_kodu: ARAC_DEPO,
    varsayilan_hedef_depo_kodu: '2',
    // Sales without a list of their own: condition first, then the customer's price list.
    satis_fiyat_oncelik_tercih: '',
    alis_fiyat_oncelik_tercih: '[-2,-3,1]',
    dsevk_fiyat_oncelik_tercih: '[1,-4]',
    dsayim_fiyat_oncelik_tercih: '[-3,1]',
    satisfiyat_tip1: '1',
    satisfiyat_tip2: '2',
    satisfiyat_tip3: '3',
    yerli_etiket_ulke_bilgisi: 'TÜRKİYE',
    etiket_fiyat_depo: '1',
    etiket_eski_fiyat_depo: '4',
    ...Object.fromEntries(
      ['nakit', 'cek', 'senet', 'banka', 'kk'].map((ad, i) => [
        `kasa_kodu_${ad}`,
        KASALAR[i]?.kasa_kodu ?? '',
      ]),
    ),
    is_efatura: 1,
    is_earsiv: 1,
    is_eirsaliye: 1,
    efatura_senaryo: 'TICARIFATURA',
    sirket_adi: 'Korvend Gıda Toptan Tic. A.Ş.',
    sirket_adres: 'Keresteciler Sitesi 14. Sok. No:7 Ümraniye / İSTANBUL',
    sirket_vkn: '1234567890',
    sirket_vergi_dairesi: 'ÜMRANİYE',
    sirket_tel: '0216 000 00 00',
    sirket_mail: 'bilgi@korvend.example',
    sirket_mersis_no: '0123456789000015',
    sirket_ticaret_sicil_no: '123456-5',
    sirket_notlar_earsiv: 'İrsaliye yerine geçer.\nİtiraz süresi sekiz gündür.',
    sirket_hesap_bilgileri: 'Örnek Bankası Ümraniye Şubesi\nTR00 0000 0000 0000 0000 0000 00',
    sirket_logo: lettering('#0b5cad', 34, 'KORVEND'),
    sirket_kase: lettering('#3949ab', 18, 'KORVEND GIDA A.Ş.', 'Ümraniye V.D.', '1234567890'),
  };
}
