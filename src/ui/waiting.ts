import './waiting.less';

/*
 * Dialogs and popups that covered work opens can be answered. `coveredUntilBack` is for work that needs nobody, as a
 * print: the back key lifts the wait.
 */

const PLEASE_WAIT = 'Lütfen Bekleyiniz...';

/** Waits and modals in the order they began. The screen is covered while a wait is the last. */
interface Layer {
  title?: string;
  /** Stands large above the title. */
  figure?: string;
  /** Ends the wait, though not the work. */
  lift?(): void;
}
const layers = new Set<Layer>();

const topTitle = (): string | undefined => [...layers].at(-1)?.title;

function draw(): void {
  const element = document.getElementById('preloader-test');
  const text = element?.querySelector('.wait-text');
  if (!element || !text) return;
  const title = topTitle();
  const wasHidden = element.hidden;
  element.hidden = title === undefined;
  if (element.hidden && !wasHidden) {
    element.dispatchEvent(new Event('wait:closed', { bubbles: true }));
  }
  if (title !== undefined) text.textContent = title;
  const figure = element.querySelector('.wait-figure');
  if (figure) figure.textContent = [...layers].at(-1)?.figure ?? '';
}

function addLayer(layer: Layer): () => void {
  layers.add(layer);
  draw();
  return () => {
    layers.delete(layer);
    draw();
  };
}

/** Nothing can be tapped while the work runs, except the dialogs and popups that it opens. */
export async function covered<T>(
  work: () => Promise<T>,
  title = PLEASE_WAIT,
  figure = '',
): Promise<T> {
  const end = addLayer({ title, figure });
  try {
    return await work();
  } finally {
    end();
  }
}

/**
 * The same for work that needs nobody: the back key lifts the wait. Then this resolves with nothing, and
 * whoever began the work has to tell later how it ends.
 */
export async function coveredUntilBack<T>(
  work: Promise<T>,
  title: string,
): Promise<{ result: T } | undefined> {
  let end = (): void => {};
  const lifted = new Promise<undefined>((resolve) => {
    end = addLayer({ title, lift: () => resolve(undefined) });
  });
  try {
    return await Promise.race([work.then((result) => ({ result })), lifted]);
  } finally {
    end();
  }
}

/** The user goes back while he waits. */
export const liftWait = (): void => [...layers].at(-1)?.lift?.();

/** For a modal that opens: the waits that began before it are hidden until the result is called. */
export const suspendWaits = (): (() => void) => addLayer({});

export const isWaiting = (): boolean => topTitle() !== undefined;

/** Neither a wait nor a dialog or popup lies over the page. */
export const isUncovered = (): boolean => layers.size === 0;

let endPreloader: (() => void) | undefined;

/** The same wait for scripts, which show and hide it themselves. */
export function showPreloader2(title = endPreloader ? PLEASE_WAIT : 'Yükleniyor...'): void {
  endPreloader?.();
  endPreloader = addLayer({ title });
}

export function hidePreloader2(): void {
  endPreloader?.();
  endPreloader = undefined;
}
