import * as v from 'valibot';
import { debug_decompress } from '../../base/rows';
import { anyList, asNumber, asText } from '../../base/schemas';
import { readReply } from '../../domain/reply';
import type { Text } from '../../languages';
import { kickPelmorUser } from '../account/account';
import { identity, postToBackOffice } from '../request';
import { texts } from './texts';

// The user waits in front of a covered screen.
const TIMEOUT = 60_000;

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

const UNITS = [1, 2, 3, 4].flatMap((n) => [`birim${n}_adi`, `birim${n}_katsayi`]);
const COLUMNS = ['stok_kodu', 'stok_adi', 'birim_id', ...UNITS, 'miktar'];
const Row = v.looseObject({
  stok_kodu: asText,
  stok_adi: asText,
  birim_id: asNumber,
  miktar: asNumber,
});

function readLine(values: Record<string, unknown>): ServerLine {
  const { stok_kodu, stok_adi, birim_id, miktar, ...units } = v.parse(Row, values);
  const birim_adi = String(units[`birim${birim_id}_adi`] || 'ADET');
  const katsayi = (birim_id !== 1 && Math.abs(Number(units[`birim${birim_id}_katsayi`]))) || 1;
  return { stok_kodu, stok_adi, birim_id, birim_adi, katsayi, miktar };
}

/** The lines of a document, or why there are none. Undefined: the user has been signed out. */
export async function online_evrak_detaylar(
  seri_no: string,
  sira_no: string,
): Promise<{ lines: ServerLine[] } | { message: Text } | undefined> {
  const { kullanici_adi, parola, cloudUri } = identity();
  const body = { kullanici_adi, parola, seri_no, sira_no, cloudUri };
  let payload: unknown;
  try {
    payload = await postToBackOffice('online_evrak_detaylar', body, { timeout: TIMEOUT });
  } catch {
    return { message: texts.serverUnreachable };
  }

  const reply = readReply(payload, v.object({ data: v.array(anyList) }));
  if (reply.userRefused) return void (await kickPelmorUser(true));
  const rows = reply.status === 1 && reply.body?.data;
  if (!rows) return { message: texts.unidentifiedError };
  if (rows.length === 0) return { message: texts.noSuchDocument };
  return { lines: debug_decompress(COLUMNS, rows).map(readLine) };
}
