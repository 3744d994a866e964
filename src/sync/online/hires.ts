/*
 * Asks the back office about open hires and the lines of an order, and returns either decoded rows
 * or a DeskFailure word. Both questions run through askDesk, so callers tell the outcomes apart by
 * testing for a text; an empty array is a real answer, not a failure.
 */
import * as v from 'valibot';
import { anyList, asText, numberOrText } from '../../base/schemas';
import { readReply } from '../../domain/reply';
import { deactivateUser } from '../account/account';
import { postToBackOffice, signed } from '../request';
import { type OrderNumbers, tradeLine } from './orderLines';
import { readable } from './readable';
import { QUERY_TIMEOUT } from './rows';

/* What the airport desk asks. Unlike elsewhere, a user who is refused keeps his master data. */

export type DeskFailure = 'unreachable' | 'unidentified' | 'signedOut';

async function askDesk<Row>(
  method: string,
  members: object,
  decode: (row: unknown) => Row,
): Promise<Row[] | DeskFailure> {
  let payload: unknown;
  try {
    payload = await postToBackOffice(method, signed(members), { timeout: QUERY_TIMEOUT });
  } catch {
    return 'unreachable';
  }
  const reply = readReply(payload, v.object({ data: anyList }));
  if (!reply.userRefused) {
    // Short of a refusal, only status 1 together with a data list counts as an answer; anything
    // else ends as 'unidentified'.
    const rows = reply.status === 1 ? reply.body?.data : undefined;
    return rows ? readable(rows, decode) : 'unidentified';
  }
  // Awaited, so the deactivation has finished when the caller sees 'signedOut'.
  await deactivateUser();
  return 'signedOut';
}

const OpenHire = v.object({
  cari_adi: asText,
  cari_kodu: asText,
  seri: asText,
  sira_no: numberOrText,
  depo_id: numberOrText,
  depo_adi: asText,
});
export type OpenHire = v.InferOutput<typeof OpenHire>;

/** The open hires of a vehicle, of a badge, or of both together. */
export const arac_islemde_mi = (cari_kodu: string | null, stok_kodu: string | null) =>
  askDesk('arac_islemde_mi', { cari_kodu, stok_kodu }, (row) => v.parse(OpenHire, row));

export const online_siparis_detaylar = (orders: OrderNumbers) =>
  askDesk(
    'online_siparis_detaylar',
    { seri_no: orders.siparis_seri_no, sira_no: orders.siparis_sira_no },
    (row) => tradeLine(v.parse(anyList, row)),
  );
