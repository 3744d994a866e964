import { formatYYYYMMDDTIME } from '../../src/base/dates';
import { type MasterTable, masterTables } from '../../src/store/schema/masterSchema';
import type { AnyRow, Row } from './data/rows';
import type { Wholesaler } from './data/wholesaler';
import type { Json } from './values';

/** What makes a row of a table the same row, for the tables that business changes. */
const KEYS = {
  STOKLAR: ['stok_kodu'],
  BARKOD_TANIMLARI: ['bar_kodu'],
  STOK_SATIS_FIYAT_LISTELERI: ['stok_kodu', 'sira_no', 'depo_kodu', 'doviz_kur_no'],
  stok_miktar: ['stokkodu', 'depo_kodu'],
  STOK_SON_MALIYET_FIYATLARI: ['stok_kodu', 'depo_kodu'],
  DEPOLAR: ['depo_kodu'],
  DOVIZ: ['kur_no'],
  KASA_TANIMLARI: ['kasa_kodu'],
  CARI_HESAPLAR: ['cari_kodu'],
  CARI_HESAP_ADRESLERI: ['cari_kodu', 'adres_no'],
  NAKLIYE_STOKLAR: ['id'],
  SATIS_SARTLARI: ['id'],
} as const satisfies { [T in MasterTable]?: readonly (keyof Row<T>)[] };
type KeyedTable = keyof typeof KEYS;
export const KEYED_TABLES = Object.keys(KEYS) as KeyedTable[];

/** The columns that name a card, wherever they stand. */
const NAMES = {
  STOKLAR: ['stok_kodu', 'stokkodu', 'ana_stok_kodu'],
  CARI_HESAPLAR: ['cari_kodu'],
} as const;
export const CARDS = Object.keys(NAMES) as (keyof typeof NAMES)[];

/** The number under which terminals hear of a deleted row of a table. */
const DELETED = {
  STOKLAR: 13,
  BARKOD_TANIMLARI: 15,
  NAKLIYE_STOKLAR: 16,
  CARI_HESAPLAR: 31,
  CARI_HESAP_ADRESLERI: 32,
  SATIS_SARTLARI: 45,
  STOK_SATIS_FIYAT_LISTELERI: 228,
} as const satisfies { [T in KeyedTable]?: number };

/** Time as the back office writes it. Texts of this form sort by time. */
export const timeText = (date = new Date()): string => formatYYYYMMDDTIME(date);

