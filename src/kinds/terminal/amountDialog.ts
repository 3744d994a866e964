import { html, nothing } from 'lit-html';
import { formatNumeric } from '../../base/numbers';
import { actionBar } from '../../ui/actionBar';
import { showAlert } from '../../ui/dialogs';
import { facts } from '../../ui/facts';
import { type Key, moneyPad } from '../../ui/keypad';
import { navbar } from '../../ui/navbar';
import { openPopup } from '../../ui/popup';
import './terminal.less';

const inKurus = (amount: number): number => Math.round(amount * 100);
export const inLira = (amount: number): string => `${formatNumeric(amount, 2)} TL`;

/** Asks how much of an open total is collected now; nothing when the user leaves. */
export const showPavoTahsilat4 = (total: number, previous?: number): Promise<number | undefined> =>
  openPopup<number>((popup) => {
    /** In kuruş, keyed as on a cash register. While there is none the whole total stands. */
    let keyed = previous === undefined ? undefined : inKurus(previous);
    let isKeying = false;
    const amount = () => (keyed === undefined ? total : keyed / 100);

    const pad = moneyPad((key: Key) => {
      if (typeof key === 'number') keyed = (keyed ?? 0) * 10 + key;
      if (key === 'backspace') keyed = Math.floor((keyed ?? 0) / 10);
      const isTooMuch = (keyed ?? 0) > inKurus(total);
      if (key === 'clear' || isTooMuch) keyed = undefined;
      if (key === 'enter' || isTooMuch) isKeying = false;
      if (isTooMuch) void showAlert('Tahsil Edilebilir Toplam Tutardan Fazla Girilemez!');
      popup.redraw();
    });
    const edit = (event: Event) => {
      event.stopPropagation();
      keyed = undefined;
      isKeying = true;
      popup.redraw();
    };
    const stopKeying = () => {
      isKeying = false;
      popup.redraw();
    };

    return () => html`
      <div class="page terminal-amount" @click=${stopKeying}>
        ${navbar({ title: 'Tahsilat Ekranı' })}
        ${actionBar(html`
          <button type="button" class="button button-large" @click=${edit}>Tutar Düzenle</button>
          <button type="button" class="button button-fill button-large" @click=${() => popup.close(amount())}>
            Tamamla
          </button>
        `)}
        <div class="page-content">
          <button type="button" class="amount" @click=${edit}>
            <span class="quiet">Tahsil Edilecek Toplam</span>
            <strong class=${isKeying && keyed === undefined ? 'quiet' : ''}>${inLira(amount())}</strong>
          </button>
          ${facts([{ label: 'Tahsil Edilebilir Fatura(lar) Toplamı', value: inLira(total) }])}
        </div>
      </div>
      ${isKeying ? pad() : nothing}
    `;
  });
