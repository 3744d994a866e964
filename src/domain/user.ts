import { isNumeric, readFlag, readNumber } from '../base/numbers';
import { isRecord, parsePayload } from '../base/payload';
import { SETTINGS_PASSWORD } from '../base/settings';
import { ENTEGRASYON_TIP } from './enums';

/** Stands for whoever has none. */
export const NO_TAX_NUMBER = '11111111111';

/**
 * The defaults of the user record. Rights (`yetki_`) and switches are 1 for allowed or on, unless a
 * comment says otherwise.
 */
function builtIn() {
  return {
    // Identity. Without kullanici_adi or parola nobody is signed in.
    musteri_no: 0,
    kullanici_adi: '',
    parola: '',
    durum: 0,
    tam_adi: '',
    kod_eki: '',
    plasiyer_kodu: '',
    tckn: '',
    plaka: '',
    deviceSerial: '',
    deviceUuid: '',
    firma_no: 0,
    last_update: new Date().toISOString(),

    // Servers and synchronisation
    yerel_sunucu_adresi: '',
    uzak_sunucu_adresi: '',
    https_adresler: '', // those of the two that the user typed with https://, with blanks
    pelmor_print_server: '',
    entegrasyon_tipi: ENTEGRASYON_TIP.KX4 as number,
    online_veri_indir_suresi: 0, // minutes; 0 never
    engelli_veri_tipleri: '',
    cari_filtresi: '',
    stok_filtresi: '',
    evrak_kaydet_ve_gonder: 0,
    gonderilen_evraklari_sakla: 5, // days; 0 drops a document once it is uploaded
    bekleyen_evrak_uyari: 0, // 1, 3 refuse a download, 2, 4 ask: own documents, anybody's
    tum_veri_sil: 0,
    fiyat_online: 0,

    ayarlar_sifre: SETTINGS_PASSWORD, // empty: the settings open without asking

    ondalik_basamak_fiyat: 0,
    ondalik_basamak_miktar: 0,
    mali_yil: new Date().getFullYear(),

    // Screens and menu entries. Sales kinds: 1 list editor, 2 picture catalogue.
    yetki_cari: 0,
    yetki_stok: 0,
    yetki_fiyat_gor: 0,
    yetki_satis: 0,
    yetki_siparis: 0,
    yetki_teklif: 0,
    yetki_tahsilat: 0,
    yetki_tahsilatli_satis: 0,
    yetki_tediye: 0,
    yetki_depo_sayim: 0,
    yetki_arac_yukleme: 0,
    yetki_arac_bosaltma: 0,
    yetki_rota: 0, // 1, 4 beside the other entries; 2, 3 in their place
    yetki_pazaryeri_satis: 0,
    yetki_sarfevrak: 1,
    yetki_etiket: 0,
    yetki_planli_deposevk: 0,
    yetki_plansiz_deposevk: 0,
    yetki_sube_siparis: 0,
    yetki_planli_malkabul: 0,
    yetki_plansiz_malkabul: 0,
    yetki_planli_satis: 0,
    yetki_deposevk_teslim: 0,
    yetki_kontrol_sayim: 0,
    yetki_satinalma_siparis: 0,
    yetki_gunluk_ozet: 0,
    yetki_stok_miktar_rapor: 0,
    yetki_satis_sartlari_rapor: 0,
    yetki_musteri_bazli_gun_sonu_rapor: 0,
    yetki_birim_barkod: 0,
    yetki_mail_gonder: 0,

    // Shows the quantity on hand. Customer orders go by _siparis.
    yetki_depomiktar_satis: 0,
    yetki_depomiktar_siparis: 0,
    yetki_depomiktar_deposayim: 0,
    yetki_depomiktar_aracyuklebosalt: 0,
    yetki_depomiktar_deposevk: 0,
    yetki_depomiktar_planli_deposevk: 0,
    yetki_depomiktar_firmasiparis: 0,
    yetki_depomiktar_subesiparis: 0,
    yetki_depomiktar_planli_malkabul: 0,
    yetki_depomiktar_plansiz_malkabul: 0,
    yetki_depomiktar_planli_satis: 0,
    yetki_depomiktar_teklif: 0,
    yetki_depomiktar_pazaryeri_satis: 0,
    yetki_depomiktar_sarfevrak: 0,

    // Lines may carry the price 0. The server writes these names with a dotless ı.
    yetki_malkabul_fiyat_sıfır: 0,
    yetki_malkabulplanli_fiyat_sıfır: 0,
    yetki_satinalmasiparis_fiyat_sıfır: 0,
    yetki_subesiparis_fiyat_sıfır: 0,
    yetki_firmasiparis_fiyat_sıfır: 0,
    yetki_teklif_fiyat_sıfır: 0,

    // Documents
    yetki_evrak_duzenleme: 0,
    yetki_evrak_silme: 0,
    yetki_seri_degisebilir: 0,
    yetki_sira_degisebilir: 0,
    yetki_tarih_degistirebilir: 0,
    yetki_yazdirilan_evrak_kilitle: 0,
    yetki_fatura_sirano_barkod_okut: 0,
    yetki_evrak_turu_satis: 0, // preselects kind 0 (0, 1) or 1 (2, 3); even values lock it
    yetki_evrak_turu_malkabul: 0, // likewise
    yetki_satis_evrak_giris_barkod: 0,
    yetki_pdsevk_siparis_kapatma: 0, // order with open lines: 1 asks, 2 leaves it to the branch

    // Prices and discounts
    yetki_fiyat_degistirme: 0,
    yetki_iskonto_degistirme: 0,
    yetki_sart_iskonto_degistirme: 0,
    yetki_f9_fiyatlar: 0, // bit n: row n of the price analysis
    yetki_iskonto_gozuksun: 0,
    yetki_stok_fliste_degistir: 0,
    yetki_deposayim_fiyat_gorsun: 0,
    yetki_sarfevrak_fiyat_gorsun: 0,

    // Customer and stock cards
    yetki_cari_karti_ekle: 0,
    yetki_cari_karti_duzenle: 0,
    yetki_stok_karti_ekle: 0,
    yetki_stok_karti_duzenle: 0,
    yetki_satici_carileri_yoksay: 0,
    yetki_hizli_stok_ekle: 0,
    yetki_hizli_stok_maliyet: 0,
    yetki_hizli_stok_miktar: 0,

    // Checks and payments
    yetki_risklimiti: 0,
    yetki_rezmiktar: 0,
    yetki_limitli_aracyb: 0,
    yetki_aracb_miktar_degistir: 0,
    yetki_tsat_tahsilat_serbest: 0,
    yetki_pavo_maksimum_tutar: 0, // 0: no limit
    yetki_is_pavo_tahsilat_fifo: 0,
    yetki_ts_odeme_araci_secim: 0, // 0 this device, 1 payment terminal, else ask
    yetki_tahsilat_odeme_araci_secim: 0, // likewise

    // Entry
    yetki_sadece_barkodla_stok: 0,
    yetki_barkod_ara_numerik: 0,
    yetki_etiket_evrak_gonder: 0,
    yetki_etiket_print_popup: 0,
    yetki_online: 0,

    // A stock that the document already holds: 0 adds to its line, else a new line
    aynikodlu_satis: 0,
    aynikodlu_siparis: 0,
    aynikodlu_aracyb: 0,
    aynikodlu_deposevk: 0,
    aynikodlu_deposayim: 0,
    aynikodlu_satinalmasiparis: 0,
    aynikodlu_subesiparis: 0,
    aynikodlu_sarfevrak: 0,

    // More than there is on hand: 1 warns, 2 stops
    depo_miktarkontrol_satis: 0,
    depo_miktarkontrol_aracyuklebosalt: 0,
    depo_miktarkontrol_deposevk: 0,
    miktarkontrol_pazaryeri_satis: 0,

    depozito_bakiye_kontrol: 0,
    depozito_bakiye_yazdir_sorulsun: 0,

    // May exceed the ordered quantity, may take stocks that nobody ordered
    sip_miktarasim_planli_satis: 0,
    sip_miktarasim_firma_siparis: 0,
    sip_miktarasim_planli_malkabul: 0,
    sip_miktarasim_pazaryeri_satis: 0,
    sip_stokekler_planli_satis: 0,
    sip_stokekler_firma_siparis: 0,
    sip_stokekler_planli_malkabul: 0,
    sip_stokekler_pazaryeri_satis: 0,
    ps_sadece_siparisteki_stoklar: 0,

    // Marketplace. The first two are PAZARYERI_SIPARIS_IPTAL_TIP.
    iptal_islem_pazaryeri_satis: 0,
    alternatif_islem_pazaryeri_satis: 0,
    hazirlandi_bildir_pazaryeri_satis: 0,
    qr_kapat_pazaryeri_satis: 0,
    qr_miktar_toplu_pazaryeri_satis: 0,
    qr_barmik_sembol_pazaryeri_satis: '',
    qr_tip_pazaryeri_satis: 0,
    qr_enpos_odemetus_pazaryeri_satis: '',
    qr_form_factor: 0, // 0 Data Matrix, else QR
    sip_picker_tel: '',
    sip_alternatif_urun_fiyat_online: 0,

    // Behaviour
    varsayilan_arama_filtresi: 1, // 0 stock code, 2 barcode, else stock name
    barkod_stok_ekle: 0,
    miktari_olan_stoklar_listelensin: 0,
    belgeno_zorunlu: 0,
    arac_km_sor: 1,
    siparis_ticaret_turu: 0, // 0 wholesale, 1 retail, 2 tax-free
    toptan_ticaret_tercihi: 2, // 0 hidden, 1 offered, 2 preselected
    perakende_ticaret_tercihi: 1,
    taxfree_ticaret_tercihi: 0,
    fatura_kesilmeyecek_cariler: '', // customer codes, separated by commas
    yeni_cari_iletisim_bilgileri_zorunlu: 0,
    yeni_cari_vkn_zorunlu: 0,
    yeni_cari_kod_kimlik_kullansin: 0,
    varsayilan_kaynak_depo_kodu: '',
    varsayilan_hedef_depo_kodu: '',

    // Document series: the server's text and, with a 1, the last number used
    seri_satis: '',
    seri_siparis: '',
    seri_teklif: '',
    seri_sarfevrak: '',
    seri_tahsilat: '',
    seri_tediye: '',
    seri_aracyukle: '',
    seri_aracbosalt: '',
    seri_pazaryeri_siparis: '',
    seri_pazaryeri_satis: '',
    seri_planli_deposevk: '',
    seri_plansiz_deposevk: '',
    seri_subesiparis: '',
    seri_satinalmasiparis: '',
    seri_planli_malkabul: '',
    seri_plansiz_malkabul: '',
    seri_planli_satis: '',
    seri_satis1: 0,
    seri_siparis1: 0,
    seri_teklif1: 0,
    seri_sarfevrak1: 0,
    seri_tahsilat1: 0,
    seri_tediye1: 0,
    seri_aracyukle1: 0,
    seri_aracbosalt1: 0,
    seri_planli_deposevk1: 0,
    seri_plansiz_deposevk1: 0,
    seri_subesiparis1: 0,
    seri_satinalmasiparis1: 0,
    seri_planli_malkabul1: 0,
    seri_plansiz_malkabul1: 0,
    seri_planli_satis1: 0,

    // Default cash box of each payment kind
    kasa_kodu_nakit: '',
    kasa_kodu_cek: '',
    kasa_kodu_senet: '',
    kasa_kodu_banka: '',
    kasa_kodu_kk: '',

    // Price definitions on shelf labels; priority lists of price sources, as JSON
    satisfiyat_tip1: '',
    satisfiyat_tip2: '',
    satisfiyat_tip3: '',
    satis_fiyat_oncelik_tercih: '',
    alis_fiyat_oncelik_tercih: '',
    dsevk_fiyat_oncelik_tercih: '',
    dsayim_fiyat_oncelik_tercih: '',

    // Labels
    etiket_fiyat_depo: '',
    etiket_eski_fiyat_depo: '',
    yerli_etiket_bilgisi: 0, // names the country: 0 foreign name, 1 short name, 2 label name
    yerli_etiket_ulke_bilgisi: '',
    etiket_baski_miktar_sor: 1,

    // Company and electronic documents
    is_efatura: 0,
    is_earsiv: 0,
    is_eirsaliye: 0,
    efatura_senaryo: 'TICARIFATURA',
    sirket_vkn: NO_TAX_NUMBER,
    sirket_vergi_dairesi: '',
    sirket_tel: '',
    sirket_mail: '',
    sirket_mersis_no: '',
    sirket_ticaret_sicil_no: '',
    sirket_adi: '',
    sirket_adres: '',
    sirket_notlar_earsiv: '',
    sirket_notlar_efatura: '',
    sirket_notlar_eirsaliye: '',
    sirket_hesap_bilgileri: '',
    sirket_logo: '', // both pictures live in the database: they are too big to be stored this often
    sirket_kase: '',

    // Payment terminal
    plasiyer_pavopay_cihaz_id: 0, // 0: this sales rep has none
    pavo_cihaz_ip: '',
    pavo_varsayilan_ag_gecidi: 0,
    pavo_cihaz_seri_no: '',
    pavo_yazdirsin: 0,
    pavo_musteri_bilgi_limiti: 0,
  };
}

