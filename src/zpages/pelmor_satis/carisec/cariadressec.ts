import { goBack, type Screen } from '../../../common/screen';
import { lastChosen, pickForNextHeader } from '../../../entry/header/form';
import { db_cari_adres_liste } from '../../../entry/header/pickers';

const cariadressec: Screen = (page) => {
  const cari_kodu = lastChosen?.cari_kodu ?? '';
  return db_cari_adres_liste(
    page,
    cari_kodu,
    ({ adres_no }) => {
      pickForNextHeader({ cari_kodu, adres_no });
      goBack();
    },
    goBack,
  );
};

export default cariadressec;
