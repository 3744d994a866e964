/*
 * Shows a customer's open invoices with a checkbox each and publishes the ticked ones on
 * onPavopayFaturaSelected. The invoices come from offeredInvoices if some were left there,
 * otherwise from waitingInvoices once the popup is shown. The ticks are one set of invoice
 * objects, from which the check marks, the total and the published list are worked out.
 */
import { html } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { onPavopayFaturaSelected } from '../../domain/events';
import type { PavoFatura } from '../../domain/evrak';
import { inLira } from '../../domain/money';
import { isRefusal } from '../../flow/kind';
import { offeredInvoices, openTotal, waitingInvoices } from '../../kinds/terminal/invoices';
import { db } from '../../store/databases';
import { actionBar } from '../../ui/actionBar';
import { showAlert } from '../../ui/dialogs';
import { facts } from '../../ui/facts';
import { oneAtATime } from '../../ui/guard';
import { navbar } from '../../ui/navbar';
import { goBack, type Screen } from '../../ui/screen';
import '../../kinds/terminal/terminal.less';

async function nameOf(cari_id: number): Promise<string> {
  const sql = 'SELECT cari_adi FROM CARI_HESAPLAR WHERE id = ?';
  // A customer that isn't found and a name that is null both give an empty text.
  return (await db.row<{ cari_adi: string | null }>(sql, [cari_id]))?.cari_adi ?? '';
}

/** The invoices of a customer that wait for the payment terminal, to be ticked. */
const screen: Screen = (popup) => {
  const cari_id = Number(popup.params.cari_id);
  const offered = offeredInvoices.take();
  let invoices = offered?.invoices ?? [];
  let cari_adi = '';
  // Work that ends after the popup must not take the page below it back.
  const close = () => popup.signal.aborted || goBack();
  popup.onShow(
    oneAtATime(async () => {
      // The name is read in both cases; offered invoices only spare the second query.
      cari_adi = await nameOf(cari_id);
      const waiting =
        offered ?? (await waitingInvoices(cari_id, Number(popup.params.cari_adres_id)));
      // A refusal brings its reason instead of invoices, so the popup closes and the reason is
      // shown.
      if (isRefusal(waiting)) {
        close();
        return showAlert(waiting.refused);
      }
      invoices = waiting.invoices;
    }, popup.redraw),
  );

  let ticked = new Set<PavoFatura>();
  // Filters the list instead of copying the set, so the order is that of the list: ticking the
  // third and then the first gives the first, then the third.
  const chosen = () => invoices.filter((invoice) => ticked.has(invoice));
  const toggle = (invoice: PavoFatura) => {
    // delete answers false if the invoice wasn't ticked, and only then is it added.
    if (!ticked.delete(invoice)) ticked.add(invoice);
    popup.redraw();
  };
  const toggleAll = () => {
    // Clears only when everything is ticked: with 2 of 5 ticked, the first press ticks all 5 and
    // the second none.
    ticked = new Set(ticked.size === invoices.length ? [] : invoices);
    popup.redraw();
  };
  const collect = () => {
    if (ticked.size === 0) return showAlert('Fatura Seçmeden Tahsilata Devam Edilemez!');
    onPavopayFaturaSelected.publish({ invoices: chosen() });
    return close();
  };

  // A click changes the checkbox before anything is drawn; live compares with its real state, not
  // with the value drawn last.
  const card = (invoice: PavoFatura) => html`
    <li>
      <label class="item-checkbox item-checkbox-icon-start item-content">
        <input type="checkbox" .checked=${live(ticked.has(invoice))} @change=${() => toggle(invoice)} />
        <i class="icon icon-checkbox"></i>
        <div class="item-inner">
          <span>Tarih: ${invoice.fatura_tarih_str}</span>
          <span>Seri-Sıra: ${invoice.seri} - ${invoice.sira_no}</span>
          <strong>Kalan Tahsilat: ${inLira(invoice.kalan_tahsilat)}</strong>
          <span class="quiet">Adres: ${invoice.adr_adres}</span>
        </div>
      </label>
    </li>
  `;
  return () => html`
    <div class="page terminal-invoices">
      ${navbar({ title: 'Açık Faturalar' })}
      ${actionBar(html`
        <button type="button" class="button button-large" @click=${toggleAll}>Tümünü Seç/Kaldır</button>
        <button type="button" class="button button-fill button-large" @click=${collect}>Tahsil Et</button>
      `)}
      <div class="page-content" tabindex="0">
        ${facts([
          { label: 'Cari Adı:', value: cari_adi },
          { label: 'Toplam Tahsilat Tutar:', value: inLira(openTotal(chosen())) },
        ])}
        <div class="list list-strong list-dividers"><ul>${invoices.map(card)}</ul></div>
      </div>
    </div>
  `;
};

export default screen;
