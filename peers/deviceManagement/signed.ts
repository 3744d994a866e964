import { sign } from 'node:crypto';

/** A script as terminals take it whose build names the public half of this key, a PEM. */
export function signed(script: string, key: string | Buffer): string {
  const signature = sign('sha256', Buffer.from(script), { key, dsaEncoding: 'ieee-p1363' });
  return `// signature: ${signature.toString('base64')}\n${script}`;
}
