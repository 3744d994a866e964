/** What a design and a printer are bound to. */
export interface PrintTarget {
  /** How the user's design bindings name it. */
  hedef_yazici: number;
  /** Its printer is stored under this word with `_yazici_tipi`, `_yazici_adi`, `_yazici_adresi`. */
  keys: string;
}

/** The targets that have one printer each. */
export const PRINT_TARGETS = {
  fatura: { hedef_yazici: 0, keys: 'yazici_fatura' },
  faturaIade: { hedef_yazici: 1, keys: 'yazici_fatura_iade' },
  irsaliye: { hedef_yazici: 2, keys: 'yazici_irsaliye' },
  irsaliyeIade: { hedef_yazici: 3, keys: 'yazici_irsaliye_iade' },
  malkabul: { hedef_yazici: 4, keys: 'yazici_malkabul' },
  siparis: { hedef_yazici: 5, keys: 'yazici_siparis' },
  makbuz: { hedef_yazici: 6, keys: 'yazici_makbuz' },
  subesiparis: { hedef_yazici: 15, keys: 'yazici_subesiparis' },
  teklif: { hedef_yazici: 17, keys: 'yazici_teklif' },
  tsatis: { hedef_yazici: 18, keys: 'yazici_tsatis' },
  /** Its design is built in. */
  sevkOnizleme: { hedef_yazici: -1, keys: 'yazici_depo_sevk_onizleme' },
} as const satisfies Record<string, PrintTarget>;

/** Transfers have a design and a printer for each group; the printers stand in one stored record. */
export const TRANSFER_GROUPS = { hedef_yazici: 7, key: 'deposevk_yazici_ayarlari' } as const;

/** The print kind codes. A return has the code of its kind, and is told by its record. */
export const PRINT_KIND = {
  FATURA: 0,
  IRSALIYE: 1,
  TAHSILAT: 2,
  DEPOSEVK: 4,
  MALKABUL: 5,
  SIPARIS: 11,
  TEDIYE: 22,
  SUBE_SIPARIS: 44,
  FIRMA_SIPARIS: 45,
  TEKLIF: 47,
  TAHSILATLI_SATIS: 48,
} as const;
