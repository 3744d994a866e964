/*
 * Lists documents page by page, lets the user tick some and mails the ticked ones in a single
 * call. Searches refill the list, while the ticks live in a map of their own. The send button
 * passes that map's values to `evrak_mail_gonder`, `tell` turns the verdict into a message, and
 * the page then moves to the workgroup root if a message was shown and the page is still there.
 */
import { html } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { storedKinds } from '../../domain/storedKinds';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { type MailDocument, mailDocuments } from '../../store/documents/mail';
import { evrak_mail_gonder, MAIL_STATUS } from '../../sync/online/mail';
import { actionBar } from '../../ui/actionBar';
import { hidePreloader, showAlert, showPreloader } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { barButton, navbar } from '../../ui/navbar';
import { pagedList, sliceOf } from '../../ui/pagedList';
import { openPopup } from '../../ui/popup';
import { navigate, type Screen } from '../../ui/screen';
import { searchField } from '../../ui/searchField';
import type { Column } from '../../ui/table';
import { covered } from '../../ui/waiting';
import { texts } from './texts';
import './mail.less';

/**
 * `tell` returns this popup's promise, so the sender awaits it before navigating away.
 */
const showNotMailed = (customers: readonly string[]) =>
  openPopup(
    (popup) => () =>
      html`
      <div class="page">
        ${navbar({ title: 'Mail Gönder' })}
        ${actionBar(html`
          <button type="button" class="button button-fill button-large" @click=${() => popup.close()}>
            ${ceviriGetir(words.turnOff)}
          </button>
        `)}
        <div class="page-content not-mailed">
          <strong class="bad">Aşağıdaki Carilere Mail Gönderilemedi:</strong>
          <ul>${customers.map((name) => html`<li>${name}</li>`)}</ul>
        </div>
      </div>
    `,
  );

/** Shows how it went; gives nothing for a status that says nothing. */
function tell(
  verdict: Awaited<ReturnType<typeof evrak_mail_gonder>> | undefined,
): Promise<unknown> | undefined {
  // No verdict means that the call was rejected: the sender has logged the error and turned it
  // into undefined.
  if (!verdict) return showAlert(ceviriGetir(texts.noConnection));
  if (verdict.status === MAIL_STATUS.SENT) return showAlert('Başarıyla Gönderildi!');
  if (verdict.status === MAIL_STATUS.PARTLY_SENT) return showNotMailed(verdict.notMailed);
  // `SMTP_FAILED` is a group of statuses, hence `includes`. A status outside it gives undefined
  // instead of a promise, and the sender then stays on the page.
  return MAIL_STATUS.SMTP_FAILED.includes(verdict.status)
    ? showAlert('SMTP Sunucusunda Bir Hata Oluştu! Lütfen sistem yöneticinize danışınız.')
    : undefined;
}

const mail: Screen = (page) => {
  const list = pagedList<MailDocument>(page.redraw);
  /** By id, so that a tick outlasts a search that hides its row. */
  const ticked = new Map<number, MailDocument>();
  let sought = '';

  const mail_listesi_getir = (text = '') => {
    // The trimmed text only picks the message for an empty list; the query gets the text as typed.
    sought = text.trim();
    return list.search((pageIndex) => mailDocuments(text, sliceOf(pageIndex)));
  };
  void covered(mail_listesi_getir);

  const tapped = (document: MailDocument) => {
    // `delete` answers whether the id was there, so one call both unticks a ticked row and tells
    // when to tick it.
    if (!ticked.delete(document.id)) ticked.set(document.id, document);
    page.redraw();
  };

  const evraklar_mail_gonder = oneAtATime(async () => {
    if (ticked.size === 0) return showAlert('Lütfen en az 1 tane evrak seçiniz!');
    // The back key ends this wait: the answer may find the user in the middle of other work.
    showPreloader();
    const verdict = await evrak_mail_gonder([...ticked.values()]).catch(
      (error) => void console.error(error),
    );
    // Once the page has gone, a preloader on screen could belong to other work, so it is left
    // alone.
    if (!page.signal.aborted) hidePreloader();
    const told = tell(verdict);
    await told;
    // `told` is the promise itself, so this asks whether anything was shown, not what it resolved
    // to. The signal is read again because the page can go while the message is open.
    if (told && !page.signal.aborted) navigate('/workgroup/', { root: true });
  });

  const columns: Column<MailDocument>[] = [
    {
      title: texts.tick,
      // A click flips the box in the DOM before lit draws. `live` compares with the box's real
      // state instead of the last drawn value, so the two can't drift apart.
      cell: ({ id, seri_sira }) =>
        html`<input type="checkbox" aria-label=${seri_sira} .checked=${live(ticked.has(id))} />`,
    },
    { title: texts.number, cell: (row) => row.seri_sira },
    { title: words.customerName, cell: (row) => row.cari_adi },
    {
      title: texts.type,
      // A type without a stored kind, or whose kind has no `mailedAs`, is shown by its raw `tip`.
      cell: (row) => ceviriGetir(storedKinds.get(row.tip)?.mailedAs ?? row.tip),
    },
  ];

  return () => html`
    ${navbar({
      title: ticked.size > 0 ? `Mail Gönder (${ticked.size})` : 'Mail Gönder',
      right: barButton('paper-plane', 'Gönder', evraklar_mail_gonder),
    })}
    <div class="page-content mail-list">
      <div class="list-head">
        ${searchField({ hint: ceviriGetir(texts.searchCustomer), typed: mail_listesi_getir })}
      </div>
      ${list.drawTable({ columns, tapped }, sought ? ceviriGetir(texts.noCustomer) : 'Herhangi Bir Evrak Bulunamadı!')}
    </div>
  `;
};

export default mail;
