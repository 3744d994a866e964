/*
 * Moves the page's clock forward and checks when the odometer question appears: not during an open
 * sale, once after it, and again only on a later day.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { complete, MERCIMEK, onPage, scanLines, startSale, tap } from './steps';
import { useSignedInTerminal } from './terminal';

const terminal = useSignedInTerminal();

/** The phone wakes so many days later. */
const wake = (page: Page, days: number) =>
  page.evaluate((days) => {
    const RealDate = Date;
    // RealDate is whatever Date was before this call, so calls add up: two wakes by 1 make two
    // days.
    const now = () => RealDate.now() + days * 86_400_000;
    globalThis.Date = new Proxy(RealDate, {
      // Dates built from arguments stay as they are; only a constructor call without any is
      // shifted.
      construct: (_, args) => Reflect.construct(RealDate, args.length > 0 ? args : [now()]),
      get: (_, member) => (member === 'now' ? now : Reflect.get(RealDate, member)),
    });
    document.dispatchEvent(new Event('visibilitychange'));
  }, days);

test('a phone that sleeps over a weekend asks for the odometer once, when the open sale is done', async () => {
  const { page } = terminal;
  const question = page.getByLabel('Araç Kilometresi');
  await page.evaluate(async () => {
    await loadOperations();
    glbPelmorUser.arac_km_sor = 1;
  });
  await startSale(page);
  await scanLines(page, MERCIMEK);
  await wake(page, 1);
  await wake(page, 1);
  expect(await question.count()).toBe(0);
  await complete(page);
  await question.fill('84210');
  await tap(page, 'Tamam');
  await question.waitFor({ state: 'detached' });
  await onPage(page, 'satissecim');
  // Zero days on, the answer still counts.
  await wake(page, 0);
  expect(await question.count()).toBe(0);
  await wake(page, 1);
  await question.waitFor();
});
