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

/** As many of the first records as a request of this size takes. One always goes, however large. */
export function firstBatch<T>(records: readonly T[], limit: number): T[] {
  let size = 0;
  const end = records.findIndex((record, index) => {
    size += sizeOf(record);
    return size > limit && index > 0;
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

/** The web server's word on this one request. From 502 on a proxy says that nobody is behind it. */
const isRefusal = (error: HttpError): boolean => error.status > 0 && error.status <= 500;

export interface Requests {
  /** Sends as many of the next records as a request of this size takes. */
  sendNext(size: number): Promise<UploadResult>;
  isMore(): boolean;
  /** Puts back what the last request held, for smaller ones. False: it was one record, which counts as refused. */
  divide(): Promise<boolean>;
}

/**
 * Sends what waits in as many requests as it takes, and tells the gravest of their results. One that fails
 * holds up no other, but where nobody answers the rest stays as it is.
 */
export async function inRequests({ sendNext, isMore, divide }: Requests): Promise<UploadResult> {
  const results = new Set<GONDERIM_SONUCU>();
  let size = REQUEST_SIZE;
  do {
    try {
      const result = await sendNext(size);
      if (result === undefined) return undefined;
      results.add(result);
    } catch (error) {
      if (!(error instanceof HttpError)) throw error;
      if (error.status === TOO_LARGE) {
        if (await divide()) size /= 2;
        else results.add(GONDERIM_SONUCU.COK_BUYUK);
        continue;
      }
      results.add(GONDERIM_SONUCU.BAGLANAMADI);
      if (!isRefusal(error)) break;
    }
  } while (isMore());
  return GRAVEST_FIRST.find((result) => results.has(result));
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
