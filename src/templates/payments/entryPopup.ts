/*
 * Asks for one payment entry in a form and resolves with it once the caller's `faults` finds
 * nothing wrong. `firstValues` turns the given settings into plain strings, the fields write into
 * that one `values` object, and `entryOf` builds the stored entry from it when the user confirms.
 * After a fault the popup stays open with everything that was typed. Which fields appear depends
 * on the currencies, the boxes and the cheque flag in the given settings.
 */
import { html, nothing } from 'lit-html';
import { fromField, toField } from '../../base/numbers';
import { KURUS } from '../../domain/money';
import type { PaymentEntry } from '../../domain/payments';
import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import { type CachedData, cachedData } from '../../store/referenceCache';
import { confirmBar } from '../../ui/actionBar';
import { showAlert } from '../../ui/dialogs';
import {
  dateField,
  formFields,
  noteField,
  numberField,
  selectField,
  textField,
} from '../../ui/fields';
import { oneAtATime } from '../../ui/guard';
import { navbar } from '../../ui/navbar';
import { openPopup } from '../../ui/popup';
import type { EntryFaults } from './entryChecks';
import { texts } from './texts';
import './entryPopup.less';

/**
 * What the caller settles beforehand. None of it is changed here; what the user types lives in
 * `values`.
 */
interface EntryPopup {
  odemehareket_baslik: string;
  cinsi: number;
  /**
   * Only a suggestion: the user can overwrite it in the reference field.
   */
  ref_kodu: string;
  /**
   * The due date to begin with, unless `vade_kilit` is set and there is a box to take it from.
   */
  curdate: string;
  /** The due date is that of the chosen box. */
  vade_kilit: boolean;
  /**
   * 0 leaves the amount field empty instead of showing a zero.
   */
  meblag_deger: number;
  /** Undefined: the entry names no currency at all. */
  dovizler: CachedData['DOVIZ'] | undefined;
  /** Asks for account number, cheque number and place of issue. */
  cek_gosterilsin: boolean;
  /** The box of the entry when there are no `kasalar` to choose from. */
  kasa: string;
  /**
   * The first one is chosen at the start.
   */
  kasalar: readonly { kasa_kodu: string; kasa_adi: string; kasa_vade: string }[];
  faults: EntryFaults;
}

/**
 * Values are strings throughout, as the fields read and write them. The first box and its due date
 * are filled in here, because `write` of the box field runs only after the user has made a choice.
 */
function firstValues({ kasalar: [box], dovizler = [], ...given }: EntryPopup) {
  // The company's main currency comes first, then TL, then whatever the list begins with. With
  // none of them the id is '' and matches no currency later.
  const doviz =
    cachedData.ANA_DOVIZ ?? dovizler.find(({ sembol }) => sembol === 'TL') ?? dovizler[0];
  return {
    odhrk_referans: given.ref_kodu,
    odhrk_vade: given.vade_kilit && box ? box.kasa_vade : given.curdate,
    odhrk_meblag: given.meblag_deger ? toField(given.meblag_deger) : '',
    odeme_dovizcinsi: String(doviz?.id ?? ''),
    odhrk_hesapno: '',
    odhrk_cekno: '',
    odhrk_kasideyeri: '',
    odhrk_aciklama: '',
    islemkasasi: box?.kasa_kodu ?? given.kasa,
  };
}

type Values = ReturnType<typeof firstValues>;

/** Typed texts are stored in capitals, by the rules of no language: i becomes I. */
function entryOf({ cinsi, dovizler }: EntryPopup, values: Values): PaymentEntry {
  // Ids are compared as strings, because the field holds its choice as text.
  const doviz = dovizler?.find(({ id }) => String(id) === values.odeme_dovizcinsi);
  // Without `dovizler` the entry gets no currency fields. With a list but no match it gets 'TL' at
  // a rate of 1 and no `doviz_cinsi`; with a match it gets all three, the rate turned into a
  // number.
  return {
    cinsi,
    referans: values.odhrk_referans.toUpperCase(),
    vade: values.odhrk_vade,
    kasa: values.islemkasasi,
    meblag: fromField(values.odhrk_meblag, KURUS).toUpperCase(),
    aciklama: values.odhrk_aciklama.toUpperCase(),
    hesapno: values.odhrk_hesapno.toUpperCase(),
    cekno: values.odhrk_cekno.toUpperCase(),
    kasideyeri: values.odhrk_kasideyeri.toUpperCase(),
    ...(doviz && { doviz_cinsi: values.odeme_dovizcinsi }),
    ...(dovizler && {
      doviz_sembol: doviz?.sembol ?? 'TL',
      kur_carpani: doviz ? Number(doviz.carpan) : 1,
    }),
  };
}

