import type { Numeral } from '../base/numbers';
import { userText } from './user';

/**
 * What the headers of all kinds have in common. A header is stored and sent as it is, so its field
 * names are wire format. Each family of kinds extends this with its own fields.
 */
export interface Header {
  uuid?: string;
  seri_no?: string;
  sira_no?: Numeral;
  belge_no?: string;
  /** Id of an electronic document, which its paper bears. */
  ettn?: string;
  /** Both dates begin with YYYY-MM-DD. */
  evrak_tarihi?: string;
  belge_tarihi?: string;
  evrak_saat?: string;
  aciklama?: string;
  sorumluluk_merkezi?: string;
  proje_alani?: string;
  temsilci_kodu?: string;
  /** It has been printed. */
  yazdir?: boolean;

  // Only until it is stored
  /** Its number is what the counter proposed. */
  numara_onerildi?: true;
  /** The day on which it was begun. */
  acilis_gunu?: string;
  /** The price list that was chosen in the editor, in place of the customer's. */
  secilen_fiyat_tanimi?: Numeral;
  /** Made on the two tabs, where its prices follow its payments: it is changed there too. */
  iki_sekmede?: true;

  // Only where it is made for a customer or a supplier
  cari_id?: number;
  cari_kodu?: string;
  cari_adi?: string;
  cari_adres_id?: Numeral | null;
  cari_adres_no?: Numeral;
  cari_adres?: string;

  // Only where the payment terminal has completed it
  pavopay_sale_id?: Numeral;
  pavopay_sale_uid?: string;
  pavopay_sale_number?: string;
  /** Id of the back office's record of the invoice. */
  pelmor_fatura_id?: number;
  /** What a collection has paid. */
  pavo_faturalar?: readonly PavoFatura[];
}

/** Stored in place of an empty document-number date; the second by planned receipts and sales. */
export const NO_DATE = '1900-01-01';
export const NO_PAPER_DATE = '2023-01-01';

/**
 * What a start page asks for, a document stores and a print design can show, all by the same name. What designs have
 * of their own (`print/template/fields.ts`) can't be one.
 */
export const HEADER_FIELDS = [
  'ticaret_turu',
  'evrak_turu',
  'normal_iade',
  'depoid',
  'seri_no',
  'sira_no',
  'evrak_tarihi',
  'belge_no',
  'belge_tarihi',
  'aciklama',
  'sorumluluk_merkezi',
  'proje_alani',
  // Transfers
  'depoid_kaynak',
  'depoid_hedef',
  'depoid_nakliye',
  // Counts
  'sayim_evrak_no',
  'sayim_sira_no',
  'sayim_tanim',
  'sarf_evrak_tip',
] as const;

export const UNTIL_STORED = [
  'numara_onerildi',
  'acilis_gunu',
] as const satisfies readonly (keyof Header)[];

/** Whether the payment terminal has completed a document, even without giving it a number. */
export const isFromTerminal = (evrak: { pavopay_sale_number?: unknown }): boolean =>
  (evrak.pavopay_sale_number ?? null) !== null;

/** Only a person has said that it was paid on the terminal, and may have been wrong. */
export const isHearsay = ({ uuid, pavopay_sale_number }: Header): boolean =>
  uuid !== undefined && pavopay_sale_number === uuid;

/** An invoice that waits to be collected on the payment terminal. */
export interface PavoFatura {
  /** YYYY-MM-DD */
  fatura_tarih: string;
  fatura_tarih_str: string;
  kalan_tahsilat: number;
  id: number;
  uuid: string;
  belge_no: string;
  adr_adres: string;
  seri: string;
  sira_no: number;
}

/** A unique id for a new document, made from the time, a random number and the device id. */
export function generate_evrak_uuid(): string {
  const time = Date.now().toString(36);
  const chance = Math.random().toString(36).slice(2, 10);
  return (time + chance + userText('deviceUuid').slice(0, 4)).toUpperCase();
}
