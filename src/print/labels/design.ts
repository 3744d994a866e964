import { clearTurkishChar, plainPunctuation } from '../job';
import { quoteInLine, quoteInZpl } from './quoting';

export type SlotKey = 'barcode' | 'unit' | 'colour' | 'size';

/** The place of a value that waits for the choice of colour, size or unit. */
export interface Slot {
  key: SlotKey;
  length: string;
  isFolded: boolean;
}

/** A line of a filled design: a value, and the printer's commands around it. */
interface Line {
  before: string;
  value: string | Slot;
  after: string;
}

/** A filled design. Slots are no text, so that none can be printed raw, or forged by an item's name. */
export type Label = readonly Line[];

/** Cuts a value to a placeholder's length. Nothing is left when that is no positive number. */
export const etiket_ayarla = (value: string | number | null | undefined, length: string): string =>
  String(value ?? '').slice(0, Math.max(Number(length) || 0, 0));

/** Fills the first `$NAME$LENGTH$` of every line. A line that begins with `$` is the printer's own. */
export function fillDesign(
  design: string,
  fill: (name: string, length: string) => string | Slot,
): Label {
  return design.split('\n').map((line) => {
    const [before = '', ...parts] = line.split('$');
    if (before === '') return { before: `${line}\n`, value: '', after: '' };
    if (parts.length < 2) return { before, value: '', after: `${parts.join('')}\n` };
    const [name = '', ...rest] = parts;
    const length = rest.length > 1 ? (rest.shift() ?? '') : '';
    return { before, value: fill(name, length), after: `${rest.join('$')}\n` };
  });
}

export const hasSlots = (label: Label): boolean =>
  label.some(({ value }) => typeof value !== 'string');

function slotText({ key, length, isFolded }: Slot, values: Partial<Record<SlotKey, string>>) {
  const value = etiket_ayarla(plainPunctuation(values[key] ?? ''), length);
  return isFolded ? clearTurkishChar(value) : value;
}

/**
 * The text for the printer. A slot without a value stays empty. Fails with a `PrintRefused` where the
 * printer's language can't express a value.
 */
export function labelText(label: Label, values: Partial<Record<SlotKey, string>> = {}): string {
  const isZpl = label.some(({ before, after }) => (before + after).includes('^XA'));
  const quote = isZpl ? quoteInZpl : quoteInLine;
  return label.reduce((printed, { before, value, after }) => {
    const text = typeof value === 'string' ? value : slotText(value, values);
    return quote(printed + before, text.replace(/\p{Cc}/gu, ' '), after);
  }, '');
}