type BuiltIn = ReturnType<typeof builtIn>;
type BuiltInKey = keyof BuiltIn;

/** Keys that exist only once a server has sent them. */
type ServerKey =
  | 'seri_iade'
  | 'seri_iade1'
  | 'seri_sarf_evrak'
  | 'seri_sarf_evrak1'
  | 'seri_yeni_stok'
  | 'seri_yeni_stok1'
  | `seri_${'earsiv' | 'efatura' | 'eirsaliye'}${'' | '1' | '_belgeno' | '_belgeno1'}`
  | 'seri_pazaryeri_satis1'
  | 'seri_pazaryeri_siparis1'
  | 'tevkifat_bilgileri'
  | 'cari_filtre_tip'
  | 'stok_filtre_tip'
  | 'is_demo'
  | 'satistan_sonra_tahsilat_sorulsun'
  | 'yazdirilan_evrak_kilitle'
  | 'miktarkontrol_planli_deposevk'
  | 'miktarkontrol_planli_malkabul'
  | 'miktarkontrol_planli_satis'
  | 'yetki_depomiktar_satinalmasiparis'
  | 'yetki_evrak_turu_efatura'
  | 'yetki_evrak_turu_earsiv'
  | 'pavo_teblig_tip';

/** A misspelt right would always read as denied, so only known names compile. */
export type UserKey = BuiltInKey | ServerKey;

