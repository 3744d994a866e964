/*
 * Carries out the maintenance commands of the settings: wiping downloaded data, resetting download
 * dates and errors, and looking into the log and the tables. Commands that alter the state of
 * downloads go through `changeDownloads`, which turns them away while a download runs and
 * otherwise reports success or the database error. The commands that only read show their result
 * in a dialog or popup.
 */
import { application_name } from '../../base/settings';
import { getlocalstorage } from '../../base/storage';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { type Activity, countRows, recentActivity } from '../../store/inspection';
import { table as tableOf } from '../../store/tables';
import { NO_RESUME } from '../../sync/download/checkpoint';
import { downloadState } from '../../sync/download/download';
import { texts as downloadTexts } from '../../sync/download/texts';
import { unreadText, unreadValues } from '../../sync/download/unread';
import {
  NUMBERED_TABLES,
  resetSinceDates,
  storeValues,
  wipeDownloadedData,
} from '../../sync/maintenance/masterData';
import { askValues } from '../../ui/askValues';
import { askConfirm, dbErrorHandler, showAlert } from '../../ui/dialogs';
import { PAGE_SIZE } from '../../ui/pagedList';
import { openPopup } from '../../ui/popup';
import { rowWindow } from '../../ui/rowWindow';
import { navigate } from '../../ui/screen';
import { type Column, table } from '../../ui/table';
import { covered } from '../../ui/waiting';
import { listPage, nothingListed } from './listPage';
import { texts } from './texts';

/** Says that it is done, or why not. */
export const changeShown = (work: () => Promise<void>, done: string): Promise<void> =>
  covered(work).then(() => showAlert(done), dbErrorHandler);

/** A running download would write its own dates and markers over the change. */
const changeDownloads = (work: () => Promise<void>, done: string): Promise<void> =>
  downloadState.running
    ? showAlert(ceviriGetir(downloadTexts.downloadRunning))
    : changeShown(work, done);

export async function tumKayitlariSil(): Promise<void> {
  if (!(await askConfirm(ceviriGetir(texts.confirmWipe)))) return;
  // The check for a running download comes after the question, so one that began while the dialog
  // was open is still noticed.
  await changeDownloads(wipeDownloadedData, ceviriGetir(texts.wiped));
}

export async function sonVeriTarihiSifirla(): Promise<void> {
  if (!(await askConfirm(ceviriGetir(texts.confirmReset)))) return;
  await changeDownloads(resetSinceDates, 'Son veri tarihi başarıyla sıfırlandı!');
}

export const veriIndırHataSifirla = (): Promise<void> =>
  changeDownloads(() => storeValues(NO_RESUME), ceviriGetir(texts.errorsReset));

export async function veriIndırHataGoruntule(): Promise<void> {
  // A running download is described by its live text, otherwise the stored status is shown.
  const state = downloadState.running ? downloadState.text : getlocalstorage('veri_indir_durum');
  const unread = unreadText(await unreadValues());
  // Empty parts drop out, so the blank line appears only between two texts that are both there.
  await showAlert([state, unread].filter(Boolean).join('\n\n'), ceviriGetir(words.error));
}

export const downloadCustomData = (): void => navigate('/zpages/ayarlar/ayarlar_ozel_veri');

const LOG_COLUMNS: readonly Column<Activity>[] = [
  { title: 'TİP', cell: ({ log_tipi }) => log_tipi },
  { title: 'ZAMAN', cell: ({ log_tarihi }) => log_tarihi },
];

export async function log_goruntule(): Promise<void> {
  const log = await covered(recentActivity, 'Bekleyiniz...');
  await openPopup((popup) => {
    // Made once per popup and reused by its redraws; inside `content` a new window would be made
    // on each of them.
    const drawn = rowWindow(PAGE_SIZE, popup.redraw);
    const content = () =>
      log.length === 0
        ? nothingListed('Herhangi bir kayıt bulunamadı!')
        : table(log, { columns: LOG_COLUMNS }, drawn);
    return () => listPage(`${application_name} LOG`, popup.close, content());
  });
}

export async function veriCount(): Promise<void> {
  // Cancelling leaves `typed` empty, which fails the digit test below.
  const [typed = ''] =
    (await askValues({
      title: application_name,
      text: ceviriGetir(texts.dataType),
      fields: [{ value: '', number: true, placeholder: `0 - ${NUMBERED_TABLES.length - 1}` }],
    })) ?? [];
  // The test matters for an empty entry, since `Number('')` is 0 and would pick the first table.
  // "03" picks index 3, while "-1", "1.5" and a number past the last index pick nothing.
  const picked = /^\d+$/.test(typed) ? NUMBERED_TABLES[Number(typed)] : undefined;
  if (!picked) return;
  const name = tableOf(picked);
  await showAlert(name);
  // The name is shown before counting, so the user knows which table the number stood for while
  // the rows are counted.
  const { count, first } = await countRows(name);
  await showAlert(String(count));
  // Skipped when there is no first row to show.
  if (first) await showAlert(JSON.stringify(first, null, 1));
}
