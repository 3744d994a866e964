import { expect, test } from 'vitest';
import { app_routes } from '../../../src/app/routes';
import { texts } from '../../../src/app/texts';
import { accessibilityFaults } from '../steps';
import { useSignedInTerminal } from '../terminal';
import { cards } from './cards';
import { createGuide, type Tour } from './guide';
import { currentRoute, offTheSide } from './look';
import { downloadAwkwardNames, MADE_OF_NAMES } from './names';
import { sales } from './sales';
import { followTaps, secondTap } from './secondTaps';
import { settings } from './settings';
import { warehouse } from './warehouse';

/** A route belongs to the first that claims it, and the last claims all: a new route is never left out. */
const TOURS = { sales, warehouse, cards, settings };

/** It closes at once without a scale: `bluetoothScale.test.ts` judges it. */
const WEIGHING = 'tartim_bilgisi';

const routesOf = (tour: Tour): string[] =>
  app_routes
    .filter(({ name }) => name !== WEIGHING)
    .map(({ path }) => path)
    .filter((path) => Object.values(TOURS).find(({ routes }) => routes.test(path)) === tour);

/** A tour on the smallest screen, with awkward names. Each has a file, so that they run side by side. */
export function testTour(name: keyof typeof TOURS): void {
  const terminal = useSignedInTerminal();

  test(`${name}: every screen opens, is accessible, fits, shows names as text, and takes no second tap`, async () => {
    const { page } = terminal;
    const unseen = new Set(routesOf(TOURS[name]));
    const guide = createGuide(terminal, async (screen) => {
      unseen.delete(await currentRoute(page));
      expect.soft(await secondTap(page), screen).toEqual([]);
      expect.soft(await accessibilityFaults(page), screen).toEqual([]);
      expect.soft(await offTheSide(page), screen).toEqual([]);
      expect.soft(await page.getByText(texts.screenFailed.tr).count(), screen).toBe(0);
      expect.soft(await page.locator(MADE_OF_NAMES).count(), screen).toBe(0);
    });
    await downloadAwkwardNames(terminal);
    await page.evaluate(followTaps);
    await page.setViewportSize({ width: 320, height: 533 });
    // Documents stay in their lists.
    await page.evaluate(async () => {
      await loadOperations();
      glbPelmorUser.evrak_kaydet_ve_gonder = 0;
    });

    for (const walk of Object.values(TOURS[name].walks)) await walk(guide);
    for (const path of [...unseen]) {
      await guide.open(path);
      const drawn = await page.locator('.page-current .page-content').count();
      expect([drawn > 0, await page.locator('.modal-in').count()], `${path} needs a walk`).toEqual([
        true,
        0,
      ]);
      await guide.look(path, '.page-current .page-content');
    }
    expect([...unseen]).toEqual([]);
  }, 900_000);
}
