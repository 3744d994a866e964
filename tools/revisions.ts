import { createHash } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** Writes into the worker of a build by what it knows each file: the beginning of its SHA-256. */
export function noteRevisions(build: string): void {
  const worker = join(build, 'sw.js');
  const noted = readFileSync(worker, 'utf8').replace(
    /\{"revision":[^,]+,"url":"([^"]+)"\}/g,
    (_, url: string) => {
      const hash = createHash('sha256').update(readFileSync(join(build, url)));
      return JSON.stringify({ revision: hash.digest('base64').slice(0, 8), url });
    },
  );
  writeFileSync(worker, noted);
}
