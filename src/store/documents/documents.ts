import { padStr } from '../../base/dates';
import type { Numeral } from '../../base/numbers';
import { isRecord } from '../../base/payload';
import { Queue } from '../../base/queue';
import { storeTogether } from '../../base/storage';
import { LCK_FLG, O_EVRAK_TIPI } from '../../domain/enums';
import { generate_evrak_uuid, type Header } from '../../domain/evrak';
import { type StoredKind, storedKinds } from '../../domain/storedKinds';
import { userText } from '../../domain/user';
import type { Runner, SqlValue, Statement } from '../../platform/database';
import { db } from '../databases';
import { type Changes, joined } from './changes';
import { COLLISION_KEY, nextNumber, secondKeys, usedDocumentNumber, usedNumber } from './counters';

/** How far a stored document is on its way to the server. Only the first may still be changed. */
export const EVRAK_AKTARIM_DURUM = { AKTARILMADI: 0, BEKLIYOR: 1, AKTARILDI: 2 } as const;
export type EVRAK_AKTARIM_DURUM = (typeof EVRAK_AKTARIM_DURUM)[keyof typeof EVRAK_AKTARIM_DURUM];

/** What the store reads and writes of a document; everything else it keeps as it is. */
export interface StorableEvrak extends Header {
  /** The counter that its series and number came from. */
  seri_kaynak?: string;
  islem_tipi?: Numeral;
  sayim_evrak_no?: Numeral;
  sayim_sira_no?: Numeral;
  iade_seri?: string;
  iade_sira_no?: Numeral;
  is_qr_evrak?: boolean;
  stok_listesi?: readonly { miktar: number }[];
  islem_listesi?: readonly unknown[];
  /** The collection that is stored with a sale. */
  tahsilat?: Header;
}

/** What changes in the same transaction as a document. */
export interface Together extends Changes {
  /** The total that lists show. */
  yekun?: number;
}

/** A document that can't be changed any more. */
export class DocumentRefused extends Error {
  override name = 'DocumentRefused';
  constructor(readonly reason: 'gone' | 'taken') {
    super(reason === 'gone' ? 'The document is not stored any more' : 'An upload has taken it');
  }
}

const sqlValue = (value: unknown): SqlValue =>
  typeof value === 'string' || typeof value === 'number' ? value : null;

const hasReturnLines = ({ stok_listesi }: StorableEvrak): boolean =>
  stok_listesi?.some(({ miktar }) => miktar < 0) ?? false;

const isPair = (kind: StoredKind | undefined): boolean => kind?.secondNumber === 'collection';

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
    const { decided, second, used } = await number(kind, evrak);
    const stored = { ...evrak, ...decided };
    const { statements = [], values = {}, yekun } = worked(together, stored);
    const changes = joined(used);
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
      ozelAlan1: yekun ?? null,
    };
    const names = Object.keys(columns);
    const insert = {
      sql: `INSERT INTO doc2 (${names.join(', ')}) VALUES (${names.map(() => '?').join(', ')})`,
      args: Object.values(columns),
    };
    const [row] = await storeTogether({ ...changes.values, ...values }, (storage) =>
      db.batch([insert, ...changes.statements, ...statements, ...storage]),
    );
    Object.assign(evrak, decided);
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

/** The counter that numbers a document; undefined where none does. */
function numberingKey({ numberingKeys, keyField }: StoredKind, evrak: StorableEvrak) {
  if (keyField === 'islem_tipi') return numberingKeys[Number(evrak.islem_tipi) - 1];
  const own = keyField && numberingKeys.find((key) => key === evrak.seri_kaynak);
  return own || numberingKeys[0];
}

