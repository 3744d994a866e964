import { areDatesSameDay, readDate } from '../../base/dates';
import { userNumber } from '../../domain/user';
import type { OpenDocument, SavedDocument, StepResult } from '../../flow/kind';
import {
  son_aracyb_har_kaydet,
  son_aracyb_har_sil,
  son_aracyb_har_tarih_getir,
  VEHICLE_LOG,
} from '../../store/documents/terminalLog';
import { getCurDatetime } from '../../sync/activityLog';
import type { SevkDocument } from './transferHeader';

/** A server may write its time the Turkish way, day first. */
const dayOf = (time: string): Date =>
  readDate(time.replace(/^\s*(\d\d?)\.(\d\d?)\.(\d{4}).*/, '$3-$2-$1'));

/** Whether the user, who may load or unload once a day, has done so today. */
export async function isDoneForToday(islem_tipi: number): Promise<boolean> {
  const log_tipi = VEHICLE_LOG[islem_tipi];
  if (!log_tipi || userNumber('yetki_limitli_aracyb') !== 1) return false;
  const last = await son_aracyb_har_tarih_getir(log_tipi);
  return last !== undefined && areDatesSameDay(dayOf(last), dayOf(await getCurDatetime()));
}

const logTypeOf = ({ evrak }: SevkDocument) => VEHICLE_LOG[Number(evrak.islem_tipi)];

/** A correction leaves the day of the load as it is. */
export async function logVehicle({ draft, id }: OpenDocument<SevkDocument>): Promise<StepResult> {
  const log_tipi = logTypeOf(draft);
  if (!log_tipi || id !== undefined) return undefined;
  const time = await getCurDatetime();
  return () => ({ statements: [son_aracyb_har_kaydet(log_tipi, draft.evrak.uuid, time)] });
}

export async function unlogVehicle({
  draft,
  id,
}: SavedDocument<SevkDocument>): Promise<StepResult> {
  const log_tipi = logTypeOf(draft);
  return () => ({ statements: log_tipi ? [son_aracyb_har_sil(log_tipi, id)] : [] });
}
