import { html, nothing, render } from 'lit-html';
import { WITHOUT_ANIMATION } from './dialogs';
import { myApp } from './screen';
import './progress.less';

export interface Progress {
  text: string;
  /** What is being worked on at this moment. */
  detail?: string;
  /** How much is done, from 0 to 1. */
  share?: number;
}

export interface ProgressDialog {
  show(progress: Progress): void;
  close(): void;
}

/** A progress dialog. The back key closes it; the work goes on. */
export function openProgress(): ProgressDialog {
  const el = document.createElement('div');
  el.className = 'dialog dialog-no-buttons veri-indir-modal';
  const modal = myApp.dialog.create({ ...WITHOUT_ANIMATION, el, destroyOnClose: true });
  let isOpen = true;
  modal.on('closed', () => {
    isOpen = false;
  });
  modal.open();
  return {
    show: ({ text, detail, share }) =>
      render(
        html`
          <div class="dialog-inner progress-dialog" role="status">
            <div class="spinner"></div>
            <div>
              <strong class="modalMessageField">${text}</strong>
              <div class="quiet">${detail}</div>
            </div>
            ${share === undefined ? nothing : html`<progress .value=${share}></progress>`}
          </div>
        `,
        el,
      ),
    close: () => {
      if (isOpen) modal.close();
    },
  };
}
