import { html } from 'lit-html';
import { popupHandler } from '../../../entry/line/addLine';
import { texts } from '../../../kinds/editor/texts';
import { pickPage } from '../../../kinds/older/pieces';
import { shortTotal } from '../../../kinds/older/saleLines';
import { ceviriGetir } from '../../../languages';

export default pickPage(
  (stok) => popupHandler(stok),
  (document) =>
    html`<p class="list-total"><span>${ceviriGetir(texts.sum)}:</span><b class="number">${shortTotal(document, 'yekun')}</b></p>`,
);
