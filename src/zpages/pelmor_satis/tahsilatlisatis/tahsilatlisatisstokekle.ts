/*
 * Builds the page that adds stocks to a collected sale: a picked stock goes to popupHandler, and a
 * line with the document's current total is drawn from its yekun.
 */
import { html } from 'lit-html';
import { popupHandler } from '../../../entry/line/addLine';
import type { EntryStock } from '../../../entry/line/lineEntry';
import { texts } from '../../../flow/editor/texts';
import { pickPage } from '../../../kinds/older/pickPage';
import { shortTotal } from '../../../kinds/older/saleLines';
import { ceviriGetir } from '../../../languages';

const stokeklepopup_satis = (stok: EntryStock) => popupHandler(stok);

export default pickPage(
  stokeklepopup_satis,
  (document) =>
    html`<p class="list-total"><span>${ceviriGetir(texts.sum)}:</span><b class="number">${shortTotal(document, 'yekun')}</b></p>`,
);
