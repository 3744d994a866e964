/*
 * Turns errors and refused steps into alerts for the user, with the most specific text that is
 * known.
 */
import { ceviriGetir, type Text } from '../languages';
import { DocumentRefused } from '../store/documents/documents';
import { showAlert } from '../ui/dialogs';
import { unexpectedText } from '../ui/guard';
import type { Refusal } from './kind';
import { texts } from './texts';

export const STORE_FAILED = 'Bir hata oluştu! Lütfen tekrar deneyiniz.';

/**
 * Partial, because a reason without an entry falls through to the caller's text.
 */
const REFUSALS: Readonly<Partial<Record<DocumentRefused['reason'], Text>>> = {
  taken: texts.documentTaken,
  number: texts.numberTaken,
  documentNumber: texts.documentNumberTaken,
};

/** What the user is told when a stored document could not be read, changed or deleted. */
export function failureText(error: unknown, own?: Text): string {
  console.error(error);
  // A known refusal comes before the caller's own text; without either, unexpectedText words the
  // error.
  const text = (error instanceof DocumentRefused && REFUSALS[error.reason]) || own;
  return text ? ceviriGetir(text) : unexpectedText(error);
}

export const showFailure = (error: unknown, own?: Text): Promise<void> =>
  showAlert(failureText(error, own));

export async function showRefusal({ refused }: Refusal): Promise<void> {
  // An empty message means the user cancelled, so nothing is shown.
  if (refused) await showAlert(refused);
}
