/*
 * Draws the fields of the popup that adds a stock line, and wires them to one mutable form.
 * createPopup hands openAddPopup a function that builds the fields, and the smaller functions
 * below return parts of that template. Inputs write straight into the form; a change that other
 * fields depend on is followed by popup.redraw, and a choice that looks up a price redraws after
 * its promise has settled. Document options and rules, and the class of the form, decide which
 * parts appear.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import type { Numeral } from '../../base/numbers';
import { formatNumeric } from '../../base/numbers';
import type { BaseDocument } from '../../document/document';
import { isReturn } from '../../document/types';
import { userNumber } from '../../domain/user';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { cachedData } from '../../store/referenceCache';
import { dbErrorHandler } from '../../ui/dialogs';
import { facts } from '../../ui/facts';
import { oneAtATime } from '../../ui/guard';
import { type Option, optionsOf, searchLink } from '../../ui/select';
import { weighingTools } from '../weighing/weighingTools';
import { openAddPopup } from './addPopup';
import type { EntryStock } from './lineEntry';
import { asksQuantity, type Currency, type SiparisFormu, StokFormu } from './lineForm';
import { hasPriceAnalysis, showPriceAnalysis } from './priceAnalysis';
import { quantityField, unitButtons } from './quantityFields';
import { texts } from './texts';
import { getRenkBedenVal } from './variants';
import './linePopup.less';

/**
 * Code tells the two apart with instanceof StokFormu, so that class is imported as a value and
 * SiparisFormu as a type only.
 */
type Form = StokFormu | SiparisFormu;

export interface LinePopup {
  stok: EntryStock;
  /** In the document's warehouse. */
  miktar: number;
  rezerve_miktar: number;
  /**
   * One instance for the life of the popup: createPopup takes it once, and the handlers change it
   * in place.
   */
  form: Form;
  /** The quantity is known; only a price is missing. */
  lacksPrice?: boolean;
  /** Adds what the form holds; true when the line was added. */
  ekle(): Promise<boolean>;
}

const typedIn = (event: Event): string => (event.target as HTMLInputElement).value;

/** Opens the line popup and resolves when it is shown. */
export function createPopup(document: BaseDocument, line: LinePopup): Promise<void> {
  // ekle is passed on without its object, so an implementation can't rely on this.
  const { form, ekle, stok } = line;
  const showsQuantity = asksQuantity();
  return openAddPopup((popup) => {
    /** Follows a choice that looks a price up. */
    const fiyatla = async (sorgu: Promise<void>) => {
      // The redraw follows a failed lookup too, once dbErrorHandler has returned, so the fields
      // show what the form holds by then.
      await sorgu.catch(dbErrorHandler);
      popup.redraw();
    };
    const takePrice = (fiyat: string, doviz: Currency) => {
      form.fiyatSec(fiyat, doviz);
      popup.redraw();
    };
    const analyse = oneAtATime(async () => {
      const picked = await showPriceAnalysis(document, stok.stok_kodu ?? '');
      // Nothing is picked after a failure, a close or a missing choice, and the form then keeps
      // its price.
      if (picked) takePrice(picked.fiyat, picked.doviz);
    });
    // The right to the analysis is not enough: a document that hides its prices hides the button
    // as well.
    const showsAnalysis = hasPriceAnalysis(document) && document.options.fiyat_gosterilsin;
    const analysis = html`<button type="button" class="button button-outline" @click=${analyse}>F. Analiz</button>`;
    return {
      stok,
      add: ekle,
      takePrice: document.options.fiyat_degistirebilsin ? takePrice : undefined,
      // Called anew for a redraw, so it reads the units and the price from the form as they are
      // then, while showsQuantity and showsAnalysis stay as they were at opening. The explanation
      // has no value binding, so a redraw leaves the typed text alone.
      fields: () => html`
        <div class="line-fields">
          ${showsQuantity ? quantity(document, line, popup.redraw) : nothing}
          ${weighingTools(form, showsQuantity, popup.redraw)}
          ${unitButtons(form.birimler, form.birim, (birim) => {
            form.birimDegistir(birim);
            popup.redraw();
          })}
          ${document.options.fiyat_gosterilsin ? price(document, line, fiyatla) : nothing}
          ${showsAnalysis ? analysis : nothing}
          ${form instanceof StokFormu && form.fiyatTanimiSecilir ? priceLists(form, fiyatla) : nothing}
          ${takesBack(document) ? returnLine(form) : nothing}
          <label class="line-field">
            <span class="label">${ceviriGetir(words.explanation)}</span>
            <input
              type="text"
              autocomplete="off"
              enterkeyhint="done"
              @input=${(event: Event) => {
                form.aciklama = typedIn(event);
              }}
            />
          </label>
          ${about(form)}
        </div>
      `,
    };
  });
}

/**
 * On a return document the lines are not marked one by one, and a rule left undefined counts as
 * no.
 */