/** Tax id to VAT percentage. */
export type VergiBilgileri = Record<string, number>;

/** Numbers may have come as texts: read them with userNumber. */
export type UserRecord = {
  [Key in BuiltInKey]: BuiltIn[Key] extends number ? number | string : string;
} & {
  readonly vergi_bilgileri: VergiBilgileri;
  [serverKey: string]: unknown;
};

/** The VAT table of the signed-in user. The record holds this same object. */
export const vergi_bilgileri: VergiBilgileri = {};

/** The signed-in user. Mutated in place, never replaced; call `storeUser` after a change. */
export const glbPelmorUser: UserRecord = { ...builtIn(), vergi_bilgileri };

/** Whatever stands for a number: 1, "1", "12,5", true or "True". */
function numberIn(value: unknown): number | string | undefined {
  if (isNumeric(value)) return value as number | string;
  const number = readNumber(value) ?? readFlag(value);
  return number === undefined ? undefined : Number(number);
}

/** A right or setting as a number, whether the server sent 1 or "1". What is not there is 0. */
export function userNumber(key: UserKey): number {
  return Number(numberIn(glbPelmorUser[key]) ?? 0);
}

export function userText(key: UserKey): string {
  const value: unknown = glbPelmorUser[key];
  return value === undefined || value === null ? '' : String(value);
}

