import { lookUpBarcode } from '../../templates/stock/lookups';
import { areScansMuted } from '../../ui/mutedScans';
import { press } from '../../ui/screen';
import { isRepeated, markTaken } from './sameRead';

/*
 * A scanner that works as a keyboard types a barcode and ends it with Enter. Where no field takes it, it
 * is handed to the page; and its speed distinguishes it from a person, so that it never ends up as a number.
 */

/** Milliseconds that a scanner takes for a key, on average and with time to spare. */
const PACE = 70;
/** After this many milliseconds without a key a scan counts as over. */
const PAUSE = 250;
/** The longest number that a person is expected to type. */
const LONGEST_NUMBER = 6;
const SHORTEST_BARCODE = 4;

/** Marks a popup that adds a line, and in it the button that does. */
export const ADD_POPUP = 'add-popup';
export const ADD_BUTTON = 'add-button';

interface Listener {
  handler: (barkod: string) => void;
  /** Also takes what is typed into a field, unless something lies over the page. */
  fields: boolean;
  /** Selects the fields that don't keep what a scanner types into them. */
  past: string;
}
const listeners = new Set<Listener>();

export function hearTypedScans(
  signal: AbortSignal,
  handler: Listener['handler'],
  { fields = false, past = '' } = {},
): void {
  const listener = { handler, fields, past };
  // A barcode that is just being typed is not cut in two by the page that opens.
  if (performance.now() - typing.heard > PAUSE) typing.text = '';
  listeners.add(listener);
  signal.addEventListener('abort', () => listeners.delete(listener));
}

type Field = HTMLInputElement | HTMLTextAreaElement;
/** What has been typed into a field without a pause, or outside of fields. */
const typing = {
  text: '',
  field: undefined as Field | undefined,
  /** What the field held before. */
  before: '',
  since: 0,
  /** When the last key was pressed, and when it was handled: later, if the application was busy. */
  last: 0,
  heard: 0,
};

const NO_TEXT = '[readonly], [type=checkbox], [type=radio], [type=button], [type=submit]';
function fieldOf(target: EventTarget | null): Field | undefined {
  const element = target as Element | null;
  return element?.matches?.(`:is(input, textarea):not(${NO_TEXT})`)
    ? (element as Field)
    : undefined;
}

const isNumberField = ({ type, inputMode }: Field): boolean =>
  type === 'number' || inputMode === 'numeric' || inputMode === 'decimal';

/** Whether what a scanner types into a field is not meant for it. No barcode is a quantity or a price. */
const isScannedPast = (field: Field): boolean =>
  field.inputMode === 'decimal' ||
  (isCovered() && isNumberField(field)) ||
  field.matches('.scanned-past *');

/** Whether the page takes whatever is scanned there, not only barcodes of items. */
const isCollected = (field: Field): boolean =>
  !isCovered() && [...listeners].some(({ past }) => past !== '' && field.matches(past));

const opened = (selector: string): HTMLElement[] => [
  ...document.querySelectorAll<HTMLElement>(`${selector}.modal-in`),
];

/** Handles every key before all other listeners. */
export function watchKeys(): void {
  addEventListener('keydown', onKeyDown, { capture: true });
}

function onKeyDown(event: KeyboardEvent): void {
  const field = fieldOf(event.target);
  const now = event.timeStamp;
  const isPaused = now - typing.last > PAUSE;
  // A field can go with its page in the middle of a barcode: the rest comes outside of fields.
  const goesOn = !field && !isPaused && typing.field?.isConnected === false;
  if ((field !== typing.field && !goesOn) || (field && isPaused)) typing.text = '';
  typing.field = field;
  if (typing.text === '') Object.assign(typing, { since: now, before: field?.value ?? '' });
  Object.assign(typing, { last: now, heard: performance.now() });
  if (event.key === 'Enter') void onEnter(event, field);
  else if (event.key.length === 1 && (!event.ctrlKey || event.altKey)) typing.text += event.key;
  // Some scanners send a prefix key without a character.
  else if (event.keyCode === 0) typing.text = '';
}

async function onEnter(event: KeyboardEvent, field: Field | undefined): Promise<void> {
  const { text, since, before } = typing;
  typing.text = '';
  // What a person types into a field belongs there.
  const barkod = field && event.timeStamp - since > PACE * text.length ? '' : text;
  const isOfPage = field !== undefined && isCollected(field);
  if (barkod && isRepeated('typed', barkod, since)) {
    event.preventDefault();
    event.stopImmediatePropagation();
    if (field) putBack(field, before);
  } else if (field && barkod.length >= SHORTEST_BARCODE && (isOfPage || isScannedPast(field))) {
    event.preventDefault();
    event.stopImmediatePropagation();
    if (!isOfPage && barkod.length <= LONGEST_NUMBER && !(await isBarcode(barkod))) {
      field.dispatchEvent(new KeyboardEvent(event.type, event));
      return;
    }
    putBack(field, before);
    hand(barkod);
  } else if (field) {
    if (barkod) hand(barkod, true);
    confirmAddPopup(field);
  } else if (barkod) {
    // A button that has the focus is not pressed by a scanner.
    event.preventDefault();
    hand(barkod);
  }
}

/** The field did not mean what a scanner has typed into it. */
function putBack(field: Field, before: string): void {
  field.value = before;
  field.dispatchEvent(new Event('input', { bubbles: true }));
  field.select();
}

const isBarcode = async (barkod: string): Promise<boolean> =>
  Boolean((await lookUpBarcode({ barkod, dovizi_olmayanlar_da_gelsin: true }))?.stok);

const isCovered = (): boolean => opened(':is(.dialog, .popup)').length > 0;

/** What a field has taken for itself is handed only to pages that take that too. */
function hand(barkod: string, fromField = false): void {
  const takers = areScansMuted()
    ? []
    : [...listeners].filter(({ fields }) => (fields ? !isCovered() : !fromField));
  if (fromField || takers.length > 0) markTaken('typed', barkod);
  for (const { handler } of takers) handler(barkod);
}

/** Enter in a field of a popup that adds a line adds it, unless something long was entered. */
function confirmAddPopup(field: Field): void {
  // The page below may still have the focus, or a list that was opened over the popup.
  if (!field.closest(`.${ADD_POPUP}`) || field.value.length > LONGEST_NUMBER) return;
  if (opened('.dialog').length > 0) return;
  const buttons = opened(`.${ADD_POPUP}`).flatMap((popup) => [
    ...popup.querySelectorAll<HTMLElement>(`.${ADD_BUTTON}`),
  ]);
  const button = buttons.at(-1);
  if (!button || buttons.some((other) => other.matches(':disabled'))) return;
  // Closes the soft keyboard.
  field.blur();
  press(button);
}

/** Resolves when no scanner is in the middle of typing a barcode: only then may the focus move. */
export async function whenQuiet(): Promise<void> {
  // Lets key events that queued up while the application was busy run first.
  await new Promise((resolve) => setTimeout(resolve));
  while (typing.text) {
    const left = typing.heard + PAUSE - performance.now();
    if (left <= 0) return;
    await new Promise((resolve) => setTimeout(resolve, left));
  }
}
