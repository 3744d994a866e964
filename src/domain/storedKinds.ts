import type { Text } from '../languages';
import { words } from '../languages/words';
import { O_EVRAK_TIPI } from './enums';
import { BETWEEN_WAREHOUSES, IN_RETURNS_OUT, OUT_RETURNS_IN, type StockRule } from './stockMoves';
import type { UserKey } from './user';

/** How the documents of a kind are stored, numbered and sent. All else about it is in `kinds/`. */
export interface StoredKind<Key extends string = string> {
  /** Type text of its rows, and what the upload goes by. */
  tip: O_EVRAK_TIPI;
  /** Data type under which it is uploaded. */
  uploadStep: number;
  /** Its name in an upload run; null: it is no part of one, and its own screens send it. */
  uploadText: Text | null;
  /** An upload run tells of it also where the back office is MIKROV16 and nothing waits. */
  mikrov16?: true;
  /**
   * The counters that can number it, and the series of each until the server names one. Empty: no
   * counter moves.
   */
  series: Readonly<Record<Key, string>>;
  /**
   * What is particular to the first of them: another name in the server's user record, or a copy in the
   * key-value storage, where scripts read it.
   */
  counter?: { toldAs?: UserKey; copied?: true };
  /** The header field that chooses among them: by name, or by position from 1. Without it, the first. */
  keyField?: 'seri_kaynak' | 'islem_tipi';
  /** The key-value entry that keeps its last number where no counter does. */
  lastNumberKey?: string;
  /** Types among which its series and number must be unique; empty: it keeps the number it has. */
  uniqueAmong: readonly O_EVRAK_TIPI[];
  /** A document that gets another number loses its `belge_no` too. */
  collisionEmptiesBelgeNo?: boolean;
  /** Header fields of its series and number; none: both columns stay empty texts. */
  numberFields:
    | readonly ['seri_no', 'sira_no']
    | readonly ['sayim_evrak_no', 'sayim_sira_no']
    | null;
  /**
   * Its second series and number: the next return number when it has return lines, those that it
   * brings along in `iade_seri` and `iade_sira_no`, or those of the collection stored with it.
   */
  secondNumber?: 'returnLines' | 'given' | 'collection';
  /**
   * How it moves stock; the rules of its draft say the same. The device's figures are ahead of the server's until it
   * has been sent.
   */
  stock?: StockRule;
  /** The same holds for what its customer owes. */
  movesBalance?: true;
  /**
   * What the customer's statement calls it until the server does: the row of its invoice, and those of
   * its payment entries.
   */
  statement?: { invoice?: string; payments?: string };
  /** A first download asks whether to send it before. */
  asksToBeSentFirst?: true;
  /** The containers in it count as its customer's until the server knows of them. */
  movesContainers?: true;
  /** What is in its editor can be taken up again from a list. */
  listsBackups?: true;
  /** The back office can mail it; its name among those that it can. */
  mailedAs?: Text;
  /** Columns without a value. */
  emptyColumns: readonly ('evrakBelgeNo' | 'evrakCariKodu')[];
  /** Saving writes the time into `evrak_saat`. */
  stampsTime: boolean;
  /** Header fields that only this device needs: they are not uploaded. */
  deviceFields?: readonly string[];
  /** It is not about its customer: he is only carried along, and holds nothing up. */
  carriesCustomer?: true;
  /** It delivers orders, and begins with a line at quantity 0 for each of theirs. */
  deliversOrders?: true;
  /** Needs no upload: it is stored as sent. */
  storedAsSent?: true;
  /** Value of `is_qr_evrak` that saving writes. */
  isQrEvrak?: boolean;
}

/** Counters of the electronic documents, and what these are called. Each has a companion for the document numbers. */
export const E_DOCUMENT_NAMES = {
  seri_earsiv: 'E-Arşiv',
  seri_efatura: 'E-Fatura',
  seri_eirsaliye: 'E-İrsaliye',
} as const;
export const E_DOCUMENT_KEYS = Object.keys(E_DOCUMENT_NAMES) as (keyof typeof E_DOCUMENT_NAMES)[];
// An invoice must not go out under a made-up series.
const E_DOCUMENTS = { seri_earsiv: '', seri_efatura: '', seri_eirsaliye: '' };

const stored = <Key extends string = never>(
  tip: O_EVRAK_TIPI,
  uploadStep: number,
  uploadText: Text | null,
  series: Readonly<Record<Key, string>>,
  particular: Partial<StoredKind> = {},
): StoredKind<Key> => ({
  uniqueAmong: [tip],
  numberFields: ['seri_no', 'sira_no'],
  emptyColumns: [],
  stampsTime: true,
  ...particular,
  tip,
  uploadStep,
  uploadText,
  series,
});

