import { lastChosen, pickForNextHeader } from '../../../entry/header/form';
import { db_cari_adres_liste } from '../../../entry/header/pickers';
import { goBack, type Screen } from '../../../ui/screen';

const cariadressec: Screen = (page) =>
  db_cari_adres_liste(
    page,
    lastChosen?.cari_kodu ?? '',
    ({ cari_kodu, adres_no, cari_adres_id }) => {
      const { cari_odemeplan_no } = lastChosen ?? {};
      pickForNextHeader({ cari_kodu, adres_no, cari_adres_id, cari_odemeplan_no });
      goBack();
    },
    goBack,
  );

export default cariadressec;
