import { O_EVRAK_TIPI } from './enums';

/** How the documents of a kind are stored, numbered and sent. All else about it is in `kinds/`. */
export interface StoredKind {
  /** Type text of its rows, and what the upload goes by. */
  tip: O_EVRAK_TIPI;
  /** Data type under which it is uploaded. */
  uploadStep: number;
  /** The counters that can number it. Empty: no counter moves. */
  numberingKeys: readonly string[];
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
  /** The figures on the device that are ahead of the server's until it has been sent. */
  moves?: 'stock' | 'balance' | 'both';
  /** Columns without a value. */
  emptyColumns: readonly ('evrakBelgeNo' | 'evrakCariKodu')[];
  /** Saving writes the time into `evrak_saat`. */
  stampsTime: boolean;
  /** Header fields that only this device needs: they are not uploaded. */
  deviceFields?: readonly string[];
  /** Needs no upload: it is stored as sent. */
  storedAsSent?: true;
  /** Value of `is_qr_evrak` that saving writes. */
  isQrEvrak?: boolean;
}

/** Counters of the electronic documents. Each has a companion for the document numbers. */
export const E_DOCUMENT_KEYS = ['seri_earsiv', 'seri_efatura', 'seri_eirsaliye'] as const;

const stored = (
  tip: O_EVRAK_TIPI,
  uploadStep: number,
  numberingKeys: readonly string[],
  particular: Partial<StoredKind> = {},
): StoredKind => ({
  tip,
  uploadStep,
  numberingKeys,
  uniqueAmong: [tip],
  numberFields: ['seri_no', 'sira_no'],
  emptyColumns: [],
  stampsTime: true,
  ...particular,
});

const T = O_EVRAK_TIPI;
const SALE_KEYS = ['seri_satis', 'seri_iade', ...E_DOCUMENT_KEYS];

/** The storage table: type text, upload step, counters, and what differs from the usual. */
export const storedAs = {
  TEKLIF: stored(T.TEKLIF, 24, ['seri_teklif']),
  FIRMA_SIPARIS: stored(T.FIRMA_SIPARIS, 18, ['seri_siparis']),
  SATIS: stored(T.SATIS, 17, SALE_KEYS, {
    moves: 'both',
    keyField: 'seri_kaynak',
    secondNumber: 'returnLines',
  }),
  TAHSILATLI_SATIS: stored(T.TAHSILATLI_SATIS, 22, SALE_KEYS, {
    moves: 'both',
    keyField: 'seri_kaynak',
    uniqueAmong: [T.SATIS, T.TAHSILATLI_SATIS],
    secondNumber: 'collection',
  }),
  // Collected on the payment terminal it takes the number of a plain sale.
  PLANLI_SATIS: stored(
    T.PLANLI_SATIS,
    12,
    ['seri_planli_satis', 'seri_satis', ...E_DOCUMENT_KEYS],
    { moves: 'both', keyField: 'seri_kaynak' },
  ),

  TAHSILAT: stored(T.TAHSILAT, 19, ['seri_tahsilat'], { moves: 'balance' }),
  TEDIYE: stored(T.TEDIYE, 20, ['seri_tediye'], { moves: 'balance' }),

  SATINALMA_SIPARIS: stored(T.SATINALMA_SIPARIS, 13, ['seri_satinalmasiparis']),
  PLANLI_MALKABUL: stored(T.PLANLI_MALKABUL, 11, ['seri_planli_malkabul'], { moves: 'both' }),
  PLANSIZ_MALKABUL: stored(T.PLANSIZ_MALKABUL, 10, ['seri_plansiz_malkabul', ...E_DOCUMENT_KEYS], {
    moves: 'both',
    keyField: 'seri_kaynak',
  }),

  DEPO_SEVK: stored(
    T.DEPO_SEVK,
    15,
    ['seri_aracyukle', 'seri_aracbosalt', 'seri_plansiz_deposevk'],
    { moves: 'stock', keyField: 'islem_tipi' },
  ),
  PLANLI_DEPO_SEVK: stored(T.PLANLI_DEPO_SEVK, 16, ['seri_planli_deposevk'], {
    moves: 'stock',
    deviceFields: ['siparis_depo'],
  }),
  SUBE_SIPARIS: stored(T.SUBE_SIPARIS, 8, ['seri_subesiparis']),
  SUBE_SIPARIS_TESLIM: stored(T.SUBE_SIPARIS_TESLIM_ONAY, 27, [], {
    uniqueAmong: [],
    stampsTime: false,
  }),
  DEPO_SAYIM: stored(T.DEPO_SAYIM, 21, [], {
    lastNumberKey: 'hafiza_sayim_evrak_no',
    uniqueAmong: [],
    numberFields: ['sayim_evrak_no', 'sayim_sira_no'],
    emptyColumns: ['evrakBelgeNo', 'evrakCariKodu'],
    isQrEvrak: false,
  }),
  SARF_EVRAK: stored(T.SARF_EVRAK, 26, ['seri_sarfevrak'], {
    collisionEmptiesBelgeNo: true,
    emptyColumns: ['evrakBelgeNo', 'evrakCariKodu'],
  }),

  PAZARYERI_SATIS: stored(T.PAZARYERI_SATIS, 25, ['seri_pazaryeri_satis', ...E_DOCUMENT_KEYS], {
    keyField: 'seri_kaynak',
    collisionEmptiesBelgeNo: true,
    emptyColumns: ['evrakCariKodu'],
  }),
  PAZARYERI_IADE: stored(T.PAZARYERI_IADE, 28, ['seri_iade'], {
    keyField: 'seri_kaynak',
    uniqueAmong: [],
    secondNumber: 'given',
  }),
  /** A marketplace sale that the customer's checkout code has completed. */
  PAZARYERI_QR: stored(T.PAZARYERI_SATIS, 25, [], {
    keyField: 'seri_kaynak',
    uniqueAmong: [],
    numberFields: null,
    emptyColumns: ['evrakCariKodu'],
    stampsTime: false,
    storedAsSent: true,
    isQrEvrak: true,
  }),
} as const;

/** One entry for each type text, by which rows and uploads know their kind. */
export const storedKinds: ReadonlyMap<O_EVRAK_TIPI, StoredKind> = new Map(
  Object.values(storedAs)
    .filter(({ storedAsSent }) => !storedAsSent)
    .map((kind) => [kind.tip, kind]),
);
