/*
 * Works the terminal at random and fails if it logs an error, throws, shows an empty page or stays
 * busy. Each step restarts the page, scans, goes back or uses one control, as numbers from a
 * seeded source decide. The elements that listControls finds stay in a global of the page and use
 * reaches them by index, so no other listing may come between the two. Errors from the page and
 * from the steps meet in one array, which the loop empties into a report before it skips to the
 * next round.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { createChance } from '../../peers/backOffice/data/numbers';
import { SETTINGS_PASSWORD } from '../../src/base/settings';
import { IRI_MERCIMEK, MERCIMEK, MERCIMEK_KOLI, scan } from './steps';
import { useSignedInTerminal } from './terminal';
import { currentRoute, settled } from './tour/look';

/** A longer hunt: `MONKEY_STEPS=5000 MONKEY_SEED=7 MONKEY_HASTE=0.3 npm run journeys -- monkey`. */
const STEPS = Number(process.env.MONKEY_STEPS ?? 200);
const SEED = Number(process.env.MONKEY_SEED ?? 1);
/** The share of steps that don't wait for the screen. What they meet depends on the machine's speed. */
const HASTE = Number(process.env.MONKEY_HASTE ?? 0);

/** After so many steps the page is killed and starts anew, so that no screen keeps the monkey. */
const ROUND = 70;
/** Longer than any time-out of the terminal. */
const PATIENCE = 150_000;

const ADDRESSED = [
  'sekmeli-satis',
  'kartli-satis',
  'kartli-tahsilatli-satis',
  'kartli-sube-siparis',
  'sayim-listesi',
];
const BARCODES = [MERCIMEK, MERCIMEK_KOLI, IRI_MERCIMEK, '2700001012500', '404', `%'"<`];
const TYPED = ['1', '2', '3', '12,5', '0', '-3', '', '99999999999', '1e9', 'me', `İı%_'"<b>`];
/** They would end the run: signing out, leaving, wiping the data, another language. */
const SPARED = /Oturum Kapat|Tüm Verileri Sil|English|Uygulamayı kapatmak/;

const terminal = useSignedInTerminal();

interface Control {
  name: string;
  kind: 'tap' | 'main' | 'select' | 'text' | 'password';
}

declare global {
  var controls: HTMLElement[];
}

/** What can be used on the topmost page or modal. */
const listControls = (page: Page): Promise<Control[]> =>
  page.evaluate(() => {
    // The layers are tried from the top down, and the last element of a layer counts, so a dialog
    // hides the popup and the page under it. With no layer present the list is empty.
    const top = ['.dialog.modal-in', '.modal-in', '.panel-in', '.page-current']
      .map((layer) => [...document.querySelectorAll(layer)].at(-1))
      .find(Boolean);
    const usable = 'button, a, label, summary, select, input, textarea, tbody tr, .calendar-day';
    globalThis.controls = [...(top?.querySelectorAll<HTMLElement>(usable) ?? [])].filter(
      (el) => el.checkVisibility() && !el.matches(':disabled, label:has(select, [type=text])'),
    );
    // The order of the search below matters: a password field also matches the selector for text,
    // so it is tested first.
    const kinds = {
      main: '.button-fill, .pick:has(.open)',
      select: 'select',
      password: '[type=password]',
      text: 'textarea, input:not([type=checkbox], [type=radio], [type=date], [type=file])',
    } as const;
    return controls.map((el) => ({
      name: `${el.id} ${el.ariaLabel ?? ''} ${el.textContent}`
        .replace(/\s+/g, ' ')
        .trim()
        .slice(0, 40),
      kind:
        (['main', 'select', 'password', 'text'] as const).find((it) => el.matches(kinds[it])) ??
        'tap',
    }));
  });

/**
 * Sets an option of a select directly, or taps the middle of the control and types if it is a
 * field. One random number serves all these choices: with HASTE at 0.3 a number below 0.15 makes
 * the tap a double one, and with HASTE at 0 there is none.
 */
async function use(page: Page, n: number, { kind }: Control, random: number): Promise<void> {
  const point = await page.evaluate(
    ([n, random]) => {
      const el = controls[n];
      if (el instanceof HTMLSelectElement) {
        el.selectedIndex = Math.floor(random * el.length);
        el.dispatchEvent(new Event('change', { bubbles: true }));
        return undefined;
      }
      // A popup ignores taps for a moment after it has opened.
      for (const it of document.getAnimations()) {
        if (it instanceof CSSAnimation && it.animationName === 'untouchable') it.finish();
      }
      el?.scrollIntoView({ block: 'center', inline: 'nearest' });
      const box = el?.getBoundingClientRect();
      return box && { x: box.x + box.width / 2, y: box.y + box.height / 2 };
    },
    [n, random] as const,
  );
  if (!point) return;
  // Marketplace orders want a double tap, and nothing else may mind one.
  await page.mouse.click(point.x, point.y, { clickCount: random < HASTE / 2 ? 2 : 1 });
  if (kind !== 'text' && kind !== 'password') return;
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Backspace');
  await page.keyboard.insertText(kind === 'password' ? SETTINGS_PASSWORD : oneOf(TYPED, random));
  // The digits after the second decimal decide on Enter, so that it hardly depends on the text
  // drawn: 0.2532 types '3' and presses Enter, 0.2560 types '3' and doesn't.
  if (kind === 'password' || (random * 100) % 1 < 0.4) await page.keyboard.press('Enter');
}

