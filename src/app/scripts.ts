import { SCRIPT_KEY } from '../base/settings';
import { provideOperations, runScript } from '../platform/scripts';
import { db } from '../store/databases';

const SIGNATURE = /^\/\/ signature: ([\w+/=]+)\n/;

const bytes = (base64: string) => Uint8Array.from(atob(base64), (sign) => sign.charCodeAt(0));

/** The script of a row, if the company's key signed it as it stands. */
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
    return undefined;
  }
}

/** Loaded only on demand: it brings the code of every subject with it. */
const loadOperations = async (): Promise<void> =>
  (await import('./operations')).publishOperations();

/** Runs the scripts that came with a master database; one that fails ends the run. */
export async function loadExecutables(): Promise<void> {
  provideOperations(loadOperations);
  // For whoever drives the terminal from outside, such as the browser's console.
  Object.assign(globalThis, { loadOperations });
  let current = 0;
  try {
    const rows = await db.rows<{ id: number; code: string | null }>(
      'SELECT id, code FROM EXECUTABLES ORDER BY id',
    );
    for (const { id, code } of rows) {
      current = id;
      const script = await checkedScript(code ?? '');
      if (script !== undefined) await runScript(script);
    }
  } catch (error) {
    console.error(`Stored script ${current} failed`, error);
  }
}
