import * as v from 'valibot';
import { makePubSubContext } from '../../base/channel';
import { anyList } from '../../base/schemas';
import type { O_EVRAK_TIPI } from '../../domain/enums';
import { readReply } from '../../domain/reply';
import { storedKinds } from '../../domain/storedKinds';
import { glbPelmorUser, userNumber } from '../../domain/user';
import { appVersion } from '../../platform/device';
import { OUTCOME } from '../../store/documents/row';
import {
  documentsInTurn,
  evrak_aktarim_isaretle,
  evrak_red_isaretle,
  evrak_yanitsiz_isaretle,
  outcomeOf,
  type QueuedDocument,
  takeDocuments,
  unansweredTypes,
} from '../../store/documents/sendQueue';
import { leaveOutCarried, waitingForCards } from '../../store/documents/waiting';
import { kickPelmorUser } from '../account/account';
import { type Failure, inRequests, type Parcel, UnusableReply } from './inRequests';
import { postUpload } from './postUpload';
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

async function send(tip: O_EVRAK_TIPI, onlyInDoubt = false): Promise<UploadResult> {
  const heldBack = await waitingForCards(tip);
  const pack = async (waiting: readonly number[], size: number): Promise<Parcel<number>> => {
    const named = new Set(await waitingForCards(tip));
    const free = waiting.filter((id) => !named.has(id));
    const { documents, rest } = await takeDocuments(tip, free, size);
    await leaveOutCarried(tip, documents);
    const records = documents.map(({ pelmor_evrak_id }) => pelmor_evrak_id);
    return {
      records,
      rest,
      send: () => sendDocuments(tip, documents),
      failed: (failure, isItsOwn) => noteFailure(records, failure, isItsOwn),
    };
  };
  return inRequests(await documentsInTurn(tip, onlyInDoubt), pack, {
    heldBack: heldBack.length,
    isWaitedFor: onlyInDoubt,
  });
}

/** Only a document that has never got in can be corrected without the office's word about it. */
async function noteFailure(
  ids: readonly number[],
  failure: Failure,
  isItsOwn: boolean,
): Promise<void> {
  const before = await outcomeOf(ids[0]);
  const { FAILED, SILENT, UNANSWERED } = OUTCOME;
  const wasUnanswered = before === FAILED || before === SILENT || before === UNANSWERED;
  if (failure !== GONDERIM_SONUCU.COK_BUYUK) {
    // A bad line may lose all replies of a run, but hardly that to one document in two runs and no other.
    const hasFailed = failure === GONDERIM_SONUCU.HATA || before === SILENT;
    const alone = hasFailed ? FAILED : SILENT;
    await evrak_yanitsiz_isaretle(ids, isItsOwn ? alone : UNANSWERED);
  } else if (isItsOwn && !wasUnanswered && before !== OUTCOME.RESTORED) {
    await evrak_red_isaretle(ids);
  }
}

async function sendDocuments(
  tip: O_EVRAK_TIPI,
  documents: readonly QueuedDocument[],
): Promise<UploadResult> {
  const answer = await postDocuments(storedKinds.get(tip)?.uploadStep, documents);
  if (!answer) return undefined;
  const { accepted, errorList } = answer;
  await evrak_aktarim_isaretle(accepted, userNumber('gonderilen_evraklari_sakla') === 0);
  const isAccepted = new Set(accepted);
  const refused = documents.flatMap(({ pelmor_evrak_id: id }) => (isAccepted.has(id) ? [] : [id]));
  await evrak_red_isaretle(refused);
  return resultOf(documents.length, errorList.length);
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
  if (!body || !Number.isFinite(status) || status === 99) throw new UnusableReply();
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
