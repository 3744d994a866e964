import { glb_restore_password } from '../../base/settings';
import { ceviriGetir } from '../../languages';
import {
  changedSummary,
  type DlReport,
  emptiedSummary,
  entriesIn,
  type Summary,
  gunlukOzetEkle as withEntry,
  gunlukOzetSil as withoutEntry,
} from '../../store/documents/dailySummary';
import { storeValues } from '../../sync/maintenance/masterData';
import { changeShown } from '../../templates/settings/maintenance';
import { texts } from '../../templates/settings/texts';
import { askPassword, showAlert } from '../../ui/dialogs';
import { changeStored } from './storedValues';

const change = (changed: (entries: Summary) => Summary): void =>
  changeStored(() => changedSummary(changed));

export function gunlukOzetEkle(dlReport: DlReport): void {
  const [entry] = entriesIn(JSON.stringify([dlReport]));
  if (!entry) throw new TypeError('This is no entry of the daily summary');
  change((entries) => withEntry(entries, entry));
}

export const gunlukOzetSil = (
  dlReport: Pick<DlReport, 'uuid' | 'seri' | 'sira' | 'veriTipi'>,
): void => change((entries) => withoutEntry(entries, dlReport));

export async function deleteDailyReport(): Promise<void> {
  const typed = await askPassword(ceviriGetir(texts.enterPassword));
  if (typed === undefined) return;
  if (!typed || typed !== glb_restore_password) return showAlert(ceviriGetir(texts.wrongPassword));
  await changeShown(() => storeValues(emptiedSummary()), ceviriGetir(texts.deleted));
}
