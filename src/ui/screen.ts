import type Framework7 from 'framework7';
import type { View } from 'framework7/types';
import type { Draw, Surface } from './surface';

/** The framework's application and its main view; set during start-up. */
export let myApp: Framework7;
export let mainView: View.View;

export function setScreenApp(app: Framework7, view: View.View): void {
  myApp = app;
  mainView = view;
}

/** One opening of a page. Going back builds it again, so keep lasting state elsewhere. */
export interface Page extends Surface {
  readonly name: string;
  readonly params: Readonly<Record<string, string | undefined>>;
  /** The page answers the back key itself, instead of going back. */
  onBackKey(fn: () => unknown): void;
}

export type { Draw };

/** A screen prepares what it needs for one opening and returns what draws it. */
export type Screen = (page: Page) => Draw;

export interface NavigateOptions {
  /** Clears the history: the new page becomes the first. */
  root?: boolean;
  /** Replaces the current page. */
  replace?: boolean;
}

/** Opens a screen by the path of its route, parameters filled in. */
export function navigate(path: string, { root = false, replace = false }: NavigateOptions = {}) {
  mainView.router.navigate(path, { clearPreviousHistory: root, reloadCurrent: replace });
}

export function goBack(): void {
  if (mainView.router.allowPageChange) mainView.router.back();
}

/**
 * Goes back to a page that need not be the previous one, and drops the history in between. One that was never
 * passed follows the page `behind` it, or else the main menu.
 */
export function goBackTo(path: string, behind = ''): void {
  const { router } = mainView;
  if (!router.allowPageChange) return;
  if (isInHistory(path)) return void router.back(path, { force: true });
  router.history.splice(Math.max(router.history.indexOf(behind), 0) + 1);
  navigate(path);
}

/**
 * Clicks a button from code. After a swipe the framework would swallow a plain click;
 * this is how it presses buttons itself.
 */
export function press(button: HTMLElement): void {
  const detail = 'f7TouchMoveActivable';
  button.dispatchEvent(new CustomEvent('click', { bubbles: true, cancelable: true, detail }));
}

/** Whether a page is shown, or going back leads to it. */
export const isInHistory = (path: string): boolean => mainView.router.history.includes(path);

/** Name of the current page. */
export const currentPage = (): string =>
  mainView.el.querySelector<HTMLElement>('.page-current')?.dataset.name ?? '';

let backKey: () => void = () => goBack();

/** What a press of the back key does; the application decides it in one place. */
export function setBackKey(policy: () => void): void {
  backKey = policy;
}

export const pressBack = (): void => backKey();
