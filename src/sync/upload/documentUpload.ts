import * as v from 'valibot';
import { makePubSubContext } from '../../base/channel';
import { anyList } from '../../base/schemas';
import type { O_EVRAK_TIPI } from '../../domain/enums';
import { readReply } from '../../domain/reply';
import { storedKinds } from '../../domain/storedKinds';
import { glbPelmorUser, isSignedIn, userNumber } from '../../domain/user';
import { appVersion, connectionType } from '../../platform/device';
import {
  answered,
  evrak_aktarim_isaretle,
  evrak_hata_isaretle,
  evrak_red_isaretle,
  evrak_yanitsiz_isaretle,
  gonderilecek_evraklari_getir,
  interruptedUploads,
  mayBeBooked,
  type QueuedDocument,
  unansweredTypes,
} from '../../store/documents/sendQueue';
import { hasDocumentsToSend, waitingForCards } from '../../store/documents/waiting';
import { kickPelmorUser } from '../account/account';
import {
  type Failure,
  firstBatch,
  inRequests,
  type Limits,
  officeFailure,
  postUpload,
} from './postUpload';
import { GONDERIM_SONUCU, resultOf, type UploadResult, type UploadSenders } from './uploadSteps';

const UploadReply = v.object({ errorList: anyList });

/** An upload of documents has ended, however it went, or others have come to wait here. */
export const onWaitingChanged = makePubSubContext();

const waiting = new Map<O_EVRAK_TIPI, Promise<UploadResult>>();
const latest = new Map<O_EVRAK_TIPI, Promise<UploadResult>>();

/**
 * Uploads all unsent documents of a type. Uploads of one type run one at a time; calls made during one
 * share a single follow-up upload.
 */
export function veri_gonder_tt(evrak_tipi: O_EVRAK_TIPI): Promise<UploadResult> {
  const shared = waiting.get(evrak_tipi);
  if (shared) return shared;
  const upload = inTurn(evrak_tipi, () => {
    waiting.delete(evrak_tipi);
    return send(evrak_tipi);
  });
  waiting.set(evrak_tipi, upload);
  return upload;
}

function inTurn(
  evrak_tipi: O_EVRAK_TIPI,
  work: () => Promise<UploadResult>,
): Promise<UploadResult> {
  const upload = Promise.resolve(latest.get(evrak_tipi))
    .then(work)
    .catch((error: unknown) => {
      console.error(`${evrak_tipi} was not uploaded`, error);
      return GONDERIM_SONUCU.HATA;
    });
  latest.set(evrak_tipi, upload);
  void upload.then(() => onWaitingChanged.publish());
  return upload;
}

/**
 * Sends again what got no answer, and nothing else. The server may have booked it: until it says so, nobody can
 * tell whether its figures have these documents already.
 */
export async function sendUnanswered(): Promise<void> {
  for (const tip of await unansweredTypes()) await inTurn(tip, () => send(tip, true));
}

export const documentSenders: UploadSenders = Object.fromEntries(
  [...storedKinds.values()].map(({ tip, uploadStep }) => [uploadStep, () => veri_gonder_tt(tip)]),
);

