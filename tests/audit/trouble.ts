import type { BackOffice } from '../../peers/backOffice';
import type { Walker } from './walk';

/* What companies have every day, though few tests do. */

/** What a request gets that holds a bad record. */
export const FAILURES = [
  { kind: 'status', status: 99 },
  { kind: 'fail', status: 500 },
  { kind: 'fail', status: 502 },
  { kind: 'drop' },
  { kind: 'drop-after' },
] as const;

/** Half of what waits, each told by a text of its own, upsets the office while it is sent. Answers with the other half. */
export async function withHalfBad(
  office: BackOffice,
  { below, oneOf, say }: Walker,
  waiting: readonly string[],
  send: () => Promise<unknown>,
): Promise<string[]> {
  const bad = waiting.filter(() => below(2) === 0);
  say(`  bad: ${bad.join(', ') || 'nothing'}`);
  const method = 'pelmor_veri_gonder_v2';
  office.misbehave(bad.map((marked) => ({ ...oneOf(FAILURES), method, marked })));
  await send();
  office.change({ change: 'no-fault' });
  return waiting.filter((it) => !bad.includes(it));
}
