/*
 * Settles the colour, size and unit that a label still leaves open, and expands it into the labels
 * to print. With nothing to ask it expands at once; otherwise a popup shows one select field for
 * each open kind. The fields write into the map chosen, from which the prices are looked up again
 * and, on confirming, the final choice is built.
 */
import { html } from 'lit-html';
import { fixed } from '../../base/numbers';
import { userNumber } from '../../domain/user';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { expandLabel, type Labels } from '../../print/labels/expand';
import type { GroupDesigns } from '../../print/labels/groups';
import { inUnit, type LabelValues } from '../../print/labels/lookup';
import { breaksOf, isOpen, type Variant } from '../../print/labels/variants';
import { stokDepodakiMiktarGetir } from '../../store/stock/stockFigures';
import { birimlerGetir } from '../../store/stock/units';
import { confirmBar } from '../../ui/actionBar';
import { facts } from '../../ui/facts';
import { formFields, selectField } from '../../ui/fields';
import { oneAtATime } from '../../ui/guard';
import { navbar } from '../../ui/navbar';
import { openPopup } from '../../ui/popup';
import { showRefusal } from './refusals';
import { texts } from './texts';
import './chooser.less';

const ALL_SIZES = { value: '0', text: 'Bütün Bedenler' };

/** The labels to print, after asking for what is still open. Nothing when the user cancels. */
export async function etiket_islem_ok(
  values: LabelValues,
  designs: GroupDesigns,
): Promise<Labels | undefined> {
  const { stok, pricedIn } = values;
  // A kind that is not open gives an empty list and so is never asked. The numbers become text
  // because the choice is kept and compared as text.
  const offered = (kind: Variant) =>
    [...(isOpen(values, kind) ? breaksOf(stok, kind) : [])].map(([n, text]) => ({
      value: String(n),
      text,
    }));
  const sizes = offered('size');
  const units = values.isUnitOpen ? birimlerGetir(stok).map(({ adi }) => adi) : [];
  const options = {
    colour: offered('colour'),
    size: sizes.length > 0 ? [...sizes, ALL_SIZES] : [],
    unit: units.map((text) => ({ value: text, text })),
  };
  const asked = (['colour', 'size', 'unit'] as const).filter((key) => options[key].length > 0);
  if (asked.length === 0) return expandLabel(values, designs, {});

  // Each kind starts on its first option, so confirming without a change is a full choice.
  // ALL_SIZES stands last, so the first real size is the default.
  const chosen = new Map(asked.map((key) => [key, options[key][0]?.value ?? '']));
  // With sizes 1, 2 and 3, a chosen '2' gives [2] and a chosen '0' gives [1, 2, 3]. Kinds that
  // were not asked stay undefined.
  const choice = () => {
    const size = chosen.get('size');
    const wanted = sizes.filter(({ value }) => size === value || size === ALL_SIZES.value);
    return {
      colour: Number(chosen.get('colour')) || undefined,
      sizes: size ? wanted.map(({ value }) => Number(value)) : undefined,
      unit: chosen.get('unit'),
    };
  };
  // Fetched once before the popup opens; a change of unit renews the prices but not this quantity.
  const { miktar } = await stokDepodakiMiktarGetir(stok.stok_kodu ?? '', pricedIn.depo);
  const price = (value: number) => fixed(value, userNumber('ondalik_basamak_fiyat'));

  let { prices } = await inUnit(values, chosen.get('unit') ?? '');

  return openPopup<Labels>((popup) => {
    const field = (key: (typeof asked)[number]) =>
      selectField({
        id: `etiket-${key}`,
        label: ceviriGetir(texts[key]),
        value: chosen.get(key) ?? '',
        options: options[key],
        // The choice is stored before the wait, because inUnit takes the unit from the map and a
        // confirmation in the meantime must already see it. Redrawing comes last, when the new
        // prices are there.
        write: async (value) => {
          chosen.set(key, value);
          ({ prices } = await inUnit(values, chosen.get('unit') ?? ''));
          popup.redraw();
        },
      });
    // Only a success closes the popup. A refusal is shown and leaves it open, so the user can
    // choose something else.
    const confirm = oneAtATime(() =>
      expandLabel(values, designs, choice()).then(popup.close, showRefusal),
    );
    return () => html`
      <div class="page">
        ${navbar({ title: ceviriGetir(texts.printLabel) })}
        ${confirmBar(popup, words.print, confirm)}
        <div class="page-content">
          ${facts([
            { label: ceviriGetir(texts.name), value: stok.stok_adi ?? '' },
            {
              label: ceviriGetir(texts.price),
              value: price(prices.fiyat),
              look: 'number label-price',
            },
            { label: ceviriGetir(texts.oldPrice), value: price(prices.eskifiyat), look: 'number' },
            {
              label: ceviriGetir(texts.inWarehouse),
              value: fixed(miktar, userNumber('ondalik_basamak_miktar')),
              look: 'number',
            },
          ])}
          ${formFields(asked.map(field))}
        </div>
      </div>
    `;
  });
}