export function isSignedIn(): boolean {
  return (
    userText('kullanici_adi') !== '' &&
    userText('parola') !== '' &&
    (userText('yerel_sunucu_adresi') !== '' || userText('uzak_sunucu_adresi') !== '')
  );
}

/** The server sends a list of rates as JSON, the stored record holds the map. */
function toVergiBilgileri(value: unknown): VergiBilgileri | undefined {
  const table = parsePayload(value);
  const rates = Array.isArray(table)
    ? table.filter(isRecord).map((item) => [item.id, item.kdv_oran])
    : isRecord(table)
      ? Object.entries(table)
      : undefined;
  // An id whose rate can't be read is as unknown as one that is not sent.
  return (
    rates &&
    Object.fromEntries(
      rates.flatMap(([id, kdv_oran]) => {
        const rate = readNumber(kdv_oran) ?? Number.NaN;
        return rate >= 0 ? [[String(id), rate]] : [];
      }),
    )
  );
}

function setVergiBilgileri(rates: VergiBilgileri): void {
  for (const id of Object.keys(vergi_bilgileri)) delete vergi_bilgileri[id];
  Object.assign(vergi_bilgileri, rates);
}

const defaults: Readonly<Record<string, number | string>> = builtIn();

/** Converts a value from the server or an old record to the type of its built-in key. */
function fitting(key: string, value: unknown): unknown {
  const standard = defaults[key];
  if (typeof value === 'boolean') return fitting(key, Number(value));
  if (standard === undefined) return value;
  // The company has decided nothing: 0 could take an option away, and '' the settings' password.
  if (value === null) return standard;
  if (typeof value === 'object') return JSON.stringify(value);
  // Whoever empties a field may leave a blank.
  if (typeof standard === 'string') return String(value).trim() === '' ? '' : String(value);
  return numberIn(value) ?? value;
}