const pressBack = (page: Page): Promise<void> =>
  page.evaluate(async () => {
    // Below the terminal's first entry lies the browser's empty page.
    if (!history.state?.entry) return;
    // Listening starts before the step back, which finishes later than its call returns; the
    // change could be missed otherwise.
    const pressed = new Promise((resolve) => {
      navigation.addEventListener('currententrychange', resolve, { once: true });
    });
    history.back();
    await pressed;
  });

const oneOf = (list: readonly string[], random: number): string =>
  list[Math.floor(random * list.length)] ?? '';

/** The index that a random number picks, each as likely as its weight. */
function weighted(weights: number[], random: number): number {
  // With weights 3 and 1 and a random 0.8, rest goes from 3.2 to 0.2 to -0.8, which gives index 1.
  // A weight of 0 can't be picked, and if all are 0 the result is -1.
  let rest = random * weights.reduce((sum, weight) => sum + weight, 0);
  return weights.findIndex((weight) => {
    rest -= weight;
    return rest < 0;
  });
}

test(
  'random taps, scans and back keys give no error, and no wait that stays',
  async () => {
    const { page, errors } = terminal;
    const chance = createChance(SEED);
    const uses = new Map<string, number>();
    const routes = new Set<string>();
    const trail: string[] = [];
    const faults: string[] = [];
    page.on('dialog', (leaving) => leaving.accept());
    // A listener, even an empty one, keeps the browser's own file dialog from opening.
    page.on('filechooser', () => {});
    page.on('popup', (other) => other.close());
    // A guard that catches a fault of ours only logs it.
    page.on('console', (line) => {
      if (
        line.type() === 'error' &&
        /TypeError(?!: Failed to fetch)|RangeError|ValiError|SQLITE_/.test(line.text())
      )
        errors.push(line.text());
    });

    async function act(step: number): Promise<string> {
      const [what, which, how] = [chance(1, step), chance(2, step), chance(3, step)];
      if (step % ROUND === 0) {
        // About one round in four starts at an addressed screen; the wait below then doesn't take
        // the workgroup page for the arrival.
        const address = what < 0.25 ? `?ekran=${oneOf(ADDRESSED, which)}` : '';
        await page.goto(terminal.url + address);
        await page
          .locator(`.page-current${address ? ':not([data-name=workgroup])' : ''} .navbar`)
          .waitFor();
        await page.evaluate('picksEditor = true');
        return `start ${address}`;
      }
      const route = await currentRoute(page);
      routes.add(route);
      const found = await listControls(page);
      const scans = /document_body|stokliste/.test(route) ? 0.25 : 0.05;
      if (what < scans) {
        await scan(page, oneOf(BARCODES, which));
        return `${route} scan ${oneOf(BARCODES, which)}`;
      }
      // Such a dialog may have buttons with harmless names, so none of its controls is used and
      // the step goes back instead.
      const asksToLeave = await page.locator('.dialog.modal-in', { hasText: SPARED }).count();
      if (what > 0.94 || found.length === 0 || asksToLeave) {
        await pressBack(page);
        return `${route} back`;
      }
      // What is new comes first, then what leads on.
      const weights = found.map(({ name, kind }) =>
        SPARED.test(name)
          ? 0
          : (kind === 'main' ? 3 : 0.05) + 1 / (1 + (uses.get(route + name) ?? 0)) ** 2,
      );
      // A new main control weighs 3 + 1 = 4 and a new plain one 1.05; after three uses the plain
      // one is down to 0.05 + 1/16 = 0.1125.
      const n = weighted(weights, which);
      const control = found[n];
      if (!control) return `${route} nothing`;
      uses.set(route + control.name, (uses.get(route + control.name) ?? 0) + 1);
      await use(page, n, control, how);
      return `${route} ${control.kind} ${control.name}`;
    }

    for (let step = 0; step < STEPS; step++) {
      try {
        trail.push(await act(step));
        // The last step of a round waits even in haste, because the reload that follows would wipe
        // out whatever is still under way.
        if (chance(4, step) >= HASTE || (step + 1) % ROUND === 0) {
          await settled(page, PATIENCE);
          if (!(await page.locator('.page-current .page-content').count()))
            errors.push('An empty page');
        }
      } catch (error) {
        errors.push(String(error));
      }
      if (errors.length === 0) continue;
      faults.push(
        [`Step ${step}: ${errors.splice(0).join('\n')}`, ...trail.slice(-8)].join('\n  '),
      );
      if (process.env.MONKEY_STEPS) console.error(faults.at(-1));
      // The rest of the round is skipped after a fault: at step 75 this adds 64, the loop makes it
      // 140, and that step loads the page anew.
      step += ROUND - 1 - (step % ROUND);
    }
    if (process.env.MONKEY_STEPS) console.info(`${trail.length} steps on ${routes.size} routes`);
    expect(faults).toEqual([]);
  },
  PATIENCE + STEPS * 3000,
);
