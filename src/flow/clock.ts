import { formatTurkishDateString } from '../base/dates';
import { ceviriGetir } from '../languages';
import { contradictedTime } from '../store/clock';
import { askConfirm } from '../ui/dialogs';
import { texts } from './texts';

/** Call when a document begins: a wrong clock would give it a wrong date, and a number of another year. */
export async function acceptsClock(): Promise<boolean> {
  const server = contradictedTime();
  if (!server) return true;
  const dates = [
    `${ceviriGetir(texts.onDevice)}: ${formatTurkishDateString(new Date())}`,
    `${ceviriGetir(texts.onServer)}: ${formatTurkishDateString(server)}`,
  ];
  const question = [texts.wrongClock, texts.goOnAnyway].map((text) => ceviriGetir(text));
  return askConfirm(question.join(`\n\n${dates.join('\n')}\n\n`));
}
