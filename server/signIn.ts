import { isNumeric } from '../src/base/numbers';
import { isRecord, parsePayload } from '../src/base/payload';
import { originsOf, SIGN_IN } from '../src/platform/network/relayProtocol';
import { sealedPassword } from './passwords';

/** The back office failed, and has judged nobody. */
const FAILED = 99;

export interface SignIn {
  user: string;
  /** Sealed. */
  password: string;
  /** As the back office will read it. */
  body: Buffer;
}

/**
 * A request as the back office will read it, if it signs somebody in at this origin. Where a member is named
 * twice, or in other letters too, the office may take the other one; and under another company's address it
 * would let in that company's users.
 */
export function readSignIn(request: Buffer, origin: string): SignIn | undefined {
  const sent = parsePayload(request.toString());
  const asked = isRecord(sent) && sent[SIGN_IN.record];
  if (!isRecord(asked) || asked.veri_tipi !== SIGN_IN.veri_tipi) return undefined;
  const names = Object.keys(asked).map((name) => name.toLowerCase());
  if (new Set(names).size !== names.length) return undefined;
  if (originsOf(String(asked.cloudUri), [origin]).length === 0) return undefined;
  return {
    user: String(asked.kullanici_adi),
    password: sealedPassword(asked.parola),
    body: Buffer.from(JSON.stringify({ [SIGN_IN.record]: asked })),
  };
}

/** The user's record if the back office has let him in; false if it refuses him, undefined if it says neither. */
export function userLetIn(answer: Buffer): Record<string, unknown> | false | undefined {
  const reply = parsePayload(answer.toString());
  const payload = isRecord(reply) ? parsePayload(reply.d) : undefined;
  if (!isRecord(payload) || !isNumeric(payload.status)) return undefined;
  const status = Number(payload.status);
  if (status === FAILED) return undefined;
  if (status !== 1) return false;
  const [user]: unknown[] = Array.isArray(payload.data) ? payload.data : [];
  return isRecord(user) ? user : undefined;
}
