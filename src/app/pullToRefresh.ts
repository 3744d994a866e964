import { ceviriGetir, type Text } from '../languages';
import { btn_veri_indir_nwo } from '../templates/sync/download';
import { askConfirm } from '../ui/dialogs';
import { currentPage, myApp } from '../ui/screen';
import { texts } from './texts';

interface Refresh {
  question: Text;
  /** Numbers of the data sets that its list shows. */
  sets: readonly number[];
}

const customerSets = [0, 12, 13, 15, 16, 19, 20, 21];

/** Lists that can be pulled down to download their rows again, by page name. */
const refreshes: Readonly<Record<string, Refresh>> = {
  cari: { question: texts.refreshCustomers, sets: customerSets },
  stok: {
    question: texts.refreshProducts,
    sets: [0, 4, 5, 6, 7, 8, 9, 10, 14, 15, 16, 17, 18, 21, 22],
  },
  rota: { question: texts.refreshRoute, sets: customerSets },
};

export function watchPulls(): void {
  myApp.on('ptrRefresh', async (_list: HTMLElement, done: () => void) => {
    done();
    const refresh = refreshes[currentPage()];
    if (refresh && (await askConfirm(ceviriGetir(refresh.question)))) {
      await btn_veri_indir_nwo([...refresh.sets], false);
    }
  });
}
