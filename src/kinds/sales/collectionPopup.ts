/*
 * Collects the money for a sale, either on a payment terminal or through entries made on the
 * device. tahsilatEkraninaGec is the way in: it asks the draft whether collecting may start, then
 * collect picks the route. By hand, a popup fills islem_listesi and completes the document from
 * there; on the terminal, entries made by hand are emptied first and the document is completed
 * directly. Both routes change the same draft, whose isCollecting and isOnTerminal flags must be
 * lowered again however the attempt ends.
 */
import { html } from 'lit-html';
import { formatNumeric } from '../../base/numbers';
import type { CollectedSaleDocument } from '../../document/collectedSale';
import { ODEME_CINSI } from '../../domain/enums';
import { inLira } from '../../domain/money';
import { userNumber } from '../../domain/user';
import { evrakTamamla } from '../../flow/complete';
import { noteChange } from '../../flow/draftBackup';
import { sumText } from '../../flow/editor/figures';
import type { OpenDocument } from '../../flow/kind';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { type EntryRules, odemeliste_hareketekle } from '../../templates/payments/addEntry';
import { collectionFaults } from '../../templates/payments/entryChecks';
import { entryList } from '../../templates/payments/entryList';
import { texts as paymentTexts } from '../../templates/payments/texts';
import { confirmBar } from '../../ui/actionBar';
import { askConfirm, showAlert } from '../../ui/dialogs';
import { facts } from '../../ui/facts';
import { oneAtATime } from '../../ui/guard';
import { icon } from '../../ui/icon';
import { navbar } from '../../ui/navbar';
import { openPopup } from '../../ui/popup';
import { texts as receiptTexts } from '../payments/texts';
import { choosesTerminal, needsTerminal } from '../terminal/pairing';
import { paysByHand } from '../terminal/payment';
import './collectionPopup.less';

/** What is still to be collected, in TL. */
export const meblag_getir = ({ unpaid }: CollectedSaleDocument): number => Math.max(unpaid, 0);

export const NOTHING_DUE = 'Tahsil edilecek bir tutar bulunmadığı için ödeme ekleyemezsiniz!';

/** How an entry is taken for what is due now. */
export function entryRules(draft: CollectedSaleDocument): EntryRules {
  // Read once, so the limit, its message and the proposed amount agree. The rules are built anew
  // for each entry and must not be kept for a later one. An unpaid of -5 counts as 0 here.
  const due = meblag_getir(draft);
  const mayExceed = userNumber('yetki_tsat_tahsilat_serbest') !== 0;
  const tooMuch = `Tahsil edilmesi gereken tutardan (${due} TL) daha fazla bir meblağ giremeziniz`;
  return {
    question: paymentTexts.collectionType,
    cek_cinsi: ODEME_CINSI.Çek,
    // With 100 due and no right to exceed it, 100 passes and 100.01 gets the message. An amount
    // that isn't numeric compares as false, so this check alone doesn't stop it.
    faults: (it) =>
      collectionFaults(it, ({ meblag }) => !mayExceed && Number(meblag) > due && tooMuch),
    dovizli: false,
    meblag_deger: due,
    kart_vade_kilit: true,
  };
}

async function tahsilatHareketAc(draft: CollectedSaleDocument): Promise<void> {
  // Holds even for users who may exceed the amount due: they need something open before they can
  // add an entry.
  if (meblag_getir(draft) === 0) return showAlert(NOTHING_DUE);
  const entry = await odemeliste_hareketekle(entryRules(draft));
  if (!entry) return;
  // Pushed into the existing array, because the popup's entryList was handed this very one. A new
  // array in the draft would leave that list showing the old entries.
  draft.islem_listesi.push(entry);
  noteChange(draft);
}

