/*
 * Stock list from which the barcode definition page takes its product. The typed text, the chosen
 * group and the search target make up the query of `cardList`, while a camera scan goes to its
 * barcode search. A picked row leaves its code in `glb_barkod_tanit` and goes back.
 */
import { html } from 'lit-html';
import { ARAMA_SEKLI } from '../../domain/enums';
import { scanWithCamera } from '../../entry/scan/barcodes';
import { cardList } from '../../entry/search/cardList';
import { searchBar } from '../../entry/search/controls';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { glb_barkod_tanit } from '../../templates/stock/cardPages';
import { ALL_GROUPS, stokgrupsecimlistesi_satis } from '../../templates/stock/stockGroup';
import { oneAtATime } from '../../ui/guard';
import { navbar } from '../../ui/navbar';
import { goBack, type Screen } from '../../ui/screen';

const barkod_tanit_stok_listesi: Screen = (page) => {
  let grup = ALL_GROUPS;
  const list = cardList(page, {
    // `grup` is read anew for each query, so the search that follows `pickGroup` already uses the
    // new group.
    query: (text, target) => ({
      ...grup,
      text,
      targets: [target],
      arama_sekli: target === 'stok_adi' ? ARAMA_SEKLI.ICEREN : ARAMA_SEKLI.BASLAYAN,
      withPassive: true,
    }),
    pick({ stok_kodu }) {
      // Spreading what was handed over first keeps the barcode typed on the other page and
      // replaces the stock code alone.
      glb_barkod_tanit.give({ ...glb_barkod_tanit.take(), stok_kodu });
      goBack();
    },
    empty: words.stockNotFound,
  });
  const scan = async () => {
    const barkod = await scanWithCamera();
    if (barkod) list.searchBarcode(barkod);
  };
  const pickGroup = oneAtATime(async () => {
    grup = await stokgrupsecimlistesi_satis(grup);
    list.search();
  });
  return () => html`
    ${navbar({ title: ceviriGetir(words.pickStock) })}
    ${searchBar(grup, scan, pickGroup)}
    <div class="page-content">${list.draw()}</div>
  `;
};

export default barkod_tanit_stok_listesi;
