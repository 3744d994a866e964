import { PROTECTED, WITHOUT_ANIMATION } from './dialogs';
import { ASKS_ON_LEAVE } from './leave';
import { myApp } from './screen';
import { createSurface, type Draw, type Surface } from './surface';
import { suspendWaits } from './waiting';
import './popup.less';

export interface Popup<Answer> extends Surface {
  close(answer?: Answer): void;
}

export interface PopupOptions {
  /** The back key does not close it. */
  protect?: boolean;
  /** Further classes of the popup's element. */
  className?: string;
  /** Rises from the lower edge over a part of the page; a tap beside it closes it. */
  sheet?: boolean;
  /** A form: the back key asks before it discards what was entered. */
  asksOnLeave?: boolean;
  /** On a tablet it is a window in the middle, not the whole screen. */
  small?: boolean;
}

/**
 * Opens a popup and resolves when it has closed, with the answer it was closed with. `prepare` runs
 * once and returns what draws it.
 */
export function openPopup<Answer = never>(
  prepare: (popup: Popup<Answer>) => Draw,
  {
    protect = false,
    className = '',
    sheet = false,
    small = false,
    asksOnLeave = false,
  }: PopupOptions = {},
): Promise<Answer | undefined> {
  return new Promise((resolve) => {
    const el = document.createElement('div');
    el.className = `${sheet ? 'sheet-modal' : 'popup'} ${className}`;
    if (!sheet && !small) el.classList.add('popup-tablet-fullscreen');
    if (protect) el.classList.add(PROTECTED);
    if (asksOnLeave) el.classList.add(ASKS_ON_LEAVE);
    const { surface, drawWith, shown, end } = createSurface(el);
    let answer: Answer | undefined;
    const popup: Popup<Answer> = {
      ...surface,
      close: (value) => {
        // Work that ends after the popup has nothing left to close.
        if (surface.signal.aborted) return;
        answer = value;
        modal.close();
      },
    };
    drawWith(prepare(popup));
    const modal = myApp.popup.create({ el, closeByBackdropClick: sheet, ...WITHOUT_ANIMATION });
    const resumeWaits = suspendWaits();
    modal.on('closed', () => {
      end();
      resumeWaits();
      resolve(answer);
      // The framework still uses the element during its `closed` event.
      setTimeout(() => {
        modal.destroy();
        el.remove();
      });
    });
    modal.open();
    shown();
  });
}
