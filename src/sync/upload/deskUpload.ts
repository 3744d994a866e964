/*
 * Sends the hires and returns made at the desk, and then the waiting vehicle locks. Records are
 * taken from the desk's store, checked, turned into documents with currency and totals, and posted
 * in batches through inRequests. What the office accepts is dropped from the store batch by batch;
 * the rest stays. All runs pass through one shared queue, and the gravest result of the three
 * uploads is the answer.
 */
import * as v from 'valibot';
import { Queue } from '../../base/queue';
import { asNumber, asText } from '../../base/schemas';
import { satirToplamHesapla } from '../../document/totals';
import { type Evrak, type StokItem, TICARET_TURU } from '../../document/types';
import { MODUL_TIP } from '../../domain/enums';
import { storedAs } from '../../domain/storedKinds';
import { connectionType } from '../../platform/device';
import {
  allDeskRecords,
  dropDeskRecords,
  takeDeskRecords,
  vehicleLocks,
} from '../../store/airport';
import { EVRAK_AKTARIM_DURUM } from '../../store/documents/row';
import type { QueueRecord } from '../../store/queues/queue';
import { cachedData } from '../../store/referenceCache';
import { onWaitingChanged, postDocuments } from './documentUpload';
import { fromList, gravestOf, inRequests } from './inRequests';
import { sendWaiting } from './queueUpload';
import { GONDERIM_SONUCU, resultOf, type UploadResult } from './uploadSteps';

/* A hire goes up as a customer's order on the vehicle's account, and its return as the planned sale of that. */

const SENT_AS = {
  hires: { step: storedAs.FIRMA_SIPARIS.uploadStep, modul_tip: MODUL_TIP.FIRMA_SIPARIS },
  returns: { step: storedAs.PLANLI_SATIS.uploadStep, modul_tip: MODUL_TIP.PLANLI_SATIS },
} as const;

const { AKTARILMADI, BEKLIYOR } = EVRAK_AKTARIM_DURUM;
const { BAGLANAMADI, EVRAK_YOK, HATA } = GONDERIM_SONUCU;

/**
 * Loose objects keep the fields that are not named here, so they travel on to the office. A record
 * in any other state than these two fails the parse and is left out.
 */
const DeskRecord = v.looseObject({
  uuid: v.string(),
  aktarim_durum: v.picklist([AKTARILMADI, BEKLIYOR]),
  evrak_tarihi: asText,
  belge_tarihi: asText,
  stok_listesi: v.array(
    v.looseObject({
      doviz_sembol: asText,
      doviz_kuru: asNumber,
      fiyat: asNumber,
      miktar: asNumber,
    }),
  ),
});

/** 2026-3-5 9:7:2 as 2026-03-05 09:07:02 */
const inFull = (stamp: string): string => stamp.replace(/\b\d\b/g, '0$&');

/** As other documents go up. The desk knows currencies by their symbols, and has no totals. */
function documentOf(record: QueueRecord, modul_tip: MODUL_TIP) {
  const read = v.parse(DeskRecord, record);
  // The first line's currency stands for the whole document; without lines it is TL at a rate of
  // 1.
  const { doviz_sembol = 'TL', doviz_kuru = 1 } = read.stok_listesi[0] ?? {};
  const doviz = cachedData.DOVIZ.find(({ sembol }) => sembol === doviz_sembol);
  // The time is cut from the padded stamp, where it starts at position 11: 2026-3-5 9:7:2 gives
  // 09:07:02, but unpadded it would give 7:2.
  const evrak = {
    ...read,
    modul_tip,
    ticaret_turu: TICARET_TURU.PERAKENDE,
    evrak_tarihi: inFull(read.evrak_tarihi),
    belge_tarihi: inFull(read.belge_tarihi),
    evrak_saat: inFull(read.evrak_tarihi).slice(11),
    doviz_id: doviz?.id ?? 1,
    doviz_sembol,
    doviz_kuru,
    stok_listesi: read.stok_listesi.map((line) => ({ ...line, doviz_cinsi: doviz?.kur_no ?? 1 })),
  };
  // Called for what it does to the line, since its result is not used; the currency fields must be
  // set before.
  for (const line of evrak.stok_listesi) {
    satirToplamHesapla(line as unknown as StokItem, evrak as unknown as Evrak);
  }
  return evrak;
}

/** One that can't be read is left out, so that the others are still sent. */
function readable(record: QueueRecord, modul_tip: MODUL_TIP) {
  try {
    return [documentOf(record, modul_tip)];
  } catch (error) {
    console.error('A record of the desk can’t be read', record.uuid, error);
    return [];
  }
}

async function send(queue: keyof typeof SENT_AS, isWaitedFor: boolean): Promise<UploadResult> {
  const { step, modul_tip } = SENT_AS[queue];
  const taken = await takeDeskRecords(queue);
  // Numbered only after unreadable records are gone, so that an id is always the position in
  // `documents` plus one.
  const documents = taken
    .flatMap((record) => readable(record, modul_tip))
    .map((document, n) => ({ ...document, pelmor_evrak_id: n + 1 }));
  const pack = fromList(async (batch: typeof documents) => {
    const answer = await postDocuments(step, batch);
    if (!answer) return undefined;
    // Ids count through all documents, not through the batch: id 3 is documents[2] in whichever
    // request it went.
    const accepted = answer.accepted.map((id) => documents[id - 1]?.uuid);
    // Dropped after each batch, so a later one that fails does not make these go again.
    await dropDeskRecords(queue, new Set(accepted));
    return resultOf(batch.length, answer.errorList.length);
  });
  // The order matters: inRequests works through the groups in turn, and with `isWaitedFor` it does
  // not split the last one when it fails.
  const groups = [AKTARILMADI, BEKLIYOR].map((state) =>
    documents.filter((it) => it.aktarim_durum === state),
  );
  // With five taken and one unreadable, `heldBack` is 1 and counts in the result even if the other
  // four are accepted.
  return inRequests(groups, pack, { heldBack: taken.length - documents.length, isWaitedFor });
}

const sending = new Queue();

/**
 * Sends what the desk has made. Whatever the back office hasn't taken waits for the next time. `isWaitedFor`: somebody
 * stands at the desk meanwhile.
 */
export const sendDeskRecords = (isWaitedFor = false): Promise<UploadResult> =>
  sending
    .add(async () => {
      // Without a connection nothing is taken from the store, and it is a failure only if records
      // wait.
      if (connectionType() === 'none') {
        return (await allDeskRecords()).length > 0 ? BAGLANAMADI : EVRAK_YOK;
      }
      const results = new Set<UploadResult>();
      results.add(await send('hires', isWaitedFor));
      results.add(await send('returns', isWaitedFor));
      results.add(await sendWaiting(vehicleLocks, 'all', isWaitedFor));
      return gravestOf(results);
    })
    .catch((error: unknown) => {
      // A failure becomes a result here, so callers get HATA instead of a rejection.
      console.error(error);
      return HATA;
    })
    .finally(() => onWaitingChanged.publish());

/** The vehicles of what waits for the back office. */
export async function unsentVehicles(): Promise<string[]> {
  const records = await allDeskRecords();
  // A vehicle with both a hire and a return waiting is named once.
  return [...new Set(records.map(({ cari_kodu }) => String(cari_kodu)))];
}