/** Merges a row into the record; keys that it lacks keep their values. */
export function layOver(row: Readonly<Record<string, unknown>>): void {
  for (const [key, value] of Object.entries(row)) {
    if (value === undefined) continue;
    if (key === 'vergi_bilgileri') {
      // An unreadable table must not take away the one that documents are priced with.
      const rates = toVergiBilgileri(value);
      if (rates) setVergiBilgileri(rates);
    } else {
      (glbPelmorUser as Record<string, unknown>)[key] = fitting(key, value);
    }
  }
}

/** What a full reset leaves as it is: the device, its payment terminal, and a few rights. */
const KEPT_BY_RESET: ReadonlySet<string> = new Set<BuiltInKey>([
  'musteri_no',
  'tckn',
  'plaka',
  'yetki_tahsilatli_satis',
  'seri_sarfevrak',
  'seri_teklif1',
  'seri_sarfevrak1',
  'yetki_stok_miktar_rapor',
  'yetki_satis_sartlari_rapor',
  'yetki_musteri_bazli_gun_sonu_rapor',
  'deviceSerial',
  'deviceUuid',
  'arac_km_sor',
  'mali_yil',
  'qr_enpos_odemetus_pazaryeri_satis',
  'pavo_cihaz_ip',
  'pavo_varsayilan_ag_gecidi',
  'pavo_cihaz_seri_no',
  'pavo_yazdirsin',
  'pavo_musteri_bilgi_limiti',
  'yetki_hizli_stok_ekle',
  'yetki_hizli_stok_maliyet',
  'yetki_hizli_stok_miktar',
  'sip_picker_tel',
  'sip_alternatif_urun_fiyat_online',
  'yetki_iskonto_gozuksun',
  'yetki_pavo_maksimum_tutar',
  'bekleyen_evrak_uyari',
]);

