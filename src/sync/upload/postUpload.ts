import { glbPelmorUser } from '../../domain/user';
import { HttpError } from '../../platform/network/failure';
import { postToBackOffice, signed } from '../request';
import { GONDERIM_SONUCU, type UploadResult } from './uploadSteps';

const TIMEOUT = 180_000;

/** Bytes of one request. Most proxies take 1 MB at most, and the rest is for what goes beside the list. */
const REQUEST_SIZE = 900_000;

/** The status by which a proxy refuses a request for its size, before anybody has read it. */
const TOO_LARGE = 413;

const encoder = new TextEncoder();
/** The list travels as a text in a JSON text, so what is quoted in it is escaped twice. */
const sizeOf = (record: unknown): number =>
  encoder.encode(JSON.stringify(JSON.stringify(record))).length;

/** How much a request may hold: bytes and records. */
export interface Limits {
  readonly size: number;
  readonly count: number;
}

/** As many of the first records as a request takes. One always goes, however large. */
export function firstBatch<T>(records: readonly T[], limits: Limits): T[] {
  let size = 0;
  const end = records.findIndex((record, index) => {
    size += sizeOf(record);
    return (size > limits.size || index >= limits.count) && index > 0;
  });
  return records.slice(0, end < 0 ? undefined : end);
}

const GRAVEST_FIRST = [
  GONDERIM_SONUCU.BAGLANAMADI,
  GONDERIM_SONUCU.HATA,
  GONDERIM_SONUCU.COK_BUYUK,
  GONDERIM_SONUCU.REDDEDILEN_VAR,
  GONDERIM_SONUCU.GONDERILDI,
  GONDERIM_SONUCU.EVRAK_YOK,
];

/**
 * What a request has failed with: too large, not taken, an error behind which it may have been booked, or no answer
 * of the office.
 */
export type Failure = 'COK_BUYUK' | 'REDDEDILEN_VAR' | 'HATA' | 'BAGLANAMADI';

/** The office has answered, but says nothing of the records that it was sent. */
class OfficeFailure extends Error {
  constructor(readonly failure: Failure) {
    super(`The office has answered with ${failure}`);
  }
}

/** Thrown for a reply that can't be used. With a 99 the service says itself that it has failed. */
export const officeFailure = (status: number): Error =>
  new OfficeFailure(status === 99 ? 'REDDEDILEN_VAR' : 'HATA');

function failureOf(error: unknown): Failure {
  if (error instanceof OfficeFailure) return error.failure;
  if (!(error instanceof HttpError)) throw error;
  if (error.status === TOO_LARGE) return 'COK_BUYUK';
  return error.status > 0 && error.status <= 500 ? 'HATA' : 'BAGLANAMADI';
}

/** From 502 on a proxy says that nobody is behind it: the office is down, or this very request has upset it. */
const isOfProxy = (error: unknown): boolean => error instanceof HttpError && error.status > 500;

/** After so many records in a row have failed alone it is none of theirs: the office takes nothing now. */
const ALL_FAIL = 5;
/** After so many requests in a row that only a proxy has answered, the office is down. */
const IS_DOWN = 2;

export interface Requests {
  /** Sends as many of the next records as a request may hold: after `goSlowly` one, and then more again. */
  sendNext(limits: Limits, goSlowly: () => void): Promise<UploadResult>;
  isMore(): boolean;
  /**
   * Tells how many records the failed request held. Several are put back for smaller requests; one is left
   * out, as it is its own failure.
   */
  giveBack(failure: Failure): Promise<number>;
}

/**
 * Sends what waits in as many requests as it takes, and tells the gravest of their results. A record on which
 * the office fails holds up no other, but where nobody answers the rest stays as it is.
 */
export async function inRequests({ sendNext, isMore, giveBack }: Requests): Promise<UploadResult> {
  const results = new Set<GONDERIM_SONUCU>();
  const limits = { size: REQUEST_SIZE, count: Number.POSITIVE_INFINITY };
  const goSlowly = () => {
    limits.count = 1;
  };
  let failedAlone = 0;
  let unanswered = 0;
  do {
    try {
      const result = await sendNext(limits, goSlowly);
      if (result === undefined) return undefined;
      results.add(result);
      limits.count *= 2;
      failedAlone = 0;
      unanswered = 0;
    } catch (error) {
      const failure = failureOf(error);
      const count = await giveBack(failure);
      if (count === 1) results.add(GONDERIM_SONUCU[failure]);
      if (failure === 'BAGLANAMADI') {
        if (isOfProxy(error) && ++unanswered < IS_DOWN) {
          goSlowly();
          continue;
        }
        results.add(GONDERIM_SONUCU.BAGLANAMADI);
        break;
      }
      unanswered = 0;
      if (failure === 'COK_BUYUK') {
        if (count > 1) limits.size /= 2;
        continue;
      }
      limits.count = Math.ceil(count / 2);
      if (count === 1 && ++failedAlone === ALL_FAIL) break;
    }
  } while (isMore());
  return GRAVEST_FIRST.find((result) => results.has(result));
}

/** The same for a list. `refuse` hears of a record that the office doesn't take even alone. */
export function listInRequests<T>(
  records: readonly T[],
  send: (batch: T[]) => Promise<UploadResult>,
  refuse: (record: T) => unknown = () => undefined,
): Promise<UploadResult> {
  let rest = records;
  let batch: T[] = [];
  return inRequests({
    sendNext(limits) {
      batch = firstBatch(rest, limits);
      rest = rest.slice(batch.length);
      return send(batch);
    },
    isMore: () => rest.length > 0,
    async giveBack(failure) {
      const [first] = batch;
      if (batch.length > 1) rest = [...batch, ...rest];
      else if (first && (failure === 'COK_BUYUK' || failure === 'REDDEDILEN_VAR'))
        await refuse(first);
      return batch.length;
    },
  });
}

/** The upload request. `more` are members that only some data types carry. */
export function postUpload(
  veri_tipi: number | undefined,
  contents: unknown,
  more: object = {},
): Promise<unknown> {
  return postToBackOffice(
    'pelmor_veri_gonder_v2',
    {
      veri_gonder_dto: {
        ...signed({ veri_tipi, veri_icerigi: JSON.stringify(contents), ...more }),
        musteri_no: glbPelmorUser.musteri_no,
      },
    },
    { timeout: TIMEOUT },
  );
}
