import * as v from 'valibot';
import { json, read } from '../../base/schemas';
import { getlocalstorage } from '../../base/storage';
import { EVRAK_SERI_TIP } from '../../domain/enums';
import { E_DOCUMENT_KEYS, type StoredKind, storedAs, storedKinds } from '../../domain/storedKinds';
import { userNumber } from '../../domain/user';
import type { Runner, SqlValue } from '../../platform/database';
import { type Changes, joined, runAll } from '../changes';
import { db } from '../databases';
import { highestUsed, noteUsed, useOf } from './usedNumbers';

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

/**
 * Whose numbers a new one must not repeat: all that the counter numbers, documents or not, and what those must not
 * share one with. A company may have one series for sales and returns.
 */
const bearersOf = (key: string): string[] => [
  key,
  ...new Set(
    [...storedKinds.values()]
      .filter(({ series }) => key === COLLISION_KEY || key in series)
      .flatMap(({ tip, uniqueAmong }) => [tip, ...uniqueAmong]),
  ),
];

/** The number that is proposed for a new count. Its round is no matter: others may follow later. */
export async function nextCountNumber(): Promise<number> {
  const { tip, lastNumberKey = '' } = storedAs.DEPO_SAYIM;
  const highest = await db.row<{ sira: number | null }>(
    'SELECT max(CAST(seri AS INTEGER)) AS sira FROM kullanilan_numaralar WHERE tur = ?',
    [tip],
  );
  const last = Number.parseInt(getlocalstorage(lastNumberKey), 10) || 0;
  return Math.max(highest?.sira ?? 0, last) + 1;
}

/**
 * The next free number of a counter. It is taken only when the document that uses it is stored. `besides`: one that
 * is taken at the same time.
 */
export async function nextNumber(key: string, besides?: Numara): Promise<Numara> {
  const counter = await readCounter(key);
  const seri = counter?.seri || seriesWithout(key);
  const isBesides = (sira: Numara['sira']): boolean =>
    seri === besides?.seri && String(sira) === String(besides.sira);
  let sira = following(counter?.sira);
  while (typeof sira === 'string') {
    if (!isBesides(sira) && (await useOf(bearersOf(key), seri, sira)) === 'none') {
      return { seri, sira };
    }
    sira = following(sira);
  }
  sira = Math.max(sira, (await highestUsed(bearersOf(key), seri)) + 1);
  return { seri, sira: isBesides(sira) ? sira + 1 : sira };
}

/** The series of a counter that has none yet. */
export function seriesWithout(key: string): string {
  if (key === COLLISION_KEY) return COLLISION_SERIES;
  // An invoice must not go out under a made-up series: with none the start page refuses it.
  return isElectronic(key) ? '' : (defaultSeries[key] ?? key);
}

/** What follows a counter that is not in KODYONETIMI; number 0 when there is no such counter. */
export function ss_local_getir2(key: string): Numara {
  const counter = parseCounter(getlocalstorage(key));
  return { seri: counter?.seri ?? '', sira: counter ? following(counter.sira) : 0 };
}

/** On 1 January the terminal knows the new year before a download tells of it. */
const fiscalYear = (): number => Math.max(userNumber('mali_yil'), new Date().getFullYear());

/** The prefix of the document numbers of a series. */
export const belgeno_seri_olustur = (seri: string): string => seri + fiscalYear();

/** ABC2026000000123 */
export const numbered = (prefix: string, sira: number | string): string =>
  prefix + String(sira).padStart(9, '0');

/** Bears the numbers of electronic documents, whatever their type: the series is their prefix. */
const DOCUMENT_NUMBER = 'belge_no';

/** The prefix for a document of this date: an earlier year's where its last number is known. */
async function prefixOn(seri: string, evrak_tarihi = ''): Promise<string> {
  const year = Number.parseInt(evrak_tarihi, 10);
  const years = new Date().getFullYear() - year;
  // Made on 31 December for the next morning.
  if (years < 0) return seri + Math.max(fiscalYear(), year);
  const prefix = seri + (fiscalYear() - years);
  const isKnown = years > 0 && (await highestUsed([DOCUMENT_NUMBER], prefix)) > 0;
  return isKnown ? prefix : belgeno_seri_olustur(seri);
}

/** The document number of an electronic document that has got its series and number from `key`. */
export async function nextDocumentNumber(
  key: string,
  { seri, sira }: Numara,
  evrak_tarihi?: string,
): Promise<string> {
  const prefix = await prefixOn(seri, evrak_tarihi);
  const last = await localCounter(companion(key));
  // Each year has a sequence of its own. A back office that names no year still tells how far it has come.
  const isOfYear = last?.seri?.startsWith(seri) && /^\d{4}$/.test(last.seri.slice(seri.length));
  const isOther = isOfYear && last?.seri !== prefix;
  const sequence = last ? following(isOther ? 0 : last.sira) : sira;
  if (typeof sequence !== 'number') return numbered(prefix, sequence);
  let next = Math.max(sequence, (await highestUsed([DOCUMENT_NUMBER], prefix)) + 1);
  // A supplier's document may bear it, whose series is spelled alike.
  while (await isDocumentNumberStored(numbered(prefix, next))) next++;
  return numbered(prefix, next);
}

