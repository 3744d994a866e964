/*
 * Plays random but repeatable series of deeds on a terminal and checks after every step that its
 * stored invoice, money and papers agree with what the ledger of deeds predicts. Each round draws
 * its own account, credit limit and steps from a seed. The list of deeds is the expected state: it
 * changes only when the limit's verdict lets a deed through or when sending returns a new list.
 */
import { expect, test, vi } from 'vitest';
import { createChance } from '../peers/backOffice/data/numbers';
import { SYSTEMS } from '../peers/backOffice/testOffice';
import { askConfirm } from '../src/ui/dialogs';
import { changed, type Deed, type Draw, drawDeed, paidIn, told } from './audit/deeds';
import { Limit, rememberedInvoice } from './audit/limit';
import { bareMoveOf, moneyAfter, moneyOf } from './audit/money';
import { papersAfter, papersOf } from './audit/papers';
import { openAudited } from './audit/terminal';
import { rounds } from './audit/walk';

// Runs the work directly, without the waiting display around it.
vi.mock('../src/ui/waiting', () => ({ covered: (work: () => unknown) => work() }));
vi.mock('../src/ui/dialogs');
vi.mock('../src/platform/files', () => ({ downloadFiles: async () => {} }));
vi.mock('../src/platform/secrets', () => ({
  writeSecret: async () => {},
  readSecret: async () => '',
}));

const STEPS = 8;

/** Each round has an account of its own, so that few steps lead to a difference. */
test.each(SYSTEMS)(
  'whatever is done, terminal and back office agree with the ledger: %s',
  {
    timeout: 60_000 + rounds().length * 2000,
  },
  async (system) => {
    vi.mocked(askConfirm).mockResolvedValue(true);
    const terminal = await openAudited(system);
    // Counts on through all rounds, because they share one terminal; no two deeds made here get
    // the same number.
    let no = 0;
    for (const { seed } of rounds().filter((it) => it.system === system)) {
      const chance = createChance(seed);
      let drawn = 0;
      // The seed and the running count alone decide each draw, so a failed round can be repeated
      // exactly. An extra draw shifts all later ones. A chance of 0.75 below 6 gives 4, which
      // picks 'deletes' from the list of actions.
      const below = (limit: number) => Math.floor(chance(0, drawn++) * limit);
      const draw: Draw = (list) => list[below(list.length)] as (typeof list)[number];
      const account = `A"%'#${seed}`;
      const limit = new Limit(draw([0, 1000, 5000, 20_000]));
      await terminal.openAccount(account, limit.amount);

      let deeds: Deed[] = [];
      const steps = [`may owe ${limit.amount || 'anything'}`];
      // The story of the round so far, given to each check as its message.
      const way = () => steps.join('\n');
      for (let step = 0; step < STEPS; step++) {
        // Only deeds that were stored and whose sending is not in doubt may be edited or deleted.
        const waiting = deeds.filter(({ id, inDoubt }) => id !== undefined && !inDoubt);
        const what = draw(['makes', 'makes', 'edits', 'edits', 'deletes', 'sends'] as const);
        const deed = waiting.length > 0 ? draw(waiting) : undefined;
        // The list is replaced and not changed in place, so this keeps the state before the step,
        // which the limit compares with the one after.
        const before = deeds;
        if (what === 'sends') {
          steps.push('sends all');
          const say = (text: string) => void steps.push(text);
          deeds = await terminal.sendAll({ below, oneOf: draw, say }, deeds);
        } else if (what === 'makes' || !deed) {
          const open = limit.open(deeds);
          const made = open > 0 && draw([true, false]) ? paidIn(++no, open) : drawDeed(draw, ++no);
          // Such a deed skips the limit's verdict and always passes. It needs a currency rate
          // other than 1 and a limit that is not suspended.
          const isOld = made.currency.rate !== 1 && !limit.suspended && draw([true, false]);
          if (isOld) made.moved = bareMoveOf(made);
          const verdict = isOld ? 'passes' : limit.verdict(deeds, made);
          steps.push(`makes ${told(made)}: ${verdict}`);
          const id = await terminal.make(account, made);
          // A refused deed must leave no id behind, and any other must have one.
          expect(id === undefined, way()).toBe(verdict === 'refused');
          if (id !== undefined) deeds = [...deeds, { ...made, id }];
          if (id !== undefined) limit.follow(before, deeds, made, verdict === 'suspended');
        } else if (what === 'edits') {
          const edited = changed(draw, deed);
          const verdict = limit.verdict(deeds, edited, deed);
          steps.push(`makes it ${told(edited)}: ${verdict}`);
          expect(await terminal.edit(edited), way()).toBe(verdict !== 'refused');
          if (verdict !== 'refused') {
            deeds = deeds.map((it) => (it === deed ? edited : it));
            limit.follow(before, deeds, edited, verdict === 'suspended');
          }
        } else {
          steps.push(`deletes ${told(deed)}`);
          // Asked before the removal, as the limit must judge the deed while it still stands.
          const isKept = limit.keeps(deed);
          expect(await terminal.remove(deed), way()).toBe(!isKept);
          if (!isKept) {
            deeds = deeds.filter((it) => it !== deed);
            limit.follow(before, deeds);
          }
        }
        // Checked after each step and not only at the end, so that a difference shows at the step
        // that caused it.
        expect(rememberedInvoice(), way()).toEqual(limit.remembered(deeds));
        expect(await moneyOf(account, terminal.wholesaler), way()).toEqual(moneyAfter(deeds));
        expect(await papersOf(deeds), way()).toEqual(papersAfter(deeds));
      }
    }
  },
);
