import { glbPelmorUser } from '../../domain/user';
import { postToBackOffice, signed } from '../request';

/** Bytes of one request. Making the text of a larger one would hold up the screen. */
export const REQUEST_SIZE = 300_000;

/** Milliseconds until a request is given up: for a short one, and for each byte besides. */
const TIMEOUT = 30_000;
const A_BYTE = 1 / 6;
/** What the longest has: most proxies take no more than 1 MB, and a single record may be as large. */
const LONGEST = 180_000;

/** The upload request. `more` are members that only some data types carry. */
export function postUpload(
  veri_tipi: number | undefined,
  contents: unknown,
  more: object = {},
): Promise<unknown> {
  const veri_icerigi = JSON.stringify(contents);
  const timeout = Math.min(LONGEST, TIMEOUT + Math.round(veri_icerigi.length * A_BYTE));
  return postToBackOffice(
    'pelmor_veri_gonder_v2',
    {
      veri_gonder_dto: {
        ...signed({ veri_tipi, veri_icerigi, ...more }),
        musteri_no: glbPelmorUser.musteri_no,
      },
    },
    { timeout },
  );
}
