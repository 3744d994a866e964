import { clearTurkishChar } from '../job';

export type SlotKey = 'barcode' | 'unit' | 'colour' | 'size';

/** The place of a value that waits for the choice of colour, size or unit. */
export interface Slot {
  key: SlotKey;
  length: string;
  isFolded: boolean;
}

/** A filled design. Slots are no text, so that none can be printed raw, or forged by an item's name. */
export type Label = readonly (string | Slot)[];

/** Cuts a value to a placeholder's length. Nothing is left when that is no positive number. */
export const etiket_ayarla = (value: string | number | null | undefined, length: string): string =>
  String(value ?? '').slice(0, Math.max(Number(length) || 0, 0));

/** A value without what starts a command, or ends a text, in the languages of label printers. */
const harmless = (value: string): string =>
  value
    .replace(/[\p{Cc}^~]/gu, ' ')
    .replaceAll('"', "'")
    .replaceAll('\\', '/');

/** Fills the first `$NAME$LENGTH$` of every line. A line that begins with `$` is the printer's own. */
export function fillDesign(
  design: string,
  fill: (name: string, length: string) => string | Slot,
): Label {
  return design.split('\n').flatMap((line) => {
    const [before = '', ...parts] = line.split('$');
    if (before === '') return [`${line}\n`];
    if (parts.length < 2) return [`${before}${parts.join('')}\n`];
    const [name = '', ...rest] = parts;
    const length = rest.length > 1 ? (rest.shift() ?? '') : '';
    const value = fill(name, length);
    return [before, typeof value === 'string' ? harmless(value) : value, `${rest.join('$')}\n`];
  });
}

export const hasSlots = (label: Label): boolean => label.some((part) => typeof part !== 'string');

/** The text for the printer. A slot without a value stays empty. */
export const labelText = (label: Label, values: Partial<Record<SlotKey, string>> = {}): string =>
  label
    .map((part) => {
      if (typeof part === 'string') return part;
      const value = harmless(etiket_ayarla(values[part.key], part.length));
      return part.isFolded ? clearTurkishChar(value) : value;
    })
    .join('');
