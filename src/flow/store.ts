import { formatYYYYMMDD } from '../base/dates';
import { CollectedSaleDocument } from '../document/collectedSale';
import type { Draft } from '../document/draft';
import {
  balanceChanges,
  balanceMove,
  type Effects,
  getirBakiyeGuncellemeBatch,
} from '../document/movements';
import { SaleDocument } from '../document/sale';
import { type DocumentContext, isReturn } from '../document/types';
import type { Header } from '../domain/evrak';
import { suspendedInvoiceAfter } from '../domain/suspendedInvoice';
import { type Changes, joined } from '../store/changes';
import {
  changedSummary,
  gunlukOzetEkle,
  gunlukOzetNumarala,
  gunlukOzetSil,
  type Summary,
} from '../store/documents/dailySummary';
import {
  evrak_getir,
  evrak_guncelle,
  evrak_sil,
  noteTotal,
  saveDocument,
} from '../store/documents/documents';
import { forgetInterrupted, headerOfEdits, originalDeleted } from '../store/documents/draftBackups';
import type { StoredDocument } from '../store/documents/row';
import { leaveWaitingDays } from '../store/import/survivors';
import type { BaseKind, OpenDocument, Passed, StoredDraft } from './kind';

/*
 * The three ways in which a row changes. Each is one transaction with all that follows from it: stock,
 * balance, daily summary, and what the kind and its steps add.
 */

/** A draft of its own for a stored header, which the same kind has written. */
export const draftOf = <D extends Draft>(
  kind: BaseKind<D>,
  evrak: Header,
  context?: DocumentContext,
): D => kind.open(structuredClone(evrak), { ...context, isStored: true });

/** A stored document with what it has done so far, which its row remembers of the balance. */
export function openedFrom<D extends Draft>(
  kind: BaseKind<D>,
  { id, evrak, cariHareket: moved }: StoredDocument,
): StoredDraft<D> {
  const draft = draftOf(kind, evrak);
  const balance = new Map([[evrak.cari_kodu ?? '', moved]]);
  return { kind, id, draft, applied: { ...draft.effects(), balance } };
}

/** A sale was held against the risk limit when it was completed. */
const isLimited = (draft: Draft): boolean =>
  (draft instanceof SaleDocument || draft instanceof CollectedSaleDocument) &&
  !isReturn(draft.evrak);

/** Stock and balance move by the difference between two states of a document. */
function between<D extends Draft>(
  kind: BaseKind<D>,
  { before, applied }: { before?: D | undefined; applied?: Effects | undefined },
  after?: D,
  isChecked = false,
): Changes {
  const effects = after?.effects();
  const own = kind.changes?.(before, after);
  return joined([
    { statements: getirBakiyeGuncellemeBatch(applied, effects) },
    own,
    {
      values: suspendedInvoiceAfter(balanceChanges(applied, effects), own?.values, isChecked),
    },
  ]);
}

const entriesOf = <D extends Draft>(kind: BaseKind<D>, draft: D, stored = draft.evrak) =>
  kind.summary?.(draft, stored) ?? [];

function summaryWith<T>(
  entries: readonly T[],
  change: (summary: Summary, entry: T, n: number) => Summary,
): Changes {
  if (entries.length === 0) return {};
  return { values: changedSummary((summary) => entries.reduce(change, summary)) };
}

/** Stores a new or edited document, and answers with the id of its row. */
export function store<D extends Draft>(
  { kind, draft, id, ...opened }: OpenDocument<D>,
  steps: readonly Passed[],
): Promise<number> {
  const tarih = formatYYYYMMDD(new Date());
  const together = (stored: D['evrak']) => ({
    yekun: draft.total,
    cariHareket: balanceMove(draft.effects()),
    ...joined([
      between(kind, opened, draft, isLimited(draft)),
      summaryWith(entriesOf(kind, draft, stored), (summary, entry) =>
        gunlukOzetEkle(summary, { tarih, ...entry }),
      ),
      { statements: forgetInterrupted(stored.uuid ?? '') },
      { statements: id === undefined ? [] : [leaveWaitingDays([stored.uuid ?? ''])] },
      ...steps.map((step) => step?.(stored)),
    ]),
  });
  return id === undefined
    ? saveDocument(kind.stored, draft.evrak, together)
    : evrak_guncelle(draft.evrak, id, together);
}

/** Stores a changed header, and answers with it as it was stored. Its summary entries get its new number, and keep their day. */
export async function storeHeader<D extends Draft>(
  { kind, draft: before, id, applied }: StoredDraft<D>,
  changed: Partial<D['evrak']>,
): Promise<D['evrak']> {
  const after = draftOf(kind, { ...before.evrak, ...changed });
  const old = entriesOf(kind, before);
  await evrak_guncelle(after.evrak, id, () => ({
    yekun: after.total,
    cariHareket: balanceMove(after.effects()),
    ...joined([
      { statements: [headerOfEdits(before.evrak.uuid ?? '', changed)] },
      between(kind, { before, applied }, after),
      summaryWith(entriesOf(kind, after), (summary, entry, n) =>
        gunlukOzetNumarala(summary, old[n] ?? entry, entry),
      ),
    ]),
  }));
  return after.evrak;
}

/** Deletes a row, and takes back what storing it did on this device. */
export async function unstore<D extends Draft>(
  { kind, draft, id, applied }: StoredDraft<D>,
  step: Passed,
): Promise<void> {
  await evrak_sil(id, () =>
    joined([
      between(kind, { before: draft, applied }),
      { statements: [originalDeleted(draft.evrak.uuid ?? '')] },
      { statements: [leaveWaitingDays([draft.evrak.uuid ?? ''])] },
      summaryWith(entriesOf(kind, draft), gunlukOzetSil),
      step?.(draft.evrak),
    ]),
  );
}

/** The total of a document whose row lacks it, which it has from now on. Null: it can't be read. */
export async function missingTotal(kind: BaseKind, id: number): Promise<number | null> {
  try {
    const row = await evrak_getir(id);
    if (!row) return null;
    const draft = draftOf(kind, row.evrak);
    await noteTotal(id, draft.total, balanceMove(draft.effects()));
    return draft.total;
  } catch (error) {
    console.error(error);
    return null;
  }
}
