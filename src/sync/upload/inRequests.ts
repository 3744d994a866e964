import { isSignedIn } from '../../domain/user';
import { connectionType } from '../../platform/device';
import { HttpError } from '../../platform/network/failure';
import { isOfficeThere } from '../download/questions';
import { REQUEST_SIZE } from './postUpload';
import { GONDERIM_SONUCU, resultOf, type UploadResult } from './uploadSteps';

/*
 * How everything that waits goes up, documents and cards alike. A run tries each record once: those that have failed
 * before after the others, the longest untried first. Nothing that fails holds up what doesn't: a run ends early only
 * when the office leaves a question without an answer that no record can upset. A download is waited for: it tries what
 * has failed before once more, but leaves it to an upload to find out which of it fails.
 */

/** A request that fails goes again in parts of so many, and these go one by one: each may take its whole time. */
const PART = 20;

const { BAGLANAMADI, HATA, COK_BUYUK, REDDEDILEN_VAR, GONDERILDI, EVRAK_YOK } = GONDERIM_SONUCU;
const GRAVEST_FIRST = [BAGLANAMADI, HATA, COK_BUYUK, REDDEDILEN_VAR, GONDERILDI, EVRAK_YOK];

/** What several uploads come to. Undefined: the user was signed out. */
export const gravestOf = (results: ReadonlySet<UploadResult>): UploadResult =>
  results.has(undefined) ? undefined : GRAVEST_FIRST.find((result) => results.has(result));

/** What a request has failed with: no answer of the office, an error, or more than a proxy lets through. */
export type Failure = typeof BAGLANAMADI | typeof HATA | typeof COK_BUYUK;

/** The office has answered, but says nothing of the records that it was sent. */
export class UnusableReply extends Error {}

/** The status by which a proxy refuses a request for its size, before anybody has read it. */
const TOO_LARGE = 413;

function failureOf(error: unknown): Failure {
  if (error instanceof UnusableReply) return HATA;
  if (!(error instanceof HttpError)) throw error;
  if (error.status === TOO_LARGE) return COK_BUYUK;
  // From 502 on a proxy says that nobody is behind it.
  return error.status > 0 && error.status <= 500 ? HATA : BAGLANAMADI;
}

/** What goes in one request. */
export interface Parcel<T> {
  records: readonly T[];
  /** The others, in their order. */
  rest: readonly T[];
  send(): Promise<UploadResult>;
  /** Notes that it has failed. `isItsOwn`: there is one record in it, and the office answers everything else. */
  failed(failure: Failure, isItsOwn: boolean): Promise<unknown>;
}

const encoder = new TextEncoder();
/** The list travels as a text in a JSON text, so what is quoted in it is escaped twice. */
const sizeOf = (record: unknown): number =>
  encoder.encode(JSON.stringify(JSON.stringify(record))).length;

/** As many of the first records as fit into a request. One always goes, however large. */
function firstBatch<T>(records: readonly T[], most: number): T[] {
  let size = 0;
  const end = records.findIndex((record, index) => {
    size += sizeOf(record);
    return size > most && index > 0;
  });
  return records.slice(0, end < 0 ? undefined : end);
}

/**
 * Sends records in as many requests as it takes, and tells the gravest of their results. `pack` takes as many of the
 * first as fit into `size` bytes, and one at least; what can't be sent any more it leaves out. `heldBack`: so many
 * wait for something else. `isWaitedFor`: the last group is not taken apart when it fails.
 */
export async function inRequests<T>(
  groups: readonly (readonly T[])[],
  pack: (records: readonly T[], size: number) => Promise<Parcel<T>>,
  { heldBack = 0, isWaitedFor = false } = {},
): Promise<UploadResult> {
  const results = new Set([resultOf(0, heldBack)]);
  const waiting = groups.map((ofGroup, n) => ({
    ofGroup,
    staysWhole: isWaitedFor && n === groups.length - 1,
  }));
  let size = REQUEST_SIZE;
  for (let group = waiting.shift(); group; group = waiting.shift()) {
    const { ofGroup, staysWhole } = group;
    if (ofGroup.length === 0) continue;
    // The session may have ended meanwhile.
    if (!isSignedIn()) return undefined;
    // What has not been taken can still be changed.
    if (connectionType() === 'none') {
      results.add(BAGLANAMADI);
      break;
    }
    const { records, rest, send, failed } = await pack(ofGroup, size);
    try {
      const result = records.length > 0 ? await send() : EVRAK_YOK;
      if (result === undefined) return undefined;
      results.add(result);
      waiting.unshift({ ofGroup: rest, staysWhole });
    } catch (error) {
      const failure = failureOf(error);
      const isAlone = records.length === 1;
      const isThere = failure === COK_BUYUK || (await isOfficeThere());
      await failed(failure, isAlone && isThere);
      if (isAlone || !isThere || staysWhole) results.add(failure);
      if (!isThere) break;
      if (failure === COK_BUYUK && !isAlone) {
        size /= 2;
        waiting.unshift(group);
      } else {
        waiting.unshift({ ofGroup: rest, staysWhole });
        if (!isAlone && !staysWhole) {
          waiting.push(...inParts(records).map((ofGroup) => ({ ofGroup, staysWhole })));
        }
      }
    }
  }
  return gravestOf(results);
}

/**
 * Packs what comes from a list. `giveBack` hears of a record that is too large for any request, or on which the office
 * fails while it answers everything else. Silence may be the line's.
 */
export const fromList =
  <T>(
    send: (records: T[]) => Promise<UploadResult>,
    giveBack: (record: T) => unknown = () => undefined,
  ) =>
  async (waiting: readonly T[], size: number): Promise<Parcel<T>> => {
    const records = firstBatch(waiting, size);
    return {
      records,
      rest: waiting.slice(records.length),
      send: () => send(records),
      async failed(failure, isItsOwn) {
        if (failure !== BAGLANAMADI && isItsOwn) await giveBack(records[0] as T);
      },
    };
  };

function inParts<T>(records: readonly T[]): T[][] {
  const length = records.length > PART ? PART : 1;
  return Array.from({ length: Math.ceil(records.length / length) }, (_, n) =>
    records.slice(n * length, (n + 1) * length),
  );
}
