import { formatYYYYMMDDTIME } from '../base/dates';
import { application_name } from '../base/settings';
import { userText } from './user';

/** A storage key that stands while a restore runs: a start that finds it follows one that was killed. */
export const RESTORING = 'yedek_kullaniliyor';

/** What the next start tells: documents that a restore has brought back under another number. */
export const RENUMBERED = 'yedek_yeni_numaralar';

/** The stamp of a backup that is taken now. */
export const ref_kodu_al = (): string =>
  `${userText('kod_eki')}_${formatYYYYMMDDTIME(new Date()).replace(/\D/g, '')}`;

export const masterFileName = (stamp: string): string => `${application_name}${stamp}.db`;

export const documentFileName = (masterFile: string): string =>
  masterFile.replace(application_name, 'doc_');

/** The `kod_eki` of the user whose backup this is the master file of. */
export const backupOwner = (name: string): string | undefined =>
  new RegExp(`^${application_name}(.*)_\\d{14}\\.db$`).exec(name)?.[1];

/** How a backup file is listed: by the time in its name. */
export function yedek_isminden_zaman_al(str: string): string {
  const prefix = `${application_name}${userText('kod_eki')}_`;
  return (str.startsWith(prefix) ? str.slice(prefix.length) : str)
    .replace(/\.db$/, '')
    .replace(/(\d{4})(\d\d)(\d\d)(\d\d)(\d\d)(\d\d)/, '$3.$2.$1 $4:$5:$6');
}
