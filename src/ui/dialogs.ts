import type { Dialog } from 'framework7/types';
import { html, render, type TemplateResult } from 'lit-html';
import { application_name } from '../base/settings';
import { asMarkup } from '../base/text';
import { ceviriGetir } from '../languages';
import { words } from '../languages/words';
import { isDeviceFull } from '../platform/database';
import { warn } from '../platform/device';
import { myApp, press } from './screen';
import { suspendWaits } from './waiting';
import './dialogs.less';

/** Class of a dialog or popup that the back key must not close. */
export const PROTECTED = 'close-by-back-protector';

/** Class of a dialog that comes unasked: it takes no answer before a person can have seen it. */
export const UNASKED = 'unasked';

// What lies over a page opens and closes at once. The framework's types lack the parameter.
export const WITHOUT_ANIMATION = { animate: false };

function drawInto({ el }: Dialog.Dialog, content: TemplateResult | undefined): void {
  const inner = el.querySelector<HTMLElement>('.dialog-inner');
  if (inner) render(content, inner);
}

export interface DialogButton<Answer> {
  text: string;
  answer: Answer;
  color?: 'red' | 'green';
  strong?: boolean;
}

export const cancelOrOk = (): DialogButton<boolean>[] => [
  { text: ceviriGetir(words.cancel), answer: false },
  { text: ceviriGetir(words.ok), answer: true, strong: true },
];

export interface DialogOptions<Answer> {
  title?: string;
  text: string;
  /** Shown below the text. A function is drawn again whenever it calls `redraw`. */
  content?: TemplateResult | ((redraw: () => void) => TemplateResult);
  /** Runs when it has come into view, which may be after another dialog has closed. */
  onShow?: (dialog: HTMLElement) => void;
  /** Without any, a tap beside the dialog closes it. */
  buttons: readonly DialogButton<Answer>[];
  /** The back key does not close it. */
  protect?: boolean;
  /** It comes by itself, while the user may be about to tap something else. */
  unasked?: boolean;
  vertical?: boolean;
  /** Closes it without an answer. */
  signal?: AbortSignal;
}

/** Resolves with the answer of the tapped button; undefined when it was closed another way. */
export function ask<Answer>(options: DialogOptions<Answer>): Promise<Answer | undefined> {
  return new Promise((resolve) => {
    let answer: Answer | undefined;
    const resumeWaits = suspendWaits();
    const dialog = myApp.dialog.create({
      ...WITHOUT_ANIMATION,
      title: asMarkup(options.title ?? ''),
      text: asMarkup(options.text),
      cssClass: [options.protect && PROTECTED, options.unasked && UNASKED]
        .filter(Boolean)
        .join(' '),
      verticalButtons: options.vertical ?? false,
      destroyOnClose: true,
      buttons: options.buttons.map((button) => ({
        text: asMarkup(button.text),
        strong: button.strong ?? false,
        ...(button.color ? { color: button.color } : {}),
        onClick: () => {
          answer = button.answer;
        },
      })),
      closeByBackdropClick: options.buttons.length === 0,
      on: {
        opened: () => options.onShow?.(dialog.el as HTMLElement),
        closed: () => {
          resumeWaits();
          resolve(answer);
        },
      },
    });
    const { content } = options;
    const redraw = (): void =>
      drawInto(dialog, typeof content === 'function' ? content(redraw) : content);
    redraw();
    dialog.open();
    options.signal?.addEventListener('abort', () => dialog.opened && dialog.close());
  });
}

/** Shows a message and resolves when it is closed. */
export async function showAlert(
  text: string,
  title: string = application_name,
  options: Pick<DialogOptions<true>, 'signal' | 'unasked'> = {},
): Promise<void> {
  await ask({
    title,
    text,
    ...options,
    buttons: [{ text: ceviriGetir(words.ok), answer: true, strong: true }],
  });
}

/** True when the user confirms. */
export async function askConfirm(
  text: string,
  title: string = application_name,
  options: Pick<DialogOptions<boolean>, 'unasked'> = {},
): Promise<boolean> {
  return (await ask({ title, text, ...options, buttons: cancelOrOk() })) === true;
}

/** Asks, unasked, whether something is kept. False: it is to go, which the user has confirmed. */
export async function askToKeep(
  text: string,
  keep: string,
  drop: string,
): Promise<boolean | undefined> {
  const buttons: DialogButton<boolean>[] = [
    { text: drop, answer: false, color: 'red' },
    { text: keep, answer: true, strong: true },
  ];
  for (;;) {
    const answer = await ask({ text, unasked: true, buttons });
    if (answer !== false || (await askConfirm(ceviriGetir(words.askDelete), drop))) return answer;
  }
}

/** A question that must be answered: the back key leaves it open. */
export async function confirmationDialog(text: string): Promise<boolean> {
  const answer = await ask({
    text,
    protect: true,
    buttons: [
      { text: 'Hayır', answer: false, color: 'red' },
      { text: 'Evet', answer: true, strong: true },
    ],
  });
  return answer === true;
}

/** Focuses the first field and lets Enter confirm. Not for all dialogs: a scanner sends Enter too. */
export function startTyping(dialog: HTMLElement): void {
  dialog.querySelector('.dialog-inner')?.addEventListener('keydown', (event) => {
    const button = dialog.querySelector<HTMLElement>('.dialog-button:last-child');
    if ((event as KeyboardEvent).key === 'Enter' && button) press(button);
  });
  dialog.querySelector('input')?.focus();
}

/** Asks for a password; undefined when the user cancels. */
export async function askPassword(
  text: string,
  protect = false,
  value = '',
): Promise<string | undefined> {
  let typed = value;
  const confirmed = await ask({
    title: application_name,
    text,
    content: html`
      <div class="dialog-values">
        <input
          type="password"
          .value=${value}
          placeholder=${ceviriGetir(words.password)}
          @input=${(event: Event) => {
            typed = (event.target as HTMLInputElement).value;
          }}
        />
      </div>
    `,
    onShow: startTyping,
    protect,
    buttons: cancelOrOk(),
  });
  return confirmed ? typed : undefined;
}

export async function dbErrorHandler(error: unknown): Promise<void> {
  console.error(error);
  if (isDeviceFull(error)) return showAlert(ceviriGetir(words.deviceFull));
  const { message, code } = error as { message?: string; code?: number };
  await showAlert(`DB Error: ${message ?? error}\nCode=${code ?? 0}`);
}

export const createWarningVibration = warn;

let preloader: Dialog.Dialog | undefined;

/** The waiting dialog. There is one: showing it again only changes its title. */
export function showPreloader(title = 'Bekleyiniz...'): void {
  // It may still be waiting for another dialog to close.
  if (preloader) {
    preloader.setTitle(asMarkup(title));
    return;
  }
  preloader = myApp.dialog.create({
    ...WITHOUT_ANIMATION,
    title: asMarkup(title),
    cssClass: 'dialog-preloader',
    destroyOnClose: true,
    on: {
      close: () => {
        preloader = undefined;
      },
    },
  });
  drawInto(preloader, html`<div class="spinner"></div>`);
  preloader.open();
}

export function hidePreloader(): void {
  preloader?.close();
  preloader = undefined;
}
