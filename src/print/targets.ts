/** What a design and a printer are bound to. */
export interface PrintTarget {
  /** How the user's design bindings name it. */
  hedef_yazici: number;
  /** Its printer is stored under this word with `_yazici_tipi`, `_yazici_adi`, `_yazici_adresi`. */
  keys: string;
  /** Its row in the printer settings. */
  label: string;
}

/** The targets that have one printer each. */
export const PRINT_TARGETS = {
  fatura: { hedef_yazici: 0, keys: 'yazici_fatura', label: 'Fatura Yazıcısı' },
  faturaIade: { hedef_yazici: 1, keys: 'yazici_fatura_iade', label: 'İade Fatura Yazıcısı' },
  irsaliye: { hedef_yazici: 2, keys: 'yazici_irsaliye', label: 'İrsaliye Yazıcısı' },
  irsaliyeIade: {
    hedef_yazici: 3,
    keys: 'yazici_irsaliye_iade',
    label: 'İade İrsaliye Yazıcısı',
  },
  malkabul: { hedef_yazici: 4, keys: 'yazici_malkabul', label: 'Malkabul Yazıcısı' },
  siparis: { hedef_yazici: 5, keys: 'yazici_siparis', label: 'Sipariş Yazıcısı' },
  makbuz: { hedef_yazici: 6, keys: 'yazici_makbuz', label: 'Makbuz Yazıcısı' },
  subesiparis: { hedef_yazici: 15, keys: 'yazici_subesiparis', label: 'Şube Sipariş Yazıcısı' },
  teklif: { hedef_yazici: 17, keys: 'yazici_teklif', label: 'Teklif Yazıcısı' },
  tsatis: { hedef_yazici: 18, keys: 'yazici_tsatis', label: 'Tahsilatlı Satış Yazıcısı' },
  /** Its design is built in. */
  sevkOnizleme: {
    hedef_yazici: -1,
    keys: 'yazici_depo_sevk_onizleme',
    label: 'Depo Sevk Ön İzleme',
  },
} as const satisfies Record<string, PrintTarget>;

/** Transfers have a design and a printer for each group; the printers stand in one stored record. */
export const TRANSFER_GROUPS = { hedef_yazici: 7, key: 'deposevk_yazici_ayarlari' } as const;

export interface Print {
  /** How scripts and the last printed document name it. */
  code: number;
  /** How messages name it. */
  name: string;
  target: PrintTarget;
  /** For a design that is no template. */
  layout: 'invoice' | 'collection' | 'payment' | 'transfer';
  /** Where its returns go, if elsewhere. They have its code, and are told by their record. */
  returns?: { name: string; target: PrintTarget };
}

const T = PRINT_TARGETS;

const prints = {
  FATURA: {
    code: 0,
    name: 'Fatura',
    target: T.fatura,
    layout: 'invoice',
    returns: { name: 'İade Faturası', target: T.faturaIade },
  },
  IRSALIYE: {
    code: 1,
    name: 'İrsaliye',
    target: T.irsaliye,
    layout: 'invoice',
    returns: { name: 'İade İrsaliyesi', target: T.irsaliyeIade },
  },
  TAHSILAT: { code: 2, name: 'Makbuz', target: T.makbuz, layout: 'collection' },
  MALKABUL: { code: 5, name: 'Malkabul', target: T.malkabul, layout: 'invoice' },
  SIPARIS: { code: 11, name: 'Sipariş', target: T.siparis, layout: 'invoice' },
  TEDIYE: { code: 22, name: 'Makbuz', target: T.makbuz, layout: 'payment' },
  SUBE_SIPARIS: { code: 44, name: 'Şube Sipariş', target: T.subesiparis, layout: 'transfer' },
  FIRMA_SIPARIS: { code: 45, name: 'Firma Sipariş', target: T.siparis, layout: 'transfer' },
  TEKLIF: { code: 47, name: 'Teklif', target: T.teklif, layout: 'transfer' },
  TAHSILATLI_SATIS: { code: 48, name: 'Tahsilatlı Satış', target: T.tsatis, layout: 'transfer' },
} as const satisfies Record<string, Print>;

export const printOf = (code: number): Print | undefined =>
  Object.values<Print>(prints).find((print) => print.code === code);

type Coded = Readonly<Record<keyof typeof prints, number>>;

/** The codes of all that is printed. Transfers go by group. */
export const PRINT_KIND = {
  DEPOSEVK: 4,
  ...(Object.fromEntries(Object.entries(prints).map(([key, { code }]) => [key, code])) as Coded),
};
