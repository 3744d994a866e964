import { Queue } from '../../base/queue';
import { LCK_FLG, type O_EVRAK_TIPI } from '../../domain/enums';
import { UNTIL_STORED } from '../../domain/evrak';
import { type StoredKind, storedKinds } from '../../domain/storedKinds';
import type { Runner, SqlValue, Statement } from '../../platform/database';
import { type Changes, joined, storeChanges, storeWith } from '../changes';
import { db } from '../databases';
import { decideNumbers, editedDocumentNumber, returnNumber, takenNumber } from './numbering';
import {
  DOCUMENT,
  type DocumentRow,
  decode,
  EVRAK_AKTARIM_DURUM,
  isPair,
  marks,
  OUTCOME,
  PRINTED_DETAIL,
  parse,
  record,
  type StorableEvrak,
  type StoredDocument,
  sqlValue,
} from './row';

/** What changes in the same transaction as a document. */
export interface Together extends Changes {
  /** The total that lists show. */
  yekun?: number;
  /** What the document adds to its customer's balance, in TL. */
  cariHareket?: number;
}

const REFUSALS = {
  gone: 'The document is not stored any more',
  taken: 'An upload has taken it',
  number: 'Another document has its series and number',
  documentNumber: 'Another document has its document number',
};

/** A document that can't be changed any more, or not like this. */
export class DocumentRefused extends Error {
  override name = 'DocumentRefused';
  constructor(readonly reason: keyof typeof REFUSALS) {
    super(REFUSALS[reason]);
  }
}

/** What goes with a document, or what works it out from the document as it will be stored. */
export type TogetherWith<E> = Together | ((stored: E) => Together);

const worked = <E>(together: TogetherWith<E>, stored: E): Together =>
  typeof together === 'function' ? together(stored) : together;

/**
 * One change after the other: a number found free must still be free when it is stored, and the daily
 * summary, one value for all documents, must not lose the entry of another.
 */
export const storing = new Queue();

/**
 * Stores a new document and gives back the id of its row. All that goes with it, the counters included,
 * is one transaction; `evrak` gets what storing has decided, its final number among it, only when that
 * has succeeded. `together` may be worked out from the document as it will be stored.
 */
export function saveDocument<E extends StorableEvrak>(
  kind: StoredKind,
  evrak: E,
  together: TogetherWith<E> = {},
): Promise<number> {
  return storing.add(async () => {
    const { decided, second, used } = await decideNumbers(kind, evrak);
    const stored = { ...evrak, ...decided };
    for (const field of UNTIL_STORED) delete stored[field];
    const changes = worked(together, stored);
    const columns = {
      evrakUUID: sqlValue(stored.uuid),
      evrakTipi: kind.tip,
      ...ownColumns(kind, stored),
      evrakSeri2: sqlValue(second[0]) ?? '',
      evrakSira2: sqlValue(second[1]) ?? '',
      evrakDetay: JSON.stringify(
        isPair(kind) ? { satis: stored, tahsilat: stored.tahsilat } : stored,
      ),
      evrakAktarimDurum: kind.storedAsSent
        ? EVRAK_AKTARIM_DURUM.AKTARILDI
        : EVRAK_AKTARIM_DURUM.AKTARILMADI,
      evrakCariKodu: kind.emptyColumns.includes('evrakCariKodu')
        ? null
        : sqlValue(stored.cari_kodu),
      ozelAlan1: changes.yekun ?? null,
      cariHareket: changes.cariHareket ?? 0,
    };
    const names = Object.keys(columns);
    const insert = {
      sql: `INSERT INTO doc2 (${names.join(', ')}, oncekiBakiye)
        VALUES (${marks(names)}, (SELECT bakiye FROM CARI_HESAPLAR WHERE cari_kodu = ?))`,
      args: [...Object.values(columns), columns.evrakCariKodu],
    };
    const [row] = await storeChanges(joined([{ statements: [insert] }, ...used, changes]));
    Object.assign(evrak, decided);
    for (const field of UNTIL_STORED) delete evrak[field];
    return row?.lastId as number;
  });
}

/** The columns that follow the document whenever it is stored again. */
function ownColumns(kind: StoredKind, evrak: StorableEvrak) {
  const [seri, sira] = kind.numberFields ?? [];
  const field = (name: typeof seri | typeof sira): SqlValue => (name ? sqlValue(evrak[name]) : '');
  return {
    evrakSeri1: field(seri),
    evrakSira1: field(sira),
    evrakTarih: sqlValue(evrak.evrak_tarihi),
    evrakBelgeNo: kind.emptyColumns.includes('evrakBelgeNo') ? null : sqlValue(evrak.belge_no),
  };
}

