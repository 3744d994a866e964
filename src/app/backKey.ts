import { ask, isWaiting, PROTECTED, showAlert } from '../common/dialogs';
import { selectTab } from '../common/menuTab';
import { currentPage, goBack, myApp } from '../common/screen';
import { ceviriGetir } from '../languages';
import { closeApp } from '../platform/device';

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

/** Editors that answer the back key themselves. */
const editorPages = new Set(['document-body', 'document-body2']);

export interface EntryPage {
  /** Whether anything was entered that leaving would lose. */
  isStarted(): boolean;
  save(): unknown;
}

/** Pages where a record is being entered; leaving them offers to save it. */
export const entryPages = new Map<string, EntryPage>();

/** One press of the back key, the device's or the browser's. */
export async function onBackKeyDown(): Promise<void> {
  if (isWaiting() || openModal(`.${PROTECTED}`)) return;
  const modal = openModal('');
  if (modal) {
    closeModal(modal);
    return;
  }
  const page = currentPage();
  if (rootPages.has(page)) await offerExit();
  else if (entryPages.get(page)?.isStarted()) await offerSave(page);
  else if (!editorPages.has(page)) {
    goBack();
    if (depotPages.has(page)) onBackTab(2);
  }
}

export function onBackTab(tabIndex: number): void {
  selectTab(tabIndex === 2 ? 'depot' : 'sales');
}

/** What can lie over a page, with the class that its element carries. */
const modals = {
  dialog: 'dialog',
  popup: 'popup',
  actions: 'actions-modal',
  sheet: 'sheet-modal',
  popover: 'popover',
  panel: 'panel',
} as const;
const kinds = Object.keys(modals) as (keyof typeof modals)[];

function openModal(mark: string): HTMLElement | null {
  const selectors = kinds.map(
    (kind) => `.${modals[kind]}${mark}.${kind === 'panel' ? 'panel' : 'modal'}-in`,
  );
  return document.querySelector<HTMLElement>(selectors.join());
}

function closeModal(modal: HTMLElement): void {
  const close = modal.querySelector<HTMLElement>('[data-close-by-back]');
  const kind = kinds.find((name) => modal.classList.contains(modals[name]));
  // A popup with closing steps of its own marks the control that runs them.
  if (close) close.click();
  else if (kind) myApp[kind].close(modal);
}

async function offerExit(): Promise<void> {
  const leave = await ask({
    title: ceviriGetir('notice'),
    text: ceviriGetir('leaveApp'),
    buttons: [
      { text: ceviriGetir('cancel'), answer: false },
      { text: ceviriGetir('turnOff'), answer: true, strong: true },
    ],
  });
  if (leave) await exitApp();
}

export async function exitApp(): Promise<void> {
  if (!(await closeApp())) await showAlert(ceviriGetir('closeTab'));
}

async function offerSave(page: string): Promise<void> {
  const answer = await ask<'stay' | 'exit' | 'save'>({
    title: ceviriGetir('notice'),
    text: ceviriGetir('whatToDo'),
    buttons: [
      { text: ceviriGetir('stay'), answer: 'stay' },
      { text: ceviriGetir('exit'), answer: 'exit' },
      { text: ceviriGetir('save'), answer: 'save', strong: true },
    ],
  });
  if (answer === 'exit') goBack();
  if (answer === 'save') await entryPages.get(page)?.save();
}