/** Whether an electronic document has this number, or had it when it was sent. */
export async function isDocumentNumberUsed(belge_no: string): Promise<boolean> {
  const [, prefix = '', sira = ''] = /^(.+\d{4})(\d{9})$/.exec(belge_no) ?? [];
  return prefix !== '' && (await useOf([DOCUMENT_NUMBER], prefix, Number(sira))) === 'taken';
}

/** A sale without a series is issued by the till, which numbers it: what it bears was not used. */
const isDocumentNumberStored = (belge_no: string) =>
  db.row("SELECT 1 FROM doc2 WHERE evrakBelgeNo = ? AND evrakSeri1 <> ''", [belge_no]);

/** Records a number as used that no document bears. */
export const usedNumber = (key: string, used: Numara): Changes =>
  joined([moveCounter(key, used), noteUsed(key, used.seri, used.sira)]);

/** Has a counter go on from a number. Within a series it only grows. */
export function moveCounter(key: string, { seri, sira }: Numara): Changes {
  if (key === COLLISION_KEY) {
    const value = JSON.stringify({ seri, sira });
    const sql = 'INSERT OR REPLACE INTO doc (_id, _value) VALUES (?, ?)';
    // Scripts read the copy: they get their answer at once.
    return { statements: [{ sql, args: [key, value] }], values: { [key]: value } };
  }
  return (isElectronic(key) ? storedCounter : masterCounter)(key, { seri, sira });
}

export function masterCounter(key: string, { seri, sira }: Numara): Changes {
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

/** Records the document number of an electronic document as used. */
export function usedDocumentNumber(key: string, seri: string, belge_no: string): Changes {
  const prefix = belge_no.slice(0, seri.length + 4);
  const sira = Number(belge_no.slice(prefix.length));
  if (!isElectronic(key) || !(sira > 0)) return {};
  const thisYear = belgeno_seri_olustur(seri);
  const noted = noteUsed(DOCUMENT_NUMBER, prefix, sira);
  // Another year's says nothing of how far this one has come.
  if (prefix !== thisYear && parseCounter(getlocalstorage(companion(key)))) return noted;
  const last = { seri: thisYear, sira: prefix === thisYear ? sira : 0 };
  return joined([storedCounter(companion(key), last), noted]);
}

function storedCounter(key: string, used: Numara): Changes {
  const stored = parseCounter(getlocalstorage(key));
  const isAhead = stored?.seri === used.seri && Number(stored.sira) >= Number(used.sira);
  const values = isAhead && stored.sira !== '' ? {} : { [key]: JSON.stringify(used) };
  return { statements: [], values };
}

/**
 * Raises the counters to the server's. In `user`, the downloaded record, the last number of series `x` is
 * `x1`. A counter that is ahead stays, and none starts below what was used. Some are seeded in both stores,
 * though numbering reads only one of them.
 */
export async function seedCounters(
  user: Readonly<Record<string, unknown>>,
): Promise<Required<Changes>> {
  const text = (name: string): string => String(user[name] ?? '').trim();
  // Documents bear their series in capitals.
  const series = (name: string): string => text(name).toUpperCase();
  const seed = (name: string, seri: string, used: number): Numara => {
    const sira = text(`${name}1`) || 0;
    const last = wholeNumber(sira);
    return { seri, sira: last === undefined ? sira : Math.max(last, used) };
  };
  const changes: Changes[] = [];
  // A sign-out has taken the copy for scripts.
  const collisions = await localCounter(COLLISION_KEY);
  if (collisions) changes.push({ values: { [COLLISION_KEY]: JSON.stringify(collisions) } });
  for (const [key, standard] of Object.entries(defaultSeries)) {
    const { toldAs: name = key, copied = false } = particular.get(key) ?? {};
    const seri = series(name) || standard;
    const last = seed(name, seri, await highestUsed(bearersOf(key), seri));
    changes.push(masterCounter(key, last));
    if (copied) changes.push(storedCounter(key, { ...last, seri: series(name) }));
  }
  for (const key of E_DOCUMENT_KEYS) {
    const seri = series(key);
    const last = seed(key, seri, await highestUsed(bearersOf(key), seri));
    const document = companion(key);
    const prefix = series(document);
    const lastDocument = seed(document, prefix, await highestUsed([DOCUMENT_NUMBER], prefix));
    changes.push(
      storedCounter(key, last),
      masterCounter(key, last),
      storedCounter(document, lastDocument),
      noteUsed(DOCUMENT_NUMBER, prefix, lastDocument.sira),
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
    changes.push(moveCounter(COLLISION_KEY, { seri, sira: before.sira }));
  }
  await runAll(tx, joined(changes).statements);
}