/** Decides what a new document is numbered with, and which counters that moves. */
async function number(kind: StoredKind, evrak: StorableEvrak) {
  const now = new Date();
  const decided: StorableEvrak = { uuid: evrak.uuid || generate_evrak_uuid() };
  if (kind.stampsTime) {
    decided.evrak_saat = `${padStr(now.getHours())}:${padStr(now.getMinutes())}`;
  }
  if (kind.isQrEvrak !== undefined) decided.is_qr_evrak = kind.isQrEvrak;

  const used: Changes[] = [];
  const key = numberingKey(kind, evrak);
  const own = { seri: evrak.seri_no ?? '', sira: evrak.sira_no ?? '' };
  const collides = await isTaken(kind.uniqueAmong, evrak.seri_no, evrak.sira_no);
  const returns = kind.secondNumber === 'returnLines' && hasReturnLines(evrak);
  if (kind.keyField === 'seri_kaynak') {
    decided.seri_kaynak = collides ? COLLISION_KEY : (key ?? evrak.seri_kaynak);
  }

  if (collides) {
    const free = await nextNumber(COLLISION_KEY);
    decided.seri_no = free.seri;
    decided.sira_no = free.sira;
    if (kind.collisionEmptiesBelgeNo) decided.belge_no = '';
    // Its return lines become a document of their own on the server, under the number behind.
    used.push(usedNumber(COLLISION_KEY, returns ? { ...free, sira: Number(free.sira) + 1 } : free));
  } else if (key) {
    used.push(usedNumber(key, own));
  }
  if (key && !(collides && kind.collisionEmptiesBelgeNo)) {
    used.push(usedDocumentNumber(key, own.seri, String(evrak.belge_no ?? '')));
  }
  if (kind.lastNumberKey) {
    const last = sqlValue(evrak.sayim_evrak_no) ?? '';
    used.push({ values: { [kind.lastNumberKey]: last } });
  }

  let second: readonly unknown[] = kind.secondNumber ? [evrak.iade_seri, evrak.iade_sira_no] : [];
  const secondKey = kind.secondNumber && secondKeys[kind.secondNumber];
  if (secondKey && (isPair(kind) || (returns && !collides && key !== secondKey))) {
    const next = await nextNumber(secondKey);
    used.push(usedNumber(secondKey, next));
    second = [next.seri, next.sira];
    if (isPair(kind)) {
      decided.tahsilat = collectionOf({ ...evrak, ...decided }, next.seri, next.sira);
    } else {
      decided.iade_seri = next.seri;
      decided.iade_sira_no = next.sira;
    }
  }
  return { decided, second, used };
}

/** The collection that is stored with its sale. */
const collectionOf = (satis: StorableEvrak, seri_no: string, sira_no: number | string) => ({
  seri_no,
  sira_no,
  belge_no: '',
  evrak_tarihi: satis.evrak_tarihi,
  belge_tarihi: satis.belge_tarihi,
  cari_kodu: satis.cari_kodu,
  cari_adi: satis.cari_adi,
  cari_adres_no: satis.cari_adres_no,
  cari_adres: satis.cari_adres,
  aciklama: satis.aciklama,
  sorumluluk_merkezi: satis.sorumluluk_merkezi,
  proje_alani: satis.proje_alani,
  temsilci_kodu: userText('plasiyer_kodu'),
  islem_listesi: satis.islem_listesi,
  evrak_saat: satis.evrak_saat,
});

const marks = (list: readonly unknown[]): string => list.map(() => '?').join(', ');

async function isTaken(tips: readonly O_EVRAK_TIPI[], seri: unknown, sira: unknown) {
  if (tips.length === 0) return false;
  const row = await db.row(
    `SELECT 1 FROM doc2 WHERE evrakSeri1 = ? AND evrakSira1 = ? AND evrakTipi IN (${marks(tips)})`,
    [sqlValue(seri), sqlValue(sira), ...tips],
  );
  return row !== undefined;
}

/** Whether a stored document of a type has this series and number. */
export const cakisan_evrak_kontrol = (
  tip: O_EVRAK_TIPI,
  seri: string,
  sira: number | string,
): Promise<boolean> => isTaken([tip], seri, sira);

/** Whether a stored document of a type has this document number. */
export async function evrak_belge_no_kontrol(
  tip: O_EVRAK_TIPI,
  belge_no: string,
): Promise<boolean> {
  const row = await db.row('SELECT 1 FROM doc2 WHERE evrakBelgeNo = ? AND evrakTipi = ?', [
    belge_no,
    tip,
  ]);
  return row !== undefined;
}

const openRows = new Set<number>();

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

/** Changes a stored document that no upload has taken yet, and all that goes with it, or nothing. */
function change(
  id: number,
  together: () => Together,
  work: (tx: Runner, row: Changeable, yekun?: number) => Promise<unknown>,
): Promise<number> {
  return storing.add(async () => {
    const { statements = [], values = {}, yekun } = together();
    await storeTogether(values, (storage) =>
      db.transaction(async (tx) => {
        await work(tx, await changeable(tx, id), yekun);
        for (const { sql, args } of [...statements, ...storage]) await tx.run(sql, args);
      }),
    );
    leaveEditor(id);
    return id;
  });
}

/** Stores a document again after an edit. It fails with `DocumentRefused` when it is too late for that. */
export function evrak_guncelle<E extends StorableEvrak>(
  evrak: E,
  id: number,
  together: TogetherWith<E> = {},
): Promise<number> {
  return change(
    id,
    () => worked(together, evrak),
    async (tx, { evrakTipi }, yekun) => {
      const kind = storedKinds.get(evrakTipi);
      if (!kind) throw new Error(`No kind is stored as ${evrakTipi}`);
      const columns = {
        ...ownColumns(kind, evrak),
        evrakDetay: JSON.stringify(isPair(kind) ? await renewedPair(tx, id, evrak) : evrak),
        ...(yekun === undefined ? {} : { ozelAlan1: yekun }),
      };
      const list = Object.keys(columns).map((name) => `${name} = ?`);
      await tx.run(`UPDATE doc2 SET ${list.join(', ')} WHERE id = ?`, [
        ...Object.values(columns),
        id,
      ]);
    },
  );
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
    (tx) => tx.run('DELETE FROM doc2 WHERE id = ?', [id]),
  );
}

