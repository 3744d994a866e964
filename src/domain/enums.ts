/*
 * The fixed vocabularies of the terminal. Values that reach storage or a server are part of those
 * formats: they may be added to, never changed.
 */

type ValuesOf<T> = T[keyof T];

/** Document kinds, as every stored document carries them. TEDiYE has its small i on purpose. */
export const O_EVRAK_TIPI = {
  PAZARYERI_SATIS: 'PAZARYERİ SATIŞ',
  PAZARYERI_IADE: 'PAZARYERİ İADE',
  DEPO_SAYIM: 'DEPO SAYIM',
  TAHSILAT: 'TAHSİLAT',
  TEDIYE: 'TEDiYE',
  SATIS: 'SATIŞ',
  PLANSIZ_MALKABUL: 'PLANSIZ MALKABUL',
  TEKLIF: 'TEKLİF',
  FIRMA_SIPARIS: 'FİRMA SİPARİŞ',
  DEPO_SEVK: 'DEPO SEVK',
  PLANLI_DEPO_SEVK: 'PLANLI DEPO SEVK',
  SUBE_SIPARIS: 'ŞUBE SİPARİŞ',
  PLANLI_SATIS: 'PLANLI SATIŞ',
  SATINALMA_SIPARIS: 'SATINALMA SİPARİŞ',
  PLANLI_MALKABUL: 'PLANLI MALKABUL',
  SARF_EVRAK: 'SARF EVRAK',
  TAHSILATLI_SATIS: 'TAHSİLATLI SATIŞ',
  SUBE_SIPARIS_TESLIM_ONAY: 'ŞUBE SİPARİŞ TESLİM ONAY',
} as const;
export type O_EVRAK_TIPI = ValuesOf<typeof O_EVRAK_TIPI>;

/** Kind of a document, as its header carries it in `modul_tip`. */
export const MODUL_TIP = {
  TEKLIF: 0,
  PLANLI_SIPARIS: 1,
  FIRMA_SIPARIS: 2,
  PLANLI_SATIS: 3,
  SATINALMA_SIPARIS: 4,
  PLANLI_MALKABUL: 5,
  PLANSIZ_MALKABUL: 6,
  PAZARYERI_SATIS: 7,
  DEPO_SAYIM: 8,
  SARF_EVRAK: 9,
  SATIS: 10,
  DEPO_SEVK: 11,
  PLANLI_DEPO_SEVK: 12,
  TAHSILATLI_SATIS: 13,
  SUBE_SIPARIS: 14,
  SUBE_SIPARIS_TESLIM: 15,
} as const;
export type MODUL_TIP = ValuesOf<typeof MODUL_TIP>;

/** Kind of a document line. */
export const SATIR_TIP = { NORMAL: 1, IADE: 2, DEPOZITO: 10, DEPOZITO_IADE: 11 } as const;
export type SATIR_TIP = ValuesOf<typeof SATIR_TIP>;

/** Product behind the back office. MIKROV16 keeps several master tables as `_Guid` twins. */
export const ENTEGRASYON_TIP = { KX4: 0, MIKROV15: 1, MIKROV16: 2 } as const;
export type ENTEGRASYON_TIP = ValuesOf<typeof ENTEGRASYON_TIP>;

export const TERAZI_MODEL = {
  CAS_ER_JR: 0,
  CAS_SW_II: 1,
  DENSI_PSW: 2,
  BERTER_80X90: 4,
  CI_200A: 5,
  SERBEST: 99,
} as const;
export type TERAZI_MODEL = ValuesOf<typeof TERAZI_MODEL>;

/** How the scale is connected. */
export const CONNECTION_TYPE = { USB: 0, BLUETOOTH: 1, NETWORK: 2 } as const;
export type CONNECTION_TYPE = ValuesOf<typeof CONNECTION_TYPE>;

export const TARTIM_MODU = { KAPALI: 0, SERBEST: 1, LIMITLI: 2 } as const;
export type TARTIM_MODU = ValuesOf<typeof TARTIM_MODU>;

