import { stockPicker } from '../../../entry/search/searchPage';
import { usualTarget } from '../../../entry/search/searchPrefs';
import { glb_evrak_kontrol } from '../../../kinds/warehouse/count/controlCount';
import { ceviriGetir } from '../../../languages';
import { words } from '../../../languages/words';
import { goBack, type Screen } from '../../../ui/screen';

/** Counts one of the stock that is picked. */
const screen: Screen = (page) => {
  let isPicked = false;
  return stockPicker(page, {
    target: usualTarget(),
    empty: ceviriGetir(words.stockNotFound),
    pick(stok) {
      // A second tap can come before the page has gone.
      if (!isPicked) glb_evrak_kontrol?.count(stok);
      isPicked = true;
      goBack();
    },
  });
};

export default screen;
