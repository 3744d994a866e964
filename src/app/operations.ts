import * as dates from '../common/dates';
import * as dialogs from '../common/dialogs';
import { goBack, navigate } from '../common/screen';
import * as storage from '../common/storage';
import { glbPelmorUser } from '../common/user';
import { ceviriGetir } from '../languages';
import { getSunucuAdresi } from '../sync/request';

/** What scripts of the back office may call, under names that bundling can't change. */
export const operations = {
  ...dates,
  ...dialogs,
  ...storage,
  ceviriGetir,
  getSunucuAdresi,
  glbPelmorUser,
  goBack,
  navigate,
};
