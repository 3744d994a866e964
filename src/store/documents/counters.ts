import * as v from 'valibot';
import { json, read } from '../../base/schemas';
import { getlocalstorage, setlocalstorage } from '../../base/storage';
import { EVRAK_SERI_TIP, type O_EVRAK_TIPI } from '../../domain/enums';
import { E_DOCUMENT_KEYS, type StoredKind, storedAs, storedKinds } from '../../domain/storedKinds';
import { userNumber } from '../../domain/user';
import type { Runner, SqlValue } from '../../platform/database';
import { DESK_QUEUES } from '../airport';
import { type Changes, joined, runAll } from '../changes';
import { db } from '../databases';
import { table } from '../tables';
import { marks } from './row';

/*
 * Series and numbers of documents. A counter holds the last number used. Counters of electronic
 * documents are in the key-value storage, the others in KODYONETIMI. The collision counter is in the
 * document file, because it has to survive a sign-out as the documents do.
 */

export interface Numara {
  seri: string;
  sira: number | string;
}

/** Series of the counters in KODYONETIMI until the server names one. */
const defaultSeries: Readonly<Record<string, string>> = {
  ...Object.fromEntries(
    [...storedKinds.values()]
      .flatMap(({ series }) => Object.entries(series))
      .filter(([key]) => !isElectronic(key)),
  ),
  seri_yeni_stok: 'STOK.Y.',
};
/** By counter: what is particular to it. */
const particular = new Map(
  [...storedKinds.values()].map(({ series, counter }) => [Object.keys(series)[0], counter]),
);
export const COLLISION_KEY = EVRAK_SERI_TIP.SERI_CAKISAN;
const COLLISION_SERIES = 'CKSN';

/** The counter behind a second series and number. */
export const secondKeys: Readonly<Record<NonNullable<StoredKind['secondNumber']>, string>> = {
  returnLines: EVRAK_SERI_TIP.SERI_IADE,
  given: EVRAK_SERI_TIP.SERI_IADE,
  collection: EVRAK_SERI_TIP.SERI_TAHSILAT,
};

export function isElectronic(key: string): boolean {
  return E_DOCUMENT_KEYS.some((it) => it === key);
}
const companion = (key: string): string => `${key}_belgeno`;

const StoredCounter = v.object({
  seri: v.nullish(v.string()),
  sira: v.nullish(v.union([v.number(), v.string()])),
});
type Counter = v.InferOutput<typeof StoredCounter>;

/** "{}" is stored for a counter without values, and counts as none. */
function parseCounter(text: string | undefined): Counter | undefined {
  const counter = read(json(StoredCounter), text);
  return counter && Object.keys(counter).length > 0 ? counter : undefined;
}

/** A counter that is not in KODYONETIMI. */
async function localCounter(key: string, from: Runner = db): Promise<Counter | undefined> {
  if (key !== COLLISION_KEY) return parseCounter(getlocalstorage(key));
  const row = await from.row<{ _value: string }>('SELECT _value FROM doc WHERE _id = ?', [key]);
  return parseCounter(row?._value);
}

const readCounter = (key: string): Promise<Counter | undefined> =>
  isElectronic(key) || key === COLLISION_KEY
    ? localCounter(key)
    : db.row<Counter>('SELECT seri, sira FROM KODYONETIMI WHERE kod = ?', [key]);

/** The run of digits that a number ends in. */
export const ss_kod_numeric_kisim = (tmpkod: string): string => /\d*$/.exec(tmpkod)?.[0] ?? '';

const wholeNumber = (value: unknown): number | undefined =>
  /^\s*[+-]?\d+(\.0*)?\s*$/.test(String(value)) ? Math.trunc(Number(value)) : undefined;

/** What follows a number: 7 after 6, A008 after A007, A0010 after A009. */
function following(last: Counter['sira']): number | string {
  const text = String(last ?? '');
  if (text.trim() === '') return 1;
  const whole = wholeNumber(text);
  if (whole !== undefined && Number.isSafeInteger(whole + 1)) return whole + 1;
  const digits = ss_kod_numeric_kisim(text);
  if (!digits) return `${text}1`;
  const count = BigInt(digits);
  return text.slice(0, -String(count).length) + (count + 1n);
}

