/*
 * Lets the user search the stocks and maps an unknown barcode to the one picked. The barcode is
 * taken from its slot when the page is built and shown under the title.
 */
import { html } from 'lit-html';
import { cardList } from '../../../entry/search/cardList';
import { ceviriGetir } from '../../../languages';
import { words } from '../../../languages/words';
import type { CardName } from '../../../store/stock/cardSearch';
import { glb_stok_barkod_temp } from '../../../templates/stock/cardPages';
import { mapBarcode } from '../../../templates/stock/mapBarcode';
import { texts } from '../../../templates/stock/texts';
import { oneAtATime } from '../../../ui/guard';
import { navbar } from '../../../ui/navbar';
import { goBack, type Screen } from '../../../ui/screen';

/** Picks the stock that an unknown barcode belongs to. */
const stoksec: Screen = (page) => {
  const barkod = glb_stok_barkod_temp.take() ?? '';
  const list = cardList(page, {
    // Code and name are searched together, so there is no target to choose.
    query: (text) => ({ text, targets: ['stok_kodu', 'stok_adi'] }),
    fixedTarget: true,
    pick: oneAtATime(({ stok_kodu }: CardName) => {
      // The page is left before the mapping starts.
      goBack();
      return mapBarcode(stok_kodu, barkod);
    }),
    empty: texts.noCards,
  });
  return () => html`
    ${navbar({ title: ceviriGetir(words.pickStock), subtitle: barkod })}
    <div class="page-content">${list.draw()}</div>
  `;
};

export default stoksec;