const takesBack = ({ rules, evrak }: BaseDocument): boolean =>
  rules.takesBack === true && !isReturn(evrak);

function quantity(
  { options, rules }: BaseDocument,
  { form, miktar, rezerve_miktar }: LinePopup,
  redraw: () => void,
): TemplateResult {
  const figure = (sign: string, value: number) =>
    html`<span>(${sign} : ${formatNumeric(value)})</span>`;
  return quantityField({
    miktar: form.miktar,
    isLocked: rules.locksQuantities === true,
    figures: [
      options.depodaki_miktar_gosterilsin ? figure('DM', miktar) : nothing,
      options.rezerve_miktar_gosterilsin ? figure('RM', rezerve_miktar) : nothing,
    ],
    // Gets typed text and the results of the step buttons alike. Without the redraw those buttons
    // would go on counting from the old quantity.
    write: (text) => {
      form.miktar = text;
      redraw();
    },
  });
}

/** A select with a link that searches its options. */
const selection = (
  id: string,
  label: string,
  options: readonly Option[],
  chosen: Numeral,
  choose: (value: string) => void,
  isLocked = false,
): TemplateResult => html`
  <div class="line-field">
    <label class="label" for=${id}>${label}</label>
    <div class=${isLocked ? '' : 'searched'}>
      <select id=${id} ?disabled=${isLocked} @change=${(event: Event) => choose(typedIn(event))}>
        <option hidden></option>
        ${optionsOf(options, chosen)}
      </select>
      ${isLocked ? nothing : searchLink(`${id}-search`, `${ceviriGetir(words.search)}: ${label}`)}
    </div>
  </div>
`;

function price(
  document: BaseDocument,
  { form, lacksPrice = false }: LinePopup,
  fiyatla: (sorgu: Promise<void>) => void,
): TemplateResult {
  const { girdi } = form;
  // An entry with a satir is an order line, and the document decides for that line; otherwise the
  // general option does. So with fiyat_degistirebilsin off, an order line's price is still open
  // when takesPrice allows it. The check on girdi comes first because the in operator throws on
  // undefined.
  const mayPrice =
    girdi && 'satir' in girdi
      ? document.takesPrice(girdi.satir)
      : document.options.fiyat_degistirebilsin;
  // A new line chooses its currency; an ordered one has it.
  const sembol = form instanceof StokFormu ? undefined : form.doviz?.sembol;
  // live compares with what the input really holds, so a price set by a lookup replaces typed text
  // even if it equals the last one drawn. The currency select is locked together with the price.
  return html`
  <div class="line-price">
    <label class="line-field">
      <span class="label">${ceviriGetir(words.price)}${sembol ? ` (${sembol})` : ''}</span>
      <input
        type="text"
        class="number"
        inputmode="decimal"
        data-decimals=${userNumber('ondalik_basamak_fiyat')}
        enterkeyhint="done"
        autocomplete="off"
        placeholder=${ceviriGetir(words.price)}
        ?data-first=${lacksPrice}
        ?disabled=${!mayPrice}
        .value=${live(form.fiyat)}
        @input=${(event: Event) => form.fiyatYaz(typedIn(event))}
      />
    </label>
    ${
      form instanceof StokFormu
        ? selection(
            'line-currency',
            'Döviz',
            cachedData.DOVIZ.map(({ kur_no, sembol }) => ({ value: kur_no, text: sembol })),
            form.stok_fiyat.doviz_cinsi,
            (kur_no) => fiyatla(form.dovizDegistir(kur_no)),
            !mayPrice,
          )
        : nothing
    }
  </div>
`;
}

const priceLists = (form: StokFormu, fiyatla: (sorgu: Promise<void>) => void): TemplateResult =>
  selection(
    'line-price-list',
    'Fiyat Tanımı',
    cachedData.FIYAT_TANIMLARI.map(({ id, adi }) => ({ value: id, text: adi })),
    form.fiyat_tanimi,
    (id) => fiyatla(form.fiyatTanimiDegistir(id)),
  );

const returnLine = (form: Form): TemplateResult => html`
  <label class="line-return">
    <input
      type="checkbox"
      .checked=${live(form.iade)}
      @change=${(event: Event) => {
        form.iade = (event.target as HTMLInputElement).checked;
      }}
    />
    İade Satırı?
  </label>
`;

function about({ girdi, barkod }: Form): TemplateResult {
  // An order entry keeps its labels on its satir, a barcode entry on itself. Size M and colour Red
  // give "M / Red", Red alone gives "Red", and with neither the fact is left out.
  const renkBeden = girdi ? getRenkBedenVal('satir' in girdi ? girdi.satir : girdi) : '';
  return facts([
    ...(renkBeden ? [{ label: 'Renk-Beden Bilgisi', value: renkBeden }] : []),
    {
      label: ceviriGetir(words.barcode),
      value: barkod || ceviriGetir(texts.noBarcode),
      look: 'number',
    },
  ]);
}