/** The kinds whose first, and whose second, series and number come from a counter. */
function numberedBy(key: string): [column: 1 | 2, tips: O_EVRAK_TIPI[]][] {
  const kinds = [...storedKinds.values()];
  const first = ({ series }: StoredKind) => key === COLLISION_KEY || key in series;
  const second = ({ secondNumber }: StoredKind) => secondNumber && secondKeys[secondNumber] === key;
  return [
    [1, kinds.filter(first).map(({ tip }) => tip)],
    [2, kinds.filter(second).map(({ tip }) => tip)],
  ];
}

/** What the airport desk has made and not sent yet. */
const DESK_RECORDS = `(SELECT value ->> 'seri_no' AS seri, value ->> 'sira_no' AS sira,
    value ->> 'belge_no' AS belge_no FROM doc, json_each(_value)
  WHERE _id IN ('${DESK_QUEUES.hires}', '${DESK_QUEUES.returns}'))`;

/**
 * The highest number of a counter and series among what is stored here. A counter seeded by the server
 * after a sign-out doesn't include what is unsent.
 */
async function highestStored(key: string, seri: string): Promise<number> {
  if (key === 'seri_yeni_stok') return highestNewItem(seri);
  const highest = numberedBy(key).map(async ([column, tips]) => {
    if (tips.length === 0) return 0;
    // Texts sort above all numbers: the last condition leaves them out.
    const row = await db.row<{ sira: number }>(
      `SELECT evrakSira${column} AS sira FROM doc2
       WHERE evrakSeri${column} = ? AND evrakSira${column} < '' AND evrakTipi IN (${marks(tips)})
       ORDER BY evrakSira${column} DESC LIMIT 1`,
      [seri, ...tips],
    );
    return row?.sira ?? 0;
  });
  const desk = await db.row<{ sira: number | null }>(
    `SELECT max(CAST(sira AS INTEGER)) AS sira FROM ${DESK_RECORDS} WHERE seri = ?`,
    [seri],
  );
  return Math.max(...(await Promise.all(highest)), desk?.sira ?? 0);
}

/** The number that is proposed for a new count: after a sign-out, only the stored ones tell what was used. */
export async function nextCountNumber(): Promise<number> {
  const { tip, lastNumberKey = '' } = storedAs.DEPO_SAYIM;
  const last = Number.parseInt(getlocalstorage(lastNumberKey), 10);
  if (last > 0) return last + 1;
  const highest = await db.row<{ sira: number | null }>(
    'SELECT max(CAST(evrakSeri1 AS INTEGER)) AS sira FROM doc2 WHERE evrakTipi = ?',
    [tip],
  );
  return (highest?.sira ?? 0) + 1;
}

/** Whether a stored document has this alphanumeric number. */
async function isStored(key: string, seri: string, sira: string): Promise<boolean> {
  for (const [column, tips] of numberedBy(key)) {
    const row = await db.row(
      `SELECT 1 FROM doc2
       WHERE evrakSeri${column} = ? AND evrakSira${column} = ? AND evrakTipi IN (${marks(tips)})`,
      [seri, sira, ...tips],
    );
    if (row) return true;
  }
  return false;
}

/** Items made here that the server has not numbered yet: their codes are the series and the number. */
async function highestNewItem(seri: string): Promise<number> {
  const row = await db.row<{ sira: number | null }>(
    `SELECT max(CAST(substr(stok_kodu, length(?1) + 1) AS INTEGER)) AS sira
     FROM ${table('STOKLAR')} WHERE id < 0 AND substr(stok_kodu, 1, length(?1)) = ?1`,
    [seri],
  );
  return row?.sira ?? 0;
}

/** The next free number of a counter. It is taken only when the document that uses it is stored. */
export async function nextNumber(key: string): Promise<Numara> {
  const counter = await readCounter(key);
  const seri = counter?.seri || seriesWithout(key);
  let sira = following(counter?.sira);
  while (typeof sira === 'string') {
    if (!(await isStored(key, seri, sira))) return { seri, sira };
    sira = following(sira);
  }
  return { seri, sira: Math.max(sira, (await highestStored(key, seri)) + 1) };
}

function seriesWithout(key: string): string {
  if (key === COLLISION_KEY) return COLLISION_SERIES;
  // An invoice must not go out under a made-up series: with none the start page refuses it.
  return isElectronic(key) ? '' : (defaultSeries[key] ?? key);
}

/** What follows a counter that is not in KODYONETIMI; number 0 when there is no such counter. */
export async function ss_local_getir2(key: string): Promise<Numara> {
  const counter = await localCounter(key);
  return { seri: counter?.seri ?? '', sira: counter ? following(counter.sira) : 0 };
}

