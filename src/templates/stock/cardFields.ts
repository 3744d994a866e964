import type { TemplateResult } from 'lit-html';
import { userNumber, vergi_bilgileri } from '../../domain/user';
import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import { cachedData } from '../../store/referenceCache';
import { unitNames } from '../../store/stock/cards';
import { type StockGroup, stok_gruplari_getir } from '../../store/stock/stockGroups';
import { UNITS, type UnitNo } from '../../store/stock/units';
import { numberField, selectField, textField } from '../../ui/fields';
import type { Option } from '../../ui/select';
import { type CardForm, emptyCardForm } from './cardRecords';
import { groupOption } from './stockGroup';
import { texts } from './texts';
import './cardFields.less';

/** What the selects of the card forms offer. */
export interface CardChoices {
  units: Option[];
  groups: StockGroup[];
}

export async function cardChoices(): Promise<CardChoices> {
  const [names, groups] = await Promise.all([unitNames(), stok_gruplari_getir()]);
  return { units: names.map((value) => ({ value, text: value })), groups };
}

/** The tax table begins with "no tax", and from this rate on it holds taxes that are no VAT. */
const FIRST_OTHER_TAX = 26;

export function db_stok_vergi_liste(): Option[] {
  const taxes = Object.entries(vergi_bilgileri).slice(1);
  const end = taxes.findIndex(([, rate]) => Number(rate) === FIRST_OTHER_TAX);
  return taxes
    .slice(0, end < 0 ? undefined : end)
    .map(([value, rate]) => ({ value, text: `%${rate}` }));
}

const baseUnits = ({ units }: CardChoices): Option[] =>
  units.length > 0 ? units : [{ value: 'Adet', text: ceviriGetir(texts.piece) }];

/** The form of a new card, each select on its first option. */
export function newCardForm(choices: CardChoices): CardForm {
  const vat = String(db_stok_vergi_liste()[0]?.value ?? '');
  const birim1_adi = String(baseUnits(choices)[0]?.value);
  return { ...emptyCardForm(), perakende_kdv: vat, toptan_kdv: vat, birim1_adi };
}

/** The fields of a card, which write into `form`. */
export function cardFields(form: CardForm, choices: CardChoices, redraw: () => void) {
  const field = (id: keyof CardForm, label: Text, locked = false) => ({
    id,
    label: ceviriGetir(label),
    locked,
    value: form[id],
    write: (value: string) => {
      if (id === 'stok_ana_grup_kodu') form.stok_alt_grup_kodu = '';
      form[id] = value;
      redraw();
    },
  });
  const text = (...args: Parameters<typeof field>) =>
    textField({ ...field(...args), capitals: true });
  const amount = (...args: Parameters<typeof field>) =>
    numberField({ ...field(...args), decimals: true });
  const price = (...args: Parameters<typeof field>) =>
    numberField({ ...field(...args), decimals: userNumber('ondalik_basamak_fiyat') });
  /** A stored value that is not on offer is shown too, so that a save keeps it. */
  const select = (id: keyof CardForm, label: Text, offered: Option[], locked = false) => {
    const isOffered = offered.some(({ value }) => String(value) === form[id]);
    const rate = id.endsWith('_kdv') ? vergi_bilgileri[form[id]] : undefined;
    const stored = { value: form[id], text: rate === undefined ? form[id] : `%${rate}` };
    const options = isOffered ? offered : [stored, ...offered];
    return selectField({ ...field(id, label, locked), options });
  };

  const unitName = (n: UnitNo, locked = false) =>
    select(
      `birim${n}_adi`,
      ceviriGetir(texts.unitName).replace('#', String(n)),
      n === 1
        ? baseUnits(choices)
        : [{ value: '', text: ceviriGetir(texts.none) }, ...choices.units],
      locked,
    );
  const groups = () => {
    const main = choices.groups.find((it) => it.ana_grup_kodu === form.stok_ana_grup_kodu);
    const subGroups = (main ?? choices.groups[0])?.alt_gruplar ?? [];
    return [
      select(
        'stok_ana_grup_kodu',
        texts.mainGroup,
        choices.groups.map((it) => groupOption(it.ana_grup_kodu, it.ana_grup_adi)),
      ),
      select(
        'stok_alt_grup_kodu',
        texts.subGroup,
        subGroups.map((it) => groupOption(it.alt_grup_kodu, it.alt_grup_adi)),
      ),
    ];
  };
  const pricing = () => [
    select(
      'doviz_kur_no',
      texts.currency,
      cachedData.DOVIZ.map(({ kur_no, kur_adi }) => ({ value: kur_no, text: kur_adi })),
    ),
    price('fiyat', texts.priceWithVat),
    select('perakende_kdv', texts.retailVat, db_stok_vergi_liste()),
    select('toptan_kdv', texts.wholesaleVat, db_stok_vergi_liste()),
  ];

  return {
    field,
    amount,
    price,
    quick: (): TemplateResult[] => [text('stok_adi', words.stockName), ...pricing(), unitName(1)],
    /** `stored` is the card that is edited: the units that it has stay as they are. */
    full: (stored?: CardForm, isCodeOpen = !stored): TemplateResult[] => [
      text('stok_kodu', words.stockCode, !isCodeOpen),
      text('stok_adi', words.stockName),
      ...groups(),
      ...pricing(),
      ...UNITS.flatMap((n) => {
        const isFixed = stored !== undefined && (n === 1 || stored[`birim${n}_adi`] !== '');
        return [
          unitName(n, isFixed),
          amount(`birim${n}_katsayi`, texts.factor, isFixed || n === 1),
        ];
      }),
      select('iskonto_yapilamaz', texts.discountAllowed, [
        { value: 0, text: ceviriGetir(texts.yes) },
        { value: 1, text: ceviriGetir(texts.no) },
      ]),
      amount('iskd', texts.discount),
    ],
  };
}
