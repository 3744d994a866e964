/*
 * Lists customers and stores the picked code for the next header before going back.
 */
import { pickForNextHeader } from '../../../entry/header/form';
import { db_cari_liste } from '../../../entry/header/pickers';
import { goBack, type Screen } from '../../../ui/screen';

const carisec: Screen = (page) =>
  db_cari_liste(page, ({ cari_kodu }) => {
    pickForNextHeader({ cari_kodu: cari_kodu ?? '' });
    goBack();
  });

export default carisec;
