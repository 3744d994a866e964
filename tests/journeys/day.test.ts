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

/** Each has a trouble of its own, so that the day gets no longer. */
const SYSTEMS = [
  { system: 'KX4', editsItems: true, trouble: 'secondPhone' },
  { system: 'MIKROV15', editsItems: true, trouble: 'deadPhone' },
  { system: 'MIKROV16', editsItems: false, trouble: 'newAddress' },
] as const;

async function companyDay({ system, ...particular }: (typeof SYSTEMS)[number]): Promise<void> {
  const company = await openCompany(ENTEGRASYON_TIP[system], particular.trouble === 'newAddress');
  const day: Day = { company, ledger: [], ...particular };
  const morning = figuresOf(company);
  const team = await Promise.all([
    comeToWork('rep', day),
    comeToWork('keeper', day),
    comeToWork('picker', day),
  ]);
  const [rep, keeper, picker] = team;
  const second = day.trouble === 'secondPhone' ? [await comeToWork('rep', day)] : [];
  const people = [...team, ...second];
  try {
    await sideBySide(team.map((person) => [person, person.signIn]));
    await sideBySide([
      [rep, () => repsDay(rep, day, ...second)],
      [keeper, () => keepersDay(keeper, day)],
      [picker, () => pickersDay(picker, day)],
    ]);

    const senders = [rep, keeper, ...second];
    await sideBySide(senders.map((person) => [person, () => sendsTheRest(person)]));
    const evening = figuresAfter(morning, day.ledger);
    expectDocuments(day);
    expectCards(day);
    expect(figuresOf(company)).toEqual(evening);
    await expectDemoPage(day, picker);

    // Nobody else had to do with the van and these accounts: the phones know without a download.
    await sideBySide([
      [rep, () => expectBalances(rep, evening, [GROCER, DINER, EXPORTER, FOUNDRY])],
      [keeper, () => expectBalances(keeper, evening, [MILL]).then(() => download(keeper))],
      ...second.map((phone): [Person, () => Promise<void>] => [
        phone,
        () => download(phone).then(() => expectBalances(phone, evening, [GROCER])),
      ]),
    ]);
    // The van was loaded before, and the reply lost: only now the phone learns that its stock has that already.
    if (day.trouble === 'newAddress') await download(rep);
    // One after the other, as they share the printer.
    for (const phone of [rep, ...second]) {
      await expectStockReport(phone, day, evening, VAN);
      await expectDayReports(phone, day);
    }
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
