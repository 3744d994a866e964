import { O_EVRAK_TIPI } from './enums';

/*
 * What is particular to each kind of document. Everything that handles documents reads it here; a new
 * kind is a new entry.
 */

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
export type MODUL_TIP = (typeof MODUL_TIP)[keyof typeof MODUL_TIP];

/** How a document is stored, numbered and sent. Payments, which have no lines, have this much. */
export interface StoredKind {
  /** Type text of its rows, and what the upload goes by. */
  tip: O_EVRAK_TIPI;
  /** Data type under which it is uploaded. */
  uploadStep: number;
  /** Its first page, where customer, series and number are chosen. */
  startPage: string;
  listPage: string;
  /**
   * The counters that can number it. A document with `keepsKey` names its own in `seri_kaynak`, a
   * transfer by its `islem_tipi`; the others have one. Empty: no counter moves.
   */
  numberingKeys: readonly string[];
  /** It says in `seri_kaynak` which counter numbered it. */
  keepsKey: boolean;
  /** The key-value entry that keeps its last number where no counter does. */
  lastNumberKey: string | null;
  /** Types among which its series and number must be unique; empty: it keeps the number it has. */
  uniqueAmong: readonly O_EVRAK_TIPI[];
  /** A document that gets another number loses its `belge_no` too. */
  collisionEmptiesBelgeNo: boolean;
  /** Header fields of its series and number; none: both columns stay empty texts. */
  numberFields: readonly [seri: string, sira: string] | null;
  /**
   * Its second series and number: the next return number when it has return lines, those that it
   * brings along in `iade_seri` and `iade_sira_no`, or those of the collection stored with it.
   */
  secondNumber: 'returnLines' | 'given' | 'collection' | null;
  /** Columns without a value. */
  emptyColumns: readonly ('evrakBelgeNo' | 'evrakCariKodu')[];
  /** Saving writes the time into `evrak_saat`. */
  stampsTime: boolean;
  /** Needs no upload: it is stored as sent. */
  storedAsSent: boolean;
  /** Value of `is_qr_evrak` that saving writes; null: none. */
  isQrEvrak: boolean | null;
}

/** Which way a quantity or a balance goes when a normal document and when a return is saved. */
export interface Signs {
  normal: 1 | -1;
  iade: 1 | -1;
}

/** What the list editor shows of a kind, and offers for it. */
export interface EditorFacts {
  title: string;
  /** Can be priced from another list, where the user has no price sources of his own. */
  switchesPriceList?: true;
  /** A customer with an agreed range gets nothing else: other barcodes are not found. */
  keepsToRange?: true;
  /** Where the user is set so, stocks that its warehouse has none of are not offered. */
  offersStockInHand?: true;
  /** It is paid before it is completed: the editor alone can't do that. */
  collects?: true;
  /** Unless it is a return itself, goods that come back can stand among those it sells. */
  takesBack?: true;
}

export interface DocumentKind extends StoredKind {
  modul_tip: MODUL_TIP;
  /** In the warehouse `depoid`; a transfer goes from `depoid_kaynak` to `depoid_hedef`. */
  stock: Signs | 'transfer' | null;
  /** Of the customer, by an invoice; a dispatch note moves none. */
  balance: Signs | null;
  /** The column of `STOK_DEPO_DETAYLARI` that closes a warehouse to it. */
  stoppedBy: 'satisdursun' | 'sipdursun' | 'malkabuldursun' | null;
  /** Lines with the price 0 keep it from being completed, unless its options allow them. */
  checksZeroPrices: boolean;
  /** Where leaving it unsaved leads; null: to the page before. */
  cancelPage: string | null;
  /** Leaving it unsaved also forgets the orders it was made from. */
  cancelForgetsOrders: boolean;
  editor: EditorFacts;
}

/** Counters of the electronic documents. Each has a companion for the document numbers. */
export const E_DOCUMENT_KEYS = ['seri_earsiv', 'seri_efatura', 'seri_eirsaliye'] as const;

const OUT: Signs = { normal: -1, iade: -1 };
const IN: Signs = { normal: 1, iade: 1 };
const OUT_RETURNS_IN: Signs = { normal: -1, iade: 1 };
const IN_RETURNS_OUT: Signs = { normal: 1, iade: -1 };

type Particular<Kind, Given extends keyof Kind> = Pick<Kind, Given> & Partial<Kind>;