/** On 1 January the terminal knows the new year before a download tells of it. */
const fiscalYear = (): number => Math.max(userNumber('mali_yil'), new Date().getFullYear());

/** The prefix of the document numbers of a series. */
export const belgeno_seri_olustur = (seri: string): string => seri + fiscalYear();

const numbered = (prefix: string, sira: number | string): string =>
  prefix + String(sira).padStart(9, '0');

/** ABC2026000000123 */
export const ss_belge_no_olustur = (seri_no: string, sira_no: number | string): string =>
  numbered(belgeno_seri_olustur(seri_no), sira_no);

/** The sequence in a document number of a series; 0 without a number, NaN in one of another form. */
export const belge_no_sira_getir = (seri: string, belgeno: string): number =>
  belgeno ? Number.parseInt(belgeno.replace(belgeno_seri_olustur(seri), ''), 10) : 0;

/** The sequence of an earlier year goes on for documents that are dated back. */
const yearly = (key: string, prefix: string): string => `${companion(key)}_${prefix}`;

/** The prefix for a document of this date, where that is of an earlier year whose last number is known. */
function earlierPrefix(key: string, seri: string, evrak_tarihi = ''): string | undefined {
  const years = new Date().getFullYear() - Number.parseInt(evrak_tarihi, 10);
  const prefix = seri + (fiscalYear() - years);
  return years > 0 && getlocalstorage(yearly(key, prefix)) ? prefix : undefined;
}

/** The document number of an electronic document that has got its series and number from `key`. */
export async function nextDocumentNumber(
  key: string,
  { seri, sira }: Numara,
  evrak_tarihi?: string,
): Promise<string> {
  const earlier = earlierPrefix(key, seri, evrak_tarihi);
  const prefix = earlier ?? belgeno_seri_olustur(seri);
  const counter = earlier ? yearly(key, earlier) : companion(key);
  const sequence = (await ss_local_getir2(counter)).sira || sira;
  const highest = await highestDocumentNumber(key, prefix);
  return numbered(
    prefix,
    typeof sequence === 'number' ? Math.max(sequence, highest + 1) : sequence,
  );
}

/**
 * The highest sequence in the document numbers with this prefix that are stored here, or were: a back office
 * that counts under another prefix, or not at all, sets the counter back at every download.
 */
async function highestDocumentNumber(key: string, prefix: string): Promise<number> {
  // In ASCII the colon sorts right after the digits.
  const stored = await db.row<{ belge_no: string | null }>(
    `SELECT max(belge_no) AS belge_no FROM (
       SELECT max(evrakBelgeNo) AS belge_no FROM doc2 WHERE evrakBelgeNo > ?1 AND evrakBelgeNo < ?2
       UNION ALL
       SELECT max(belge_no) FROM ${DESK_RECORDS} WHERE belge_no > ?1 AND belge_no < ?2)`,
    [prefix, `${prefix}:`],
  );
  const used = parseCounter(getlocalstorage(yearly(key, prefix)))?.sira;
  const highest = Number.parseInt(stored?.belge_no?.slice(prefix.length) ?? '', 10);
  return Math.max(highest || 0, Number(used) || 0);
}

/** Records a number as used. Within a series a counter only grows. */
export function usedNumber(key: string, { seri, sira }: Numara): Changes {
  if (key === COLLISION_KEY) {
    const value = JSON.stringify({ seri, sira });
    const sql = 'INSERT OR REPLACE INTO doc (_id, _value) VALUES (?, ?)';
    return { statements: [{ sql, args: [key, value] }], values: {} };
  }
  return (isElectronic(key) ? storedCounter : masterCounter)(key, { seri, sira });
}

/** For scripts: records a number as used in KODYONETIMI. */
export async function ss_kod_ekle(key: string, seri: string, sira: Numara['sira']): Promise<void> {
  await db.batch(masterCounter(key, { seri, sira }).statements ?? []);
}

/** For scripts: sets any other counter, also to a lower number. */
export async function ss_local_ekle(
  key: string,
  seri: string,
  sira: Numara['sira'],
): Promise<void> {
  if (key === COLLISION_KEY) await db.batch(usedNumber(key, { seri, sira }).statements ?? []);
  else setlocalstorage(key, JSON.stringify({ seri, sira }));
}