/** Asks for one payment entry until it has no fault; nothing when the user cancels. */
export function odemehareket_popup(given: EntryPopup): Promise<PaymentEntry | undefined> {
  // The empty default serves only the drawing. `entryOf` is handed `given` itself, where undefined
  // still means that no currency is named.
  const { dovizler = [], kasalar, vade_kilit } = given;
  const values = firstValues(given);
  // Binds a field to its place in `values`. The value is read at each drawing, so a redraw shows
  // what was typed or set last.
  const field = (id: keyof Values, label: Text) => ({
    id,
    label: ceviriGetir(label),
    value: values[id],
    // No redraw here: the input already shows what the user typed.
    write: (value: string) => {
      values[id] = value;
    },
  });
  const text = (id: keyof Values, label: Text) =>
    textField({ ...field(id, label), placeholder: ceviriGetir(label), capitals: true });
  const currency = () =>
    selectField({
      ...field('odeme_dovizcinsi', 'Döviz Cinsi'),
      options: dovizler.map(({ id, sembol }) => ({ value: id, text: sembol })),
      search: { id: 'doviz-smart-selector', hint: 'Döviz Ara' },
    });
  const cheque = () => [
    text('odhrk_hesapno', texts.accountNumber),
    text('odhrk_cekno', texts.chequeNumber),
    text('odhrk_kasideyeri', texts.placeOfIssue),
  ];

  return openPopup<PaymentEntry>(
    (popup) => {
      const box = () =>
        selectField({
          ...field('islemkasasi', texts.cashBox),
          options: kasalar.map(({ kasa_kodu, kasa_adi }) => ({ value: kasa_kodu, text: kasa_adi })),
          // Replaces the plain `write`, since a box can also set the due date, and that other
          // field shows it only after a redraw.
          write: (code) => {
            values.islemkasasi = code;
            const chosen = kasalar.find(({ kasa_kodu }) => kasa_kodu === code);
            // With an unlocked date the user's own choice must stay, so a change of box leaves it
            // alone.
            if (vade_kilit && chosen) values.odhrk_vade = chosen.kasa_vade;
            popup.redraw();
          },
        });
      const kasa_hareket_ekle = oneAtATime(async () => {
        // Built afresh at each attempt, so the checks see exactly what would be handed back.
        const entry = entryOf(given, values);
        const faults = given.faults(entry);
        if (faults.length === 0) popup.close(entry);
        else await showAlert(faults.map((fault) => ceviriGetir(fault)).join('\n'));
      });
      // Most entries need nothing but their amount.
      popup.onShow(() => popup.el.querySelector<HTMLInputElement>('#odhrk_meblag')?.focus());

      return () => html`
      <div class="page payment-entry">
        ${navbar({ title: given.odemehareket_baslik })}
        ${confirmBar(popup, words.add, kasa_hareket_ekle, { coloured: true })}
        <div class="page-content">
          ${formFields(
            text('odhrk_referans', texts.reference),
            dateField({ ...field('odhrk_vade', texts.due), locked: vade_kilit }),
            numberField({
              ...field('odhrk_meblag', texts.amount),
              placeholder: ceviriGetir(texts.amount),
              decimals: KURUS,
            }),
            dovizler.length > 0 ? currency() : nothing,
            given.cek_gosterilsin ? cheque() : nothing,
            noteField({
              ...field('odhrk_aciklama', words.explanation),
              placeholder: ceviriGetir(words.explanation),
            }),
            kasalar.length > 0 ? box() : nothing,
          )}
        </div>
      </div>
    `;
    },
    { asksOnLeave: true },
  );
}