function stored(
  kind: Particular<StoredKind, 'tip' | 'uploadStep' | 'startPage' | 'listPage' | 'numberingKeys'>,
): StoredKind {
  return {
    keepsKey: false,
    lastNumberKey: null,
    uniqueAmong: [kind.tip],
    collisionEmptiesBelgeNo: false,
    numberFields: ['seri_no', 'sira_no'],
    secondNumber: null,
    emptyColumns: [],
    stampsTime: true,
    storedAsSent: false,
    isQrEvrak: null,
    ...kind,
  };
}

function document(
  kind: Parameters<typeof stored>[0] & Particular<DocumentKind, 'modul_tip'>,
): DocumentKind {
  return {
    stock: null,
    balance: null,
    stoppedBy: null,
    checksZeroPrices: false,
    cancelPage: kind.startPage,
    cancelForgetsOrders: false,
    editor: { title: '' },
    ...stored(kind),
    ...kind,
  };
}

const customerOrder = document({
  modul_tip: MODUL_TIP.FIRMA_SIPARIS,
  tip: O_EVRAK_TIPI.FIRMA_SIPARIS,
  uploadStep: 18,
  startPage: '/zpages/pelmor_satis/firmasiparis/firmasiparissecim/',
  listPage: '/zpages/pelmor_satis/firmasiparis/firmasiparis/',
  numberingKeys: ['seri_siparis'],
  stoppedBy: 'sipdursun',
  checksZeroPrices: true,
  editor: { title: 'Yeni Firma Sipariş', keepsToRange: true },
});

const marketplaceSale = document({
  modul_tip: MODUL_TIP.PAZARYERI_SATIS,
  tip: O_EVRAK_TIPI.PAZARYERI_SATIS,
  uploadStep: 25,
  startPage: '/zpages/pelmor_depo/satispazaryeri/satispazaryerionline/',
  listPage: '/zpages/pelmor_depo/satispazaryeri/satispazaryeri/',
  numberingKeys: ['seri_pazaryeri_satis', ...E_DOCUMENT_KEYS],
  keepsKey: true,
  collisionEmptiesBelgeNo: true,
  emptyColumns: ['evrakCariKodu'],
  stoppedBy: 'satisdursun',
  checksZeroPrices: true,
  cancelPage: null,
  cancelForgetsOrders: true,
});

