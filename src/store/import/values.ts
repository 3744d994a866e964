import { sortableDate } from '../../base/dates';
import { isNumeric, readNumber } from '../../base/numbers';
import type { Columns } from '../schema/declaration';
import type { MasterTable } from '../schema/masterSchema';

/*
 * Reads the values of a downloaded page by the columns they are for. What is well written stays as it
 * came. A value that can't be read keeps its row out, and is named.
 */

/** A value that can't be used, and the row it stands in. */
export interface Unread {
  kayit: string;
  alan: string;
  deger: string;
}

export interface Rows {
  members: readonly string[];
  values: readonly unknown[][];
}

/** Undefined: it can't be read. */
type Reader = (value: unknown) => unknown;

const FLAGS: Readonly<Record<string, boolean>> = { true: true, false: false, 1: true, 0: false };
const flagOf = (value: unknown) => FLAGS[String(value).trim().toLowerCase()];

const readWord: Reader = (value) => {
  const flag = flagOf(value);
  return flag === undefined ? value : String(flag);
};
const readWordOrNumber: Reader = (value) => (isNumeric(value) ? value : readWord(value));

/** Flags that are compared with the texts "true" and "false"; of some the numbers are known as well. */
const WORDS: Readonly<Record<string, Reader>> = {
  default_fiyat: readWord,
  iskonto_yapilamaz: readWord,
  cari_cari_kilitli_flg: readWord,
  kdv_dahil: readWordOrNumber,
  sto_pasif_fl: readWordOrNumber,
  // Here the number 1 and the text "true" are opposites.
  stok_aktif: (value) => value,
};

const readWhole: Reader = (value) => {
  if (isNumeric(value)) return value;
  const flag = flagOf(value);
  // Under one integration some of these columns hold texts: the ids of other rows.
  return flag === undefined ? (readNumber(value) ?? value) : Number(flag);
};

const readId: Reader = (value) => {
  const id = readNumber(value);
  return id === null || Number.isInteger(id) ? id : undefined;
};

const readPrice: Reader = (value) => {
  const price = readNumber(value);
  return Number(price) >= 0 ? price : undefined;
};

const readDate: Reader = (value) =>
  typeof value === 'string' && value.trim() !== '' ? sortableDate(value) : value;

/** For a value without which its row is still of use. */
const orAsItCame =
  (read: Reader): Reader =>
  (value) => {
    const readable = read(value);
    return readable === undefined ? value : readable;
  };
const readFigure = orAsItCame(readNumber);
const readStamp = orAsItCame(readDate);

/** Figures that a row can do without, or that are checked with the rest of it. */
const FIGURES = /^(carpan|birim[1-4]_(katsayi|agirlik)|konum[xy])$/;

function readerOf(column: string, type: string): Reader | undefined {
  if (type === 'INTEGER PRIMARY KEY') return readId;
  if (WORDS[column]) return WORDS[column];
  if (FIGURES.test(column)) return readFigure;
  if (column === 'bar_kodu') return (value) => (typeof value === 'string' ? value.trim() : value);
  if (column === 'fiyat') return readPrice;
  if (column === 'basla_tarih' || column === 'bitis_tarih') return readDate;
  if (type.startsWith('INTEGER')) return readWhole;
  if (type.startsWith('DECIMAL')) return readNumber;
  return type === 'DATETIME' ? readStamp : undefined;
}
/** Readers that leave a number as it is: most values are numbers. */
const NUMBERS: ReadonlySet<Reader | undefined> = new Set([readWhole, readNumber, readFigure]);

type Row = unknown[];
type At = (column: string) => number;
/** Names the columns that make a row useless, or a part of it. False: all of it. */
type Check = (row: Row, name: (column: string) => void) => boolean;

function currency(at: At): Check {
  const [rate, isMain] = [at('carpan'), at('ana_doviz')];
  return (row, name) => {
    if (Number(row[rate]) > 0) return true;
    if (Number(row[isMain]) !== 1) {
      name('carpan');
      return false;
    }
    if (rate >= 0) row[rate] = 1;
    return true;
  };
}

/** A unit without a factor is not sold, but the others are. */
function units(at: At): Check {
  const places = [2, 3, 4].map((n) => ({
    adi: at(`birim${n}_adi`),
    katsayi: at(`birim${n}_katsayi`),
    column: `birim${n}_katsayi`,
  }));
  return (row, name) => {
    for (const { adi, katsayi, column } of places) {
      if (row[adi] && !Number(row[katsayi]) && String(row[adi]).trim() !== '') name(column);
    }
    return true;
  };
}

const CHECKS: { readonly [T in MasterTable]?: (at: At) => Check } = {
  DOVIZ: currency,
  DOVIZ_Guid: currency,
  STOKLAR: units,
  STOKLAR_Guid: units,
};

/** What a row is known by, the best first. */
const NAMES = ['bar_kodu', 'stok_kodu', 'stokkodu', 'cari_kodu', 'sembol', 'id'];

/** Reads the values in place and takes the unusable rows out. `spellingFor` a column that names a card. */
export function readValues(
  table: MasterTable,
  columns: Columns,
  { members, values }: Rows,
  spellingFor: (column: string) => ((code: string) => string) | undefined,
): { rows: Rows; unread: Unread[]; names: () => string[] } {
  const positions = new Map(members.map((member, position) => [member.toLowerCase(), position]));
  const at: At = (column) => positions.get(column.toLowerCase()) ?? -1;
  const readers = Object.entries(columns).flatMap(([column, type]) => {
    const position = at(column);
    if (position < 0) return [];
    const spell = spellingFor(column);
    const read: Reader | undefined = spell
      ? (value) => (typeof value === 'string' ? spell(value) : value)
      : readerOf(column, type);
    return read ? [{ column, position, read, keepsNumbers: NUMBERS.has(read) }] : [];
  });

  const unread: Unread[] = [];
  const known = NAMES.map(at).filter((position) => position >= 0);
  const nameOf = (row: Row) =>
    String(known.map((position) => row[position]).find((it) => (it ?? '') !== '') ?? '');
  const name = (row: Row, column: string) =>
    unread.push({ kayit: nameOf(row), alan: column, deger: String(row[at(column)] ?? '') });
  const useless = new Set<Row>();
  for (const { column, position, read, keepsNumbers } of readers) {
    // Neighbours often have the same value.
    let last: unknown;
    let lastRead: unknown;
    for (const row of values) {
      const value = row[position];
      if (value === null || value === undefined) continue;
      if (keepsNumbers && typeof value === 'number') continue;
      if (value !== last) {
        last = value;
        lastRead = read(value);
      }
      if (lastRead === value) continue;
      if (lastRead !== undefined) {
        row[position] = lastRead;
      } else {
        name(row, column);
        useless.add(row);
      }
    }
  }
  const check = CHECKS[table]?.(at);
  if (check) {
    for (const row of values) {
      if (!useless.has(row) && !check(row, (column) => name(row, column))) useless.add(row);
    }
  }
  const usable = useless.size > 0 ? values.filter((row) => !useless.has(row)) : values;
  return { rows: { members, values: usable }, unread, names: () => values.map(nameOf) };
}
