import * as v from 'valibot';
import { debug_decompress } from '../../base/rows';
import { anyList, asNumber, asText, numberOrText, read } from '../../base/schemas';
import { identity, postToBackOffice } from '../request';

const MESSAGE_TIMEOUT = 15_000;

/** Each row is a list of values in a fixed order. */
const RowsReply = v.object({ status: v.unknown(), data: anyList });

const Message = v.object({ tip: asNumber, id: numberOrText, metin: asText });
/** A message of the back office for this user; `tip` is a TERMINAL_MESAJ_TIP. */
export type TerminalMessage = v.InferOutput<typeof Message>;

const MESSAGE_COLUMNS = ['tip', 'id', 'metin'];

const postMessageCall = (method: string, more: Record<string, unknown> = {}): Promise<unknown> => {
  const { cloudUri, kullanici_adi } = identity();
  return postToBackOffice(
    method,
    { cloudUri, kullanici_adi, ...more },
    { timeout: MESSAGE_TIMEOUT },
  );
};

/** The user's unconfirmed messages; an empty list on any failure. */
export async function mesaj_bildirim_getir(): Promise<TerminalMessage[]> {
  try {
    const reply = read(RowsReply, await postMessageCall('pelmor_terminal_mesajlari_getir'));
    if (!reply?.status) return [];
    return v.parse(
      v.array(Message),
      debug_decompress(MESSAGE_COLUMNS, reply.data.filter(Array.isArray)),
    );
  } catch {
    return [];
  }
}

/** False when the server was not reached: the message then comes again. */
export async function mesaj_okundu_isaretle(mesaj_id: number | string): Promise<boolean> {
  try {
    await postMessageCall('pelmor_terminal_mesaj_okundu_isaretle', { mesaj_id });
    return true;
  } catch (error) {
    console.error(`Message ${mesaj_id} was not marked as read`, error);
    return false;
  }
}