export const documentKinds: Readonly<Record<MODUL_TIP, DocumentKind>> = {
  [MODUL_TIP.TEKLIF]: document({
    modul_tip: MODUL_TIP.TEKLIF,
    tip: O_EVRAK_TIPI.TEKLIF,
    uploadStep: 24,
    startPage: '/zpages/pelmor_satis/teklif/teklifsecim/',
    listPage: '/zpages/pelmor_satis/teklif/teklif/',
    numberingKeys: ['seri_teklif'],
    stoppedBy: 'sipdursun',
    editor: { title: 'Yeni Teklif', keepsToRange: true },
  }),
  [MODUL_TIP.PLANLI_SIPARIS]: {
    ...customerOrder,
    modul_tip: MODUL_TIP.PLANLI_SIPARIS,
    editor: { title: 'Yeni Firma Sipariş' },
  },
  [MODUL_TIP.FIRMA_SIPARIS]: customerOrder,
  [MODUL_TIP.PLANLI_SATIS]: document({
    modul_tip: MODUL_TIP.PLANLI_SATIS,
    tip: O_EVRAK_TIPI.PLANLI_SATIS,
    uploadStep: 12,
    startPage: '/zpages/pelmor_depo/satisplanli/satisplanlisecim/',
    listPage: '/zpages/pelmor_depo/satisplanli/satisplanli/',
    // Collected on the payment terminal it takes the number of a plain sale.
    numberingKeys: ['seri_planli_satis', 'seri_satis', ...E_DOCUMENT_KEYS],
    keepsKey: true,
    stock: OUT,
    balance: IN,
    stoppedBy: 'satisdursun',
    checksZeroPrices: true,
    cancelPage: '/zpages/pelmor_depo/satisplanli/satisplanlionline/',
    cancelForgetsOrders: true,
    editor: { title: 'Yeni Planlı Satış' },
  }),
  [MODUL_TIP.SATINALMA_SIPARIS]: document({
    modul_tip: MODUL_TIP.SATINALMA_SIPARIS,
    tip: O_EVRAK_TIPI.SATINALMA_SIPARIS,
    uploadStep: 13,
    startPage: '/zpages/pelmor_depo/satinalmasiparis/satinalmasiparissecim/',
    listPage: '/zpages/pelmor_depo/satinalmasiparis/satinalmasiparis/',
    numberingKeys: ['seri_satinalmasiparis'],
    stoppedBy: 'sipdursun',
    editor: { title: 'Yeni Satınalma Sipariş' },
  }),
  [MODUL_TIP.PLANLI_MALKABUL]: document({
    modul_tip: MODUL_TIP.PLANLI_MALKABUL,
    tip: O_EVRAK_TIPI.PLANLI_MALKABUL,
    uploadStep: 11,
    startPage: '/zpages/pelmor_depo/malkabulplanli/malkabulplanlisecim/',
    listPage: '/zpages/pelmor_depo/malkabulplanli/malkabulplanli/',
    numberingKeys: ['seri_planli_malkabul'],
    stock: IN,
    balance: OUT,
    stoppedBy: 'malkabuldursun',
    checksZeroPrices: true,
    cancelPage: '/zpages/pelmor_depo/malkabulplanli/malkabulplanlionline/',
    editor: { title: 'Yeni Planlı Malkabul' },
  }),
  [MODUL_TIP.PLANSIZ_MALKABUL]: document({
    modul_tip: MODUL_TIP.PLANSIZ_MALKABUL,
    tip: O_EVRAK_TIPI.PLANSIZ_MALKABUL,
    uploadStep: 10,
    startPage: '/zpages/pelmor_depo/malkabulplansiz/malkabulplansizsecim/',
    listPage: '/zpages/pelmor_depo/malkabulplansiz/malkabulplansiz/',
    numberingKeys: ['seri_plansiz_malkabul', ...E_DOCUMENT_KEYS],
    keepsKey: true,
    stock: IN_RETURNS_OUT,
    balance: OUT_RETURNS_IN,
    stoppedBy: 'malkabuldursun',
    editor: { title: 'Yeni Plansız Malkabul' },
  }),
  [MODUL_TIP.PAZARYERI_SATIS]: marketplaceSale,
  [MODUL_TIP.DEPO_SAYIM]: document({
    modul_tip: MODUL_TIP.DEPO_SAYIM,
    tip: O_EVRAK_TIPI.DEPO_SAYIM,
    uploadStep: 21,
    startPage: '/zpages/deposayim/deposayimislem/',
    listPage: '/zpages/deposayim/deposayim/',
    numberingKeys: [],
    lastNumberKey: 'hafiza_sayim_evrak_no',
    uniqueAmong: [],
    numberFields: ['sayim_evrak_no', 'sayim_sira_no'],
    emptyColumns: ['evrakBelgeNo', 'evrakCariKodu'],
    isQrEvrak: false,
  }),
  [MODUL_TIP.SARF_EVRAK]: document({
    modul_tip: MODUL_TIP.SARF_EVRAK,
    tip: O_EVRAK_TIPI.SARF_EVRAK,
    uploadStep: 26,
    startPage: '/zpages/pelmor_depo/sarfevrak/sarfevrakislem/',
    listPage: '/zpages/pelmor_depo/sarfevrak/sarfevrak/',
    numberingKeys: ['seri_sarfevrak'],
    collisionEmptiesBelgeNo: true,
    emptyColumns: ['evrakBelgeNo', 'evrakCariKodu'],
  }),
  [MODUL_TIP.SATIS]: document({
    modul_tip: MODUL_TIP.SATIS,
    tip: O_EVRAK_TIPI.SATIS,
    uploadStep: 17,
    startPage: '/zpages/pelmor_satis/satis/satissecim/',
    listPage: '/zpages/pelmor_satis/satis/satis/',
    numberingKeys: ['seri_satis', 'seri_iade', ...E_DOCUMENT_KEYS],
    keepsKey: true,
    secondNumber: 'returnLines',
    stock: OUT_RETURNS_IN,
    balance: IN_RETURNS_OUT,
    stoppedBy: 'satisdursun',
    checksZeroPrices: true,
    editor: {
      title: 'Yeni Satış',
      offersStockInHand: true,
      switchesPriceList: true,
      keepsToRange: true,
      takesBack: true,
    },
  }),
  [MODUL_TIP.DEPO_SEVK]: document({
    modul_tip: MODUL_TIP.DEPO_SEVK,
    tip: O_EVRAK_TIPI.DEPO_SEVK,
    uploadStep: 15,
    startPage: '/zpages/deposevk/deposevksecim/',
    listPage: '/zpages/deposevk/deposevk/',
    // In the order of DEPO_SEVK_ISLEM_TIPI, which begins with 1.
    numberingKeys: ['seri_aracyukle', 'seri_aracbosalt', 'seri_plansiz_deposevk'],
    stock: 'transfer',
  }),
  [MODUL_TIP.PLANLI_DEPO_SEVK]: document({
    modul_tip: MODUL_TIP.PLANLI_DEPO_SEVK,
    tip: O_EVRAK_TIPI.PLANLI_DEPO_SEVK,
    uploadStep: 16,
    startPage: '/zpages/pelmor_depo/deposevkplanli/deposevkplanlisecim/',
    listPage: '/zpages/pelmor_depo/deposevkplanli/deposevkplanli/',
    numberingKeys: ['seri_planli_deposevk'],
    stock: 'transfer',
    cancelPage: '/zpages/pelmor_depo/deposevkplanli/deposevkplanlionline/',
  }),
  [MODUL_TIP.TAHSILATLI_SATIS]: document({
    modul_tip: MODUL_TIP.TAHSILATLI_SATIS,
    tip: O_EVRAK_TIPI.TAHSILATLI_SATIS,
    uploadStep: 22,
    startPage: '/zpages/pelmor_satis/tahsilatlisatis/tahsilatlisatissecim/',
    listPage: '/zpages/pelmor_satis/tahsilatlisatis/tahsilatlisatis/',
    numberingKeys: ['seri_satis', 'seri_iade', ...E_DOCUMENT_KEYS],
    keepsKey: true,
    uniqueAmong: [O_EVRAK_TIPI.SATIS, O_EVRAK_TIPI.TAHSILATLI_SATIS],
    secondNumber: 'collection',
    stock: OUT_RETURNS_IN,
    // Of the total less what was collected with it.
    balance: IN_RETURNS_OUT,
    stoppedBy: 'satisdursun',
    checksZeroPrices: true,
    editor: { title: 'Yeni Tahsilatlı Satış', collects: true },
  }),
  [MODUL_TIP.SUBE_SIPARIS]: document({
    modul_tip: MODUL_TIP.SUBE_SIPARIS,
    tip: O_EVRAK_TIPI.SUBE_SIPARIS,
    uploadStep: 8,
    startPage: '/zpages/pelmor_depo/subesiparis/subesiparissecim/',
    listPage: '/zpages/pelmor_depo/subesiparis/subesiparis/',
    numberingKeys: ['seri_subesiparis'],
  }),
  [MODUL_TIP.SUBE_SIPARIS_TESLIM]: document({
    modul_tip: MODUL_TIP.SUBE_SIPARIS_TESLIM,
    tip: O_EVRAK_TIPI.SUBE_SIPARIS_TESLIM_ONAY,
    uploadStep: 27,
    startPage: '/zpages/pelmor_depo/subeteslimonay/subeteslimonayonline/',
    listPage: '/zpages/pelmor_depo/subeteslimonay/subeteslimonay/',
    numberingKeys: [],
    uniqueAmong: [],
    stampsTime: false,
  }),
};

