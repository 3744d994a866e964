import type { Numeral } from '../../base/numbers';
import type { CariKosullari } from '../../document/types';
import type { HEADER_FIELDS, Header } from '../../domain/evrak';
import type { SeriesKey } from '../../domain/storedKinds';
import type { Text } from '../../languages';

/**
 * What a header can ask for. A start page, and the header popup of a stored document, is a list of these in the
 * order of the screen.
 */
export type HeaderField =
  | (typeof HEADER_FIELDS)[number]
  /** The button that scans customer and address; there only with the right to it. */
  | 'evrak_giris_barkodu'
  // Stored with all that they bring along
  | 'carisecim'
  | 'cariadressecim'
  | 'dovizlistesecim'
  // The search of an order page
  | 'baslangic_tarihi'
  | 'bitis_tarihi';

export interface Option {
  value: string;
  text: string;
}

/** The customer of a header with its address: what its document takes over as its `cari`. */
export interface SecilenCari extends CariKosullari {
  cari_id: number;
  cari_adi: string;
  vergi_numarasi: string;
  /** 1: gets electronic invoices */
  is_efatura: number;
  doviz_id: Numeral;
  bakiye: number;
  risklimiti: number;
}

/** Where a header has the name of a warehouse. */
export type WarehouseName = 'depoadi' | 'depoadi_kaynak' | 'depoadi_hedef';

/** The header of a stored document, as its popup reads it. */
export type StoredHeader = Header &
  Partial<Record<WarehouseName, string> & Record<HeaderField, unknown>>;

export interface WarehouseChoice {
  /** The warehouses that the user may take from; else those he may send to. */
  kaynak: boolean;
  /** Only vehicles, or none of them. */
  arac?: boolean;
}

/** What is particular to the header of a kind. */
export interface HeaderLayout {
  /** In the order of the screen. */
  fields: readonly HeaderField[];
  /** The counter that proposes series and number; none proposes nothing. */
  seri_anahtari?: SeriesKey;
  /** The right that presets and locks `evrak_turu`. */
  evrak_turu_yetkisi?: 'yetki_evrak_turu_satis' | 'yetki_evrak_turu_malkabul';
  /** Which of the user's two standard warehouses `depoid` begins with; the one to take from if not given. */
  depo?: 'kaynak' | 'hedef';
  /** What the two warehouse pickers of a transfer offer, where that is not the usual. */
  pickers?: Readonly<Partial<Record<'depoid_kaynak' | 'depoid_hedef', WarehouseChoice>>>;
  /** Said in place of the usual text when the user has no warehouse. */
  noWarehouse?: Text;
  /** The number may have to be scanned instead of counted (`yetki_fatura_sirano_barkod_okut`). */
  sira_no_okutulur?: boolean;
  /** It is never a return. */
  iadesiz?: true;
  /** The user's preferences among the trade types are about selling: they don't apply. */
  isPurchase?: true;
  /** Its customer field stands for all until one is picked, or is never filled in beforehand. */
  cari?: 'all' | 'picked';
  /** Stored for an empty document-number date; 1900-01-01 if not given. */
  bos_belge_tarihi?: string;
  /** Longest entries, where they differ from the field's own. */
  limits?: Readonly<Partial<Record<HeaderField, number>>>;
  /** How the refusal of a long series or number ends, where that is not the usual. */
  tooLong?: string;
  /** Other labels: a transfer calls its warehouses source and target, a loading calls one vehicle. */
  labels?: Readonly<Partial<Record<HeaderField, Text>>>;
}

/** The fields of one header while it is filled in. Code may change it; then draw again. */
export interface HeaderForm {
  layout: HeaderLayout;
  /**
   * What is typed or chosen, as text. Of a new document the customer and its address stand in `cari`; a
   * stored one has them here, to be shown.
   */
  values: Record<HeaderField, string>;
  /** What they were when nobody had touched them. */
  presets: Partial<Record<HeaderField, string>>;
  /** The customer that was chosen; without an address its `adres_no` is null. */
  cari: SecilenCari | undefined;
  options: Partial<Record<HeaderField, readonly Option[]>>;
  locked: Set<HeaderField>;
  /** The number that its counter has proposed, until the user gives one. */
  onerilen: { seri_no: string; sira_no: string } | undefined;
  /** The day that its dates began with. */
  gun: string;
  /** Whether the fields that are rarely changed are in view. */
  opened: boolean;
  /** What the last check that failed is about. */
  faulty: HeaderField | undefined;
}

/** What a header can be refused for; a kind lists its checks in the order it makes them. */
export type HeaderCheck =
  | 'doviz'
  | 'seri'
  | 'seri_uzunluk'
  | 'sira'
  | 'sira_uzunluk'
  | 'depo'
  | 'kaynak_depo'
  | 'hedef_depo'
  | 'nakliye_depo'
  | 'farkli_depo'
  | 'sayim_no'
  | 'sayim_no_sayi'
  | 'cari'
  | 'adres'
  | 'belge_no'
  | 'belge_no_uzunluk'
  | 'evrak_tarihi';

/** What the header popup changes in a stored header. */
export type HeaderChanges = Pick<
  Header,
  'seri_no' | 'sira_no' | 'belge_no' | 'aciklama' | 'sorumluluk_merkezi' | 'temsilci_kodu'
> & { evrak_tarihi: string; belge_tarihi: string };
