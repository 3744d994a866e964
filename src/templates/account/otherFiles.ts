import { getlocalstorage, setlocalstorage } from '../../base/storage';
import { ceviriGetir } from '../../languages';
import { tenantFile } from '../../store/databases';
import {
  companyNumber,
  documentsElsewhere,
  type Elsewhere,
  noteOwner,
  takeOver,
} from '../../store/documents/elsewhere';
import { isDemoUser } from '../../sync/account/account';
import { askFiguresAnew, FIGURES } from '../../sync/download/checkpoint';
import { downloadData } from '../../sync/download/download';
import { cloudUri } from '../../sync/request';
import { onWaitingChanged } from '../../sync/upload/documentUpload';
import { askConfirm, showAlert } from '../../ui/dialogs';
import { covered } from '../../ui/waiting';
import { texts } from './texts';

const told = ({ waiting, kullanici, adres }: Elsewhere, what: keyof typeof texts): string =>
  `${ceviriGetir(texts.foundUnsent)}\n\n${kullanici}\n${adres}: ${waiting}\n\n${ceviriGetir(texts[what])}`;

async function isOurs(file: Elsewhere): Promise<boolean> {
  const vkn = companyNumber();
  if (vkn && file.vkn) return vkn === file.vkn;
  // Nobody has told the device which company this is.
  return file.waiting > 0 && (await askConfirm(told(file, 'askSameCompany')));
}

/** What is tried out in the demo goes nowhere, so nobody needs to find it again. */
const noteOwnFile = async (): Promise<void> => {
  if (!isDemoUser()) await noteOwner(cloudUri());
};

/** For which file that is done. */
const GATHERED = 'evraklar_toplandi';

/**
 * Once after a sign-in, however often the application is closed meanwhile: what this company has left on the
 * device under another address is taken over; the user is told of what waits for another company.
 */
export async function gatherDocuments(onTakenOver: () => Promise<void>): Promise<void> {
  await noteOwnFile();
  if (isDemoUser() || getlocalstorage(GATHERED) === tenantFile) return;
  let isBehind = false;
  for (const file of await documentsElsewhere()) {
    const ours = await isOurs(file);
    if (ours) {
      askFiguresAnew();
      await covered(() => takeOver(file).then(onTakenOver));
      onWaitingChanged.publish();
      isBehind ||= file.waiting > 0;
    }
    if (file.waiting > 0) await showAlert(told(file, ours ? 'takenOver' : 'otherCompany'));
  }
  setlocalstorage(GATHERED, tenantFile);
  if (isBehind) {
    await downloadData({ veri_tipleri: FIGURES, storeTime: false, starter: 'work' });
  }
}
