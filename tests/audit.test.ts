import { expect, test, vi } from 'vitest';
import { createChance } from '../peers/backOffice/data/numbers';
import { changed, type Deed, type Draw, drawDeed, told } from './audit/deeds';
import { moneyAfter, moneyOf } from './audit/money';
import { papersAfter, papersOf } from './audit/papers';
import { openAudited } from './audit/terminal';

vi.mock('../src/ui/waiting', () => ({ covered: (work: () => unknown) => work() }));
vi.mock('../src/ui/dialogs');
vi.mock('../src/platform/files', () => ({ downloadFiles: async () => {} }));
vi.mock('../src/platform/secrets', () => ({
  writeSecret: async () => {},
  readSecret: async () => '',
}));

/** More rounds find more; these take seconds. */
const ROUNDS = Number(process.env.AUDIT_ROUNDS ?? 25);
const STEPS = 8;

/** Each round has an account of its own, so that few steps lead to a difference. */
test('whatever is done, terminal and back office agree with the ledger', {
  timeout: 60_000 + ROUNDS * 2000,
}, async () => {
  const terminal = await openAudited();
  let no = 0;
  for (let round = 1; round <= ROUNDS; round++) {
    const chance = createChance(round);
    let drawn = 0;
    const draw: Draw = (list) =>
      list[Math.floor(chance(0, drawn++) * list.length)] as (typeof list)[number];
    const account = `AUDIT.${round}`;
    await terminal.openAccount(account);

    let deeds: Deed[] = [];
    const deleted: Deed[] = [];
    const steps: string[] = [];
    for (let step = 0; step < STEPS; step++) {
      const waiting = deeds.filter(({ id }) => id !== undefined);
      const what = draw(['makes', 'makes', 'edits', 'deletes', 'sends'] as const);
      const deed = waiting.length > 0 ? draw(waiting) : undefined;
      if (what === 'sends') {
        steps.push('sends all');
        await terminal.sendAll();
        deeds = deeds.map((it) => ({ ...it, id: undefined }));
      } else if (what === 'makes' || !deed) {
        const made = drawDeed(draw, ++no);
        steps.push(`makes ${told(made)}`);
        deeds.push({ ...made, id: await terminal.make(account, made) });
      } else if (what === 'edits') {
        const edited = changed(draw, deed);
        steps.push(`makes it ${told(edited)}`);
        await terminal.edit(edited);
        deeds = deeds.map((it) => (it === deed ? edited : it));
      } else {
        steps.push(`deletes ${told(deed)}`);
        await terminal.remove(deed);
        deeds = deeds.filter((it) => it !== deed);
        deleted.push(deed);
      }
      expect(await moneyOf(account, terminal.wholesaler), steps.join('\n')).toEqual(
        moneyAfter(deeds, deleted),
      );
      expect(await papersOf(deeds), steps.join('\n')).toEqual(papersAfter(deeds));
    }
  }
});
