import { EVRAK_SERI_TIP } from '../../domain/enums';
import { appendDeskRecord, vehicleLocks } from '../../store/airport';
import { db } from '../../store/databases';
import { nextNumber, usedNumber } from '../../store/documents/counters';
import { enqueue } from '../../store/queues/queue';
import { online_siparis_detaylar } from '../../sync/online/hires';
import { texts as onlineTexts } from '../../sync/online/texts';
import { askConfirm, showAlert } from '../../ui/dialogs';
import { covered } from '../../ui/waiting';
import { clearDesk, desk, refuse, showDeskFailure } from './desk.checks';
import { returnLine } from './desk.records';
import { texts } from './desk.texts';

/** Takes back the vehicle that is at the desk. After a failure or a no it is still there. */
export async function aracTeslimAl(): Promise<boolean> {
  const back = desk.glb_satisplanli;
  if (!back) return refuse(texts.nothingToTakeBack);
  const openLines = async () => {
    const rows = await covered(() => online_siparis_detaylar(back));
    return Array.isArray(rows) ? rows.map(returnLine).filter(({ miktar }) => miktar > 0) : rows;
  };
  // Another desk has taken it back. The back office refuses an empty return for good.
  const nothingLeft = () => {
    clearDesk();
    return refuse(texts.nothingToTakeBack);
  };
  const stok_listesi = await openLines();
  if (!Array.isArray(stok_listesi)) {
    const { serverUnreachable: unreachable, unidentifiedError: unidentified } = onlineTexts;
    return showDeskFailure(stok_listesi, { unreachable, unidentified });
  }
  if (stok_listesi.length === 0) return nothingLeft();
  if (!(await askConfirm(`${back.cari_adi} aracını teslim alıyorsunuz. Onaylıyor musunuz?`))) {
    return false;
  }
  // The question may have stood open for long. Without an answer the return is kept.
  const left = await openLines();
  if (left === 'signedOut') return false;
  if (Array.isArray(left) && left.length === 0) return nothingLeft();

  await covered(async () => {
    const key = EVRAK_SERI_TIP.SERI_PLANLI_SATIS;
    const next = await nextNumber(key);
    const numbered = { ...back, seri_no: next.seri, sira_no: String(next.sira) };
    await appendDeskRecord('returns', { ...numbered, stok_listesi }, usedNumber(key, next));
  });
  clearDesk();
  return true;
}

/** Asks the back office only: the lock that counts comes from there, with the vehicle's account. */
export async function aracBakimUpdate(cari_kodu: string, cari_kilitli_flag: 0 | 1): Promise<void> {
  const lock = { cari_kodu, cari_kilitli_flag };
  await db.transaction((tx) => enqueue(tx, vehicleLocks, lock, 'merge'));
  await showAlert(cari_kilitli_flag === 1 ? 'Araç bakıma ayrıldı.' : 'Araç işleme alındı. ');
}
