import type { Page } from 'playwright-core';
import { openCatalogue } from '../tests/journeys/catalogueSteps';
import type { Figure } from './all.bench.test';
import { openLargeTerminal } from './shared/largeTerminal';
import { middle } from './shared/timing';

export const name = 'The picture catalogue, with 100,000 items';

const LINES = 300;
const PAGES = 50;
const TAPS = 41;
const ROUNDS = 3;
/** Pages that are timed at each end of a round. */
const TIMED = 3;
const LIMIT = 2;

type Act = 'more' | 'less' | 'first page' | 'next page';

/** Runs in the page: milliseconds from an act until the cards that it changes or brings are painted. */
function timeOf(act: Act): Promise<number> {
  const press = (selector: string) => document.querySelector<HTMLElement>(selector)?.click();
  const acts = {
    more: () => press('.count-stepper > button:last-child'),
    less: () => press('.count-stepper > button:first-child'),
    'first page': () => press('.group-bar button'),
    'next page': () => document.querySelector('.more-rows')?.scrollIntoView(),
  };
  const cards = () => [...document.querySelectorAll('.stock-card')];
  const taken = () => document.querySelectorAll('.stock-card.taken').length;
  const [last, takenBefore] = [cards().at(-1), taken()];
  const isDone = () =>
    act.endsWith('page') ? (cards().at(-1) ?? last) !== last : taken() !== takenBefore;
  return new Promise((resolve) => {
    const painted = new MessageChannel();
    const observer = new MutationObserver(() => {
      if (!isDone()) return;
      observer.disconnect();
      requestAnimationFrame(() => painted.port2.postMessage(0));
    });
    observer.observe(document.body, { subtree: true, childList: true, attributeFilter: ['class'] });
    // Each begins with a frame, as a touch does.
    requestAnimationFrame(() => {
      const start = performance.now();
      painted.port1.onmessage = () => resolve(performance.now() - start);
      acts[act]();
    });
  });
}

const time = (page: Page, act: Act) => page.evaluate(timeOf, act);

/** Runs in the page: rests with the last cards in view, just before their end asks for more. */
async function approachEnd(): Promise<void> {
  const view = document.querySelector('.catalogue');
  view?.scrollTo(0, view.scrollHeight - view.clientHeight - 300);
  for (let frame = 0; frame < 10; frame++) await new Promise(requestAnimationFrame);
  await new Promise((idle) => requestIdleCallback(idle));
}

/** The pictures of earlier cards are no part of loading a page. */
async function nextPages(page: Page): Promise<number[]> {
  const times: number[] = [];
  for (let n = 0; n < TIMED; n++) {
    await page.evaluate(approachEnd);
    times.push(await time(page, 'next page'));
  }
  return times;
}

/** Runs in the page, once a frame: does the next thing towards a basket of more than `lines`. */
function fillBasket(lines: number): boolean {
  const find = (selector: string) => document.querySelector<HTMLElement>(selector);
  // Warnings about the stock, and questions about containers.
  const dialog = find('.dialog.modal-in .dialog-button');
  const isFull = Number(find('.page-current .action-bar')?.textContent.replace(/\D/g, '')) > lines;
  if (isFull && !dialog) return true;
  // Once each: a card is marked as taken only when the document has it.
  const card = dialog ? null : find('.stock-card:not(.taken, [data-tapped])');
  if (card) card.dataset.tapped = '';
  const button = dialog ?? card?.querySelector<HTMLElement>('.count-stepper > button:last-child');
  if (button) button.click();
  else find('.more-rows')?.scrollIntoView();
  return false;
}

/** A tap that adds a line, on the first page. */
async function tapTime(page: Page): Promise<number> {
  await time(page, 'first page');
  const times: number[] = [];
  for (let n = 0; n < TAPS; n++) {
    times.push(await time(page, 'more'));
    await time(page, 'less');
  }
  return middle(times);
}

export async function run(): Promise<Figure[]> {
  const terminal = await openLargeTerminal();
  const { page } = terminal;
  await openCatalogue(page);
  const empty = await tapTime(page);

  const first: number[] = [];
  const last: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    // Not timed itself: after the first round its pictures are in memory.
    await time(page, 'first page');
    first.push(...(await nextPages(page)));
    for (let n = 2 + TIMED; n < PAGES; n++) await time(page, 'next page');
    last.push(...(await nextPages(page)));
  }

  await time(page, 'first page');
  await page.waitForFunction(fillBasket, LINES, { timeout: 300_000 });
  // The first card is needed for the taps that are timed.
  await time(page, 'first page');
  await time(page, 'less');
  const full = await tapTime(page);
  await terminal.close();

  const figure = (text: string, value: number, base: number): Figure => ({
    figure: text,
    measured: `${(value / base).toFixed(2)} times (${value.toFixed(1)} ms against ${base.toFixed(1)} ms)`,
    limit: `${LIMIT} times`,
    ok: value / base <= LIMIT,
  });
  return [
    figure(`From a stepper tap to its card: ${LINES} lines against none`, full, empty),
    figure(`Next cards, from page ${PAGES} on against from page 2 on`, middle(last), middle(first)),
  ];
}
