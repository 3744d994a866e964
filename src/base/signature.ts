/*
 * Splits a signature line off the head of a script and hands back the rest only if an ECDSA P-256
 * signature over exactly that rest verifies.
 */
import { SCRIPT_KEY } from './settings';

const SIGNATURE = /^\/\/ signature: ([\w+/=]+)\n/;

const bytes = (base64: string) => Uint8Array.from(atob(base64), (sign) => sign.charCodeAt(0));

/** A script that came from outside, if the company's key signed it as it stands. */
export async function checkedScript(code: string, key = SCRIPT_KEY): Promise<string | undefined> {
  const [line, signature] = SIGNATURE.exec(code) ?? [];
  if (!key || !line || !signature) return undefined;
  const script = code.slice(line.length);
  try {
    const publicKey = await crypto.subtle.importKey(
      'spki',
      bytes(key),
      { name: 'ECDSA', namedCurve: 'P-256' },
      false,
      ['verify'],
    );
    const signed = await crypto.subtle.verify(
      { name: 'ECDSA', hash: 'SHA-256' },
      publicKey,
      bytes(signature),
      new TextEncoder().encode(script),
    );
    return signed ? script : undefined;
  } catch {
    // Malformed Base64 or a key that can't be imported throws, and counts like a signature that
    // does not match.
    return undefined;
  }
}
