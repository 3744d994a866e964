import type { Numeral } from '../../base/numbers';
import { roundTo } from '../../base/rounding';
import { userNumber } from '../../domain/user';
import { texts } from '../../entry/line/texts';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import * as store from '../../store/stock/stockFigures';
import * as online from '../../sync/online/stock';
import { showAlert } from '../../ui/dialogs';
import { Future } from './future';

/** What a warehouse holds of a stock, and how much of it is reserved: as two values. */
export const stokDepodakiMiktarGetir = (stok_kodu: string, depo_id: Numeral) =>
  Future<number>((resolve, reject) => {
    const rounded = (miktar: number) => roundTo(miktar, userNumber('ondalik_basamak_miktar'));
    store
      .stokDepodakiMiktarGetir(stok_kodu, depo_id)
      .then(
        ({ miktar, rezerve_miktar }) => resolve(rounded(miktar), rounded(rezerve_miktar)),
        reject,
      );
  });

/** Without a connection, the user is told. */
export const f9MaliyetRaporGetir = (stok_id: Numeral, cari_id: Numeral, depo_id: Numeral) =>
  online.f9MaliyetRaporGetir(stok_id, cari_id, depo_id).catch(async (error) => {
    await showAlert(ceviriGetir(texts.noConnection), ceviriGetir(words.error));
    throw error;
  });