/** Who may cancel or replace a line while a marketplace order is picked (TM: on time-out). */
export const PAZARYERI_SIPARIS_IPTAL_TIP = {
  KAPALI: 0,
  YONETICI_SIFRESI: 1,
  ACIK: 2,
  DREMLAK_ONAY_TM_DEVAM: 3,
  DREMLAK_ONAY_TM_DURDUR: 4,
} as const;
export type PAZARYERI_SIPARIS_IPTAL_TIP = ValuesOf<typeof PAZARYERI_SIPARIS_IPTAL_TIP>;

/** Whether the stock-add popup fills the open document or hands its choice to whoever asked. */
export const STOKEKLE_EKRAN_MOD = { STANDART: 1, CALLBACK: 2 } as const;
export type STOKEKLE_EKRAN_MOD = ValuesOf<typeof STOKEKLE_EKRAN_MOD>;

export const TERMINAL_MESAJ_TIP = { SISTEM_MESAJ: 0, YONETICI_MESAJ: 1 } as const;
export type TERMINAL_MESAJ_TIP = ValuesOf<typeof TERMINAL_MESAJ_TIP>;

/** Series keys of invoices and receipts. */
export const EVRAK_SERI_TIP = {
  SERI_SATIS: 'seri_satis',
  SERI_IADE: 'seri_iade',
  SERI_PLANLI_SATIS: 'seri_planli_satis',
  SERI_PLANSIZ_MALKABUL: 'seri_plansiz_malkabul',
  SERI_EARSIV: 'seri_earsiv',
  SERI_EFATURA: 'seri_efatura',
  SERI_EIRSALIYE: 'seri_eirsaliye',
  SERI_TAHSILAT: 'seri_tahsilat',
  SERI_TEDIYE: 'seri_tediye',
  SERI_PAZARYERI_SATIS: 'seri_pazaryeri_satis',
  SERI_CAKISAN: 'seri_cakisan',
} as const;
export type EVRAK_SERI_TIP = ValuesOf<typeof EVRAK_SERI_TIP>;

/** Electronic kind of a sales document; YOK is paper. */
export const EDOC_TYPE = { YOK: 0, EARSIV: 1, EFATURA: 2, EIRSALIYE: 3 } as const;
export type EDOC_TYPE = ValuesOf<typeof EDOC_TYPE>;

/** Whether a stock search finds texts that contain what was typed, or that begin with it. */
export const ARAMA_SEKLI = { ICEREN: 0, BASLAYAN: 1 } as const;
export type ARAMA_SEKLI = ValuesOf<typeof ARAMA_SEKLI>;

/** Platform a marketplace order came from. */
export const SIP_KAYNAK = { TRENDYOL_HM: 0, GETIR: 1, TRENDYOL_MP: 3 } as const;
export type SIP_KAYNAK = ValuesOf<typeof SIP_KAYNAK>;

/** Kind of an unplanned transfer. */
export const DEPO_SEVK_ISLEM_TIPI = { ARAC_YUKLEME: 1, ARAC_BOSALTMA: 2, DEPO_SEVK: 3 } as const;
export type DEPO_SEVK_ISLEM_TIPI = ValuesOf<typeof DEPO_SEVK_ISLEM_TIPI>;

/** Payment kinds of payment entries, under the names that the user sees. */
export const ODEME_CINSI = {
  Nakit: 0,
  Çek: 1,
  Senet: 2,
  'Havale Sözü': 17,
  'Kredi Kartı': 19,
  'Yemek Çeki': -1,
  'Açık Hesap': -2,
} as const;
export type ODEME_CINSI = ValuesOf<typeof ODEME_CINSI>;

/** Cash-box kinds, under the same names. An open account goes into no cash box. */
export const KASA_TIPI = {
  Nakit: 1,
  Çek: 3,
  Senet: 2,
  'Havale Sözü': 100,
  'Kredi Kartı': 101,
  'Yemek Çeki': 102,
} as const;
export type KASA_TIPI = ValuesOf<typeof KASA_TIPI>;