/** A row as the terminal's own table would begin it: no column may be missing in a list of values. */
function blank(table: MasterTable): AnyRow {
  const columns = Object.entries(masterTables[table]).map(([column, type]) => {
    const standard = /DEFAULT ?\(?(\d+)/.exec(type)?.[1];
    return [column, standard === undefined ? null : Number(standard)];
  });
  return Object.fromEntries(columns);
}

/** The wholesaler's tables as they change: who changed when, what is gone. */
export type Books = ReturnType<typeof createBooks>;

export function createBooks(wholesaler: Wholesaler) {
  // A second early, so that what is downloaded right after the opening counts as seen.
  const opened = timeText(new Date(Date.now() - 1000));
  const changed = new Map<MasterTable, Map<AnyRow, string>>();
  const deleted: { time: string; table: MasterTable; code: number; id: number }[] = [];
  const indexes = new Map<KeyedTable, Map<string, AnyRow>>();

  const rows = (table: MasterTable) => wholesaler.rows(table) as AnyRow[];
  const keyOf = (table: KeyedTable, row: AnyRow) =>
    KEYS[table].map((column) => row[column]).join('|');

  function indexOf(table: KeyedTable) {
    let index = indexes.get(table);
    if (!index) {
      index = new Map(rows(table).map((row) => [keyOf(table, row), row]));
      indexes.set(table, index);
    }
    return index;
  }

  function keep(table: MasterTable, keeps: (row: AnyRow) => boolean) {
    // A new list: a terminal may be in the middle of downloading the old one.
    wholesaler.replace(table, rows(table).filter(keeps));
    for (const row of changed.get(table)?.keys() ?? []) {
      if (!keeps(row)) changed.get(table)?.delete(row);
    }
    indexes.delete(table as KeyedTable);
  }

  const balanceMoves: { evrak: Json; change: number }[] = [];

  return {
    /** What booked documents have done to what their customers owe. */
    balanceMoves,

    /** What a terminal that was last here at that time has not seen. */
    since(table: MasterTable, time: string): AnyRow[] {
      if (time <= opened) return rows(table);
      const news = changed.get(table);
      return [...(news ?? [])].filter(([, at]) => at >= time).map(([row]) => row);
    },

    deletedSince: (time: string) => deleted.filter((row) => row.time >= time),

    find<T extends KeyedTable>(table: T, ...key: (string | number)[]): Row<T> | undefined {
      return indexOf(table).get(key.join('|')) as Row<T> | undefined;
    },

    /** Changes the row with the same key, or adds one. */
    put<T extends KeyedTable>(table: T, given: Row<T>): Row<T> {
      const index = indexOf(table);
      const key = keyOf(table, given as AnyRow);
      // Terminals send more than the table holds, and ids of their own.
      const columns = Object.entries(given as AnyRow).filter(
        ([column]) => column in masterTables[table] && column !== 'id',
      );
      let row = index.get(key);
      if (row) {
        Object.assign(row, Object.fromEntries(columns));
      } else {
        row = { ...blank(table), ...Object.fromEntries(columns) };
        if ('id' in masterTables[table]) {
          // The number of a deleted row is not given again.
          const gone = deleted.filter((it) => it.table === table);
          row.id = 1 + Math.max(0, ...[...rows(table), ...gone].map(({ id }) => Number(id)));
        }
        rows(table).push(row);
        index.set(key, row);
      }
      const news = changed.get(table) ?? new Map<AnyRow, string>();
      changed.set(table, news.set(row, timeText()));
      return row as Row<T>;
    },

    /** Gives a card another code. What names it follows, but only the card counts as changed. */
    recode(table: keyof typeof NAMES, from: string, to: string): void {
      const card = indexOf(table).get(from);
      if (!card || indexOf(table).has(to)) throw new Error(`${from} can't become ${to}`);
      for (const name of Object.keys(masterTables) as MasterTable[]) {
        for (const column of NAMES[table].filter((it) => it in masterTables[name])) {
          for (const row of rows(name)) if (row[column] === from) row[column] = to;
        }
      }
      indexes.clear();
      const news = changed.get(table) ?? new Map<AnyRow, string>();
      changed.set(table, news.set(card, timeText()));
    },

    /** A rebuilt database: every card keeps its code, and has the id that its neighbour had. */
    renumberCards(): void {
      for (const table of [...CARDS, 'CARI_HESAP_ADRESLERI'] as const) {
        const cards = rows(table);
        const ids = cards.map(({ id }) => id ?? null);
        const next = new Map(ids.map((id, n) => [id, ids[(n + 1) % ids.length] ?? null]));
        for (const card of cards) card.id = next.get(card.id ?? null) ?? null;
        changed.set(table, new Map(cards.map((card) => [card, timeText()])));
        if (table !== 'CARI_HESAP_ADRESLERI') continue;
        // A route has the ids of addresses.
        for (const visit of rows('ROTA_TANIMLARI')) {
          visit.adres_no = next.get(visit.adres_no ?? null) ?? visit.adres_no ?? null;
        }
      }
      deleted.length = 0;
    },

    remove(table: keyof typeof DELETED, row: Row<typeof table>): void {
      keep(table, (other) => other !== row);
      deleted.push({ time: timeText(), table, code: DELETED[table], id: Number(row.id) });
      if (table === 'CARI_HESAPLAR') {
        const { cari_kodu } = row as Row<'CARI_HESAPLAR'>;
        const own = rows('CARI_HESAP_ADRESLERI').filter((it) => it.cari_kodu === cari_kodu);
        for (const address of own) this.remove('CARI_HESAP_ADRESLERI', address);
      }
      if (table !== 'STOKLAR') return;
      const { stok_kodu } = row as Row<'STOKLAR'>;
      for (const name of Object.keys(masterTables) as MasterTable[]) {
        const column = name === 'stok_miktar' ? 'stokkodu' : 'stok_kodu';
        if (column in masterTables[name]) keep(name, (other) => other[column] !== stok_kodu);
      }
    },
  };
}
