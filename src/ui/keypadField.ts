import { nothing, render } from 'lit-html';
import { keypad } from './keypad';
import { KEY, type Key, LAYOUT, layoutAfter } from './keypadLayouts';

/** One keyboard serves one field at a time. */
let isOpen = false;
/** The tap that closes a keyboard opens no other. */
let closedBy: Event | undefined;

const MARKS = { 'numeric-tuslet': LAYOUT.numeric, 'money-tuslet': LAYOUT.money };

function type(field: HTMLInputElement, { code, value }: Key): void {
  const caret = field.selectionStart ?? field.value.length;
  const kept = field.value.slice(0, code === KEY.backspace ? Math.max(caret - 1, 0) : caret);
  const head = code === KEY.backspace ? kept : kept + value;
  write(field, head + field.value.slice(caret));
  placeCaret(field, head.length);
}

function write(field: HTMLInputElement, text: string): void {
  field.value = text;
  // Unless its form hears of it, the next redraw brings the old text back.
  field.dispatchEvent(new Event('input', { bubbles: true }));
}

function placeCaret(field: HTMLInputElement, position: number): void {
  field.focus();
  // A number field has none.
  if (field.selectionStart !== null) field.setSelectionRange(position, position);
}

function activateKeypad(field: HTMLInputElement, gone?: AbortSignal): void {
  if (isOpen) return;
  isOpen = true;
  const container = document.body.appendChild(document.createElement('div'));
  const open = new AbortController();
  let layout: number =
    Object.entries(MARKS).find(([mark]) => field.classList.contains(mark))?.[1] ?? LAYOUT.lower;

  function removeKeypad(): void {
    open.abort();
    render(nothing, container);
    container.remove();
    field.blur();
    isOpen = false;
  }
  function press(key: Key): void {
    const { code } = key;
    const next = layoutAfter(layout, code);
    if (next !== undefined) {
      layout = next;
      render(draw(layout), container);
    } else if (code === KEY.enter) {
      field.dispatchEvent(
        new KeyboardEvent('keyup', { key: 'Enter', keyCode: code, bubbles: true }),
      );
      field.dispatchEvent(new Event('change', { bubbles: true }));
    } else if (!field.classList.contains('tuslet-no-update')) {
      type(field, key);
    }
    field.dispatchEvent(new CustomEvent('spec-change', { detail: code }));
    if (code === KEY.enter) removeKeypad();
  }
  const draw = keypad(press, () => write(field, ''));

  gone?.addEventListener('abort', removeKeypad, { signal: open.signal });
  render(draw(layout), container);
  placeCaret(field, field.value.length);
  // The tap that opens it has passed the document on its way down, and so does not close it.
  document.addEventListener(
    'click',
    (event) => {
      if (event.composedPath().includes(container)) return;
      closedBy = event;
      removeKeypad();
    },
    { capture: true, signal: open.signal },
  );
}

function onTap(this: HTMLInputElement, event: Event): void {
  if (event !== closedBy) activateKeypad(this);
}

/** A field of digits that the numeric pad fills in place of the system's keyboard, until its surface has gone. */
export function typeOnNumericPad(field: HTMLInputElement, gone: AbortSignal): void {
  field.classList.add('numeric-tuslet');
  field.inputMode = 'none';
  field.addEventListener('click', (event) => {
    if (event === closedBy) return;
    activateKeypad(field, gone);
    field.scrollIntoView({ block: 'nearest' });
  });
}

/** From now on a tap on the field opens the application's own keyboard, in the layout that its class names. */
export function initKeypad(field: HTMLInputElement): void {
  field.addEventListener('click', onTap);
}
