import { formatTurkishDateTimeString2 } from '../../base/dates';
import { getlocalstorage } from '../../base/storage';
import { typesWhere } from '../../domain/storedKinds';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { db } from '../../store/databases';
import { openPayments } from '../../store/documents/paymentJournal';
import { EVRAK_AKTARIM_DURUM, marks } from '../../store/documents/row';
import { countUnsent, countUnsentWork, type Unsent } from '../../store/documents/waiting';
import { NEVER } from '../../store/schema/setUp';
import { downloadState } from '../../sync/download/download';
import { choose } from '../../ui/choose';
import { askConfirm } from '../../ui/dialogs';
import { currentPage } from '../../ui/screen';
import { openPaymentsChoice } from '../payments/openPayments';
import { btn_veri_indir_nwo } from './download';
import { texts } from './texts';
import { veri_gonder } from './upload';

/** What an upload run would send. */
const unsentWork = (): Promise<Unsent> =>
  countUnsentWork(typesWhere(({ uploadText }) => uploadText !== null));

/** All that is left to do in the menu that sends: what waits, and payments that the terminal has not told of. */
export async function openWork(): Promise<Unsent> {
  const { waiting, refused } = await unsentWork();
  return { waiting: waiting + (await openPayments()).length, refused };
}

/** Those that go up from a list of their own, and with no run. */
export const unsentInLists = (): Promise<Unsent> =>
  countUnsent(typesWhere(({ uploadText }) => uploadText === null));

/** 3 bekliyor, 1 reddedildi */
export const unsentText = ({ waiting, refused }: Unsent): string =>
  [
    waiting > 0 && `${waiting} ${ceviriGetir(texts.waiting)}`,
    refused > 0 && `${refused} ${ceviriGetir(texts.refused)}`,
  ]
    .filter(Boolean)
    .join(', ');

/** Whether documents that the server lacks have changed quantities on this device. */
async function hasUnsentStockMoves(): Promise<boolean> {
  const types = typesWhere(({ asksToBeSentFirst }) => asksToBeSentFirst);
  const found = await db.row(
    `SELECT 1 FROM doc2 WHERE evrakTipi IN (${marks(types)}) AND evrakAktarimDurum <> ? LIMIT 1`,
    [...types, EVRAK_AKTARIM_DURUM.AKTARILDI],
  );
  return found !== undefined;
}

/** A full download, unless documents must be uploaded first. What can't be sent doesn't bar it. */
export async function download(): Promise<void> {
  const isFirst = getlocalstorage('son_veri_tarihi') === NEVER;
  if (isFirst && !downloadState.running && (await hasUnsentStockMoves())) {
    const sends = await askConfirm(
      'Gönderilmemiş Evraklarınız Mevcut. Miktarlar Buluttaki Miktarları Alacak.Tutarsızlık Oluşmaması için Veri İndir Yapmadan Önce Verileri Buluta Göndermelisiniz. Veriler Buluta Gönderilsin mi?',
    );
    if (!sends) return;
    await veri_gonder();
    // The user may have gone on to correct what was refused.
    if (currentPage() !== 'workgroup' || !(await hasUnsentStockMoves())) return;
    if (!(await askConfirm(ceviriGetir(texts.downloadAnyway)))) return;
  }
  await btn_veri_indir_nwo([], true);
}

/** The send and receive menu. */
export async function syncData(): Promise<void> {
  const last = getlocalstorage('son_veri_tarihi');
  const unsent = await unsentWork();
  const act = await choose<() => Promise<unknown>>([
    {
      icon: 'cloud-arrow-down',
      text: ceviriGetir(words.downloadData),
      note:
        last === NEVER
          ? ''
          : `${ceviriGetir(words.lastDownload)}: ${formatTurkishDateTimeString2(last)}`,
      answer: download,
    },
    {
      icon: 'cloud-arrow-up',
      text: ceviriGetir(texts.sendData),
      note: unsentText(unsent),
      answer: veri_gonder,
    },
    {
      icon: 'box-archive',
      text: 'Veri İçeri Aktar',
      answer: async () => (await import('../settings/backups')).yedek_db_kullan(),
    },
    ...(await openPaymentsChoice()),
  ]);
  await act?.();
}
