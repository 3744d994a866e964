/*
 * Lists the amounts that a day is summed into, each with its label, the entries it adds up and the
 * places that show it. The key of a row names the field of the result: day.ts walks `dayFigures`,
 * sums the matching entries and stores the sum under that key. Labels, sums and the type
 * `DayAmounts` all come from this one table.
 */
import { ODEME_CINSI } from '../../domain/enums';
import { FIRMA_CEKI } from '../../domain/payments';
import type { Text } from '../../languages';
import { words } from '../../languages/words';
import { VERI_TIPI } from '../documents/dailySummary';
import { texts } from './texts';

/** Where a figure may stand beside its column on the page of the end of day. */
type Place = 'summary' | 'summaryPaper' | 'endOfDayPaper';

/** An amount of the day. */
export interface Figure {
  /**
   * A plain string will do as well as an entry of `texts`, as the `summaryName` of the sales
   * shows.
   */
  name: Text;
  /** In the summary, where it is called otherwise there. */
  summaryName?: Text;
  /** On papers, which have room for 10 letters. */
  shortName?: string;
  /** What it adds up. */
  veriTipi: VERI_TIPI;
  /** Of that, only the payment entries of this kind. */
  cinsi?: ODEME_CINSI | typeof FIRMA_CEKI;
  /**
   * Empty is allowed: the figure is still summed and stays in `dayFigures`, but `figuresIn`
   * returns it for no place.
   */
  alsoIn: readonly Place[];
}

const { SATIS, SATIS_IADE, SATINALMA, SATINALMA_IADE, SIPARIS, TAHSILAT, TEDIYE } = VERI_TIPI;
const EVERYWHERE: readonly Place[] = ['summary', 'summaryPaper', 'endOfDayPaper'];

/**
 * The order of the keys is the order of display. Rows with a `cinsi` split up a total that has its
 * own row, so adding all the figures would count payments twice. Cheques paid out are counted by
 * `FIRMA_CEKI`, those received by `ODEME_CINSI.Çek`. With `satisfies` the rows are checked and the
 * keys stay known by name, which `DayAmounts` needs.
 */
const figures = {
  gunluk_satis_tutar: {
    name: words.sale,
    summaryName: 'Satışlar',
    veriTipi: SATIS,
    alsoIn: EVERYWHERE,
  },
  gunluk_satis_iade_tutar: {
    name: texts.salesReturns,
    veriTipi: SATIS_IADE,
    alsoIn: ['summary', 'endOfDayPaper'],
  },
  gunluk_satinalma_tutar: { name: texts.purchasing, veriTipi: SATINALMA, alsoIn: ['summary'] },
  gunluk_satinalma_iade_tutar: {
    name: texts.purchaseReturns,
    veriTipi: SATINALMA_IADE,
    alsoIn: ['summary'],
  },
  gunluk_siparis_tutar: {
    name: texts.order,
    summaryName: texts.orders,
    veriTipi: SIPARIS,
    alsoIn: ['summary', 'summaryPaper'],
  },
  gunluk_tahsilat_tutar: { name: words.receipt, veriTipi: TAHSILAT, alsoIn: EVERYWHERE },
  gunluk_tediye_tutar: { name: words.paying, veriTipi: TEDIYE, alsoIn: EVERYWHERE },
  gunluk_nakit_tahsilat_tutar: {
    name: texts.cashIn,
    shortName: 'Nkt Tah',
    veriTipi: TAHSILAT,
    cinsi: ODEME_CINSI.Nakit,
    alsoIn: ['endOfDayPaper'],
  },
  gunluk_kredikarti_tahsilat_tutar: {
    name: texts.cardIn,
    shortName: 'K.K Tah',
    veriTipi: TAHSILAT,
    cinsi: ODEME_CINSI['Kredi Kartı'],
    alsoIn: ['endOfDayPaper'],
  },
  gunluk_cek_tahsilat_tutar: {
    name: texts.chequeIn,
    shortName: 'Çek Tah',
    veriTipi: TAHSILAT,
    cinsi: ODEME_CINSI.Çek,
    alsoIn: ['endOfDayPaper'],
  },
  gunluk_senet_tahsilat_tutar: {
    name: texts.noteIn,
    veriTipi: TAHSILAT,
    cinsi: ODEME_CINSI.Senet,
    alsoIn: [],
  },
  gunluk_havale_tahsilat_tutar: {
    name: texts.transferIn,
    veriTipi: TAHSILAT,
    cinsi: ODEME_CINSI['Havale Sözü'],
    alsoIn: [],
  },
  gunluk_nakit_tediye_tutar: {
    name: texts.cashOut,
    shortName: 'Nkt Ted',
    veriTipi: TEDIYE,
    cinsi: ODEME_CINSI.Nakit,
    alsoIn: ['endOfDayPaper'],
  },
  gunluk_kredikarti_tediye_tutar: {
    name: texts.cardOut,
    shortName: 'K.K Ted',
    veriTipi: TEDIYE,
    cinsi: ODEME_CINSI['Kredi Kartı'],
    alsoIn: ['endOfDayPaper'],
  },
  gunluk_cek_tediye_tutar: {
    name: texts.chequeOut,
    shortName: 'Çek Ted',
    veriTipi: TEDIYE,
    cinsi: FIRMA_CEKI,
    alsoIn: ['endOfDayPaper'],
  },
  gunluk_senet_tediye_tutar: {
    name: texts.noteOut,
    veriTipi: TEDIYE,
    cinsi: ODEME_CINSI.Senet,
    alsoIn: [],
  },
  gunluk_havale_tediye_tutar: {
    name: texts.transferOut,
    veriTipi: TEDIYE,
    cinsi: ODEME_CINSI['Havale Sözü'],
    alsoIn: [],
  },
} satisfies Record<string, Figure>;

/**
 * A new row above becomes a required field here, and `amountsOf` fills it without a change.
 */
export type DayAmounts = Record<keyof typeof figures, number>;

/** The amounts of a day, in their order: screens and papers read this list. */
export const dayFigures = Object.entries<Figure>(figures).map(([field, figure]) => ({
  field: field as keyof DayAmounts,
  ...figure,
}));

/**
 * Keeps the order of the table: 'summaryPaper' gives sales, orders, receipts and payments.
 */
export const figuresIn = (place: Place) =>
  dayFigures.filter(({ alsoIn }) => alsoIn.includes(place));