/** The rows that an editor holds. */
export const openRows = new Set<number>();

/**
 * Reads a document to be changed. Uploads leave it alone until it has been stored again or deleted, or
 * `leaveEditor` gives it back.
 */
export async function openInEditor(id: number): Promise<StoredDocument> {
  openRows.add(id);
  try {
    await changeable(db, id);
    return (await evrak_getir(id)) as StoredDocument;
  } catch (error) {
    openRows.delete(id);
    throw error;
  }
}

export const leaveEditor = (id: number): void => void openRows.delete(id);

interface Changeable {
  evrakTipi: O_EVRAK_TIPI;
  evrakAktarimDurum: EVRAK_AKTARIM_DURUM;
}

async function changeable(on: Runner, id: number): Promise<Changeable> {
  const row = await on.row<Changeable>(
    'SELECT evrakTipi, evrakAktarimDurum FROM doc2 WHERE id = ?',
    [id],
  );
  if (!row) throw new DocumentRefused('gone');
  if (row.evrakAktarimDurum !== EVRAK_AKTARIM_DURUM.AKTARILMADI) throw new DocumentRefused('taken');
  return row;
}

function storedKindOf({ evrakTipi }: Changeable): StoredKind {
  const kind = storedKinds.get(evrakTipi);
  if (!kind) throw new Error(`No kind is stored as ${evrakTipi}`);
  return kind;
}

/** Changes a stored document that no upload has taken yet, and all that goes with it, or nothing. */
function change(
  id: number,
  together: (row: Changeable) => Together | Promise<Together>,
  work: (tx: Runner, row: Changeable, together: Together) => Promise<unknown>,
): Promise<number> {
  return storing.add(async () => {
    const changes = await together(await changeable(db, id));
    await storeWith(changes, async (tx) => work(tx, await changeable(tx, id), changes));
    leaveEditor(id);
    return id;
  });
}

/** What a document has moved of its customer's balance changes: those that came after it began with another one. */
const changeMove = (tx: Runner, id: number, cariHareket: number) =>
  tx.run(
    `UPDATE doc2 SET oncekiBakiye = oncekiBakiye + ?1 - (SELECT cariHareket FROM doc2 WHERE id = ?2)
     WHERE id > ?2 AND evrakCariKodu = (SELECT evrakCariKodu FROM doc2 WHERE id = ?2)`,
    [cariHareket, id],
  );

/** Stores a document again after an edit. It fails with `DocumentRefused` when it can't be changed so. */
export async function evrak_guncelle<E extends StorableEvrak>(
  evrak: E,
  id: number,
  together: TogetherWith<E> = {},
): Promise<number> {
  let stored = evrak;
  await change(
    id,
    async (row) => {
      const kind = storedKindOf(row);
      const taken = await takenNumber(kind, id, evrak);
      if (taken) throw new DocumentRefused(taken);
      const returned = await returnNumber(kind, evrak);
      const dated = await editedDocumentNumber(kind, id, evrak);
      stored = { ...evrak, ...returned?.decided, ...dated?.decided };
      for (const field of UNTIL_STORED) delete stored[field];
      const changes = worked(together, stored);
      return { ...changes, ...joined([changes, returned?.used, dated?.used]) };
    },
    async (tx, row, { yekun, cariHareket }) => {
      const kind = storedKindOf(row);
      const columns = {
        ...ownColumns(kind, stored),
        ...(kind.secondNumber === 'returnLines' && {
          evrakSeri2: sqlValue(stored.iade_seri) ?? '',
          evrakSira2: sqlValue(stored.iade_sira_no) ?? '',
        }),
        evrakDetay: JSON.stringify(isPair(kind) ? await renewedPair(tx, id, stored) : stored),
        ozelAlan1: yekun ?? null,
        ...(cariHareket === undefined ? {} : { cariHareket }),
      };
      if (cariHareket !== undefined) await changeMove(tx, id, cariHareket);
      const list = Object.keys(columns).map((name) => `${name} = ?`);
      // It may be right now, and goes up as if it were new.
      list.push(
        'denemeSirasi = NULL',
        `reddedildi = iif(reddedildi = ${OUTCOME.REFUSED}, ${OUTCOME.CORRECTED}, reddedildi)`,
      );
      await tx.run(`UPDATE doc2 SET ${list.join(', ')} WHERE id = ?`, [
        ...Object.values(columns),
        id,
      ]);
    },
  );
  Object.assign(evrak, stored);
  return id;
}