const T = O_EVRAK_TIPI;
const SALE = { seri_satis: 'FAT', seri_iade: 'IAD', ...E_DOCUMENTS };
/** They are numbered by the same counters. */
const INVOICED = [T.SATIS, T.TAHSILATLI_SATIS, T.PAZARYERI_IADE];
const SOLD = { invoice: 'Satış' };
const BOUGHT = { invoice: 'Alış' };

/**
 * The storage table: type text, upload step and its name, counters with their series, and what differs
 * from the usual.
 */
export const storedAs = {
  TEKLIF: stored(T.TEKLIF, 24, 'Teklifler', { seri_teklif: 'TEK' }),
  FIRMA_SIPARIS: stored(
    T.FIRMA_SIPARIS,
    18,
    { tr: 'Siparişler', en: 'Orders' },
    { seri_siparis: 'SIP' },
    // Those of quotations.
    { deliversOrders: true, mailedAs: { tr: 'Firma Sipariş', en: 'Customer Order' } },
  ),
  SATIS: stored(T.SATIS, 17, { tr: 'Satışlar', en: 'Sales' }, SALE, {
    stock: OUT_RETURNS_IN,
    movesBalance: true,
    asksToBeSentFirst: true,
    movesContainers: true,
    keyField: 'seri_kaynak',
    uniqueAmong: INVOICED,
    secondNumber: 'returnLines',
    statement: SOLD,
    mailedAs: words.sale,
    deviceFields: ['secilen_fiyat_tanimi'],
  }),
  TAHSILATLI_SATIS: stored(T.TAHSILATLI_SATIS, 22, 'Tahsilatlı Satışlar', SALE, {
    stock: OUT_RETURNS_IN,
    movesBalance: true,
    statement: { ...SOLD, payments: 'Tahsilat' },
    keyField: 'seri_kaynak',
    uniqueAmong: INVOICED,
    secondNumber: 'collection',
    deviceFields: ['iki_sekmede'],
  }),
  PLANLI_SATIS: stored(
    T.PLANLI_SATIS,
    12,
    { tr: 'Satış Planlı', en: 'Planned Sales' },
    // Collected on the payment terminal it takes the number of a plain sale.
    { seri_planli_satis: 'SATP', seri_satis: SALE.seri_satis, ...E_DOCUMENTS },
    {
      counter: { copied: true },
      deliversOrders: true,
      stock: OUT_RETURNS_IN,
      movesBalance: true,
      movesContainers: true,
      keyField: 'seri_kaynak',
      statement: SOLD,
      mailedAs: { tr: 'Planlı Satış', en: 'Planned Sales' },
    },
  ),

  TAHSILAT: stored(
    T.TAHSILAT,
    19,
    { tr: 'Tahsilatlar', en: 'Receipts' },
    { seri_tahsilat: 'TAH' },
    {
      movesBalance: true,
      statement: { payments: 'Tahsilat' },
      mailedAs: words.receipt,
    },
  ),
  TEDIYE: stored(
    T.TEDIYE,
    20,
    { tr: 'Tediyeler', en: 'Payments' },
    { seri_tediye: 'TED' },
    {
      movesBalance: true,
      statement: { payments: 'Tediye' },
      mailedAs: words.paying,
    },
  ),

  SATINALMA_SIPARIS: stored(
    T.SATINALMA_SIPARIS,
    13,
    { tr: 'Satınalma Sipariş', en: 'Purchasing Order' },
    { seri_satinalmasiparis: 'SASP' },
    { mailedAs: { tr: 'Satın Alma', en: 'Purchasing' } },
  ),
  PLANSIZ_MALKABUL: stored(
    T.PLANSIZ_MALKABUL,
    10,
    { tr: 'Malkabul Plansız', en: 'Unplanned Acceptance of Goods' },
    { seri_plansiz_malkabul: 'MKBPZ', ...E_DOCUMENTS },
    {
      stock: IN_RETURNS_OUT,
      movesBalance: true,
      keyField: 'seri_kaynak',
      statement: BOUGHT,
      mailedAs: { tr: 'Plansız Malkabul', en: 'Unplanned Goods Acceptance' },
    },
  ),
  PLANLI_MALKABUL: stored(
    T.PLANLI_MALKABUL,
    11,
    { tr: 'Malkabul Planlı', en: 'Planned Acceptance of Goods' },
    { seri_planli_malkabul: 'MKBPL' },
    {
      deliversOrders: true,
      stock: IN_RETURNS_OUT,
      movesBalance: true,
      statement: BOUGHT,
      mailedAs: { tr: 'Planlı Malkabul', en: 'Planned Goods Acceptance' },
    },
  ),

  DEPO_SEVK: stored(
    T.DEPO_SEVK,
    15,
    { tr: 'Depo Sevk', en: 'Warehouse Shipment' },
    { seri_aracyukle: 'ARY', seri_aracbosalt: 'ARB', seri_plansiz_deposevk: 'DSPZ' },
    { stock: BETWEEN_WAREHOUSES, asksToBeSentFirst: true, keyField: 'islem_tipi' },
  ),
  PLANLI_DEPO_SEVK: stored(
    T.PLANLI_DEPO_SEVK,
    16,
    { tr: 'Depo Sevk Planlı', en: 'Planned Warehouse Delivery' },
    { seri_planli_deposevk: 'DSPL' },
    { deliversOrders: true, stock: BETWEEN_WAREHOUSES, deviceFields: ['siparis_depo'] },
  ),
  SUBE_SIPARIS: stored(
    T.SUBE_SIPARIS,
    8,
    { tr: 'Şube Sipariş', en: 'Branch Order' },
    { seri_subesiparis: 'SUSP' },
    { carriesCustomer: true },
  ),
  SUBE_SIPARIS_TESLIM: stored(
    T.SUBE_SIPARIS_TESLIM_ONAY,
    27,
    'Şube Sipariş Teslim Onay',
    {},
    { deliversOrders: true, mikrov16: true, uniqueAmong: [], stampsTime: false },
  ),
  DEPO_SAYIM: stored(
    T.DEPO_SAYIM,
    21,
    { tr: 'Depo Sayım', en: 'Warehouse Count' },
    {},
    {
      mikrov16: true,
      asksToBeSentFirst: true,
      listsBackups: true,
      lastNumberKey: 'hafiza_sayim_evrak_no',
      uniqueAmong: [],
      numberFields: ['sayim_evrak_no', 'sayim_sira_no'],
      emptyColumns: ['evrakBelgeNo', 'evrakCariKodu'],
      isQrEvrak: false,
    },
  ),
  SARF_EVRAK: stored(
    T.SARF_EVRAK,
    26,
    'Sarf Evrak',
    { seri_sarfevrak: 'SRF' },
    {
      counter: { toldAs: 'seri_sarf_evrak' },
      listsBackups: true,
      collisionEmptiesBelgeNo: true,
      emptyColumns: ['evrakBelgeNo', 'evrakCariKodu'],
    },
  ),

  PAZARYERI_SATIS: stored(
    T.PAZARYERI_SATIS,
    25,
    null,
    { seri_pazaryeri_satis: 'PSAT', ...E_DOCUMENTS },
    {
      deliversOrders: true,
      keyField: 'seri_kaynak',
      collisionEmptiesBelgeNo: true,
      emptyColumns: ['evrakCariKodu'],
      deviceFields: ['eksik_satir_var'],
    },
  ),
  PAZARYERI_IADE: stored(
    T.PAZARYERI_IADE,
    28,
    null,
    { seri_iade: SALE.seri_iade },
    {
      keyField: 'seri_kaynak',
      uniqueAmong: [],
      secondNumber: 'given',
      deviceFields: ['eksik_satir_var'],
    },
  ),
  /** A marketplace sale that the customer's checkout code has completed. */
  PAZARYERI_QR: stored(
    T.PAZARYERI_SATIS,
    25,
    null,
    {},
    {
      keyField: 'seri_kaynak',
      uniqueAmong: [],
      numberFields: null,
      emptyColumns: ['evrakCariKodu'],
      stampsTime: false,
      storedAsSent: true,
      isQrEvrak: true,
    },
  ),
};

/** A counter that numbers documents. */
export type SeriesKey = {
  [Kind in keyof typeof storedAs]: keyof (typeof storedAs)[Kind]['series'];
}[keyof typeof storedAs];

/** One entry for each type text, by which rows and uploads know their kind. */
export const storedKinds: ReadonlyMap<O_EVRAK_TIPI, StoredKind> = new Map(
  Object.values<StoredKind>(storedAs)
    .filter(({ storedAsSent }) => !storedAsSent)
    .map((kind) => [kind.tip, kind]),
);

/** The types of the kinds that fit. */
export const typesWhere = (fits: (kind: StoredKind) => unknown): O_EVRAK_TIPI[] =>
  [...storedKinds.values()].filter(fits).map(({ tip }) => tip);

/**
 * Those that bear a document number which this company gives. What is bought has its supplier's, who may write his
 * alike, and a payment or an order may name an invoice by it.
 */
export const ISSUED_TYPES = typesWhere(
  ({ series, stock }) => E_DOCUMENT_KEYS.some((key) => key in series) && stock !== IN_RETURNS_OUT,
);
