import type Framework7 from 'framework7';
import type { View } from 'framework7/types';
import type { Draw, Surface } from './surface';

/** The screen application and its main view, there from the moment start-up has made them. */
export let myApp: Framework7;
export let mainView: View.View;

export function setScreenApp(app: Framework7, view: View.View): void {
  myApp = app;
  mainView = view;
}

/** One opening of a page. Going back opens it anew, so what must outlive it stands elsewhere. */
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
  /** Forgets the way here: the new page has nothing behind it. */
  root?: boolean;
  /** Takes the place of the page in view. */
  replace?: boolean;
}

/** Opens a screen by the path of its route, parameters filled in. */
export function navigate(path: string, { root = false, replace = false }: NavigateOptions = {}) {
  mainView.router.navigate(path, { clearPreviousHistory: root, reloadCurrent: replace });
}

export function goBack(): void {
  if (mainView.router.allowPageChange) mainView.router.back();
}

/** Goes back to a page that may not lie behind this one; what was in between is forgotten. */
export function goBackTo(path: string): void {
  if (mainView.router.allowPageChange) mainView.router.back(path, { force: true });
}

/**
 * Presses a button for the user. After a swipe the framework would take a plain click for the end of it;
 * this is how it presses buttons itself.
 */
export function press(button: HTMLElement): void {
  const detail = 'f7TouchMoveActivable';
  button.dispatchEvent(new CustomEvent('click', { bubbles: true, cancelable: true, detail }));
}

/** Name of the page in view. */
export const currentPage = (): string =>
  mainView.el.querySelector<HTMLElement>('.page-current')?.dataset.name ?? '';

let backKey: () => void = () => goBack();

/** What a press of the back key does; the application decides it in one place. */
export function setBackKey(policy: () => void): void {
  backKey = policy;
}

export const pressBack = (): void => backKey();
