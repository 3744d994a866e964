import { html } from 'lit-html';
import { ARAMA_SEKLI } from '../../domain/enums';
import { scanWithCamera } from '../../entry/scan/barcodes';
import { cardList } from '../../entry/search/cardList';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { stok_gruplari_getir } from '../../store/stock/stockGroups';
import { glb_barkod_tanit } from '../../templates/stock/cardPages';
import { askStockGroup } from '../../templates/stock/stockGroup';
import { texts } from '../../templates/stock/texts';
import { oneAtATime } from '../../ui/guard';
import { icon } from '../../ui/icon';
import { navbar } from '../../ui/navbar';
import { goBack, type Screen } from '../../ui/screen';

const barkod_tanit_stok_listesi: Screen = (page) => {
  let grup = { ana_grup_kodu: '', alt_grup_kodu: '' };
  const list = cardList(page, {
    query: (text, target) => ({
      ...grup,
      text,
      targets: [target],
      arama_sekli: target === 'stok_adi' ? ARAMA_SEKLI.ICEREN : ARAMA_SEKLI.BASLAYAN,
      withPassive: true,
    }),
    pick({ stok_kodu }) {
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
    grup = (await askStockGroup(await stok_gruplari_getir(), grup)) ?? grup;
    list.search();
  });
  return () => html`
    ${navbar({ title: ceviriGetir(words.pickStock) })}
    <div class="toolbar toolbar-bottom bottom-bar">
      <div class="toolbar-inner">
        <button type="button" class="bottom-item" @click=${scan}>
          ${icon('camera')}<span>${ceviriGetir(texts.useBarcode)}</span>
        </button>
        <button type="button" class=${`bottom-item${grup.ana_grup_kodu ? ' selected' : ''}`} @click=${pickGroup}>
          ${icon('layer-group')}<span>${ceviriGetir(texts.searchByGroup)}</span>
        </button>
      </div>
    </div>
    <div class="page-content">${list.draw()}</div>
  `;
};

export default barkod_tanit_stok_listesi;
