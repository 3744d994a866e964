/*
 * Lists the addresses of the customer last chosen; a pick is stored with pickAddress before going
 * back, so the previous page can find it.
 */
import { lastChosen, pickAddress } from '../../../entry/header/form';
import { db_cari_adres_liste } from '../../../entry/header/pickers';
import { goBack, type Screen } from '../../../ui/screen';

const cariadressec: Screen = (page) =>
  db_cari_adres_liste(
    page,
    lastChosen?.cari_kodu ?? '',
    ({ cari_kodu, adres_no, cari_adres_id }) => {
      pickAddress({ cari_kodu, adres_no, cari_adres_id });
      goBack();
    },
    goBack,
  );

export default cariadressec;
