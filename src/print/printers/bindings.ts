import * as v from 'valibot';
import { asText, json, read } from '../../base/schemas';
import { getlocalstorage, removelocalstorage, setlocalstorage } from '../../base/storage';
import { TRANSFER_GROUPS } from '../targets';
import type { Printer } from './printer';

/** Whatever has one printer, stored under `<keys>_yazici_tipi<suffix>` and its two siblings. */
export interface Binding {
  keys: string;
  suffix?: string;
}

export const DOCUMENT_LABEL = {
  hedef_yazici: 14,
  keys: 'yazici_etiket',
  suffix: '2',
  label: 'Evrak Etiketi Yazıcısı',
};
export const STATEMENT: Binding = { keys: 'yazici_ekstre' };
export const DAILY_SUMMARY: Binding = { keys: 'yazici_gunluk_ozet' };

export const keyOf = ({ keys, suffix = '' }: Binding, field: string): string =>
  `${keys}_${field}${suffix}`;

/** Undefined while none is bound. */
export function boundPrinter(binding: Binding): Printer | undefined {
  const stored = (field: string) => getlocalstorage(keyOf(binding, `yazici_${field}`));
  const tipi = stored('tipi');
  return tipi ? { tipi, adi: stored('adi'), adresi: stored('adresi') } : undefined;
}

export function bindPrinter(binding: Binding, printer: Printer): void {
  for (const field of ['tipi', 'adi', 'adresi'] as const) {
    setlocalstorage(keyOf(binding, `yazici_${field}`), printer[field]);
  }
}

// Loose: each page that writes an entry keeps members of its own in it.
const Entry = v.looseObject({ yazici_tipi: asText, yazici_adi: asText, yazici_adresi: asText });
const GroupRecord = v.looseObject({ items: v.array(Entry) });

/** Printers that are bound by the name of a group. All of them stand in one stored record. */
function printerGroups(key: string, nameField: string, blank: Record<string, string> = {}) {
  const record = () => read(json(GroupRecord), getlocalstorage(key));
  const entry = (name: string) => record()?.items.find((it) => it[nameField] === name);
  const names = () => record()?.items.map((it) => String(it[nameField] ?? '')) ?? [];
  return {
    record,
    entry,
    names,
    /** Undefined while the group has none. */
    printer(name: string): Printer | undefined {
      const found = entry(name);
      if (!found?.yazici_tipi) return undefined;
      return { tipi: found.yazici_tipi, adi: found.yazici_adi, adresi: found.yazici_adresi };
    },
    /** Replaces the group's entry by one with these `fields`. */
    bind(name: string, { tipi, adi, adresi }: Printer, fields = blank): void {
      const printer = { yazici_tipi: tipi, yazici_adi: adi, yazici_adresi: adresi };
      const bound = { [nameField]: name, ...fields, ...printer };
      const stored = record() ?? { items: [] };
      const items = entry(name)
        ? stored.items.map((it) => (it[nameField] === name ? bound : it))
        : [...stored.items, bound];
      setlocalstorage(key, JSON.stringify({ ...stored, items }));
    },
    /** The group that its page opens on. */
    current: (): string | undefined => names().find((name) => name === record()?.[nameField]),
    makeCurrent: (name: string): void =>
      setlocalstorage(key, JSON.stringify({ ...record(), [nameField]: name })),
    forget: (): void => removelocalstorage(key),
  };
}

export type PrinterGroups = ReturnType<typeof printerGroups>;

export const transferGroups = printerGroups(TRANSFER_GROUPS.key, 'deposevk_adi', {
  sablon_adi: '',
  sablon_id: '',
});

export const labelGroups = printerGroups('etiket_yazici_ayarlari', 'etiketYaziciGrupAdi');