function masterCounter(key: string, { seri, sira }: Numara): Changes {
  // Alphanumeric numbers are ordered by length, then by text: A009, A0010.
  const sql = `
    INSERT INTO KODYONETIMI (kod, seri, sira) VALUES (?1, ?2, ?3)
    ON CONFLICT (kod) DO UPDATE SET seri = excluded.seri, sira = excluded.sira
    WHERE seri IS NOT excluded.seri
       OR ifnull(CAST(CASE WHEN sira NOT GLOB '*[^0-9]*' THEN sira END AS INTEGER), 0) < ?4
       OR (?4 IS NULL AND sira GLOB '*[^0-9]*' AND (length(sira), sira) < (length(?3), ?3))`;
  const digits = Number.parseInt(String(sira), 10);
  const args: SqlValue[] = [key, seri, String(sira), Number.isNaN(digits) ? null : digits];
  return { statements: [{ sql, args }], values: {} };
}

/**
 * Records the document number of an electronic document as used. A number of another form, such as last
 * year's, counts as 0: this year's sequence then starts at 1, unless it has started already.
 */
export function usedDocumentNumber(key: string, seri: string, belge_no: string): Changes {
  if (!isElectronic(key) || !belge_no) return { statements: [], values: {} };
  const used = { seri: belgeno_seri_olustur(seri), sira: belge_no_sira_getir(seri, belge_no) || 0 };
  const prefix = belge_no.slice(0, used.seri.length);
  const sira = Number(belge_no.slice(prefix.length));
  return joined([
    storedCounter(companion(key), used),
    sira > 0 ? storedCounter(yearly(key, prefix), { seri: prefix, sira }) : undefined,
  ]);
}

function storedCounter(key: string, used: Numara): Changes {
  const stored = parseCounter(getlocalstorage(key));
  const isAhead = stored?.seri === used.seri && Number(stored.sira) >= Number(used.sira);
  const values = isAhead && stored.sira !== '' ? {} : { [key]: JSON.stringify(used) };
  return { statements: [], values };
}

/**
 * Raises the counters to the server's. In `user`, the downloaded record, the last number of series `x` is
 * `x1`. A counter that is ahead stays, and none starts below the stored documents, which may be deleted
 * once they are sent. Some counters are seeded in both stores, though numbering reads only one of them.
 */
export async function seedCounters(
  user: Readonly<Record<string, unknown>>,
): Promise<Required<Changes>> {
  const text = (name: string): string => String(user[name] ?? '').trim();
  const seed = (name: string, seri: string, stored: number): Numara => {
    const sira = text(`${name}1`) || 0;
    const last = wholeNumber(sira);
    return { seri, sira: last === undefined ? sira : Math.max(last, stored) };
  };
  const changes: Changes[] = [];
  for (const [key, standard] of Object.entries(defaultSeries)) {
    const { toldAs: name = key, copied = false } = particular.get(key) ?? {};
    const seri = text(name) || standard;
    const last = seed(name, seri, await highestStored(key, seri));
    changes.push(masterCounter(key, last));
    if (copied) changes.push(storedCounter(key, { ...last, seri: text(name) }));
  }
  for (const key of E_DOCUMENT_KEYS) {
    const seri = text(key);
    const document = companion(key);
    const last = seed(key, seri, await highestStored(key, seri));
    const prefix = belgeno_seri_olustur(seri);
    const used = await highestDocumentNumber(key, prefix);
    const told = text(document);
    // What was used under this prefix says nothing about another, such as next year's.
    const lastDocument = seed(document, told, told === prefix ? used : 0);
    changes.push(
      storedCounter(key, last),
      masterCounter(key, last),
      storedCounter(document, lastDocument),
      used > 0 ? storedCounter(yearly(key, prefix), { seri: prefix, sira: used }) : {},
      storedCounter(yearly(key, told), lastDocument),
    );
  }
  return joined(changes);
}

/** Runs `replace`, which puts other rows in place of the counters, and keeps those that were ahead. */
export async function keepCounters(tx: Runner, replace: () => Promise<void>): Promise<void> {
  const collisions = () => localCounter(COLLISION_KEY, tx);
  const counters = await tx.rows<{ kod: string } & Numara>(
    'SELECT kod, seri, sira FROM KODYONETIMI WHERE sira IS NOT NULL',
  );
  const before = await collisions();
  await replace();
  const changes = counters.map(({ kod, ...last }) => masterCounter(kod, last));
  if (before?.sira && Number(before.sira) > Number((await collisions())?.sira ?? 0)) {
    const seri = before.seri || COLLISION_SERIES;
    changes.push(usedNumber(COLLISION_KEY, { seri, sira: before.sira }));
  }
  await runAll(tx, joined(changes).statements);
}
