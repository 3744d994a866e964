import { html, type TemplateResult } from 'lit-html';
import { icon } from './icon';
import './keypad.less';

/** A digit, or a control key. Holding backspace is `clear`. */
export type Key = number | 'backspace' | 'clear' | 'point' | 'enter';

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

/** The money pad for a field that the soft keyboard stays closed for. The screen owns the value. */
export function moneyPad(press: (key: Key) => void): () => TemplateResult {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let wasHeld = false;
  const hold = () => {
    wasHeld = false;
    timer = setTimeout(() => {
      wasHeld = true;
      press('clear');
    }, LONG_PRESS);
  };
  const release = () => clearTimeout(timer);
  const digit = (n: number) => html`<button type="button" @click=${() => press(n)}>${n}</button>`;

  return () => html`
    <div class="keypad" style=${translation()}>
      <div class="handle" @pointerdown=${drag}>${icon('grip-lines')}</div>
      ${[1, 2, 3, 4, 5, 6, 7, 8, 9].map(digit)}
      <button
        type="button"
        aria-label="Sil"
        @pointerdown=${hold}
        @pointerup=${release}
        @pointerleave=${release}
        @click=${() => wasHeld || press('backspace')}
      >
        ${icon('delete-left')}
      </button>
      ${digit(0)}
      <button type="button" @click=${() => press('point')}>.</button>
      <button type="button" class="enter" aria-label="Tamam" @click=${() => press('enter')}>
        ${icon('square-check')}
      </button>
    </div>
  `;
}