async function send(evrak_tipi: O_EVRAK_TIPI, again = false): Promise<UploadResult> {
  const tried: number[] = [];
  let last: number[] = [];
  let isMore = false;
  let lastFailure = 0;
  await evrak_yanitsiz_isaretle(await interruptedUploads(evrak_tipi));

  /** Takes only what goes in this request: the others can still be changed, and were never sent. */
  async function take(
    heldBack: readonly number[],
    limits: Limits,
    goSlowly: () => void,
  ): Promise<QueuedDocument[]> {
    const evraklar = await gonderilecek_evraklari_getir(
      evrak_tipi,
      [...heldBack, ...tried, ...(again ? await answered(evrak_tipi) : [])],
      (read, isRest, failure) => {
        // Which of them has failed before is not known: one begins, and as long as it goes well, more follow.
        if (failure !== lastFailure) goSlowly();
        lastFailure = failure;
        const batch = firstBatch(read, limits);
        isMore = isRest || batch.length < read.length;
        return batch;
      },
      limits.size,
    );
    last = evraklar.map(({ pelmor_evrak_id }) => pelmor_evrak_id);
    tried.push(...last);
    return evraklar;
  }

  return inRequests({
    sendNext(limits, goSlowly) {
      isMore = false;
      return sendNext(evrak_tipi, (heldBack) => take(heldBack, limits, goSlowly));
    },
    isMore: () => isMore,
    async giveBack(failure) {
      const isAlone = last.length === 1;
      if (failure === 'BAGLANAMADI') await evrak_yanitsiz_isaretle(last);
      else if (isAlone)
        await ((await isNotTaken(failure, last)) ? evrak_red_isaretle : evrak_hata_isaretle)(last);
      if (!isAlone) {
        tried.splice(-last.length);
        isMore = true;
      }
      return last.length;
    },
  });
}

/** What may have been booked when it went up before is no document to be corrected, unless it has never got in. */
const isNotTaken = async (failure: Failure, [id]: readonly number[]): Promise<boolean> =>
  failure === 'COK_BUYUK' || (failure === 'REDDEDILEN_VAR' && !(await mayBeBooked(id)));

async function sendNext(
  evrak_tipi: O_EVRAK_TIPI,
  take: (heldBack: readonly number[]) => Promise<QueuedDocument[]>,
): Promise<UploadResult> {
  // The session may have ended while this upload waited for another.
  if (!isSignedIn()) return undefined;
  if (connectionType() === 'none') {
    // Offline no document is marked as taken, so all stay editable.
    const waits = await hasDocumentsToSend(evrak_tipi);
    return waits ? GONDERIM_SONUCU.BAGLANAMADI : GONDERIM_SONUCU.EVRAK_YOK;
  }
  const heldBack = await waitingForCards(evrak_tipi);
  const evraklar = await take(heldBack);
  if (evraklar.length === 0) return resultOf(0, heldBack.length);

  const answer = await postDocuments(storedKinds.get(evrak_tipi)?.uploadStep, evraklar);
  if (!answer) return undefined;
  const { accepted, errorList } = answer;
  await evrak_aktarim_isaretle(accepted, userNumber('gonderilen_evraklari_sakla') === 0);
  const isAccepted = new Set(accepted);
  const refused = evraklar.flatMap(({ pelmor_evrak_id: id }) => (isAccepted.has(id) ? [] : [id]));
  await evrak_red_isaretle(refused);
  return resultOf(evraklar.length, heldBack.length + errorList.length);
}

/**
 * Posts documents under a step, and answers with the ids of those that the server has accepted. Undefined: the
 * user is being signed out.
 */
export async function postDocuments(
  step: number | undefined,
  evraklar: readonly QueuedDocument[],
): Promise<{ accepted: number[]; errorList: readonly unknown[] } | undefined> {
  const payload = await postUpload(step, evraklar, {
    app_version: appVersion,
    terminal_uuid: glbPelmorUser.deviceUuid,
  });
  const { status, userRefused, body } = readReply(payload, UploadReply);
  if (userRefused || status === 666) {
    void kickPelmorUser(true);
    return undefined;
  }
  // Without the list of refusals no document counts as accepted.
  if (!body || !Number.isFinite(status) || status === 99) throw officeFailure(status);
  const { errorList } = body;
  return { accepted: gonderilen_evrak_idleri_getir(evraklar, errorList), errorList };
}

/** The ids of the sent documents that the server did not refuse; it may name them as texts. */
export function gonderilen_evrak_idleri_getir(
  evrak_list: readonly { pelmor_evrak_id: number }[],
  error_list: readonly unknown[],
): number[] {
  const refused = new Set(error_list.map(String));
  return evrak_list
    .map(({ pelmor_evrak_id }) => pelmor_evrak_id)
    .filter((id) => !refused.has(String(id)));
}
