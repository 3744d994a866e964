import type { Numeral } from '../base/numbers';
import { isNumeric } from '../base/numbers';
import type { EDOC_TYPE, SATIR_TIP } from '../domain/enums';
import type { Header } from '../domain/evrak';

/** Trade type. Retail prices include VAT, the others don't; tax-free has none. */
export const TICARET_TURU = { TOPTAN: 0, PERAKENDE: 1, TAXFREE: 2 } as const;
export type TICARET_TURU = (typeof TICARET_TURU)[keyof typeof TICARET_TURU];

export const EVRAK_TURU = { FATURA: 0, IRSALIYE: 1 } as const;
export type EVRAK_TURU = (typeof EVRAK_TURU)[keyof typeof EVRAK_TURU];

export const ISKONTO_NUMBERS = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10] as const;
type IskontoNumber = (typeof ISKONTO_NUMBERS)[number];

export type IskontoOranlari = Record<`iskonto_oran${IskontoNumber}`, number>;
type IskontoTutarlari = Record<`iskonto${IskontoNumber}`, number>;

/**
 * A line, as it is stored and sent. In memory the line itself is its identity: operations and dialogs
 * hold on to the object, never to its position. What may be missing is missing on deposit lines.
 */
export interface StokItem extends IskontoOranlari, IskontoTutarlari {
  stok_kodu: string;
  stok_adi: string;
  birimadi: string;
  /** 1 to 4 */
  birim_id: number;
  /** Base units in one unit of the line. */
  birim_katsayi: number;
  /** In the line's unit; negative on return lines of a normal sale. */
  miktar: number;
  depodaki_miktar: number;
  rezerve_miktar?: number;
  /** In the line's currency. */
  fiyat: number;
  /** 0: typed by hand, or from a condition or a cost. */
  fiyat_liste_no: number;
  vergi_id: Numeral;
  /** In percent, as it was when the line was made. Only the device needs it. */
  kdv_oran?: number | undefined;
  tevkifat?: Numeral;
  tevkifat_kod?: string;
  /** Share of the VAT that is withheld, in percent. */
  tevkifat_oran?: number;
  doviz_sembol: string;
  doviz_cinsi: Numeral;
  doviz_kuru: number;
  iskonto_yapilamaz?: boolean;
  iskonto_oranAraToplam: number;
  iskonto_araToplam: number;
  vergi_tutar: number;
  /** One unit after its own discounts, with VAT. */
  stok_birim_tutar?: number;
  /** The line after all discounts, with VAT on retail documents only. */
  satir_fiyati?: number;
  cha_vade: number;
  aciklama: string;
  barkod: string;
  beden_kodu?: string | null;
  beden_id?: Numeral;
  beden_label?: string | null;
  renk_kodu?: string | null;
  renk_id?: Numeral;
  renk_label?: string | null;
  resim_yolu?: string;
  /** How many additions in a row have grown it. */
  stok_sayac?: number;
  /** Its place in the document, from 0. Counts and consumption documents are stored with it. */
  stok_idx?: number;

  // Sales
  satir_tip?: SATIR_TIP;
  /** -5: a returnable container */
  stok_cins_id?: number;
  iskonto_cari?: number;
  /** How many of the lines right above it are its deposits. */
  depozito_miktar?: number;

  // Lines that an order stands behind
  sip_id?: Numeral | null;
  /** Still open on the order, in the line's unit. */
  sip_miktar?: number | null;
  sip_satir_no?: Numeral;
  /** Of its own order, or of all orders behind the document. */
  sip_seri_no?: string | readonly string[];
  sip_sira_no?: Numeral | readonly Numeral[];
  ambar_adresi?: string;
  asil_sip_miktar?: number;
  /** The order has no price for it: the one that it has was given here. Only the device needs it. */
  siparis_fiyatsiz?: true;
}

/** The header of a document with lines, as it is stored and sent, lines included. */
export interface Evrak extends Header {
  modul_tip: Numeral;
  stok_listesi: StokItem[];
  uuid: string;
  doviz_id: Numeral;
  doviz_sembol: string;
  doviz_kuru: Numeral;
  ticaret_turu?: Numeral;
  evrak_turu?: Numeral;
  /** 0 or missing: normal, else a return. */
  normal_iade?: Numeral;
  depoid?: Numeral;
  depoadi?: string;
  /** As which electronic document it goes out. */
  edoc_type?: EDOC_TYPE;

