/*
 * Sends master data to terminals, one data type and one page at a time. A type is read by a data
 * set that some subject supplies, or else straight from the table of the same name. The rows found
 * for the first page are kept for each terminal, and later pages are cut from them. Two negative
 * types carry no rows but the demo's switches: which types are refused, and whether documents are
 * waiting. The changes at the end let the demo alter the books and those switches.
 */
import * as v from 'valibot';
import { ENTEGRASYON_TIP } from '../../../src/domain/enums';
import { DB_TABLES } from '../../../src/store/import/dataSets';
import { type MasterTable, masterTables } from '../../../src/store/schema/masterSchema';
import { action } from '../../standIn';
import { CARDS, KEYED_TABLES, timeText } from '../books';
import { asInherited } from '../data/inherited';
import type { AnyRow } from '../data/rows';
import { idFor, rowsFor } from '../guids';
import { type Call, type DataSet, type Office, type Subject, textMethod } from '../subject';
import { type Json, text } from '../values';

const PAGE = 5000;
/** From here on rows travel as lists of values under one list of columns. */
const MANY = 200;

const FORBIDDEN = -2;
const WAITING = -3;
/** Their importers take rows only as records. */
const RECORDS_ONLY: readonly number[] = [
  DB_TABLES.YAZICI_SABLONLARI,
  DB_TABLES.ROTA_TANIMLARI,
  DB_TABLES.NAKLIYE_STOKLAR,
  DB_TABLES.FIYATGOR_MEDIA,
];

/** Data type to table. The sets and the schema write some names differently. */
const TABLES = new Map(
  Object.entries(DB_TABLES).flatMap(([name, type]): [number, MasterTable][] => {
    const table = (Object.keys(masterTables) as MasterTable[]).find(
      (one) => one.toUpperCase() === name.toUpperCase(),
    );
    // A type without a table in the schema is left out here, so it can be downloaded only if a
    // data set exists for it.
    return table ? [[type, table]] : [];
  }),
);

/** Sends data sets in pages. */
export function downloads({ wholesaler, books, dataSet }: Office) {
  wholesaler.addUser(
    'Works against MIKROV16: rows have text ids, and "Veri Gönder" tells only of counts, delivery confirmations and what had to wait',
    { kullanici_adi: 'mikro', tam_adi: 'Selin Er', entegrasyon_tipi: ENTEGRASYON_TIP.MIKROV16 },
  );

  let forbidden: number[] = [];
  let waiting = { kullanici: false, herhangi: false };
  /** What each terminal is in the middle of, so that changes meanwhile move no page. */
  const paging = new Map<string, { of: string; rows: unknown[] }>();

  // Builds a reader and reads nothing yet; undefined means that the type has no table.
  function wholeTable(type: number): DataSet | undefined {
    const table = TABLES.get(type);
    if (!table) return undefined;
    return (user, since) => {
      const changed = books.since(table, since);
      // Compares the arrays themselves, not their contents: it is true only when books.since hands
      // back the table's own array, not a filtered copy.
      const isWhole = changed === wholesaler.rows(table);
      const rows = rowsFor(user, table, asInherited(table, changed, isWhole));
      // Tables with a kullanici_adi column hold rows of several users, and each user gets just his
      // own.
      return 'kullanici_adi' in masterTables[table]
        ? rows.filter((row) => row.kullanici_adi === user.kullanici_adi)
        : rows;
    };
  }

  function download({ user, body }: Call): Json {
    const type = Number(body.veri_tipi);
    // A data set comes before the plain table, so a subject can replace how a type is sent.
    const read = dataSet(type) ?? wholeTable(type);
    if (!read || forbidden.includes(type))
      return { status: 99, error_message: `veri_tipi ${type}` };
    const since = text(body.son_veri_tarihi);
    const page = Number(body.sayfa_no) || 0;
    const serverTime = timeText();
    const terminal = `${user.kullanici_adi}|${text(body.terminal_uuid)}`;
    const of = `${type}|${since}`;
    const begun = paging.get(terminal);
    // Kept rows serve only later pages of the same type and the same starting time. Page 0, or a
    // switch to another type, reads afresh.
    const rows = page > 0 && begun?.of === of ? begun.rows : read(user, since);
    // Some data sets answer with a finished reply instead of rows. It goes out as it is and leaves
    // the paging of other types alone.
    if (!Array.isArray(rows)) return rows;
    paging.set(terminal, { of, rows });
    // Pages count from 0: of 12,000 rows, page 1 holds those with index 5,000 to 9,999 and page 2
    // the last 2,000.
    const data = rows.slice(page * PAGE, (page + 1) * PAGE);
    // Decided for each page, not for the whole set: 5,100 rows go as lists on page 0, and the 100
    // left on page 1 as records.
    if (data.length < MANY || RECORDS_ONLY.includes(type) || !TABLES.has(type)) {
      return { status: 1, data, serverTime };
    }
    // Taken from the first row of the whole set, so all pages share one order of columns. A column
    // that this row lacks isn't sent, and a value that another row lacks becomes null.
    const template = Object.keys(rows[0] as AnyRow);
    const values = (data as AnyRow[]).map((row) => template.map((column) => row[column] ?? null));
    return { status: 1, template, data: values, serverTime };
  }

  return {
    methods: { pelmor_veri_indir: textMethod(download) },
    dataSets: {
      [DB_TABLES.SILINEN_KAYITLAR]: (user, since) =>
        books
          .deletedSince(since)
          .map(({ table, code, id }, i) => [i + 1, code, idFor(user, table, id)]),
      [FORBIDDEN]: () => ({ status: 1, data: JSON.stringify(forbidden) }),
      [WAITING]() {
        const flags = {
          kullanici_bekleyen_evrak_var_mi: Number(waiting.kullanici),
          herhangi_bekleyen_evrak_var_mi: Number(waiting.herhangi),
        };
        // The reply's data is JSON text inside the JSON reply, here a list with a single record
        // whose flags are 0 or 1.
        return { status: 1, data: JSON.stringify([flags]) };
      },
    },
    changes: {
      row: action(
        v.object({
          table: v.picklist(KEYED_TABLES),
          row: v.record(v.string(), v.nullable(v.union([v.string(), v.number()]))),
        }),
        ({ table, row }) => void books.put(table, row),
      ),
      recode: action(
        v.object({ table: v.picklist(CARDS), from: v.string(), to: v.string() }),
        ({ table, from, to }) => books.recode(table, from, to),
      ),
      rebuild: action(v.object({}), () => books.renumberCards()),
      forbidden: action(v.object({ veri_tipleri: v.array(v.number()) }), ({ veri_tipleri }) => {
        // Replaces the whole list; an empty one allows every type again.
        forbidden = veri_tipleri;
      }),
      waiting: action(v.object({ kullanici: v.boolean(), herhangi: v.boolean() }), (flags) => {
        waiting = flags;
      }),
    },
  } satisfies Subject;
}
