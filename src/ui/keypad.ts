import { html, nothing, type TemplateResult } from 'lit-html';
import { ref } from 'lit-html/directives/ref.js';
import { icon } from './icon';
import { KEY, type Key, keyboardLayout, LAYOUT } from './keypadLayouts';
import './keypad.less';

const LONG_PRESS = 500;
const HANDLE_HEIGHT = 26;

/** How far it was dragged from the lower left corner; kept for the run. */
let offset = { x: 0, y: 0 };
const translation = (): string => `translate: ${offset.x}px ${offset.y}px`;
const within = (value: number, low: number, high: number) => Math.max(low, Math.min(value, high));

function drag(start: PointerEvent): void {
  const handle = start.currentTarget;
  if (!(handle instanceof HTMLElement) || !handle.parentElement) return;
  const pad = handle.parentElement;
  const from = offset;
  handle.setPointerCapture(start.pointerId);
  handle.onpointermove = ({ clientX, clientY }) => {
    offset = {
      x: within(from.x + clientX - start.clientX, 0, innerWidth - pad.offsetWidth),
      y: within(
        from.y + clientY - start.clientY,
        pad.offsetHeight + HANDLE_HEIGHT - innerHeight,
        0,
      ),
    };
    pad.style.cssText = translation();
  };
  handle.onlostpointercapture = () => {
    handle.onpointermove = null;
  };
}

/** It has come into view, or what it lay over has. */
const tellAppearance = () => document.dispatchEvent(new Event('keypad:changed'));

const ICONS: Readonly<Record<number, string>> = {
  [KEY.backspace]: 'delete-left',
  [KEY.enter]: 'square-check',
  [KEY.shift]: 'chevron-up',
};

/** Draws a `LAYOUT` of the application's own keyboard. Holding backspace is `clear`, and no press. */
export function keypad(
  press: (key: Key) => void,
  clear: () => void,
): (layout: number) => TemplateResult {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let wasHeld = false;
  function hold(event: PointerEvent, { code }: Key): void {
    // The field keeps the focus, and its caret.
    event.preventDefault();
    wasHeld = false;
    if (code !== KEY.backspace) return;
    // A finger keeps hold of what it has touched, and would never be seen to leave it.
    (event.target as Element).releasePointerCapture(event.pointerId);
    timer = setTimeout(() => {
      wasHeld = true;
      clear();
    }, LONG_PRESS);
  }
  const release = () => clearTimeout(timer);

  function button(key: Key, layout: number): TemplateResult {
    const picture = ICONS[key.code];
    return html`<button
      type="button"
      class=${key.code === KEY.enter ? 'enter' : ''}
      .style=${`flex-basis: ${key.width / 50}em`}
      aria-label=${picture ? key.value : nothing}
      aria-pressed=${key.code === KEY.shift ? layout === LAYOUT.upper : nothing}
      @pointerdown=${(event: PointerEvent) => hold(event, key)}
      @pointerup=${release}
      @pointerleave=${release}
      @pointercancel=${release}
      @click=${({ detail }: MouseEvent) => (wasHeld && detail > 0) || press(key)}
    >
      ${picture ? icon(picture) : key.value.replace(' ', '␣')}
    </button>`;
  }

  return (layout) => html`
    <div class="keypad" .style=${translation()} ${ref(tellAppearance)}>
      <div class="handle" @pointerdown=${drag}>${icon('grip-lines')}</div>
      ${keyboardLayout[layout]?.map((row) => html`<div class="keys">${row.map((key) => button(key, layout))}</div>`)}
    </div>
  `;
}
