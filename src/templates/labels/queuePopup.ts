/*
 * Draws a popup over a live label queue: start or pause printing, change copies, reorder by
 * dragging, delete a label, send the queue off as a document or cancel it. The `LabelQueue` that
 * is passed in owns the labels and the printing state; the popup keeps no copy and redraws on
 * `onChange`. The helpers above `openQueuePopup` each carry out one action: they ask first where
 * something would be lost, then call the queue. Rows are locked while it prints, since deletion,
 * counts and order must not change under the printer.
 */
import { html, nothing } from 'lit-html';
import { guard } from 'lit-html/directives/guard.js';
import { repeat } from 'lit-html/directives/repeat.js';
import { userText } from '../../domain/user';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { DeviceError } from '../../platform/deviceError';
import type { LabelQueue } from '../../print/labels/queue';
import { PrintRefused } from '../../print/refused';
import type { QueuedLabel } from '../../store/documents/labelQueueBackup';
import { etiket_evrak_gonder } from '../../sync/upload/labelDocument';
import { actionBar } from '../../ui/actionBar';
import { askConfirm, dbErrorHandler, showAlert } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { icon } from '../../ui/icon';
import { muteTypedScans } from '../../ui/mutedScans';
import { navbar } from '../../ui/navbar';
import { openPopup } from '../../ui/popup';
import { covered } from '../../ui/waiting';
import { labelScreen, readCopies } from './labelForm';
import { showRefusal } from './refusals';
import { texts } from './texts';
import './queuePopup.less';

export const QUEUE_TITLE = 'Etiket Baskı Kuyruğu';

/**
 * Sends a copy of the queue as one document and removes those labels only when the server answers
 * 1. After any other outcome the queue stays as it was, so the user can send again.
 */
async function etiketEvrakGonder(queue: LabelQueue): Promise<void> {
  const question =
    'Evrak başarıyla gönderildikten sonra kuyruk silinecektir. İşleme devam etmek istediğinize emin misiniz?';
  // The last copy may have been printed while the question stood.
  if (!(await askConfirm(question)) || queue.items.length === 0) return;
  // A label that is added while these are on their way stays.
  const sent = [...queue.items];
  // The last label decides for the whole document, then the open label screen, then the user's
  // setting. `||` also passes over an empty string: '' on the label and '3' on the screen gives
  // '3'.
  const depo = sent.at(-1)?.depo || labelScreen.open?.depo || userText('etiket_fiyat_depo');
  // A failed call becomes undefined, which keeps "no answer" apart from the status 0 that is
  // handled below.
  const status = await covered(() => etiket_evrak_gonder(sent, depo)).catch(() => undefined);
  if (status === undefined) return showAlert('Sunucuyla iletişim kurulamadı!');
  // The user is being signed out.
  if (status === 0) return;
  if (status !== 1)
    return showAlert(ceviriGetir(texts.serverError), ceviriGetir(words.information));
  // Names the sent labels instead of clearing the queue, so that later additions survive. If
  // nothing is left, the popup closes by itself.
  await queue.remove(...sent);
  await showAlert('Etiket baskı evrakı başarıyla gönderildi!');
}

async function islemIptal(queue: LabelQueue): Promise<void> {
  if (await askConfirm('Yazıcı kuyruğunu iptal etmek istediğinize emin misiniz?'))
    await queue.clear();
}

async function kuyruktanSil(queue: LabelQueue, item: QueuedLabel): Promise<void> {
  if (await askConfirm('İlgili baskıyı kuyruktan silmek istediğinize emin misiniz?'))
    await queue.remove(item);
}

/**
 * Stores a typed number of copies. `readCopies` and `setCount` share one `try`, so unreadable text
 * and a refused count end the same way: a message, and the old number back in the field.
 */
async function changeCount(
  queue: LabelQueue,
  item: QueuedLabel,
  field: HTMLInputElement,
): Promise<void> {
  try {
    await queue.setCount(item, readCopies(field.value));
  } catch (error) {
    // Not awaited: the field is put right at once, while the message still stands.
    void showRefusal(error);
  }
  // Written by hand, because a refused number leaves `item.count` unchanged and the guarded row is
  // then not drawn again.
  field.value = String(item.count);
}