/** An edited sale keeps the collection it was stored with; only the payments are new. */
async function renewedPair(tx: Runner, id: number, evrak: StorableEvrak) {
  const row = await tx.row<{ evrakDetay: string }>('SELECT evrakDetay FROM doc2 WHERE id = ?', [
    id,
  ]);
  const pair = parse(row?.evrakDetay ?? '');
  const tahsilat = { ...record(pair.tahsilat), islem_listesi: evrak.islem_listesi };
  return { ...pair, satis: { ...evrak, tahsilat }, tahsilat };
}

export function evrak_sil(id: number, together: Together | (() => Together) = {}): Promise<number> {
  return change(
    id,
    () => worked(together, undefined),
    async (tx) => {
      await changeMove(tx, id, 0);
      await tx.run('DELETE FROM doc2 WHERE id = ?', [id]);
    },
  );
}

/** Marks a document as printed. What an upload has taken goes up again as it was, should it have to. */
export async function markPrinted(id: number): Promise<void> {
  await db.run(
    `UPDATE doc2 SET
       evrakDetay = iif(evrakAktarimDurum = ${EVRAK_AKTARIM_DURUM.AKTARILMADI}, ${PRINTED_DETAIL}, evrakDetay),
       sonradanYazdirildi = iif(evrakAktarimDurum = ${EVRAK_AKTARIM_DURUM.AKTARILMADI}, NULL, 1)
     WHERE id = ?`,
    [id],
  );
}

export async function evrak_getir(id: number): Promise<StoredDocument | undefined> {
  const row = await db.row<DocumentRow>(`SELECT ${DOCUMENT} FROM doc2 WHERE id = ?`, [id]);
  return row && decode(row);
}

/** The unsent documents that something else than a completion has stored: an older version, or a script. */
export const documentsWithoutTotal = (): Promise<{ id: number; tip: O_EVRAK_TIPI }[]> =>
  db.rows(
    'SELECT id, evrakTipi AS tip FROM doc2 WHERE evrakAktarimDurum = ? AND ozelAlan1 IS NULL',
    [EVRAK_AKTARIM_DURUM.AKTARILMADI],
  );

/** Completes such a row. Storing it has moved the balance, unless the row says by how much itself. */
export async function noteTotal(id: number, yekun: number, cariHareket: number): Promise<void> {
  await db.run(
    `UPDATE doc2 SET ozelAlan1 = ?, cariHareket = IIF(cariHareket = 0, ?, cariHareket)
     WHERE id = ? AND ozelAlan1 IS NULL`,
    [yekun, cariHareket, id],
  );
}

/**
 * Sets bits of `LCK_FLG`; the others stay as they are. It fails like a change does: what an upload has
 * taken must not be cancelled at the payment terminal any more.
 */
export async function setLock(id: number, bits: number): Promise<void> {
  const { changes } = await db.run(
    'UPDATE doc2 SET lckFlg = lckFlg | ? WHERE id = ? AND evrakAktarimDurum = ?',
    [bits, id, EVRAK_AKTARIM_DURUM.AKTARILMADI],
  );
  if (changes === 0) await changeable(db, id);
}

/** The unsent documents of a kind that have all of these bits. */
export async function lockedDocuments(tip: O_EVRAK_TIPI, bits: number): Promise<StoredDocument[]> {
  const rows = await db.rows<DocumentRow>(
    `SELECT ${DOCUMENT} FROM doc2
     WHERE evrakTipi = ?1 AND evrakAktarimDurum = ?2 AND lckFlg & ?3 = ?3 ORDER BY id`,
    [tip, EVRAK_AKTARIM_DURUM.AKTARILMADI, bits],
  );
  return rows.map(decode);
}

export async function clearLock(id: number, bits: number): Promise<void> {
  await db.run('UPDATE doc2 SET lckFlg = lckFlg & ~? WHERE id = ?', [bits, id]);
}

/** A collection on the payment terminal has paid these invoices: marks those not sent yet. */
export const invoicesPaid = (faturalar: readonly { uuid: string }[] = []): Statement => ({
  sql: `UPDATE doc2 SET lckFlg = lckFlg | ? WHERE evrakAktarimDurum = ?
        AND evrakUUID IN (SELECT value FROM json_each(?))`,
  args: [
    LCK_FLG.PAVO_PAYMENT_LCK,
    EVRAK_AKTARIM_DURUM.AKTARILMADI,
    JSON.stringify(faturalar.map(({ uuid }) => uuid)),
  ],
});
