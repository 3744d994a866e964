import * as v from 'valibot';
import { asText, read } from '../../base/schemas';
import { EVRAK_SERI_TIP } from '../../domain/enums';
import { appendDeskRecord, deskRecords } from '../../store/airport';
import { nextNumber, usedNumber } from '../../store/documents/counters';
import { online_siparis_detaylar } from '../../sync/online/hires';
import { texts as onlineTexts } from '../../sync/online/texts';
import { askConfirm, showAlert } from '../../ui/dialogs';
import { covered } from '../../ui/waiting';
import { clearDesk, desk, refuse, showDeskFailure } from './desk.checks';
import { returnLine } from './desk.records';
import { texts } from './desk.texts';

const Orders = v.object({ siparis_seri_no: v.array(asText), siparis_sira_no: v.array(asText) });

function ordersOf(record: unknown): string[] {
  const { siparis_seri_no = [], siparis_sira_no = [] } = read(Orders, record) ?? {};
  return siparis_seri_no.map((seri, n) => JSON.stringify([seri, siparis_sira_no[n]]));
}

/** Takes back the vehicle that is at the desk. After a failure or a no it is still there. */
export async function aracTeslimAl(): Promise<boolean> {
  const back = desk.glb_satisplanli;
  if (!back) return refuse(texts.nothingToTakeBack);
  const waiting = (await deskRecords('returns')).flatMap(ordersOf);
  if (ordersOf(back).some((order) => waiting.includes(order))) {
    clearDesk();
    return refuse(texts.unsentReturn);
  }

  const rows = await covered(() => online_siparis_detaylar(back));
  if (!Array.isArray(rows)) {
    const { serverUnreachable: unreachable, unidentifiedError: unidentified } = onlineTexts;
    return showDeskFailure(rows, { unreachable, unidentified });
  }
  if (!(await askConfirm(`${back.cari_adi} aracını teslim alıyorsunuz. Onaylıyor musunuz?`))) {
    return false;
  }

  await covered(async () => {
    const key = EVRAK_SERI_TIP.SERI_PLANLI_SATIS;
    const next = await nextNumber(key);
    const numbered = { ...back, seri_no: next.seri, sira_no: String(next.sira) };
    const record = { ...numbered, stok_listesi: rows.map(returnLine) };
    await appendDeskRecord('returns', record, usedNumber(key, next));
  });
  clearDesk();
  return true;
}

/** Notes the wish only: the lock that counts comes with the vehicle's account from the server. */
export async function aracBakimUpdate(cari_kodu: string, cari_kilitli_flag: 0 | 1): Promise<void> {
  await appendDeskRecord('locks', { cari_kodu, cari_kilitli_flag });
  await showAlert(cari_kilitli_flag === 1 ? 'Araç bakıma ayrıldı.' : 'Araç işleme alındı. ');
}
