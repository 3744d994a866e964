import { glbPelmorUser } from '../../domain/user';
import { postToBackOffice, signed } from '../request';

/** Bytes of one request. Most proxies take 1 MB at most, and the rest is for what goes beside the list. */
export const REQUEST_SIZE = 900_000;

/** Milliseconds until a request is given up: for a short one, and what the longest has besides. */
const TIMEOUT = 30_000;
const WHILE_SENDING = 150_000;

/** The upload request. `more` are members that only some data types carry. */
export function postUpload(
  veri_tipi: number | undefined,
  contents: unknown,
  more: object = {},
): Promise<unknown> {
  const veri_icerigi = JSON.stringify(contents);
  const share = Math.min(1, veri_icerigi.length / REQUEST_SIZE);
  return postToBackOffice(
    'pelmor_veri_gonder_v2',
    {
      veri_gonder_dto: {
        ...signed({ veri_tipi, veri_icerigi, ...more }),
        musteri_no: glbPelmorUser.musteri_no,
      },
    },
    { timeout: Math.round(TIMEOUT + share * WHILE_SENDING) },
  );
}
