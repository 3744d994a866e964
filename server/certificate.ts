/*
 * Loads a certificate and its key from the paths in the environment, and lets a running HTTPS
 * server take up a renewed pair. Both the first reading and a renewal can go through `readTls`,
 * which throws for files that don't fit together; `followCertificate` catches that and only logs
 * it.
 */
import { createPrivateKey, X509Certificate } from 'node:crypto';
import { readFileSync, statSync } from 'node:fs';
import type { Server } from 'node:http';
import { Server as HttpsServer } from 'node:https';

export interface Tls {
  cert: string;
  key: string;
}

/** Reads a file that a setting names. */
export function readNamed<T>(name: string, path: string, read: (text: string) => T): T {
  try {
    return read(readFileSync(path, 'utf8'));
  } catch (error) {
    throw new Error(`${name}: "${path}" can't be used: ${(error as Error).message}`);
  }
}

/** The certificate of the environment, if it names one, and what its administrator has to know. */
export function readTls({ TLS_CERT, TLS_KEY }: NodeJS.ProcessEnv): {
  tls: Tls | undefined;
  warning?: string;
} {
  // True if just one of the two is set; an empty setting counts as none.
  if (!TLS_CERT !== !TLS_KEY) throw new Error('HTTPS needs both TLS_CERT and TLS_KEY.');
  if (!TLS_CERT || !TLS_KEY) return { tls: undefined };
  const [cert, certificate] = readNamed('TLS_CERT', TLS_CERT, (text) => [
    text,
    new X509Certificate(text),
  ]);
  const key = readNamed('TLS_KEY', TLS_KEY, (text) => {
    // Thrown inside the callback, so that `readNamed` puts the setting and the path before the
    // message.
    if (certificate.checkPrivateKey(createPrivateKey(text))) return text;
    throw new Error('it is the key of another certificate');
  });
  const tls = { cert, key };
  const isOver = Date.parse(certificate.validTo) < Date.now();
  return isOver
    ? { tls, warning: `TLS_CERT: expired on ${certificate.validTo}. Phones will refuse it.` }
    : { tls };
}

/** A renewed certificate is used without a restart. Its key may follow a moment later. */
export function followCertificate(
  server: Server,
  env: NodeJS.ProcessEnv,
  { interval = 30_000, log = console.log } = {},
): void {
  const stateOf = (path = '') => {
    try {
      return statSync(path).mtimeMs;
    } catch {
      // A missing file is a state too: its return counts as a change.
      return undefined;
    }
  };
  const state = () => [stateOf(env.TLS_CERT), stateOf(env.TLS_KEY)].join();
  if (!(server instanceof HttpsServer)) return;
  let known = state();
  const check = () => {
    const current = state();
    if (current === known) return;
    // Noted before reading, so a pair that fails is logged once, not at every check. If the key
    // follows the certificate 40 seconds later, its new time brings another try.
    known = current;
    try {
      const { tls, warning } = readTls(env);
      if (tls) server.setSecureContext(tls);
      log(warning ?? 'TLS_CERT: the renewed certificate is in use.');
    } catch (error) {
      log(`${(error as Error).message} The last certificate stays in use.`);
    }
  };
  // Without `unref` this timer alone would keep the process running.
  setInterval(check, interval).unref();
}