/** The row follows the finger from place to place. */
function drag(queue: LabelQueue, item: QueuedLabel, list: Element): void {
  const dropped = new AbortController();
  const { signal } = dropped;
  // Finds the row under the pointer and moves the label there. Places in the list are used as
  // places in the queue, so the `ul` must hold exactly one element per label, in queue order.
  const follow = ({ clientY }: PointerEvent) => {
    // The lower edge belongs to the next row: with rows at 0–50 and 50–100, a pointer at 50 gives
    // position 1, never both.
    const position = [...list.children].findIndex((row) => {
      const { top, bottom } = row.getBoundingClientRect();
      return clientY >= top && clientY < bottom;
    });
    // Outside the rows, or still over its own place, there is nothing to move.
    if (position < 0 || queue.items[position] === item) return;
    queue.move(item, position);
    list.children[position]?.scrollIntoView({ block: 'nearest' });
  };
  // Ends the drag: one abort takes off all three listeners, and the final order is saved once.
  const drop = () => {
    dropped.abort();
    queue.save().catch(dbErrorHandler);
  };
  // Not on the handle, which loses the pointer when its row is moved.
  addEventListener('pointermove', follow, { signal });
  addEventListener('pointerup', drop, { signal });
  // The system may take the pointer away, for instance to scroll; without this the listeners would
  // outlive the drag.
  addEventListener('pointercancel', drop, { signal });
}

/** Resolves when it has closed, as it does by itself when the queue is empty. */
export async function openQueuePopup(queue: LabelQueue): Promise<void> {
  // One guard shared by sending, deleting and cancelling, so these take turns with each other and
  // not just with themselves.
  const once = oneAtATime((act: () => Promise<void>) => act());
  const isPrinting = () => queue.state === 'printing';
  // True after this popup's button has started the printing; it hides the send button while that
  // run lasts. Printing that was started elsewhere leaves the button visible.
  let wasStartedHere = false;
  const durdurDevam = async () => {
    // Must be read before the queue is started or paused, as either call changes the state.
    wasStartedHere = !isPrinting();
    if (!wasStartedHere) return queue.pause().catch(dbErrorHandler);
    // While it prints nothing is admitted: fast scans that still wait for their labels would be lost.
    await covered(() => queue.making.idle());
    await queue.start().catch(dbErrorHandler);
  };
  const sendButton = () =>
    wasStartedHere && isPrinting()
      ? nothing
      : button('ETİKET BASIM EVRAKI GÖNDER', 'button-outline', () =>
          once(() => etiketEvrakGonder(queue)),
        );

  // A row is drawn again only when its count or the printing state changes, by the `guard` around
  // the call below. Anything else that a row comes to show must be added to that list, or it will
  // go stale.
  const row = (item: QueuedLabel) => html`
    <li>
      <span class="item"><span class="quiet">${item.barkod}</span><b>${item.stok_adi}</b></span>
      <button
        type="button"
        class="remove"
        aria-label=${ceviriGetir(words.remove)}
        ?disabled=${isPrinting()}
        @click=${() => once(() => kuyruktanSil(queue, item))}
      >
        ${icon('trash')}
      </button>
      <label>
        <input
          type="text"
          class="number"
          inputmode="numeric"
          enterkeyhint="done"
          ?readonly=${isPrinting()}
          .value=${String(item.count)}
          @change=${({ target }: Event) => changeCount(queue, item, target as HTMLInputElement)}
          @keydown=${({ key, target }: KeyboardEvent) => key === 'Enter' && (target as HTMLElement).blur()}
        />
        Adet
      </label>
      <button
        type="button"
        class="handle"
        aria-label="Sırala"
        ?disabled=${isPrinting()}
        @pointerdown=${({ target }: Event) => {
          const list = (target as Element).closest('ul');
          if (list && !isPrinting()) drag(queue, item, list);
        }}
      >
        ${icon('grip-lines')}
      </button>
    </li>
  `;
  const button = (text: string, look: string, act: () => unknown) =>
    html`<button type="button" class="button button-large ${look}" @click=${act}>${text}</button>`;

  await openPopup(
    (popup) => {
      muteTypedScans(popup.signal);
      // An emptied queue closes the popup, whether its labels were printed, sent or deleted.
      queue.onChange.subscribe(
        () => (queue.items.length > 0 ? popup.redraw() : popup.close()),
        popup.signal,
      );
      queue.onFailure.subscribe((error) => {
        // Only these two kinds of error carry a message meant for the user; others get the general
        // sentence alone.
        const reason =
          error instanceof DeviceError || error instanceof PrintRefused ? `\n${error.message}` : '';
        void showAlert(`Yazdırma sırasında bir hata oluştu${reason}`);
      }, popup.signal);
      return () => html`
        <div class="page">
          ${navbar({ title: QUEUE_TITLE })}
          ${actionBar(html`
            ${button('KAPAT', '', () => popup.close())}
            ${
              queue.sadece_evrak
                ? nothing
                : button(
                    isPrinting() ? 'DURAKLAT' : 'BAŞLAT',
                    `button-fill ${queue.state}`,
                    durdurDevam,
                  )
            }
          `)}
          <div class="page-content">
            <ul>
              ${repeat(
                queue.items,
                ({ uuid }) => uuid,
                (item) => guard([item.count, isPrinting()], () => row(item)),
              )}
            </ul>
            ${sendButton()}
            ${button('KUYRUĞU İPTAL ET', 'button-outline color-red', () => once(() => islemIptal(queue)))}
          </div>
        </div>
      `;
    },
    { className: 'label-queue' },
  );
}
