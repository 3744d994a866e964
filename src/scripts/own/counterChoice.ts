import type { Numeral } from '../../base/numbers';
import { BaseDocument } from '../../document/document';
import { EVRAK_SERI_TIP } from '../../domain/enums';
import type { StoredKind } from '../../domain/storedKinds';
import { onDocumentClosed, openDocument } from '../../flow/editor';
import { numberedBy } from '../../kinds/sales/eDocuments';
import { isElectronic, ss_local_getir2 } from '../../store/documents/counters';
import type { StorableEvrak } from '../../store/documents/row';

/*
 * Which counter numbers a document. What a script chooses holds for the new document in the editor, and for what the
 * script stores itself until the next document is begun.
 */

type KeyField = NonNullable<StoredKind['keyField']>;

let chosen: { beside?: typeof openDocument } & Partial<Record<KeyField, Numeral>> = {};
onDocumentClosed.subscribe(() => {
  chosen = {};
});

const choiceOf = (field: KeyField): Numeral | undefined =>
  chosen.beside === openDocument ? chosen[field] : undefined;

/** The document in the editor, where the field tells its counter. */
function numberedHere(field: KeyField) {
  const isOpen = openDocument?.kind.stored.keyField === field;
  return isOpen ? openDocument : undefined;
}

export function chosenCounter(field: KeyField): Numeral | undefined {
  const evrak: StorableEvrak | undefined = numberedHere(field)?.draft.evrak;
  return evrak?.[field] ?? choiceOf(field);
}

export function chooseCounter(field: KeyField, counter: Numeral): void {
  if (chosen.beside !== openDocument) chosen = { beside: openDocument };
  chosen[field] = counter;
  const open = numberedHere(field);
  const key = Object.values(EVRAK_SERI_TIP).find((it) => it === counter);
  if (!key || !open || open.id !== undefined || !(key in open.kind.stored.series)) return;
  const evrak: StorableEvrak = open.draft.evrak;
  const before = evrak.seri_kaynak ?? '';
  if (key === before) return;
  if (isElectronic(key) && !ss_local_getir2(key).seri) throw new Error(`${key} has no series`);
  // It gets the next number of that counter once it is stored.
  Object.assign(evrak, numberedBy(key), { numara_onerildi: true });
  if (isElectronic(before)) evrak.belge_no = '';
  if (isElectronic(key)) evrak.ettn ||= crypto.randomUUID();
  // Its screen follows the totals, and shows then what kind it has become.
  if (open.draft instanceof BaseDocument) open.draft.dipToplamHesapla();
}

/** What a script stores is counted by its choice. */
export function countedByChoice({ keyField }: StoredKind, evrak: StorableEvrak): StorableEvrak {
  const counter = keyField && choiceOf(keyField);
  return keyField && counter !== undefined ? Object.assign(evrak, { [keyField]: counter }) : evrak;
}
