import { whenQuiet } from '../entry/scan/typedScans';
import { pressBack } from '../ui/screen';
import { openModal } from './backKey';

const STOPS = ':is(a[href], button, input, select, textarea, [tabindex="0"]):not(:disabled)';

/** What a screen reader calls it: the title and text of a dialog, else its heading or what its field asks for. */
function nameOf(modal: HTMLElement): string {
  const texts = [...modal.querySelectorAll('.dialog-title, .dialog-text')];
  const heading = [...modal.querySelectorAll('.navbar .title, h2')].find((it) =>
    it.textContent.trim(),
  );
  const hint = modal.querySelector('input')?.placeholder;
  if (texts.length === 0 && !heading && hint) return hint;
  const named = texts.length > 0 ? texts : [heading ?? modal];
  // Line by line, so that the last word of one is not read as one with the first of the next.
  const lines = named.flatMap(({ childNodes }) =>
    // The marks that the renderer leaves are comments, and have a text too.
    [...childNodes].map((it) => (it instanceof Comment ? '' : it.textContent)),
  );
  return lines.join(' ').replace(/\s+/g, ' ').trim();
}

/**
 * Moves into what has opened, unless one of its fields has the focus already. The modal takes it itself:
 * no button is pressed by the Enter of a scanner.
 */
async function enter(modal: HTMLElement): Promise<void> {
  // A scanner that is typing into the page below finishes there.
  await whenQuiet();
  modal.role = 'dialog';
  modal.ariaModal = 'true';
  modal.ariaLabel = nameOf(modal).slice(0, 300);
  modal.tabIndex = -1;
  if (openModal() !== modal || modal.contains(document.activeElement)) return;
  modal.focus({ preventScroll: true });
}

/** Tab stays within the modal, from its last control to the first and back. */
function step(modal: HTMLElement, event: KeyboardEvent): void {
  const stops = [...modal.querySelectorAll<HTMLElement>(STOPS)].filter(
    (it) => it.getClientRects().length > 0,
  );
  const at = stops.indexOf(document.activeElement as HTMLElement);
  const isLeaving = event.shiftKey ? at <= 0 : at < 0 || at === stops.length - 1;
  if (!isLeaving) return;
  event.preventDefault();
  stops.at(event.shiftKey ? -1 : 0)?.focus();
}

/** Makes dialogs, popups, sheets and the side panel usable with a keyboard and a screen reader. */
export function watchModals(): void {
  const openers = new WeakMap<HTMLElement, Element | null>();
  const listen = (event: string, fn: (modal: HTMLElement) => unknown) => {
    for (const kind of ['modal', 'panel']) {
      document.addEventListener(`${kind}:${event}`, ({ target }) => fn(target as HTMLElement));
    }
  };
  // The field that the last tap or Enter has left: a message that opens then may refuse what it holds.
  let left: HTMLInputElement | undefined;
  document.addEventListener('focusout', ({ target }) => {
    left = target instanceof HTMLInputElement ? target : undefined;
  });
  const forget = () => {
    left = undefined;
  };
  document.addEventListener('pointerdown', forget, { capture: true });
  // What gets the focus back once nobody types. A modal that opens before that gives it back there.
  let returning: Element | null | undefined;
  listen('open', (modal) => {
    const isMessage = modal.querySelectorAll('.dialog-button').length === 1;
    const opener = returning ?? document.activeElement;
    openers.set(modal, isMessage && left?.isConnected ? left : opener);
  });
  listen('opened', enter);
  const giveBack = async (modal: HTMLElement) => {
    returning = openers.get(modal);
    // A field that takes the focus in the middle of a barcode would cut it in two.
    await whenQuiet();
    const { activeElement, body } = document;
    const opener = returning;
    returning = undefined;
    if (activeElement !== body && !modal.contains(activeElement)) return;
    // The user may have gone on to another page, which lies over the opener's.
    if (!(opener instanceof HTMLElement) || opener.closest('.page-previous')) return;
    if (opener.isConnected) opener.focus({ preventScroll: true });
  };
  // An Enter that has closed the modal would press what gets the focus back, and open it again.
  let isEnterDown = false;
  for (const type of ['keydown', 'keyup'] as const) {
    const follow = ({ key }: KeyboardEvent) => {
      if (key === 'Enter') isEnterDown = type === 'keydown';
    };
    document.addEventListener(type, follow, { capture: true });
  }
  listen('closed', (modal) => {
    if (!isEnterDown) return giveBack(modal);
    document.addEventListener('keyup', () => giveBack(modal), { once: true });
  });
  document.addEventListener('keydown', (event) => {
    const modal = openModal();
    if (!modal || event.defaultPrevented) return;
    if (event.key === 'Tab') step(modal, event);
    if (event.key === 'Escape') pressBack();
  });
}
