import { glbPelmorUser } from '../../domain/user';
import { identity, postToBackOffice } from '../request';

// Everything of a type goes in one request, over whatever line there is.
const TIMEOUT = 180_000;

/** The upload request. `more` are members that only some data types carry. */
export function postUpload(
  veri_tipi: number | undefined,
  contents: unknown,
  more: object = {},
): Promise<unknown> {
  const { kullanici_adi, parola, cloudUri } = identity();
  return postToBackOffice(
    'pelmor_veri_gonder_v2',
    {
      veri_gonder_dto: {
        kullanici_adi,
        parola,
        veri_tipi,
        veri_icerigi: JSON.stringify(contents),
        ...more,
        cloudUri,
        musteri_no: glbPelmorUser.musteri_no,
      },
    },
    { timeout: TIMEOUT },
  );
}
