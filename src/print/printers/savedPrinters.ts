import * as v from 'valibot';
import { asText, json, read } from '../../base/schemas';
import { getlocalstorage, setlocalstorage } from '../../base/storage';
import { labelGroups, transferGroups } from './bindings';
import type { DesignRow } from './designRows';
import { NO_PRINTER, PRINTER_TYPE, type Printer } from './printer';

const KEY = 'yazici_listesi';

const Saved = json(v.array(v.object({ tipi: asText, adi: asText, adresi: asText })));

const LABELS: Record<string, string> = {
  [PRINTER_TYPE.BLUETOOTH]: 'Bluetooth Yazıcı',
  [PRINTER_TYPE.SERVER]: 'Ağ Yazıcısı',
};

const yaziciTipGetir = (tipi: string): string | undefined => LABELS[tipi];

/** With the name of their type, as they are stored. */
export const labelled = (printers: readonly Printer[]) =>
  printers.map((it) => ({ ...it, label: yaziciTipGetir(it.tipi) }));

/** In the order of adding. A saved printer is known by its address alone. */
export const kayitliYazicilariGetir = (): Printer[] => read(Saved, getlocalstorage(KEY)) ?? [];

export const yazicilariKaydet = (printers: readonly Printer[]): void =>
  setlocalstorage(KEY, JSON.stringify(labelled(printers)));

/** The position of the row's printer among the saved ones, or -1. */
export function seciliYaziciIdxGetir(row: DesignRow): number {
  const adresi = row.printer()?.adresi;
  return kayitliYazicilariGetir().findIndex((it) => it.adresi === adresi);
}

/** Deletes a saved printer and unbinds those of the rows that use it. */
export function deletePrinter({ adresi }: Printer, rows: readonly DesignRow[]): void {
  const orphans = rows.filter((row) => row.printer()?.adresi === adresi);
  const others = kayitliYazicilariGetir().filter((it) => it.adresi !== adresi);
  yazicilariKaydet(others);
  if (others.length === 0) {
    labelGroups.forget();
    transferGroups.forget();
  }
  for (const row of orphans) row.bind(NO_PRINTER);
}
