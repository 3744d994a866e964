import { formatTurkishDateString } from '../base/dates';
import { ceviriGetir } from '../languages';
import { contradictedTime } from '../store/clock';
import { askConfirm } from '../ui/dialogs';
import { texts } from './texts';

/** Call when a document begins: a wrong clock would give it a wrong date, and a number of another year. */
export async function acceptsClock(): Promise<boolean> {
  const server = contradictedTime();
  if (!server) return true;
  const dates = `${formatTurkishDateString(new Date())} / ${formatTurkishDateString(server)}`;
  return askConfirm(
    `${ceviriGetir(texts.wrongClock)}\n\n${dates}\n\n${ceviriGetir(texts.goOnAnyway)}`,
  );
}
