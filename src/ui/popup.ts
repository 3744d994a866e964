import { render, type TemplateResult } from 'lit-html';
import { PROTECTED, WITHOUT_ANIMATION } from './dialogs';
import { myApp } from './screen';

export interface Popup<Answer> {
  readonly el: HTMLElement;
  /** Aborted when the popup has closed. */
  readonly signal: AbortSignal;
  redraw(): void;
  close(answer?: Answer): void;
}

export interface PopupOptions {
  /** The back key does not close it. */
  protect?: boolean;
  /** Further classes of the popup's element. */
  className?: string;
  /** Rises from the lower edge over a part of the page; a tap beside it closes it. */
  sheet?: boolean;
}

/**
 * Opens a popup and ends when it has closed, with the answer it was closed with. `prepare` runs
 * once and returns what draws it.
 */
export function openPopup<Answer = never>(
  prepare: (popup: Popup<Answer>) => () => TemplateResult,
  { protect = false, className = '', sheet = false }: PopupOptions = {},
): Promise<Answer | undefined> {
  return new Promise((resolve) => {
    const el = document.createElement('div');
    el.className = `${sheet ? 'sheet-modal' : 'popup popup-tablet-fullscreen'} ${className}`;
    if (protect) el.classList.add(PROTECTED);
    const ended = new AbortController();
    let answer: Answer | undefined;
    const popup: Popup<Answer> = {
      el,
      signal: ended.signal,
      redraw: () => {
        if (!ended.signal.aborted) render(draw(), el);
      },
      close: (value) => {
        // What ends later than the popup has nothing left to close.
        if (ended.signal.aborted) return;
        answer = value;
        modal.close();
      },
    };
    const draw = prepare(popup);
    render(draw(), el);
    const modal = myApp.popup.create({ el, closeByBackdropClick: sheet, ...WITHOUT_ANIMATION });
    modal.on('closed', () => {
      ended.abort();
      resolve(answer);
      // The framework still works on the element while it tells of the closing.
      setTimeout(() => {
        modal.destroy();
        el.remove();
      });
    });
    modal.open();
  });
}
