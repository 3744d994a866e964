import { gunzipSync } from 'node:zlib';
import { isNumeric } from '../src/base/numbers';
import { isRecord, parsePayload } from '../src/base/payload';
import { originsOf, SIGN_IN } from '../src/platform/network/relayProtocol';

/** The back office failed, and has judged nobody. */
const FAILED = 99;

/** The statuses that refuse a user: uploads have one of their own, and some methods only say yes or no. */
const REFUSED = ['0', '666', 'false'];

/** A request that names its user. */
export interface Asked {
  user: string;
  /** As the back office will read it. */
  body: Buffer;
}

/**
 * A request as the back office will read it, if it signs somebody in at this origin. Where a member is named
 * twice, or in other letters too, the office may take the other one; and under another company's address it
 * would let in that company's users.
 */
export function readSignIn(request: Buffer, origin: string): Asked | undefined {
  const sent = parsePayload(request.toString());
  const asked = isRecord(sent) && sent[SIGN_IN.record];
  if (!isRecord(asked) || asked.veri_tipi !== SIGN_IN.veri_tipi) return undefined;
  const names = Object.keys(asked).map((name) => name.toLowerCase());
  if (new Set(names).size !== names.length) return undefined;
  if (originsOf(String(asked.cloudUri), [origin]).length === 0) return undefined;
  return {
    user: String(asked.kullanici_adi),
    body: Buffer.from(JSON.stringify({ [SIGN_IN.record]: asked })),
  };
}

/**
 * Any other request, with the user if it names one. An office takes him from its record or from beside that. Who hides
 * whom he means, counts as one more user: no terminal names two, and an office may read what is no JSON here.
 */
export function readNamed(request: Buffer): Partial<Asked> & Pick<Asked, 'body'> {
  const sent = parsePayload(request.toString());
  if (!isRecord(sent)) return { user: '', body: request };
  const named = [sent, ...Object.values(sent).filter(isRecord)].flatMap((record) =>
    Object.keys(record).flatMap((name) =>
      name.toLowerCase() === 'kullanici_adi' ? String(record[name]) : [],
    ),
  );
  const [user, ...others] = new Set(named);
  const body = Buffer.from(JSON.stringify(sent));
  return user === undefined ? { body } : { user: others.length > 0 ? '' : user, body };
}

function payloadOf(answer: Buffer) {
  const reply = parsePayload(answer.toString());
  const payload = isRecord(reply) ? parsePayload(reply.d) : undefined;
  return isRecord(payload) ? payload : undefined;
}

/** Whether the back office has let somebody in, whom it then names; undefined if it says neither. */
export function isLetIn(answer: Buffer): boolean | undefined {
  const payload = payloadOf(answer);
  if (!payload || !isNumeric(payload.status)) return undefined;
  const status = Number(payload.status);
  if (status === FAILED) return undefined;
  if (status !== 1) return false;
  return (Array.isArray(payload.data) && isRecord(payload.data[0])) || undefined;
}

/** Whether the answer to any other request refuses its user. What can't be unzipped tells nothing. */
export function refusesUser(answer: Buffer): boolean {
  const isZipped = answer[0] === 0x1f && answer[1] === 0x8b;
  try {
    const text = isZipped ? gunzipSync(answer, { maxOutputLength: 1_000_000 }) : answer;
    return REFUSED.includes(String(payloadOf(text)?.status));
  } catch {
    return false;
  }
}
