import {
  changedSummary,
  type DlReport,
  entriesIn,
  type Summary,
  gunlukOzetEkle as withEntry,
  gunlukOzetSil as withoutEntry,
} from '../../store/documents/dailySummary';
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