/** Marks a document as printed, whether it is sent or not. */
export async function markPrinted(id: number): Promise<void> {
  await db.run(
    `UPDATE doc2 SET evrakDetay = json_set(evrakDetay, '$.yazdir', json('true')) WHERE id = ?`,
    [id],
  );
}

function record(value: unknown): Record<string, unknown> {
  if (!isRecord(value)) throw new Error('This is no document');
  return value;
}

const parse = (evrakDetay: string): Record<string, unknown> => record(JSON.parse(evrakDetay));

export interface StoredDocument {
  id: number;
  tip: O_EVRAK_TIPI;
  durum: EVRAK_AKTARIM_DURUM;
  lckFlg: number;
  /** Of a pair of sale and collection it is the sale, which has the other in `tahsilat`. */
  evrak: StorableEvrak;
}

const DOCUMENT = 'id, evrakUUID, evrakTipi, evrakAktarimDurum, lckFlg, evrakDetay';

interface DocumentRow {
  id: number;
  evrakUUID: string;
  evrakTipi: O_EVRAK_TIPI;
  evrakAktarimDurum: EVRAK_AKTARIM_DURUM;
  lckFlg: number;
  evrakDetay: string;
}

function unwrapped({ evrakTipi, evrakDetay }: DocumentRow): StorableEvrak {
  const stored = parse(evrakDetay);
  if (!isPair(storedKinds.get(evrakTipi))) return stored;
  // The printed mark is set on the pair.
  return { ...record(stored.satis), ...(stored.yazdir === true && { yazdir: true }) };
}

const decode = (row: DocumentRow): StoredDocument => ({
  id: row.id,
  tip: row.evrakTipi,
  durum: row.evrakAktarimDurum,
  lckFlg: row.lckFlg,
  evrak: unwrapped(row),
});

export async function evrak_getir(id: number): Promise<StoredDocument | undefined> {
  const row = await db.row<DocumentRow>(`SELECT ${DOCUMENT} FROM doc2 WHERE id = ?`, [id]);
  return row && decode(row);
}

/** A document as the server gets it. */
export interface QueuedDocument {
  [field: string]: unknown;
  pelmor_evrak_id: number;
  uuid: string;
  aktarim_durum: EVRAK_AKTARIM_DURUM;
}

/** One that can't be read harms nobody but itself: it stays where it is. */
function queued(rows: readonly DocumentRow[]): QueuedDocument[] {
  return rows.flatMap((row) => {
    try {
      const { id, evrakUUID: uuid, evrakAktarimDurum: aktarim_durum } = row;
      const evrak = parse(row.evrakDetay);
      for (const field of storedKinds.get(row.evrakTipi)?.deviceFields ?? []) delete evrak[field];
      return [{ ...evrak, pelmor_evrak_id: id, uuid, aktarim_durum }];
    } catch (error) {
      console.error(`Document ${row.id} can't be read`, error);
      return [];
    }
  });
}

const WAITING = `SELECT ${DOCUMENT} FROM doc2 WHERE evrakTipi = ? AND evrakAktarimDurum IN (0, 1)`;

/** Takes the documents of a type for an upload. From here on they can't be changed. */
export function gonderilecek_evraklari_getir(
  tip: O_EVRAK_TIPI,
  heldBack: readonly number[] = [],
): Promise<QueuedDocument[]> {
  return db.transaction(async (tx) => {
    const list = queued(
      await tx.rows<DocumentRow>(
        `${WAITING} AND lckFlg & ? = 0 AND id NOT IN (SELECT value FROM json_each(?)) ORDER BY id`,
        [tip, LCK_FLG.PAVO_CANCEL_SALE_LCK, JSON.stringify([...openRows, ...heldBack])],
      ),
    );
    await tx.run(
      'UPDATE doc2 SET evrakAktarimDurum = ? WHERE id IN (SELECT value FROM json_each(?))',
      [
        EVRAK_AKTARIM_DURUM.BEKLIYOR,
        JSON.stringify(list.map(({ pelmor_evrak_id }) => pelmor_evrak_id)),
      ],
    );
    return list;
  });
}

/** All documents of a type that the server does not have yet, taken or not. */
export const gonderilecek_evraklari_getir2 = async (tip: O_EVRAK_TIPI): Promise<QueuedDocument[]> =>
  queued(await db.rows<DocumentRow>(`${WAITING} ORDER BY id`, [tip]));

