/*
 * Finds out which ordered line an item from beside the order replaces, and how much of it.
 * Requests enter through one queue; each goes through the policy, a question to the user and a
 * list of ordered lines, and picking a line leads to the quantity. That step can ask for the
 * manager's password and check the stock before the popup closes with a result.
 */
import { html } from 'lit-html';
import { Queue } from '../../base/queue';
import { exact } from '../../base/rounding';
import {
  hasOwnQuantity,
  type PazaryeriDocument,
  type PazaryeriSatir,
  packOf,
  type Replacement,
} from '../../document/marketplace';
import type { PreparedStock } from '../../document/types';
import { PAZARYERI_SIPARIS_IPTAL_TIP } from '../../domain/enums';
import { userNumber } from '../../domain/user';
import { confirmationDialog, showAlert } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { backButton, navbar } from '../../ui/navbar';
import { openPopup } from '../../ui/popup';
import { askPackQuantity, isWholePacks } from './packQuantity';
import { orderedItem } from './pieces';
import { managerAgrees } from './replies';

const policy = () => userNumber('alternatif_islem_pazaryeri_satis');

/** Whether the warehouse lets so much of an item be given. */
async function isInStock(document: PazaryeriDocument, stok: PreparedStock, miktar: number) {
  // The stock check counts in the main unit: 2 of a unit whose factor is 12 ask for 24.
  const { status, message } = await document.stokDurumKontrol({
    stok,
    depodaki_miktar: stok.depodaki_miktar,
    eklenecek_ana_birim_miktar: exact(miktar * stok.tmp_katsayi),
    is_butun_siparisler: false,
  });
  if (message) await showAlert(message);
  return status;
}

/** How much of an order line is replaced; undefined when that is not allowed or was given up. */
export async function askReplacedQuantity(
  document: PazaryeriDocument,
  stok: PreparedStock,
  line: PazaryeriSatir,
): Promise<number | undefined> {
  // The password comes before the quantity, and again for each line that is picked.
  if (policy() === PAZARYERI_SIPARIS_IPTAL_TIP.YONETICI_SIFRESI && !(await managerAgrees()))
    return undefined;
  const miktar = await askPackQuantity(
    line,
    'Alternatif Olarak Girilecek Stok Miktarı Giriniz',
    (typed) => {
      if (!isWholePacks(line, typed)) {
        return `Alternatif adedi ${packOf(line)} ve katları olacak şekilde girilmelidir!`;
      }
      // Only what is still to be picked can be replaced: with 10 ordered and 4 picked, 6 passes
      // and 7 is refused.
      return typed > exact((line.sip_miktar ?? 0) - line.miktar)
        ? 'Alternatif adedi sipariş miktarından büyük girilemez!'
        : undefined;
    },
  );
  if (miktar === undefined) return undefined;
  // What was entered of the item has been asked about before.
  const isAsked = hasOwnQuantity(stok.tmp_barkod, stok.tmp_katsayi, line);
  return isAsked || (await isInStock(document, stok, miktar)) ? miktar : undefined;
}

/**
 * Callers must tell two answers apart: 'nothing' when no replacement is wanted or needed,
 * undefined when the list was left without a choice.
 */
async function replacementOf(
  document: PazaryeriDocument,
  stok: PreparedStock,
): Promise<Replacement | 'nothing' | undefined> {
  const { stok_listesi } = document;
  if (policy() === PAZARYERI_SIPARIS_IPTAL_TIP.KAPALI) return 'nothing';
  const question = `Alternatif ürün seçilsin mi?\n${stok.stok_adi}`;
  if (!(await confirmationDialog(question))) return 'nothing';
  // A line outside the order that still expects more of this item and unit makes a replacement
  // needless. A negative quantity counts as 0, or a line with 0 expected and -1 entered would seem
  // to wait.
  const isAwaited = (line: PazaryeriSatir) =>
    line.stok_kodu === stok.stok_kodu &&
    line.birim_id === Number(stok.tmp_birim_pntr) &&
    !line.sip_id &&
    (line.sip_miktar ?? 0) > Math.max(line.miktar, 0);
  if (stok_listesi.some(isAwaited)) return 'nothing';
  return openPopup<Replacement>(
    (popup) => {
      // Without a quantity the popup stays open, so another line can be tried.
      const pick = oneAtATime(async (line: PazaryeriSatir) => {
        const miktar = await askReplacedQuantity(document, stok, line);
        if (miktar !== undefined) popup.close({ line, miktar });
      });
      const row = (line: PazaryeriSatir) => html`
        <li class="line">
          <button type="button" class="line-face" @click=${() => pick(line)}>${orderedItem(line)}</button>
        </li>
      `;
      const left = backButton(() => popup.close());
      // Lines without a sip_id are left out, as they are no part of the order.
      return () => html`
        <div class="page">
          ${navbar({ title: 'Alternatif Stok Seçimi', subtitle: stok.stok_adi, left })}
          <div class="page-content">
            <ol class="lines">${stok_listesi.filter(({ sip_id }) => sip_id).map(row)}</ol>
          </div>
        </div>
      `;
    },
    { protect: true },
  );
}

const questions = new Queue();

/** Asks whether an item beside the order stands in for one on it, and for which. The next scan waits for that. */
export const askReplacement: typeof replacementOf = (document, stok) =>
  questions.add(() => replacementOf(document, stok));
