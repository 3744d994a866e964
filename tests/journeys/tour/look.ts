import type { Page } from 'playwright-core';
import { expect } from 'vitest';

const ROUTER = `document.querySelector('.view-main').f7View.router`;

/** What keeps the screen from being at rest, if anything does. */
const unrest = (page: Page): Promise<string> =>
  page.evaluate(async () => {
    await loadOperations();
    const drawn = document.body.innerHTML;
    // Answered after the queries that the screen has asked before.
    await Reflect.get(globalThis, 'db_templates').fiyat_tanim_listesi_getir();
    await new Promise(requestAnimationFrame);
    const wait = document.querySelector('.full-wait:not([hidden]), .dialog-preloader, .modal-out');
    if (wait) return wait.className;
    // A transfer may stand still for as long as a question is open.
    const isAsking = document.querySelector('.modal-in .dialog-button');
    if (document.querySelector('.progress-dialog, .quiet-work') && !isAsking) return 'a transfer';
    const { router } = Reflect.get(document.querySelector('.view-main') ?? {}, 'f7View');
    if (!router.allowPageChange) return 'the router';
    // The browser's history follows the pages a moment later; popups have no entry in it.
    const isFollowed = history.state?.entry === router.history.length;
    if (!isFollowed && !document.querySelector('.popup')) return 'the history';
    for (const it of document.getAnimations()) {
      if (it instanceof CSSTransition) return 'a transition';
      // Halfway through its flash, a new line would be judged by passing colours.
      if (Number.isFinite(it.effect?.getComputedTiming().endTime)) it.finish();
    }
    return drawn === document.body.innerHTML ? '' : 'drawing';
  });

/** Waits until nothing covers the screen or moves, and the database has nothing more to add to it. */
export const settled = (page: Page, timeout = 30_000): Promise<void> =>
  expect.poll(() => unrest(page), { interval: 1, timeout }).toBe('');

/** The route in view, as the table writes it. */
export const currentRoute = (page: Page): Promise<string> =>
  page.evaluate(`${ROUTER}.currentRoute.route.path`);

/** The same with its parameters filled in. */
export const currentAddress = (page: Page): Promise<string> =>
  page.evaluate(`${ROUTER}.currentRoute.url`);

/** What is meant to be scrolled sideways. A calendar keeps the neighbouring months beside it. */
const WIDE = '.table, .design-preview, .group-bar, .calendar-months';

/** The texts and controls of the topmost page or modal that reach beyond the screen, or beyond their box. */
export const offTheSide = (page: Page): Promise<string[]> =>
  page.evaluate((wide) => {
    const found = new Set<string>();
    const visit = (node: Node, left: number, right: number) => {
      const check = (box: DOMRect, what: string) => {
        if (box.width > 1 && (box.left < left - 1 || box.right > right + 1)) found.add(what);
      };
      if (node instanceof Text && node.data.trim()) {
        const range = new Range();
        range.selectNode(node);
        check(range.getBoundingClientRect(), node.data.trim().slice(0, 60));
      }
      if (!(node instanceof HTMLElement) || !node.checkVisibility()) return;
      const box = node.getBoundingClientRect();
      const { display, overflowX, textOverflow } = getComputedStyle(node);
      const isControl = node.matches('button, input, select, textarea');
      // A flex box cuts its text without the ellipsis.
      const hasEllipsis = textOverflow === 'ellipsis' && !display.includes('flex');
      const mayHoldMore = node.matches(wide) || hasEllipsis;
      if (isControl || mayHoldMore) check(box, `${node.localName}.${node.className}`);
      if (mayHoldMore) return;
      const bounds = isControl || overflowX !== 'visible' ? box : { left, right };
      for (const child of node.childNodes) {
        visit(child, Math.max(left, bounds.left), Math.min(right, bounds.right));
      }
    };
    const top =
      document.querySelector('.panel-in') ??
      [...document.querySelectorAll('.page-current, .modal-in')].at(-1);
    if (top) visit(top, 0, document.documentElement.clientWidth);
    return [...found];
  }, WIDE);