/** Takes the payments on the device. They stay in the document when the user goes back to its lines. */
const stokv2_tahsilat = (document: OpenDocument<CollectedSaleDocument>) =>
  openPopup((popup) => {
    const { draft } = document;
    const { cari_adi = '' } = draft.evrak;
    const entries = entryList(draft.islem_listesi, () => {
      noteChange(draft);
      popup.redraw();
    });
    const add = oneAtATime(() => tahsilatHareketAc(draft), popup.redraw);
    // popup.close is handed on instead of being called here, so the popup isn't closed by the tap
    // itself and the entries stay in view if completion doesn't go through.
    const complete = oneAtATime(() => evrakTamamla(document, popup.close));

    // The popup gets a function, not a finished template: total and amount due are read from the
    // draft again at each redraw, while cari_adi was read once on opening.
    return () => html`
      <div class="page sale-collection">
        ${navbar({ title: ceviriGetir(words.receipt) })}
        ${confirmBar(popup, 'Tahsilat Tamamla', complete)}
        <div class="page-content">
          ${facts([
            { label: ceviriGetir(words.customer), value: cari_adi },
            {
              label: ceviriGetir(receiptTexts.total),
              value: sumText(draft, 'yekun'),
              look: 'number',
            },
            {
              label: 'Tahsil Edilecek Tutar',
              value: `${formatNumeric(meblag_getir(draft), 2)} TL`,
              look: 'number due',
            },
          ])}
          <button type="button" class="button button-outline button-large add" @click=${add}>
            ${icon('plus')}Hareket Ekle
          </button>
          ${entries()}
        </div>
      </div>
    `;
  });

/** A stored sale has been paid: the terminal would charge its customer a second time. */
export const isForTerminal = ({ id }: OpenDocument): boolean =>
  id === undefined && needsTerminal('yetki_ts_odeme_araci_secim');

/** From the lines to the money. */
export async function tahsilatEkraninaGec(
  document: OpenDocument<CollectedSaleDocument>,
): Promise<void> {
  const { draft } = document;
  const fault = draft.tahsilat_yapilabilir_mi();
  if (fault) return showAlert(fault);
  draft.isCollecting = true;
  try {
    // The await matters: without it the finally block would lower isCollecting at the first pause
    // inside collect, while the money is still being taken.
    await collect(document);
  } finally {
    draft.isCollecting = false;
  }
}

/** The terminal takes the whole sale. What was taken by hand before goes back to the customer. */
async function givesBack(draft: CollectedSaleDocument): Promise<boolean> {
  const { islem_listesi, paid } = draft;
  if (islem_listesi.length === 0) return true;
  const question = `PavoPay satışın tamamını, ${inLira(draft.payable)} alır. Elden girilen ${inLira(paid)} evraktan silinir ve müşteriye geri verilmelidir. Devam edilsin mi?`;
  if (!(await askConfirm(question))) return false;
  // Emptied in place, and only after the user agreed. A refusal returns false with the entries
  // untouched, and collect then stops before the terminal is involved.
  islem_listesi.splice(0);
  noteChange(draft);
  return true;
}

/** On the payment terminal or on the device. */
async function collect(document: OpenDocument<CollectedSaleDocument>): Promise<void> {
  const { draft, id } = document;
  // Three outcomes: undefined ends the attempt, false leads to entry by hand, true to the
  // terminal. A stored document has an id, so it gets false without the question being asked.
  const onTerminal = id === undefined && (await choosesTerminal('yetki_ts_odeme_araci_secim'));
  if (onTerminal === undefined) return;
  if (!onTerminal) {
    if (await paysByHand(document)) await stokv2_tahsilat(document);
    return;
  }
  if (!(await givesBack(draft))) return;
  // Raised only around evrakTamamla, which gets the same document and so can see the flag in its
  // draft. It is lowered after a failure too, so a later attempt by hand doesn't start as a
  // terminal sale.
  draft.isOnTerminal = true;
  try {
    await evrakTamamla(document);
  } finally {
    draft.isOnTerminal = false;
  }
}
