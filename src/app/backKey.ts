import { ceviriGetir } from '../languages';
import { words } from '../languages/words';
import { ask, PROTECTED } from '../ui/dialogs';
import { ASKS_ON_LEAVE, askDiscard, exitApp, hasInput } from '../ui/leave';
import { selectTab } from '../ui/menuTab';
import { goBack, mainView, myApp } from '../ui/screen';
import { isWaiting, liftWait } from '../ui/waiting';
import { texts } from './texts';

const rootPages = new Set(['workgroup', 'index', 'welcome']);

/** Reached from the depot tab of the main menu, and leading back there. */
const depotPages = new Set([
  'deposayim',
  'deposevk',
  'etiket',
  'deposevkplanli',
  'deposevkteslim',
  'malkabulplanli',
  'malkabulplansiz',
  'satinalmasiparis',
  'subesiparis',
]);

/** What pages have set with `onBackKey`, by their element. */
export const ownBackKeys = new WeakMap<HTMLElement, () => unknown>();

function answersItself(el: HTMLElement): boolean {
  ownBackKeys.get(el)?.();
  return ownBackKeys.has(el);
}

/** One press of the back key, the device's or the browser's. */
export async function onBackKeyDown(): Promise<void> {
  if (isWaiting()) return liftWait();
  if (openModal(`.${PROTECTED}`)) return;
  const modal = openModal();
  if (modal) {
    if (answersItself(modal)) return;
    const isLoss = modal.matches(`.${ASKS_ON_LEAVE}`) && hasInput(modal);
    if (!isLoss || (await askDiscard())) closeModal(modal);
    return;
  }
  const page = mainView.el.querySelector<HTMLElement>('.page-current');
  const name = page?.dataset.name ?? '';
  if (rootPages.has(name)) return offerExit();
  if (page && answersItself(page)) return;
  goBack();
  if (depotPages.has(name)) onBackTab(2);
}

export function onBackTab(tabIndex: number): void {
  selectTab(tabIndex === 2 ? 'depot' : 'sales');
}

/** The kinds of modals from bottom to top, with the class of their element. */
const modals = {
  panel: 'panel',
  popup: 'popup',
  sheet: 'sheet-modal',
  popover: 'popover',
  actions: 'actions-modal',
  dialog: 'dialog',
} as const;
const kinds = Object.keys(modals) as (keyof typeof modals)[];

/** The topmost open modal that matches the selector. */
export const openModal = (mark = ''): HTMLElement | undefined =>
  kinds
    .flatMap((kind) => [
      ...document.querySelectorAll<HTMLElement>(`.${modals[kind]}${mark}:is(.modal-in, .panel-in)`),
    ])
    .at(-1);

function closeModal(modal: HTMLElement): void {
  const kind = kinds.find((name) => modal.classList.contains(modals[name]));
  if (kind) myApp[kind].close(modal);
}

async function offerExit(): Promise<void> {
  const leave = await ask({
    title: ceviriGetir(words.notice),
    text: ceviriGetir(texts.leaveApp),
    buttons: [
      { text: ceviriGetir(words.cancel), answer: false },
      { text: ceviriGetir(words.turnOff), answer: true, strong: true },
    ],
  });
  if (leave) await exitApp();
}
