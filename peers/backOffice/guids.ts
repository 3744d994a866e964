import { createHash } from 'node:crypto';
import { ENTEGRASYON_TIP } from '../../src/domain/enums';
import { type MasterTable, masterTables } from '../../src/store/schema/masterSchema';
import type { AnyRow } from './data/rows';
import type { BackOfficeUser } from './data/users';
import { number, text } from './values';

/*
 * Each accounting system has ids of its own for the rows of the tables with a `_Guid` twin: MIKROV15 begins to count
 * elsewhere, and MIKROV16 has texts. The books count from one; an id is turned on its way to a terminal and back.
 */

/** Columns that hold the id of a row of such a table. */
const REFERENCES: { [T in MasterTable]?: Record<string, MasterTable> } = {
  BARKOD_TANIMLARI: { birim: 'STOK_BIRIMLERI' },
  CARI_HESAPLAR: { doviz_id: 'DOVIZ' },
};

const TWINS = new Map<string, object>(Object.entries(masterTables));
const twinOf = (table: MasterTable) => TWINS.get(`${table}_Guid`);

/** Who works with that system, at the office or on a terminal. */
type Whose = Pick<BackOfficeUser, 'entegrasyon_tipi'>;
const systemOf = (user: Whose): number => number(user.entegrasyon_tipi) || ENTEGRASYON_TIP.KX4;
const usesGuids = (user: Whose): boolean => systemOf(user) === ENTEGRASYON_TIP.MIKROV16;

/** Where MIKROV15 begins to count. */
const FIRST = 1_000_000;

/** The id of a row as this user's terminal knows it. A GUID ends in the row's number. */
export function idFor(user: Whose, table: MasterTable, id: unknown): string | number {
  if (!twinOf(table) || systemOf(user) === ENTEGRASYON_TIP.KX4) return number(id);
  if (!usesGuids(user)) return FIRST + number(id);
  const head = createHash('sha256').update(`${table} ${id}`).digest('hex').slice(0, 20);
  return head.replace(/(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-') + text(id).padStart(12, '0');
}

/** The number of the row that a terminal means by an id of either form. */
export const rowNumber = (id: unknown): number => number(text(id).slice(-12)) % FIRST;

/** Rows as this user's terminal gets them. */
export function rowsFor(user: Whose, table: MasterTable, rows: AnyRow[]): AnyRow[] {
  if (systemOf(user) === ENTEGRASYON_TIP.KX4) return rows;
  const columns = (usesGuids(user) && twinOf(table)) || masterTables[table];
  const ids: Record<string, MasterTable> = {
    ...(twinOf(table) && { id: table }),
    ...REFERENCES[table],
  };
  return rows.map((row) =>
    Object.fromEntries(
      Object.entries(row)
        .filter(([column]) => column in columns)
        .map(([column, value]) => [column, ids[column] ? idFor(user, ids[column], value) : value]),
    ),
  );
}
