import type { Dialog } from 'framework7/types';
import { application_name } from '../base/settings';
import { ceviriGetir } from '../languages';
import { words } from '../languages/words';
import { warn } from '../platform/device';
import { myApp, press } from './screen';

/** Carried by a dialog or popup that the back key must not close. */
export const PROTECTED = 'close-by-back-protector';

// The screen framework takes dialog texts as markup. They pass through here, and only here.
const asMarkup = (text: string): string =>
  text.replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`).replace(/\n/g, '<br>');

// A dialog is there at once, and so is its answer. The framework's types lack the parameter.
export const WITHOUT_ANIMATION = { animate: false };

export interface DialogButton<Answer> {
  text: string;
  answer: Answer;
  color?: 'red';
  strong?: boolean;
}

export const cancelOrOk = (): DialogButton<boolean>[] => [
  { text: ceviriGetir(words.cancel), answer: false },
  { text: ceviriGetir(words.ok), answer: true, strong: true },
];

export interface DialogOptions<Answer> {
  title?: string;
  text: string;
  /** Markup below the text; never made from what a user or a server wrote. */
  content?: string;
  opened?: (dialog: HTMLElement) => void;
  /** Without any, a tap beside the dialog closes it. */
  buttons: readonly DialogButton<Answer>[];
  /** The back key does not close it. */
  protect?: boolean;
  vertical?: boolean;
}

/** Asks, and answers with the button that was tapped, or nothing when it was closed otherwise. */
export function ask<Answer>(options: DialogOptions<Answer>): Promise<Answer | undefined> {
  return new Promise((resolve) => {
    let answer: Answer | undefined;
    const dialog = myApp.dialog.create({
      ...WITHOUT_ANIMATION,
      title: asMarkup(options.title ?? ''),
      text: asMarkup(options.text),
      content: options.content ?? '',
      cssClass: options.protect ? PROTECTED : '',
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
        // It may have to wait until another dialog has closed.
        opened: () => options.opened?.(dialog.el as HTMLElement),
        closed: () => resolve(answer),
      },
    });
    dialog.open();
  });
}

/** Says something and ends when it has been read. */
export async function showAlert(text: string, title: string = application_name): Promise<void> {
  await ask({
    title,
    text,
    buttons: [{ text: ceviriGetir(words.ok), answer: true, strong: true }],
  });
}

/** Asks before something is done: true when the user wants it. */
export async function askConfirm(text: string, title: string = application_name): Promise<boolean> {
  return (await ask({ title, text, buttons: cancelOrOk() })) === true;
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

/** A message that must be confirmed. */
export async function alertDialog(text: string): Promise<true> {
  await ask({ text, protect: true, buttons: [{ text: 'Tamam', answer: true, strong: true }] });
  return true;
}

/** Enter in a field answers with the last button. Not in all: a scanner ends every barcode with it. */
export function confirmWithEnter(field: HTMLElement): void {
  field.addEventListener('keydown', ({ key }) => {
    const button = field
      .closest('.dialog')
      ?.querySelector<HTMLElement>('.dialog-button:last-child');
    if (key === 'Enter' && button) press(button);
  });
}

/** Asks for a password; nothing when the user cancels. */
export async function askPassword(text: string): Promise<string | undefined> {
  const placeholder = asMarkup(ceviriGetir(words.password));
  let typed = '';
  const confirmed = await ask({
    title: application_name,
    text,
    content: `<div class="dialog-values"><input type="password" placeholder="${placeholder}"></div>`,
    opened: (dialog) => {
      const input = dialog.querySelector('input');
      input?.addEventListener('input', () => {
        typed = input.value;
      });
      if (input) confirmWithEnter(input);
      input?.focus();
    },
    buttons: cancelOrOk(),
  });
  return confirmed ? typed : undefined;
}

export async function dbErrorHandler(error: unknown): Promise<void> {
  console.error(error);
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
    content: '<div class="spinner"></div>',
    cssClass: 'dialog-preloader',
    destroyOnClose: true,
    on: {
      close: () => {
        preloader = undefined;
      },
    },
  });
  preloader.open();
}

export function hidePreloader(): void {
  preloader?.close();
  preloader = undefined;
}

const overlay = (): HTMLElement | null => document.getElementById('preloader-test');

/** The full-screen wait: nothing can be tapped while it shows. */
export function showPreloader2(title?: string): void {
  const element = overlay();
  const text = element?.querySelector('.wait-text');
  if (!element || !text) return;
  if (title !== undefined) text.textContent = title;
  else if (!element.hidden) text.textContent = 'Lütfen Bekleyiniz...';
  element.hidden = false;
}

export function hidePreloader2(): void {
  const element = overlay();
  if (element) element.hidden = true;
}

export const isWaiting = (): boolean => overlay()?.hidden === false;
