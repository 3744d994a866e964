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
/** On such a popup until its first field has the focus. */
export const OPENING = 'opening';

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
  if (typeAhead(event, field)) {
    typing.text = '';
    event.preventDefault();
    event.stopImmediatePropagation();
  } else if (event.key === 'Enter') void onEnter(event, field);
  else if (event.key.length === 1 && (!event.ctrlKey || event.altKey)) typing.text += event.key;
  // Some scanners send a prefix key without a character.
  else if (event.keyCode === 0) typing.text = '';
}

/** The work under way that may open a popup which asks for a quantity. */
let openings = 0;
/** What has been typed meanwhile, and the Enter that has ended it. */
const ahead = {
  text: '',
  since: 0,
  field: undefined as Field | undefined,
  before: '',
  enter: undefined as KeyboardEvent | undefined,
};

const isAhead = (): boolean =>
  openings > 0 && opened(`:is(.dialog, .popup):not(.${OPENING})`).length === 0;

/** A number that a person has typed, not a scanner. */
const isNumberAhead = (until: number): boolean =>
  /^\d+([.,]\d*)?$/.test(ahead.text) &&
  ahead.text.length <= LONGEST_NUMBER &&
  (ahead.text.length < SHORTEST_BARCODE || until - ahead.since > PACE * ahead.text.length);

/** True: the event belongs to a popup that is still opening. */
function typeAhead(event: KeyboardEvent, field: Field | undefined): boolean {
  if (!isAhead() || ahead.enter) return false;
  const { key, timeStamp } = event;
  if (key === 'Enter') {
    if (isNumberAhead(timeStamp)) {
      ahead.enter = event;
      // The next scan may be typed before the popup is there.
      if (ahead.field) ahead.field.value = ahead.before;
    } else ahead.text = '';
  } else if (key === 'Backspace') {
    ahead.text = ahead.text.slice(0, -1);
  } else if (key.length === 1) {
    if (!ahead.text) Object.assign(ahead, { since: timeStamp, field, before: field?.value ?? '' });
    ahead.text += key;
  }
  return ahead.enter !== undefined;
}

/**
 * Who knows the quantity types it right after his scan or tap: what he types while this work runs is for the
 * popup that it opens. If it opens none, it was meant for the page.
 */
export async function opensPopup<T>(work: () => Promise<T>): Promise<T> {
  openings += 1;
  try {
    return await work();
  } finally {
    openings -= 1;
    const { enter, field, text, before } = ahead;
    if (openings === 0) Object.assign(ahead, { text: '', enter: undefined });
    if (openings === 0 && enter) {
      if (field) {
        field.value = before + text;
        field.dispatchEvent(new KeyboardEvent(enter.type, enter));
      } else hand(text);
    }
  }
}

/** Brings what has been typed ahead into the first field of the popup that has opened. */
export function takeTyped(first: HTMLInputElement): void {
  const { text, enter, field, before } = ahead;
  const isNumber = isNumberAhead(performance.now());
  Object.assign(ahead, { text: '', enter: undefined });
  if (!isNumber) return;
  if (!enter) {
    typing.text = '';
    if (field) field.value = before;
  }
  // The same number again would leave it selected, and the next key would replace it.
  first.value = '';
  first.value = text;
  first.dispatchEvent(new Event('input', { bubbles: true }));
  if (enter) confirmAddPopup(first);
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
