import { sortableDate } from '../../base/dates';
import { isNumeric, readFlag, readNumber } from '../../base/numbers';
import type { Columns } from '../schema/declaration';
import type { MasterTable } from '../schema/masterSchema';

/*
 * Reads the values of a downloaded page by the columns they are for. What is well written stays as it
 * came. A value that can't be read is named, and keeps its row out. Only the rows that decide a price stay,
 * without one: or else the old price would count, or another.
 */

/** A value that can't be used, and the row it stands in. */
export interface Unread {
  satir_id: string;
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

const readWord: Reader = (value) => {
  const flag = readFlag(value);
  return flag === undefined ? value : String(flag);
};
const readWordOrNumber: Reader = (value) => (isNumeric(value) ? value : readWord(value));

/** Read wrongly, it makes a price too high or too low by the VAT. */
const readVatIncluded: Reader = (value) => {
  if (String(value).trim() === '') return null;
  const flag = readFlag(value);
  if (flag === undefined) return undefined;
  return isNumeric(value) ? value : String(flag);
};

/** Flags that are compared with the texts "true" and "false"; of some the numbers are known as well. */
const WORDS: Readonly<Record<string, Reader>> = {
  default_fiyat: readWord,
  iskonto_yapilamaz: readWord,
  cari_cari_kilitli_flg: readWord,
  kdv_dahil: readVatIncluded,
  sto_pasif_fl: readWordOrNumber,
  // Here the number 1 and the text "true" are opposites.
  stok_aktif: (value) => value,
};

const readWhole: Reader = (value) => {
  if (isNumeric(value)) return value;
  // Under one integration some of these columns hold texts: the ids of other rows.
  const isFlag = /^\s*(true|false)\s*$/i.test(String(value));
  return isFlag ? Number(readFlag(value)) : (readNumber(value) ?? value);
};
/** Columns that hold nothing but a yes or a no. */
const SWITCHES = /^(is_|ana_do|ana_depozito$|(satis|sip|malkabul)dursun$)/;
const readSwitch: Reader = (value) => {
  const flag = readFlag(value);
  return flag === undefined || isNumeric(value) ? value : Number(flag);
};

const readId: Reader = (value) => {
  const id = readNumber(value);
  return id === null || Number.isInteger(id) ? id : undefined;
};

const readPrice: Reader = (value) => {
  const price = readNumber(value);
  return Number(price) >= 0 ? price : undefined;
};

/** What is above 100 % would pay the customer. */
const readDiscount: Reader = (value) => {
  const rate = readNumber(value);
  return Number(rate) <= 100 ? rate : undefined;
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
const FIGURES = /^(carpan|birim[1-4]_(katsayi|agirlik)|konum[xy]|iskd)$/;
const DISCOUNTS = /^(isk|cari_iskonto_oran)\d*$/;

function readerOf(column: string, type: string): Reader | undefined {
  if (type === 'INTEGER PRIMARY KEY') return readId;
  if (WORDS[column]) return WORDS[column];
  if (FIGURES.test(column)) return readFigure;
  if (column === 'bar_kodu') return (value) => (typeof value === 'string' ? value.trim() : value);
  if (column === 'fiyat') return readPrice;
  if (DISCOUNTS.test(column)) return readDiscount;
  if (column === 'basla_tarih' || column === 'bitis_tarih') return readDate;
  if (SWITCHES.test(column)) return readSwitch;
  if (type.startsWith('INTEGER')) return readWhole;
  if (type.startsWith('DECIMAL')) return readNumber;
  return type === 'DATETIME' ? readStamp : undefined;
}
/** Readers that leave a number as it is: most values are numbers. */
const NUMBERS: ReadonlySet<Reader | undefined> = new Set([
  readWhole,
  readSwitch,
  readNumber,
  readFigure,
]);

type Row = unknown[];
type At = (column: string) => number;

/** A day that counts where the first or the last one of a price can't be read. */
const OPEN: Readonly<Record<string, string>> = {
  basla_tarih: '0001-01-01',
  bitis_tarih: '9999-12-31',
};
/** What a row has instead of a value that can't be read. */
type StandIns = (column: string, value: unknown) => Readonly<Record<string, unknown>>;
const unpriced: StandIns = (column) => ({ [column]: OPEN[column] ?? null, fiyat: null });

/** The tables whose rows stay. */
const STAYS: { readonly [T in MasterTable]?: StandIns } = {
  STOK_SATIS_FIYAT_LISTELERI: unpriced,
  STOK_SATIS_FIYAT_LISTELERI_Guid: unpriced,
  SATIS_SARTLARI: unpriced,
  satinalma_sartlari: unpriced,
  STOK_SON_MALIYET_FIYATLARI: unpriced,
  // Whoever prices by a discount sees that it is none.
  CARI_HESAPLAR: (column, value) => ({ [column]: DISCOUNTS.test(column) ? value : null }),
  FIYAT_TANIMLARI: (column, value) => ({ [column]: value }),
};

/** Names the columns that make a row useless for something, after its values are read. */
type Check = (row: Row, name: (column: string) => void) => void;

/** Without a rate, nothing has a price in the currency. */
function currency(at: At): Check {
  const [rate, isMain] = [at('carpan'), at('ana_doviz')];
  return (row, name) => {
    if (Number(row[rate]) > 0) return;
    const main = Number(row[isMain]) === 1;
    if (!main) name('carpan');
    if (rate >= 0) row[rate] = main ? 1 : null;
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

/** How the values of a set are read. */
interface Reading {
  table: MasterTable;
  columns: Columns;
  /** Of a column that names a card. */
  spellingFor: (column: string) => ((code: string) => string) | undefined;
  /** Only by its id a row is known again when it comes anew. */
  needsId?: boolean;
}

/** The rows that came, as they are known again. */
export interface Came {
  ids: string[];
  names: string[];
}

/** Reads the values in place and takes the unusable rows out. */
export function readValues(
  { table, columns, spellingFor, needsId }: Reading,
  { members, values }: Rows,
): { rows: Rows; unread: Unread[]; came: () => Came } {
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
  const id = at('id');
  const known = NAMES.map(at).filter((position) => position >= 0);
  const idOf = (row: Row) => String(row[id] ?? '');
  const nameOf = (row: Row) =>
    String(known.map((position) => row[position]).find((it) => (it ?? '') !== '') ?? '');
  const useless = new Set<Row>();
  const name = (row: Row, column: string, value = row[at(column)]) =>
    unread.push({
      // One that is useless for its id comes with another when it is mended.
      satir_id: column === 'id' ? '' : idOf(row),
      kayit: nameOf(row),
      alan: column,
      deger: String(value ?? ''),
    });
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
        continue;
      }
      if (column === 'id' && !needsId) {
        row[position] = null;
        continue;
      }
      name(row, column);
      const standIns = column === 'id' ? undefined : STAYS[table]?.(column, value);
      if (!standIns) useless.add(row);
      for (const [other, instead] of Object.entries(standIns ?? {})) {
        if (at(other) >= 0) row[at(other)] = instead;
      }
    }
  }
  if (needsId && id >= 0) {
    for (const row of values) {
      if (idOf(row) !== '') continue;
      name(row, 'id');
      useless.add(row);
    }
  }
  const check = CHECKS[table]?.(at);
  if (check) {
    for (const row of values) if (!useless.has(row)) check(row, (column) => name(row, column));
  }
  const usable = useless.size > 0 ? values.filter((row) => !useless.has(row)) : values;
  const came = () => ({ ids: values.map(idOf), names: values.map(nameOf) });
  return { rows: { members, values: usable }, unread, came };
}