  // Made from orders
  /** Series and numbers of the orders, side by side. */
  siparis_seri_no?: readonly string[];
  siparis_sira_no?: readonly Numeral[];
}

/** What a document is made from: the rest of the header has standard values. */
export type EvrakGirdisi<E extends Evrak = Evrak> = Omit<E, keyof Evrak> &
  Partial<Evrak> &
  Pick<Evrak, 'modul_tip'>;

/** Whether all of a document comes back; single lines of a normal one can, too. */
export const isReturn = ({ normal_iade }: { normal_iade?: Numeral | null | undefined }): boolean =>
  Number(normal_iade ?? 0) !== 0;

/** An invoice goes onto the customer's account; a dispatch note does not. */
export const isInvoice = ({ evrak_turu }: { evrak_turu?: Numeral | null | undefined }): boolean =>
  isNumeric(evrak_turu) && Number(evrak_turu) === EVRAK_TURU.FATURA;

export interface DipToplam {
  kdv: number;
  ara_toplam: number;
  yekun: number;
  iskonto: number;
  /** Rate of the subtotal discount. */
  iskonto_oran: number;
  tevkifat?: number;
}

export interface KalemBilgileri {
  /** Sum of the quantities above 0. */
  kalem_sayisi: number;
  satir_sayisi: number;
  /** Unit name to the sum of its quantities. */
  birim_detay: Record<string, number>;
}

/** A stock as line entry hands it over: its card, and what was chosen for the line. */
export interface PreparedStock extends Partial<Record<`tmp_iskonto${IskontoNumber}`, Numeral>> {
  stok_kodu: string;
  stok_adi: string;
  tmp_birim: string;
  tmp_birim_pntr: number;
  tmp_katsayi: number;
  /** The empty text: the back office has one that can't be read. */
  tmp_girilen_fiyat: Numeral;
  tmp_barkod: string;
  tmp_aciklama?: string;
  aciklama?: string | null;
  fiyat_liste_no: number;
  vergi_pntr: Numeral;
  tevkifat?: Numeral | null;
  doviz_sembol: string;
  doviz_cinsi: Numeral;
  doviz_kuru: number;
  /** The text true locks the discounts. */
  iskonto_yapilamaz?: unknown;
  depodaki_miktar: number;
  rezerve_miktar?: number;
  renk_kodu?: string | null;
  renk_id?: Numeral | null;
  renk_label?: string | null;
  beden_kodu?: string | null;
  beden_id?: Numeral | null;
  beden_label?: string | null;
  resim_yolu?: string | null;
  satir_tip?: SATIR_TIP;
  stok_cins_id?: number;
}

/** `status`: go on. A message is shown either way. */
export interface CheckResult {
  status: boolean;
  message: string;
}

/** What the stock check is asked about: a stock that gets a line, or the line that grows. */
export type SorulanStok =
  { stok: PreparedStock; satir?: undefined } | { satir: StokItem; stok?: undefined };

/** What the stock check is asked before a line is added or grows. */
export type StokDurumu = SorulanStok & {
  /** In the document's warehouse, in base units. The device's own figure counts, if it has one. */
  depodaki_miktar: number;
  eklenecek_ana_birim_miktar: number;
  /** All order lines of the item count, not this one alone. */
  is_butun_siparisler: boolean;
};

/**
 * What a document takes over from its customer when it is opened, and keeps whoever is picked
 * meanwhile. Members are named like the customer's columns.
 */
export interface CariKosullari
  extends Partial<Record<`cari_iskonto_oran${1 | 2 | 3 | 4 | 5 | 6 | 7}`, number | null>> {
  cari_kodu: string;
  fiyat_liste_no: Numeral;
  iskonto_kodu?: string | null;
  cari_iskonto_oran?: number | null;
  cari_odemeplan_no?: number | null;
  cari_adres_id?: Numeral | null;
  adres_no?: Numeral | null;
  adres?: string | null;
}

export interface DocumentContext {
  /** Kinds without a customer have none. */
  cari?: CariKosullari;
  /** It was opened from its row: stock and balance have moved by it already. */
  isStored?: boolean;
  /** The server has refused it: whatever it names may be gone there. */
  wasRefused?: boolean;
}
