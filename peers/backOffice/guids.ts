import { createHash } from 'node:crypto';
import { ENTEGRASYON_TIP } from '../../src/domain/enums';
import { type MasterTable, masterTables } from '../../src/store/schema/masterSchema';
import type { AnyRow } from './data/rows';
import type { BackOfficeUser } from './data/users';
import { number, text } from './values';

/*
 * Under MIKROV16 the rows of the tables with a `_Guid` twin are known by texts. The books count them
 * either way; an id is turned on its way to a terminal and back.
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
const usesGuids = (user: Whose): boolean =>
  number(user.entegrasyon_tipi) === ENTEGRASYON_TIP.MIKROV16;

/** The id of a row as this user's terminal knows it. A GUID ends in the row's number. */
export function idFor(user: Whose, table: MasterTable, id: unknown): string | number {
  if (!usesGuids(user) || !twinOf(table)) return number(id);
  const head = createHash('sha256').update(`${table} ${id}`).digest('hex').slice(0, 20);
  return head.replace(/(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-') + text(id).padStart(12, '0');
}

/** The number of the row that a terminal means by an id of either form. */
export const rowNumber = (id: unknown): number => number(text(id).slice(-12));

/** Rows as this user's terminal gets them. */
export function rowsFor(user: Whose, table: MasterTable, rows: AnyRow[]): AnyRow[] {
  if (!usesGuids(user)) return rows;
  const columns = twinOf(table) ?? masterTables[table];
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
