import { expect, test } from 'vitest';
import { ENTEGRASYON_TIP } from '../../src/domain/enums';
import {
  ACCOUNTS,
  DINER,
  EXPORTER,
  FOUNDRY,
  GROCER,
  MAIN,
  MILL,
  openCompany,
  VAN,
} from './day/company';
import {
  expectBalances,
  expectCards,
  expectDayReports,
  expectDemoPage,
  expectDocuments,
  expectStockReport,
  figuresAfter,
  figuresOf,
} from './day/evening';
import { keepersDay } from './day/keeper';
import { comeToWork, type Day, type Person } from './day/person';
import { pickersDay } from './day/picker';
import { repsDay } from './day/rep';
import { download, upload } from './day/work';

const SYSTEMS = [
  { system: 'KX4', editsItems: true },
  { system: 'MIKROV16', editsItems: false },
] as const;

async function companyDay({ system, editsItems }: (typeof SYSTEMS)[number]): Promise<void> {
  const company = await openCompany(ENTEGRASYON_TIP[system]);
  const day: Day = { company, ledger: [], editsItems };
  const morning = figuresOf(company);
  const people = await Promise.all([
    comeToWork('rep', day),
    comeToWork('keeper', day),
    comeToWork('picker', day),
  ]);
  const [rep, keeper, picker] = people;
  try {
    await sideBySide(people.map((person) => [person, person.signIn]));
    await sideBySide([
      [rep, () => repsDay(rep, day)],
      [keeper, () => keepersDay(keeper, day)],
      [picker, () => pickersDay(picker, day)],
    ]);

    await sideBySide([
      [rep, () => sendsTheRest(rep)],
      [keeper, () => sendsTheRest(keeper)],
    ]);
    const evening = figuresAfter(morning, day.ledger);
    expectDocuments(day);
    expectCards(day);
    expect(figuresOf(company)).toEqual(evening);
    await expectDemoPage(day, picker);

    // Nobody else had to do with the van and these accounts: the phones know without a download.
    await sideBySide([
      [rep, () => expectBalances(rep, evening, [GROCER, DINER, EXPORTER, FOUNDRY])],
      [keeper, () => expectBalances(keeper, evening, [MILL]).then(() => download(keeper))],
    ]);
    // One after the other, as they share the printer.
    await expectStockReport(rep, day, evening, VAN);
    await expectDayReports(rep, day);
    await expectStockReport(keeper, day, evening, MAIN);
    await expectDayReports(keeper, day);
    await expectBalances(keeper, evening, ACCOUNTS);
    expect(people.flatMap(({ errors }) => errors)).toEqual([]);
  } finally {
    await Promise.all(people.map(({ close }) => close()));
  }
}

/** "Veri Gönder" loses all its replies, gets through the second time, and then has nothing left. */
async function sendsTheRest(person: Person): Promise<void> {
  await person.losesAllReplies(() => upload(person));
  expect(Object.values(await upload(person)).filter((it) => it !== 'Evraklar Gönderildi')).toEqual(
    [],
  );
  expect(await upload(person)).toEqual({});
}

/** Each works on when another fails; a failure tells what its person saw. */
async function sideBySide(work: [Person, () => Promise<unknown>][]): Promise<void> {
  const failures: Error[] = [];
  await Promise.all(
    work.map(([person, run]) =>
      run().catch(async (cause: unknown) => {
        const seen = await person.page.locator('.page-current, .modal-in').allInnerTexts();
        failures.push(
          new Error(`The ${person.name} sees: ${seen.join('\n').replace(/\s+/g, ' ')}`, { cause }),
        );
      }),
    ),
  );
  if (failures.length > 0) throw new AggregateError(failures);
}

const days: Promise<void>[] = [];

test.concurrent.for(SYSTEMS)(
  "a company's day adds up under $system",
  { timeout: 600_000 },
  async (system) => {
    const day = companyDay(system);
    days.push(day);
    // The steps' `expect.poll` works only while no test of the file has ended.
    await day.finally(() => Promise.allSettled(days));
  },
);
