import { SCRIPT_KEY } from '../base/settings';
import { db } from '../store/databases';
import { operations } from './operations';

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

/** Runs a checked script with the terminal's operations in reach under their names. */
async function runScript(script: string): Promise<void> {
  const names = Object.keys(operations).join(', ');
  const source = `const { ${names} } = globalThis.terminalOperations;\n${script}`;
  const url = URL.createObjectURL(new Blob([source], { type: 'text/javascript' }));
  try {
    await import(/* @vite-ignore */ url);
  } finally {
    URL.revokeObjectURL(url);
  }
}

/** Runs the scripts that came with a master database; one that fails ends the run. */
export async function loadExecutables(): Promise<void> {
  try {
    const rows = await db.rows<{ code: string | null }>('SELECT code FROM EXECUTABLES ORDER BY id');
    Object.assign(globalThis, { terminalOperations: operations });
    for (const { code } of rows) {
      const script = await checkedScript(code ?? '');
      if (script !== undefined) await runScript(script);
    }
  } catch (error) {
    console.error('A stored script failed', error);
  }
}
