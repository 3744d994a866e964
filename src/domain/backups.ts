import { application_name } from '../base/settings';
import { userText } from './user';

/** How a backup file is listed: by the time in its name. */
export function yedek_isminden_zaman_al(str: string): string {
  const prefix = `${application_name}${userText('kod_eki')}_`;
  return (str.startsWith(prefix) ? str.slice(prefix.length) : str)
    .replace(/\.db$/, '')
    .replace(/(\d{4})(\d\d)(\d\d)(\d\d)(\d\d)(\d\d)/, '$3.$2.$1 $4:$5:$6');
}