function resetUser(): void {
  const reset = Object.entries(builtIn()).filter(([key]) => !KEPT_BY_RESET.has(key));
  layOver({
    ...Object.fromEntries(reset),
    vergi_bilgileri: {},
    yetki_sarfevrak: 0,
    seri_pazaryeri_siparis1: 0,
    seri_pazaryeri_satis1: 0,
  });
}

function pick(row: Readonly<Record<string, unknown>>, keys: readonly BuiltInKey[]) {
  return Object.fromEntries(keys.map((key) => [key, row[key]]));
}

export type LoginForm = Pick<
  UserRecord,
  'musteri_no' | 'yerel_sunucu_adresi' | 'uzak_sunucu_adresi' | 'https_adresler'
>;

/** Of the company, not of the user: his own row may leave them open. */
const TOLD_AT_LOGIN = [
  'ondalik_basamak_fiyat',
  'ondalik_basamak_miktar',
  'tum_veri_sil',
  'is_efatura',
  'is_earsiv',
  'is_eirsaliye',
] as const;

/**
 * Takes over an accepted login. True: the server asked for a full reset, so the next download has to
 * fetch everything.
 */
export function fillFromLogin(reply: Readonly<Record<string, unknown>>, form: LoginForm): boolean {
  const reset = String(reply.tum_veri_sil) === '1';
  if (reset) resetUser();
  const user: unknown = Array.isArray(reply.data) ? reply.data[0] : undefined;
  if (isRecord(user)) {
    layOver(pick(user, ['kullanici_adi', 'parola', 'tam_adi', 'kod_eki', 'plasiyer_kodu']));
  }
  layOver({
    ...pick(reply, TOLD_AT_LOGIN),
    vergi_bilgileri: reply.vergi,
    ...form,
  });
  return reset;
}

/**
 * Takes over the user's row of a download. What the user typed at the login stays; a row without a name
 * or a password signs nobody out.
 */
export function fillFromDownload(row: Readonly<Record<string, unknown>>): void {
  const { musteri_no, yerel_sunucu_adresi, uzak_sunucu_adresi, https_adresler } = glbPelmorUser;
  const { kullanici_adi, parola } = glbPelmorUser;
  const leftOpen = TOLD_AT_LOGIN.filter((key) => row[key] === null);
  layOver({
    ...row,
    ...pick(glbPelmorUser, leftOpen),
    musteri_no,
    yerel_sunucu_adresi,
    uzak_sunucu_adresi,
    https_adresler,
    kullanici_adi: row.kullanici_adi || kullanici_adi,
    parola: row.parola || parola,
  });
}

/** The values kept in protected storage instead of the stored record. */
export interface UserSecrets {
  parola?: string;
  ayarlar_sifre?: string;
}

/** The record as it is stored: its passwords are empty. */
export function serializeUser(): string {
  return JSON.stringify({ ...glbPelmorUser, parola: '', ayarlar_sifre: '' });
}

/**
 * Merges a stored record into the defaults; an unreadable one is ignored. An empty settings password
 * unlocks the settings for everybody, so it is taken only when the secrets were not simply lost.
 */
export function restoreUser(json: string, secrets: UserSecrets): void {
  const stored = parsePayload(json);
  if (!isRecord(stored)) return;
  const { parola, ayarlar_sifre } = secrets;
  layOver({
    ...stored,
    parola,
    ayarlar_sifre: parola || ayarlar_sifre ? ayarlar_sifre : undefined,
  });
}
