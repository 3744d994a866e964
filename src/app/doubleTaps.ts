/** Milliseconds and pixels within which two taps are one double tap. */
const SOON = 400;
const NEAR = 24;

const pressed = ({ target }: Event): unknown =>
  (target as Element).closest('button, label, a') ?? target;

/**
 * The second tap of a double tap reaches what the first has reached, or nothing: else it would press
 * what has come into view there meanwhile.
 */
export function watchDoubleTaps(): void {
  let first: MouseEvent | undefined;
  let reached: unknown;
  let isTouch = false;

  const stopped = (event: MouseEvent): boolean => {
    const isSecond =
      first !== undefined &&
      event.timeStamp - first.timeStamp < SOON &&
      Math.hypot(event.clientX - first.clientX, event.clientY - first.clientY) < NEAR;
    if (!isTouch || !isSecond || pressed(event) === reached) return false;
    event.preventDefault();
    event.stopPropagation();
    return true;
  };
  const listen = <Type extends 'pointerdown' | 'mousedown' | 'click'>(
    type: Type,
    listener: (event: DocumentEventMap[Type]) => void,
  ) => document.addEventListener(type, listener, { capture: true });

  listen('pointerdown', ({ pointerType }) => {
    isTouch = pointerType === 'touch';
  });
  // It would take the focus from the field that has just got it.
  listen('mousedown', stopped);
  // The screen framework has its listener here too, and must have counted the tap before.
  listen('click', (event) => {
    // A label hands its tap on to its field, as it was.
    if (event.timeStamp === first?.timeStamp || stopped(event)) return;
    first = event;
    reached = pressed(event);
  });
}
