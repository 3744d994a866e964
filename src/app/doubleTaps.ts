/** Milliseconds and pixels within which two taps are one double tap. */
const SOON = 650;
const NEAR = 48;
/** Nobody answers sooner to what a popup has uncovered, however long its work took. */
const REACTION = 300;

const controlOf = (element: Element | null): unknown =>
  element?.closest('button, label, a') ?? element;

/** What a finger could reach around a tap. No control is so small that it lies between the samples. */
function reachable({ clientX, clientY }: MouseEvent): Set<unknown> {
  const offsets = [-NEAR, -NEAR / 2, 0, NEAR / 2, NEAR];
  return new Set(
    offsets.flatMap((x) =>
      offsets.map((y) => controlOf(document.elementFromPoint(clientX + x, clientY + y))),
    ),
  );
}

/**
 * The second tap of a double tap reaches only what was there for the first: else it would press what
 * has come into view meanwhile. Quick taps on neighbouring keys all count.
 */
export function watchDoubleTaps(): void {
  let first: MouseEvent | undefined;
  let wasThere = new Set<unknown>();
  let isMouse = false;
  let uncovered = Number.NEGATIVE_INFINITY;
  document.addEventListener('modal:closed', ({ timeStamp }) => {
    uncovered = timeStamp;
  });

  const stopped = (event: MouseEvent): boolean => {
    const isSecond =
      first !== undefined &&
      // A mouse is precise: what the device doesn't count as a double click is meant.
      (!isMouse || event.detail > 1) &&
      (event.timeStamp - first.timeStamp < SOON || event.timeStamp - uncovered < REACTION) &&
      Math.hypot(event.clientX - first.clientX, event.clientY - first.clientY) <= NEAR;
    if (!isSecond || wasThere.has(controlOf(event.target as Element))) return false;
    event.preventDefault();
    event.stopPropagation();
    return true;
  };
  const listen = <Type extends 'pointerdown' | 'mousedown' | 'click'>(
    type: Type,
    listener: (event: DocumentEventMap[Type]) => void,
  ) => document.addEventListener(type, listener, { capture: true });

  listen('pointerdown', ({ pointerType }) => {
    isMouse = pointerType === 'mouse';
  });
  // It would take the focus from the field that has just got it.
  listen('mousedown', stopped);
  // The screen framework has its listener here too, and must have counted the tap before.
  listen('click', (event) => {
    if (!event.isTrusted) return;
    // A label hands its tap on to its field, as it was.
    if (event.timeStamp === first?.timeStamp || stopped(event)) return;
    first = event;
    wasThere = reachable(event).add(controlOf(event.target as Element));
  });
}
