import { ENTEGRASYON_TIP } from '../domain/enums';
import { userNumber } from '../domain/user';
import { ceviriGetir } from '../languages';
import { db } from './databases';
import { dataSets } from './import/dataSets';
import { type MasterTable, masterTables } from './schema/masterSchema';

type PlainOf<Name> = Name extends `${infer Plain}_Guid` ? Plain : never;
/** Tables with a twin that has text keys; one integration fills the twin instead. */
type TwinnedTable = PlainOf<MasterTable>;

const hasTwin = (name: string): name is TwinnedTable => `${name}_Guid` in masterTables;
const twinned = Object.keys(masterTables).filter(hasTwin);
export const usesTwins = () => userNumber('entegrasyon_tipi') === ENTEGRASYON_TIP.MIKROV16;

let collected: number | undefined;
/** From now on downloads collect the data of another accounting system, while the present ones serve. */
export function collectFor(entegrasyon_tipi: number | undefined): void {
  collected = entegrasyon_tipi;
}
/** The same for the tables that a download fills. */
export const fillsTwins = () =>
  collected === undefined ? usesTwins() : collected === ENTEGRASYON_TIP.MIKROV16;

/** The table that a download writes a data type into; the empty text when there is none. */
export function tablo_adi_getir(veri_tipi: number): string {
  const name = dataSets.get(veri_tipi)?.table ?? '';
  return hasTwin(name) && fillsTwins() ? `${name}_Guid` : name;
}

/** Name of a data set as the user reads it; the empty text for a number without one. */
export const veri_tablo_adi_nwo = (veri_tipi: number): string =>
  ceviriGetir(dataSets.get(veri_tipi)?.name ?? '');

let twinsInUse: ReadonlySet<TwinnedTable> = new Set();

/**
 * Decides for each table whether its `_Guid` twin is used. An empty twin falls back to a plain table that has
 * rows. Where both are empty, what is made here has to be in the one that the next download fills.
 */
export async function resolveTables(): Promise<void> {
  if (!usesTwins()) {
    twinsInUse = new Set();
    return;
  }
  const filled = await db.row(
    `SELECT ${twinned
      .map((it) => `EXISTS (SELECT 1 FROM ${it}_Guid) OR NOT EXISTS (SELECT 1 FROM ${it}) AS ${it}`)
      .join(', ')}`,
  );
  twinsInUse = new Set(twinned.filter((name) => filled?.[name] === 1));
}

/** Each table that has a twin: the one that is not in use, and the one that is. */
export const successions = (): (readonly [MasterTable, MasterTable])[] =>
  twinned.map((name) => (twinsInUse.has(name) ? [name, `${name}_Guid`] : [`${name}_Guid`, name]));

/** Where ids are texts, these are what the office orders by. */
const ORDER = { DEPOLAR: 'CAST(depo_kodu AS INTEGER), depo_kodu', DOVIZ: 'kur_no' } as const;
/** The order in which the first of several counts, whenever its row was last downloaded. */
export const inOrder = (name: keyof typeof ORDER): string =>
  `ORDER BY ${twinsInUse.has(name) ? ORDER[name] : 'id'}`;

/** The table in use, plain or twin, for reads and for rows made on the device. */
export function table(name: MasterTable): MasterTable {
  return hasTwin(name) && twinsInUse.has(name) ? `${name}_Guid` : name;
}
