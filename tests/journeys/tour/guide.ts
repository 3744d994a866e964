import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { goBack } from '../steps';
import { confirmDialog, type Terminal } from '../terminal';
import { currentAddress, settled } from './look';

declare global {
  var navigate: typeof import('../../../src/scripts/ui').navigate;
}

/** What a walk through some screens can do. */
export interface Guide extends Terminal {
  /** Judges the screen, once this is on it. */
  look(name: string, shown: string): Promise<void>;
  /** Judges a popup, sheet or dialog, and closes it with the back key. */
  glance(name: string, shown?: string): Promise<void>;
  /** Opens a screen over the main menu, wherever the last walk has ended. */
  open(address: string): Promise<void>;
  /** Taps the first of these on the topmost page or modal. */
  press(selector: string): Promise<void>;
}

export interface Tour {
  /** Those of its routes at which no walk looks are opened directly. */
  routes: RegExp;
  walks: Record<string, (guide: Guide) => Promise<void>>;
}

export const MAIN = '.action-bar .button-fill';
export const POPUP = '.popup.modal-in';
export const DIALOG = '.dialog.modal-in:not(.dialog-preloader)';
export const SHEET = '.choices.modal-in';
export const EDITOR = '.page-current[data-name=document-body]';

const topmost = (page: Page) => page.locator('.page-current, .modal-in').last();

async function show(page: Page, address: string, root: boolean): Promise<void> {
  await page.evaluate(([address, root]) => navigate(address, { root }), [address, root] as const);
  await expect.poll(() => currentAddress(page), { interval: 10 }).toBe(address);
  await settled(page);
}

export function createGuide(terminal: Terminal, judge: (name: string) => Promise<void>): Guide {
  const { page } = terminal;
  const look: Guide['look'] = async (name, shown) => {
    await page.locator(shown).first().waitFor();
    await settled(page);
    await judge(name);
  };
  return {
    ...terminal,
    look,
    async glance(name, shown = POPUP) {
      await look(name, shown);
      const modal = await topmost(page).elementHandle();
      await goBack(page);
      await modal?.waitForElementState('hidden');
      await settled(page);
    },
    async open(address) {
      await settled(page);
      // That a document is stored, mostly.
      while (await page.locator(DIALOG).count()) {
        await confirmDialog(page);
        await settled(page);
      }
      if ((await currentAddress(page)) !== '/workgroup/') await show(page, '/workgroup/', true);
      if (address !== '/workgroup/') await show(page, address, false);
    },
    press: (selector) => topmost(page).locator(selector).first().click(),
  };
}
