/*
 * Shows open invoices as a list with checkboxes and resolves to the ticked ones. The ticks live in
 * a set inside the popup, and each change redraws it, which computes the total shown above the
 * list anew.
 */
import { html } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { sumOf } from '../../base/numbers';
import type { PavoFatura } from '../../domain/evrak';
import { roundToKurus } from '../../services/terminal/requests';
import { actionBar } from '../../ui/actionBar';
import { showAlert } from '../../ui/dialogs';
import { facts } from '../../ui/facts';
import { navbar } from '../../ui/navbar';
import { openPopup } from '../../ui/popup';
import { inLira } from './register';
import './terminal.less';

/**
 * Rounding after the sum removes the traces of binary fractions: 0.1 + 0.2 gives
 * 0.30000000000000004, which becomes 0.3.
 */
export const openTotal = (invoices: readonly PavoFatura[]): number =>
  roundToKurus(sumOf(invoices, ({ kalan_tahsilat }) => kalan_tahsilat));

/** Lets the user tick the invoices to collect; nothing when the user leaves. */
export const chooseInvoices = (cari_adi: string, invoices: readonly PavoFatura[]) =>
  openPopup<PavoFatura[]>((popup) => {
    // Membership goes by object identity, so the cards must be drawn from the very objects in
    // invoices; a copy with the same id would not count as ticked.
    let ticked = new Set<PavoFatura>();
    // Filtering the list keeps its order, whatever order the user ticked in.
    const chosen = () => invoices.filter((invoice) => ticked.has(invoice));
    const toggle = (invoice: PavoFatura) => {
      // delete returns false when the invoice was not in the set, and only then is it added, so
      // one call serves both directions.
      if (!ticked.delete(invoice)) ticked.add(invoice);
      popup.redraw();
    };
    const toggleAll = () => {
      // Clears only if everything is ticked. Of three invoices with one ticked, the first tap
      // ticks all three and the next one none.
      ticked = new Set(ticked.size === invoices.length ? [] : invoices);
      popup.redraw();
    };
    // With nothing ticked the popup stays open after the alert, so an empty array is never the
    // result.
    const collect = () =>
      ticked.size > 0
        ? popup.close(chosen())
        : showAlert('Fatura Seçmeden Tahsilata Devam Edilemez!');

    // A tap changes the checkbox before lit renders, so live compares with the box's actual state
    // and not with the value last rendered.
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
        <div class="page-content">
          ${facts([
            { label: 'Cari Adı:', value: cari_adi },
            { label: 'Toplam Tahsilat Tutar:', value: inLira(openTotal(chosen())) },
          ])}
          <div class="list list-strong list-dividers"><ul>${invoices.map(card)}</ul></div>
        </div>
      </div>
    `;
  });
