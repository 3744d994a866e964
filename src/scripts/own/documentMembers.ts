import { CollectedSaleDocument } from '../../document/collectedSale';
import { BaseDocument } from '../../document/document';
import { getirBakiyeGuncellemeBatch } from '../../document/movements';
import { type DocumentOptions, withDefaults } from '../../document/options';
import { openDocument } from '../../flow/editor';

/* What scripts find on a document besides what the application itself needs there. */

const STANDARD = withDefaults({});
const OPTIONS = Object.keys(STANDARD) as (keyof DocumentOptions)[];

/** Scripts may write yes and no as numbers or their texts, and what is a number as yes or no. */
export function setOptions<Options extends Partial<DocumentOptions>>(
  options: Options,
  given: Readonly<Partial<Record<keyof DocumentOptions, unknown>>>,
): Options {
  for (const name of OPTIONS) {
    const value = given[name];
    if (value === undefined) continue;
    const isYes = Boolean(value) && Number(value) !== 0;
    Object.assign(options, {
      [name]: typeof STANDARD[name] === 'boolean' ? isYes : Number(value) || 0,
    });
  }
  return options;
}

const optionOf = (name: keyof DocumentOptions): PropertyDescriptor => ({
  get(this: BaseDocument) {
    return this.options?.[name];
  },
  set(this: BaseDocument, value: unknown) {
    const before = this.options[name];
    setOptions(this.options, { [name]: value });
    // Its screen follows the totals, and shows then what may be done from now on.
    if (this.options[name] !== before) this.dipToplamHesapla();
  },
});

interface FirstFigures {
  /** By the codes of stocks, in base units. */
  ilk_miktarlar: Readonly<Record<string, number>>;
  ilk_yekun: number;
}

const figuresOf = (document: BaseDocument): FirstFigures => ({
  ilk_miktarlar: Object.fromEntries(
    document.stok_listesi.map(({ stok_kodu }) => [
      stok_kodu,
      document.stokListeMiktarGetir(stok_kodu),
    ]),
  ),
  ilk_yekun: document.dip_toplam.yekun,
});

const firstFigures = new WeakMap<BaseDocument, FirstFigures>();

/** For a document that no editor has opened. */
export const keepFirstFigures = (document: BaseDocument): void =>
  void firstFigures.set(document, figuresOf(document));

/** What a document held when it was opened; a new one nothing. */
function firstOf(document: BaseDocument): FirstFigures {
  const before = openDocument?.draft === document ? openDocument.before : undefined;
  if (before instanceof BaseDocument) return figuresOf(before);
  return firstFigures.get(document) ?? { ilk_miktarlar: {}, ilk_yekun: 0 };
}

/** Leads to the payments, on the device or its terminal. */
Object.defineProperty(CollectedSaleDocument.prototype, 'tahsilatEkraninaGec', {
  async value(this: CollectedSaleDocument) {
    if (openDocument?.draft === this) await openDocument.kind.editor.next?.run(openDocument);
  },
});

Object.defineProperties(BaseDocument.prototype, {
  ...Object.fromEntries(OPTIONS.map((name) => [name, optionOf(name)])),
  ilk_miktarlar: {
    get(this: BaseDocument) {
      return firstOf(this).ilk_miktarlar;
    },
  },
  ilk_yekun: {
    get(this: BaseDocument) {
      return firstOf(this).ilk_yekun;
    },
  },
  /** What books its stock and balance, or takes back all that it has booked. */
  getirBakiyeGuncellemeBatch: {
    value(this: BaseDocument, is_delete?: boolean) {
      const { applied = this.applied } = openDocument?.draft === this ? openDocument : {};
      const now = this.effects();
      const statements = is_delete
        ? getirBakiyeGuncellemeBatch(now)
        : getirBakiyeGuncellemeBatch(applied, now);
      return statements.map(({ sql, args }) => [sql, args]);
    },
  },
});
