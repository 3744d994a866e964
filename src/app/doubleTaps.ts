import { onBarcodeScanEvent } from '../domain/events';
import { whenPainted } from '../platform/timers';
import { UNASKED } from '../ui/dialogs';
import { myApp } from '../ui/screen';
import { openModal } from './backKey';

/** Pixels within which a tap is where the finger has just been. */
const NEAR = 48;
/** Milliseconds in which nobody answers there to what has come into view: the finger was still tapping. */
const TAPPING = 400;
/** Nobody expects what comes unasked, and he may be about to tap anywhere. */
const SURPRISED = 700;

/** What brings a page, a dialog or a keypad into view: it has opened, or what lay above it has closed. */
const APPEARS = [
  ...['page:afterin', 'modal:open', 'modal:closed', 'panel:open', 'wait:closed'],
  'keypad:changed',
];

/**
 * A tap does what the finger meant. What has just been painted takes no tap near the last one, and none from
 * before it was painted: those were meant for what lay there until then.
 */
export function watchDoubleTaps(): void {
  let painted = 0;
  /** The last tap before that. Whoever has tapped since has seen what he taps. */
  let before: PointerEvent | undefined;
  let tap: PointerEvent | undefined;

  let newest: object | undefined;
  const appear = async (event: object) => {
    newest = event;
    painted = Number.POSITIVE_INFINITY;
    const time = await whenPainted();
    // Something else may have appeared since, which nobody has seen yet.
    if (newest !== event) return;
    painted = time;
    before = tap;
  };
  for (const type of APPEARS) document.addEventListener(type, appear);

  const isNear = (): boolean =>
    before !== undefined &&
    tap !== undefined &&
    Math.hypot(tap.clientX - before.clientX, tap.clientY - before.clientY) <= NEAR;
  const stop = (event: MouseEvent): boolean => {
    // A script and a key press a button without a finger.
    if (!tap || !event.isTrusted || event.detail === 0) return false;
    // A mouse is precise: what the device doesn't count as a double click is meant.
    if (tap.pointerType === 'mouse' && event.detail < 2) return false;
    const seen = tap.timeStamp - painted;
    const isUnasked = seen < SURPRISED && openModal()?.classList.contains(UNASKED);
    if (seen >= 0 && !isUnasked && !(seen < TAPPING && isNear())) return false;
    event.preventDefault();
    event.stopPropagation();
    return true;
  };
  const listen = <Type extends keyof DocumentEventMap>(
    type: Type,
    listener: (event: DocumentEventMap[Type]) => void,
  ) => document.addEventListener(type, listener, { capture: true });

  listen('pointerdown', (event) => {
    tap = event;
  });
  // It would take the focus from the field that has just got it, or count there as the press after which the next one
  // places the caret.
  for (const type of ['mousedown', 'mouseup'] as const) listen(type, stop);
  // Before it comes to the document, where a tap closes whatever it lies beside. The screen framework still has to
  // count it, or it would swallow the next Enter: it alone hears of one that lies on nothing.
  const stopClick = (event: MouseEvent) => {
    if (stop(event)) myApp.emit('click', new Event('click'));
  };
  globalThis.addEventListener('click', stopClick, { capture: true });
  // What a scan or a key brings into view is expected where the finger was before.
  const forget = () => {
    before = undefined;
    tap = undefined;
  };
  listen('keydown', forget);
  onBarcodeScanEvent.subscribe(forget);
}
