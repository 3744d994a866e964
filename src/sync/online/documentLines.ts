import { asNumber, asText } from '../../base/schemas';
import { deactivateUser } from '../account/account';
import { signed } from '../request';
import { type Answer, askRows, failIfEmpty, positional, unitsFrom } from './rows';
import { texts } from './texts';

/** A line of a document at the back office. */
export interface ServerLine {
  stok_kodu: string;
  stok_adi: string;
  birim_id: number;
  birim_adi: string;
  /** Base units in one unit of the line. */
  katsayi: number;
  /** In base units. */
  miktar: number;
}

const online_evrak_detay_satiri = positional({
  stok_kodu: [0, asText],
  stok_adi: [1, asText],
  birim_id: [2, asNumber],
  miktar: [11, asNumber],
});
const unitOf = unitsFrom(3);

function readLine(values: readonly unknown[]): ServerLine {
  const line = online_evrak_detay_satiri(values);
  const { birimadi, birim_katsayi } = unitOf(line.birim_id, values);
  return {
    ...line,
    birim_adi: birimadi || 'ADET',
    katsayi: line.birim_id === 1 ? 1 : birim_katsayi,
  };
}

/** The lines of a document. A user who is refused here keeps the data on the device. */
export async function online_evrak_detaylar(
  seri_no: string,
  sira_no: string,
): Promise<Answer<ServerLine>> {
  const body = signed({ seri_no, sira_no });
  const answer = await askRows('online_evrak_detaylar', body, readLine, deactivateUser);
  return failIfEmpty(answer, texts.noSuchDocument);
}