/** The server has accepted these: they are marked as sent, or deleted. */
export async function evrak_aktarim_isaretle(ids: readonly number[], sil: boolean): Promise<void> {
  if (ids.length === 0) return;
  const list = 'id IN (SELECT value FROM json_each(?))';
  if (sil) await db.run(`DELETE FROM doc2 WHERE ${list}`, [JSON.stringify(ids)]);
  else {
    await db.run(`UPDATE doc2 SET evrakAktarimDurum = ? WHERE ${list}`, [
      EVRAK_AKTARIM_DURUM.AKTARILDI,
      JSON.stringify(ids),
    ]);
  }
}

/** The same for documents of the marketplace, named by their series and number. */
export async function pazaryeri_aktarim_gonderildi_isaretle(
  evraklar: readonly { seri: string; sira: number | string }[],
  sil: boolean,
): Promise<void> {
  // Other documents may have the same number, and the server does not speak of them here.
  const rows = await db.rows<{ id: number }>(
    `SELECT doc2.id FROM json_each(?) JOIN doc2
       ON evrakSeri1 = value ->> 'seri' AND evrakSira1 = value ->> 'sira'
     WHERE evrakTipi IN (?, ?)`,
    [JSON.stringify(evraklar), O_EVRAK_TIPI.PAZARYERI_SATIS, O_EVRAK_TIPI.PAZARYERI_IADE],
  );
  await evrak_aktarim_isaretle(
    rows.map(({ id }) => id),
    sil,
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

/** The same by itself, for scripts. */
export async function pavo_faturalar_isaretle(
  faturalar?: readonly { uuid: string }[],
): Promise<void> {
  await db.batch([invoicesPaid(faturalar)]);
}

/** What a list shows of a document. */
export interface ListedDocument<Field extends string = never> {
  id: number;
  tip: O_EVRAK_TIPI;
  durum: EVRAK_AKTARIM_DURUM;
  lckFlg: number;
  seri: string | null;
  sira: number | string | null;
  belge_no: string | null;
  tarih: string | null;
  cari_kodu: string | null;
  yekun: number | null;
  satir_sayisi: number | null;
  yazdir: boolean;
  isEditable: boolean;
  /** The fields of the header that were asked for. */
  evrak: Record<Field, unknown>;
}

/**
 * A page of the documents of some types: first those not sent, then those on their way, then the sent
 * ones, each newest first. `after` is the last document of the page before.
 */
export async function evraklari_getir<Field extends string = never>(
  tips: O_EVRAK_TIPI | readonly O_EVRAK_TIPI[],
  {
    fields = [],
    after,
    limit = 50,
  }: {
    fields?: readonly Field[];
    after?: Pick<ListedDocument, 'id' | 'durum'>;
    limit?: number;
  } = {},
): Promise<ListedDocument<Field>[]> {
  const types = typeof tips === 'string' ? [tips] : tips;
  const header = types.some((tip) => isPair(storedKinds.get(tip))) ? '$.satis' : '$';
  const rows = await db.rows<Omit<ListedDocument, 'evrak'> & { json: string }>(
    `SELECT id, evrakTipi AS tip, evrakAktarimDurum AS durum, lckFlg, evrakSeri1 AS seri,
       evrakSira1 AS sira, evrakBelgeNo AS belge_no, evrakTarih AS tarih, evrakCariKodu AS cari_kodu,
       CAST(ozelAlan1 AS REAL) AS yekun,
       json_array_length(iif(json_valid(evrakDetay), evrakDetay, '{}'), '$.stok_listesi') AS satir_sayisi,
       json_extract(iif(json_valid(evrakDetay), evrakDetay, '{}'),
         '$.yazdir', ?${', ?'.repeat(fields.length)}) AS json
     FROM doc2 WHERE id IN (
       SELECT id FROM doc2 WHERE evrakTipi IN (${marks(types)}) AND evrakAktarimDurum >= ?
         AND (evrakAktarimDurum > ? OR id < ?)
       ORDER BY evrakAktarimDurum, id DESC LIMIT ?)
     ORDER BY evrakAktarimDurum, id DESC`,
    [
      ...['isEditable', ...fields].map((field) => `${header}.${field}`),
      ...types,
      after?.durum ?? 0,
      after?.durum ?? -1,
      after?.id ?? 0,
      limit,
    ],
  );
  return rows.map(({ json, ...row }) => {
    const [yazdir, isEditable, ...values] = JSON.parse(json) as unknown[];
    const evrak = Object.fromEntries(fields.map((field, n) => [field, values[n]]));
    return {
      ...row,
      yazdir: yazdir === true,
      isEditable: isEditable !== false,
      evrak: evrak as Record<Field, unknown>,
    };
  });
}
