import { gunzipSync } from 'node:zlib';
import { isNumeric } from '../src/base/numbers';
import { isRecord, parsePayload } from '../src/base/payload';
import { originsOf, SIGN_IN } from '../src/platform/network/relayProtocol';

/** The back office failed, and has judged nobody. */
const FAILED = 99;

/** The statuses that refuse a user; uploads have one of their own. */
const REFUSED = [0, 666];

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

/** Any other request, if it names a user. An office takes him from its record or from beside that. */
export function readNamed(request: Buffer): Asked | undefined {
  const sent = parsePayload(request.toString());
  if (!isRecord(sent)) return undefined;
  const named = [sent, ...Object.values(sent).filter(isRecord)].flatMap((record) =>
    Object.keys(record).flatMap((name) =>
      name.toLowerCase() === 'kullanici_adi' ? String(record[name]) : [],
    ),
  );
  const [user, ...others] = new Set(named);
  if (user === undefined) return undefined;
  // No terminal names two: who does hides whom he means, and counts as one more user.
  return { user: others.length > 0 ? '' : user, body: Buffer.from(JSON.stringify(sent)) };
}

function payloadOf(answer: Buffer) {
  const reply = parsePayload(answer.toString());
  const payload = isRecord(reply) ? parsePayload(reply.d) : undefined;
  return isRecord(payload) && isNumeric(payload.status) ? payload : undefined;
}

/** Whether the back office has let somebody in, whom it then names; undefined if it says neither. */
export function isLetIn(answer: Buffer): boolean | undefined {
  const payload = payloadOf(answer);
  const status = Number(payload?.status);
  if (!payload || status === FAILED) return undefined;
  if (status !== 1) return false;
  return (Array.isArray(payload.data) && isRecord(payload.data[0])) || undefined;
}

/** Whether the answer to any other request refuses its user. What can't be unzipped tells nothing. */
export function refusesUser(answer: Buffer): boolean {
  const isZipped = answer[0] === 0x1f && answer[1] === 0x8b;
  try {
    const text = isZipped ? gunzipSync(answer, { maxOutputLength: 1_000_000 }) : answer;
    return REFUSED.includes(Number(payloadOf(text)?.status));
  } catch {
    return false;
  }
}