/** Documents of the marketplace screens that are stored in another way than the sale. */
export const marketplaceVariants = {
  iade: {
    ...marketplaceSale,
    tip: O_EVRAK_TIPI.PAZARYERI_IADE,
    uploadStep: 28,
    numberingKeys: ['seri_iade'],
    uniqueAmong: [],
    collisionEmptiesBelgeNo: false,
    secondNumber: 'given',
    emptyColumns: [],
  },
  /** A sale that the customer's checkout code has completed. */
  qr: {
    ...marketplaceSale,
    numberingKeys: [],
    uniqueAmong: [],
    numberFields: null,
    stampsTime: false,
    storedAsSent: true,
    isQrEvrak: true,
  },
} as const satisfies Record<string, DocumentKind>;

export const paymentKinds = {
  tahsilat: stored({
    tip: O_EVRAK_TIPI.TAHSILAT,
    uploadStep: 19,
    startPage: '/zpages/pelmor_satis/tahsilat/tahsilatsecim/',
    listPage: '/zpages/pelmor_satis/tahsilat/tahsilat/',
    numberingKeys: ['seri_tahsilat'],
  }),
  tediye: stored({
    tip: O_EVRAK_TIPI.TEDIYE,
    uploadStep: 20,
    startPage: '/zpages/pelmor_satis/tediye/tediyesecim/',
    listPage: '/zpages/pelmor_satis/tediye/tediye/',
    numberingKeys: ['seri_tediye'],
  }),
} as const;

/** One entry for each type text, by which rows and uploads know their kind. */
export const storedKinds: ReadonlyMap<O_EVRAK_TIPI, StoredKind> = new Map(
  [...Object.values(documentKinds), marketplaceVariants.iade, ...Object.values(paymentKinds)].map(
    (kind) => [kind.tip, kind],
  ),
);