/** Steps of a collection on the payment terminal, as reported to the server. */
export const PAVOPAY_FATURA_OP_TYPES = {
  TAHSILAT_BASLA: 0,
  TAHSILAT_IPTAL: 1,
  TAHSILAT_TAMAM: 2,
  TAHSILAT_TAMAM_BILGI: 3,
} as const;
export type PAVOPAY_FATURA_OP_TYPES = ValuesOf<typeof PAVOPAY_FATURA_OP_TYPES>;

/** Bits of a stored document's `lckFlg`: set them with OR, test them with AND. */
export const LCK_FLG = { DEFAULT: 1, PAVO_CANCEL_SALE_LCK: 2, PAVO_PAYMENT_LCK: 4 } as const;

/** Messages that the device-management socket receives. */
export const SOCKET_ADMIN_MSG_TYPES = {
  MESSAGE: 0,
  BILGI_GONDER: 1,
  SATISLARI_AL: 2,
  CONNECTED: 4,
  UNAUTHORIZED_DEVICE: 5,
  EXEC: 7,
  ORDERTEST: 99,
} as const;
export type SOCKET_ADMIN_MSG_TYPES = ValuesOf<typeof SOCKET_ADMIN_MSG_TYPES>;

export const CONNECTION_STATE = { NOT_CONNECTED: 0, CONNECTING: 1, CONNECTED: 2 } as const;
export type CONNECTION_STATE = ValuesOf<typeof CONNECTION_STATE>;

/** What the device socket tells the rest of the terminal about itself. */
export const SOCKET_MESSAGE = {
  SOCKET_CONNECTED: 0,
  SOCKET_CONNECTING: 1,
  SOCKET_DISCONNECTED: 2,
  ADMIN_MESSAGE_RECEIVED: 10,
  DEVICE_UNAUTHORIZED: 99,
} as const;
export type SOCKET_MESSAGE = ValuesOf<typeof SOCKET_MESSAGE>;

/** Messages that the terminal sends over the device socket. */
export const DEVICE_MSG_TYPES = {
  GOT_MESSAGE: 0,
  UPDATE_ORDER_STATUS: 1,
  CONNECTED: 2,
  DISCONNECTED: 3,
  GETCONFIG: 6,
  EXEC_RESULT: 9,
} as const;
export type DEVICE_MSG_TYPES = ValuesOf<typeof DEVICE_MSG_TYPES>;

/** How far the branch order behind a planned transfer is approved (TMM: complete). */
export const SUBE_SIPARIS_ONAY_DURUM = {
  SEVK_BEKLIYOR: 0,
  SEVK_ONAYLI_TMM: 1,
  SUBE_ONAYLI_SUNUM: 2,
  SUBE_ONAYLI_TMM: 3,
} as const;
export type SUBE_SIPARIS_ONAY_DURUM = ValuesOf<typeof SUBE_SIPARIS_ONAY_DURUM>;

export type OdemeAdi = keyof typeof ODEME_CINSI;
export type KasaAdi = keyof typeof KASA_TIPI;

/** Rows carry these kinds as numbers or as texts. */
function nameOf<Name extends string>(
  kinds: Readonly<Record<Name, number>>,
  kind: number | string,
): Name | undefined {
  return (Object.keys(kinds) as Name[]).find((name) => String(kinds[name]) === String(kind));
}

export function getOdemeAdi(odeme_cinsi: number | string): OdemeAdi | undefined {
  return nameOf(ODEME_CINSI, odeme_cinsi);
}

export function getKasaAdi(kasa_tipi: number | string): KasaAdi | undefined {
  return nameOf(KASA_TIPI, kasa_tipi);
}

/** The payment kind that fills a cash box of this kind; null for an unknown one. */
export function toOdemeCinsi(kasa_tipi: number | string): ODEME_CINSI | null {
  const name = getKasaAdi(kasa_tipi);
  return name === undefined ? null : ODEME_CINSI[name];
}

/** The cash-box kind of a payment kind: null for an unknown one, undefined where none exists. */
export function toKasaTipi(odeme_cinsi: number | string): KASA_TIPI | null | undefined {
  const name = getOdemeAdi(odeme_cinsi);
  if (name === undefined) return null;
  return name === 'Açık Hesap' ? undefined : KASA_TIPI[name];
}
