import type { Request, Route } from 'playwright-core';
import { expect } from 'vitest';
import { goBack, tap } from '../steps';
import {
  backedUp,
  kill,
  LIGHT,
  mainMenu,
  openTerminal,
  signInAs,
  startAgain,
  startToSignIn,
  told,
  toldAll,
} from '../terminal';
import type { Company, Name } from './company';
import type { Deed, Entry } from './ledger';

/** What all three share. */
export interface Day {
  company: Company;
  /** All that was done and not taken back. */
  ledger: Entry[];
  /** Under MIKROV16 the list of item cards offers no edit. */
  editsItems: boolean;
  /** What the rep meets. */
  trouble: 'secondPhone' | 'deadPhone' | 'newAddress';
}

export const isUpload = (request: Request): boolean =>
  request.url().endsWith('pelmor_veri_gonder_v2');

const hangUp = (route: Route) => route.abort('connectionreset');

/** Where it is noon now: the day's reports must not meet midnight. */
function noonZone(): string {
  const west = new Date().getUTCHours() - 12;
  return `Etc/GMT${west < 0 ? '' : '+'}${west}`;
}

export type Person = Awaited<ReturnType<typeof comeToWork>>;

/** Somebody with a phone of his own. */
export async function comeToWork(name: Name, { company, ledger }: Day) {
  const terminal = await openTerminal({ server: company, args: LIGHT, timezoneId: noonZone() });
  const { context, url, errors } = terminal;
  let { page } = terminal;
  let isOnline = true;
  /** What he has done with this phone since he signed in on it. */
  let own: Entry[] = [];

  let trap: { fits(request: Request): boolean; instead(route: Route): unknown } | undefined;
  await context.route('**/pelmorapi.asmx/*', async (route, request) => {
    if (!trap?.fits(request)) return route.continue();
    const { instead } = trap;
    await route.fetch();
    await instead(route);
  });

  /** The back office does what the requests that fit ask for; `instead` of its reply something happens. */
  function withoutReply<Result>(
    fits: (request: Request) => boolean,
    instead: (route: Route) => unknown,
    work: () => Promise<Result>,
  ): Promise<Result> {
    trap = { fits, instead };
    return work().finally(() => {
      trap = undefined;
    });
  }

  async function start(): Promise<void> {
    page = await startAgain({ page, url });
    page.on('pageerror', (error) => errors.push(error.message));
  }

  return {
    name,
    errors,
    close: terminal.close,
    /** What he sees is on the disk when the phone dies. */
    async restart(): Promise<void> {
      await backedUp(page);
      await kill(page);
      await start();
    },
    get page() {
      return page;
    },
    get isOnline() {
      return isOnline;
    },
    get own(): readonly Entry[] {
      return own;
    },

    /** He signed in yesterday; the day begins with a start. */
    async signIn(): Promise<void> {
      await signInAs(terminal, name);
      await page.evaluate(() => navigator.serviceWorker.ready);
      await page.reload();
      await mainMenu(page);
    },

    /** He signs out with all that waits, and signs in under another address of the same back office. */
    async followsServer(address: string): Promise<void> {
      await this.toMainMenu();
      await tap(page, 'Menü');
      await page.getByRole('button', { name: 'Oturum Kapat' }).click();
      await told(page, 'henüz sunucuya gönderilmedi');
      await startToSignIn({ page, url }, name, address);
      await toldAll(page, 'okunamadı', 'bu oturuma alındı');
    },

    async goes(state: 'online' | 'offline'): Promise<void> {
      isOnline = state === 'online';
      await context.setOffline(!isOnline);
    },

    /** From wherever he is. */
    async toMainMenu(): Promise<void> {
      const current = page.locator('.page-current');
      for (;;) {
        await page
          .locator('.router-transition, .popup, .dialog')
          .first()
          .waitFor({ state: 'detached' });
        const at = await current.getAttribute('data-name');
        if (at === 'workgroup') return;
        await goBack(page);
        await page.locator(`.page-current:not([data-name="${at}"])`).waitFor();
      }
    },

    /** Enters a deed in the ledger. The entry is his to change. */
    did(deed: Deed): Entry {
      const entry = { ...deed, by: name };
      ledger.push(entry);
      own.push(entry);
      return entry;
    },

    undid(entry: Entry): void {
      ledger.splice(ledger.indexOf(entry), 1);
      own = own.filter((it) => it !== entry);
    },

    /** The connection breaks just when the back office has booked the upload of this work. */
    losesReply: (work: () => Promise<unknown>) =>
      withoutReply(isUpload, hangUp, () =>
        Promise.all([page.waitForEvent('requestfailed', isUpload), work()]),
      ),

    /** Likewise for every step of an upload run. */
    losesAllReplies: <Result>(run: () => Promise<Result>) => withoutReply(isUpload, hangUp, run),

    /** The page is killed just when the back office has done what this work asks of it. */
    async diesBeforeReply(
      work: () => Promise<unknown>,
      fits: (request: Request) => boolean,
    ): Promise<void> {
      let isDone = false;
      const keepSilent = () => {
        isDone = true;
      };
      await withoutReply(fits, keepSilent, async () => {
        await work();
        await expect.poll(() => isDone).toBe(true);
        await kill(page);
      });
      await start();
    },
  };
}
