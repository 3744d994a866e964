import { formatYYYYMMDD } from '../../src/base/dates';
import { kurus } from './money';
import type { Walker } from './walk';

/* What a company asks for its goods, drawn at random, and what a customer therefore pays. No code of the terminal. */

export interface Article {
  code: string;
  vat: 0 | 1 | 8 | 20;
  /** Share of the VAT that the buyer withholds, in percent. */
  withheld?: number;
  /** Each of its units goes out in a crate. */
  isCrated?: true;
}

export interface Unit {
  article: Article;
  name: string;
  /** As its barcode has it. */
  spelled: string;
  size: number;
  barcode: string;
}

const CHEESE: Article = { code: 'CHEESE', vat: 1 };
const SODA: Article = { code: 'SODA', vat: 20, isCrated: true };
const FLOUR: Article = { code: 'FLOUR', vat: 8, withheld: 50 };
export const ARTICLES = [CHEESE, SODA, FLOUR] as const;

export const CRATE: Unit = {
  article: { code: 'CRATE', vat: 0 },
  name: 'ADET',
  spelled: 'ADET',
  size: 1,
  barcode: '990000000000',
};
/** Of each article the base unit comes first. */
export const UNITS: readonly Unit[] = (
  [
    [CHEESE, 'KG', 'kg', 1],
    [CHEESE, 'GRAM', 'Gram', 0.001],
    [SODA, 'ADET', 'ADET', 1],
    [SODA, 'KOLİ', 'koli\u0307', 12],
    [FLOUR, 'ADET', 'ADET', 1],
    [FLOUR, 'PAKET', 'PAKET ', 6],
  ] as const
).map(([article, name, spelled, size], n) => ({
  article,
  name,
  spelled,
  size,
  barcode: `99000000000${n + 1}`,
}));

/** The default list, and those that a sale can be switched to. The last has no price for a crate. */
export const LISTS = [1, 2, 3] as const;
/** Its own warehouse comes before the main one. */
export const [OWN, MAIN] = ['4', '1'] as const;
/** By their numbers. Nobody knows any other. */
export const RATES: Readonly<Record<number, number>> = { 1: 1, 2: 41.8537 };
const UNKNOWN = 77;

interface Asked {
  stok_kodu: string;
  depo_kodu: string;
  doviz_kur_no: number;
  fiyat: number;
  kdv_dahil: string;
}
interface Listed extends Asked {
  sira_no: number;
}
interface Agreed extends Asked {
  /** Days from now. */
  until: number;
}

/** What a unit costs, in its own currency. Undefined: somebody has to say it. */
export interface Price {
  amount: number;
  rate: number;
}

export class PriceBook {
  readonly lists: Listed[] = [];
  private readonly agreements: Agreed[] = [];

  constructor(private readonly walker: Walker) {
    for (const { code } of ARTICLES) {
      for (const sira_no of LISTS) {
        // It hides no other price beside it.
        const unread = { ...this.draw(code, MAIN), doviz_kur_no: UNKNOWN, sira_no };
        if (walker.below(4) === 0) this.lists.push(unread);
        this.lists.push({ ...this.draw(code, MAIN), sira_no });
        if (walker.below(3) === 0) this.lists.push({ ...this.draw(code, OWN), sira_no });
      }
      const ends = [0, 3, 40].slice(walker.below(6));
      for (const until of ends) {
        const agreed = this.draw(code, walker.oneOf([OWN, MAIN]));
        if (walker.below(5) === 0) agreed.doviz_kur_no = UNKNOWN;
        this.agreements.push({ ...agreed, until });
      }
    }
    for (const sira_no of LISTS.slice(0, 2)) {
      const crate = { ...this.draw(CRATE.article.code, MAIN), doviz_kur_no: 1 };
      this.lists.push({ ...crate, fiyat: kurus(crate.fiyat), sira_no });
    }
  }

  private draw(stok_kodu: string, depo_kodu: string): Asked {
    const { below, oneOf } = this.walker;
    return {
      stok_kodu,
      depo_kodu,
      doviz_kur_no: oneOf([1, 1, 2]),
      fiyat: Number(
        (oneOf([0.35, 7.95, 13.883, 31.74, 164, 1250.4]) + below(100) / 100).toFixed(3),
      ),
      kdv_dahil: oneOf(['true', 'false']),
    };
  }

  /** Some days come with a time. All have begun on the same one. */
  get conditions() {
    const day = (from: number) => {
      const date = new Date();
      date.setDate(date.getDate() + from);
      return formatYYYYMMDD(date) + this.walker.oneOf(['', ' 00:00:00', ' 08:30:00']);
    };
    return this.agreements.map(({ until, ...agreed }) => ({
      ...agreed,
      basla_tarih: day(-5),
      bitis_tarih: day(until),
    }));
  }

  /** What was agreed counts before any list, and of several agreements the one that ends first. */
  priceOf({ article, size }: Unit, list: number, isRetail: boolean): Price | undefined {
    const ownFirst = (a: Asked, b: Asked) =>
      Number(b.depo_kodu === OWN) - Number(a.depo_kodu === OWN);
    const isIts = ({ stok_kodu }: Asked) => stok_kodu === article.code;
    const [agreed] = this.agreements
      .filter(isIts)
      .sort((a, b) => ownFirst(a, b) || a.until - b.until);
    const inList = (no: number) =>
      this.lists
        .filter((row) => isIts(row) && row.sira_no === no && row.doviz_kur_no !== UNKNOWN)
        .sort(ownFirst)[0];
    const asked: Asked | undefined = agreed ?? inList(list) ?? inList(LISTS[0]);
    const rate = RATES[asked?.doviz_kur_no ?? 0];
    if (!asked || rate === undefined) return undefined;
    const withVat = 1 + article.vat / 100;
    const isWithVat = asked.kdv_dahil === 'true';
    const factor = isWithVat === isRetail ? 1 : isRetail ? withVat : 1 / withVat;
    return { amount: Number((kurus(asked.fiyat * factor) * size).toFixed(8)), rate };
  }
}
