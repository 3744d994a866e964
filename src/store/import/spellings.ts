import { withWholeI } from '../../base/text';
import type { Engine } from '../../platform/database';
import { type MasterTable, masterTables } from '../schema/masterSchema';
import type { Stage } from './dataSets';
import type { Rows } from './values';

/*
 * A back office may compare codes without regard to case and trailing blanks, and spell one in several
 * ways. Here a row that names an item, a customer, a warehouse or a cash box gets the spelling of its card,
 * which also goes back to the server.
 */

type Owner =
  | 'STOKLAR'
  | 'CARI_HESAPLAR'
  | 'DEPOLAR'
  | 'KASA_TANIMLARI'
  | 'SORUMLULUK_MERKEZLERI'
  | 'PROJE_ALANLARI';
const OWNERS: Readonly<Record<string, readonly [Owner, string]>> = {
  stok_kodu: ['STOKLAR', 'stok_kodu'],
  stokkodu: ['STOKLAR', 'stok_kodu'],
  ana_stok_kodu: ['STOKLAR', 'stok_kodu'],
  cari_kodu: ['CARI_HESAPLAR', 'cari_kodu'],
  depo_kodu: ['DEPOLAR', 'depo_kodu'],
  kaynak_depo_kodu: ['DEPOLAR', 'depo_kodu'],
  kasa_kodu: ['KASA_TANIMLARI', 'kasa_kodu'],
  sorumluluk_merkezi: ['SORUMLULUK_MERKEZLERI', 'sm_kodu'],
  proje_alani: ['PROJE_ALANLARI', 'pro_kodu'],
};

const bare = (code: string) => withWholeI(code.trimEnd());
/** What all spellings of a code have alike. Small i and ı may both stand for I and for İ. */
const keyOf = (code: string) => bare(code).toUpperCase().replaceAll('İ', 'I');
/** Most codes are their own key, and looking is faster than making it. */
const IS_KEY = /^[!-`]*$/;
const IS_NO_KEY = '*[^!-`]*';

type Spellings = (code: string) => string;

/** The one of these codes that another spelling means; each has the same key as it. */
function nearestTo(code: string, cards: readonly string[]): string {
  if (cards.includes(code)) return code;
  // İP and IP are two items: of several, the one that differs least.
  const like = (fold: (code: string) => string) =>
    cards.find((card) => fold(bare(card)) === fold(bare(code)));
  const nearest = like(String) ?? like((it) => it.toLocaleUpperCase('tr'));
  return nearest ?? (cards.length === 1 ? cards[0] : undefined) ?? code;
}

/** A code as one of these cards spells it. */
export const spelledAsIn = (cards: readonly string[], code: string): string =>
  nearestTo(
    code,
    cards.filter((card) => keyOf(card) === keyOf(code)),
  );

/** The user's own warehouses, boxes and addresses are found by his name and his code. */
export function userSpelling(
  user: Readonly<Record<string, string>> | undefined,
  column: string,
): Spellings | undefined {
  const own = user?.[column];
  return own === undefined ? undefined : (code) => spelledAsIn([own, ''], code);
}

function spellingsOf(engine: Engine, table: MasterTable | Stage, column: string): Spellings {
  const odd = new Map<string, string[]>();
  const rows = engine.rows<{ code: string }>(
    `SELECT ${column} AS code FROM ${table} WHERE ${column} GLOB '${IS_NO_KEY}'`,
  );
  for (const { code } of rows) {
    const key = keyOf(code);
    odd.set(key, [...(odd.get(key) ?? []), code]);
  }
  const isCard = (code: string) =>
    engine.rows(`SELECT 1 FROM ${table} WHERE ${column} = ?`, [code]).length > 0;
  return (code) => {
    if (odd.size === 0 && IS_KEY.test(code)) return code;
    const key = keyOf(code);
    const others = odd.get(key) ?? [];
    if (others.length === 0 && key === code) return code;
    const cards = IS_KEY.test(key) && isCard(key) ? [key, ...others] : others;
    return nearestTo(code, cards);
  };
}

/** Looked up once for all pages of a data set. */
const known = new Map<MasterTable, Spellings>();
export const forgetSpellings = (): void => known.clear();

/**
 * Gives a code the spelling of its card; undefined for a column that names none. `holder` has the cards where
 * they are not in place yet.
 */
export function spellingFor(
  engine: Engine,
  table: MasterTable,
  column: string,
  twins: boolean,
  holder: (card: MasterTable) => MasterTable | Stage = (card) => card,
): Spellings | undefined {
  const [owner, code] = OWNERS[column] ?? [];
  if (!owner || !code || table.replace(/_Guid$/, '') === owner) return undefined;
  const card = twins && `${owner}_Guid` in masterTables ? (`${owner}_Guid` as MasterTable) : owner;
  let spellings = known.get(card);
  if (!spellings) {
    spellings = spellingsOf(engine, holder(card), code);
    known.set(card, spellings);
  }
  return spellings;
}

/** A card's own column for its code; undefined for a table that holds none. */
const codeOf = (table: MasterTable): string | undefined =>
  Object.values(OWNERS).find(([owner]) => owner === table.replace(/_Guid$/, ''))?.[1];

/** IP and İP are two codes, but ip may stand for either. */
const isSameCode = (one: string, other: string): boolean =>
  ['en', 'tr'].some(
    (language) => bare(one).toLocaleUpperCase(language) === bare(other).toLocaleUpperCase(language),
  );

/**
 * Gives cards that have come in another spelling the one they have here. Unsent documents, the day's summary
 * and all else that names them go by it, and don't come anew.
 */
export function keepSpellings(engine: Engine, table: MasterTable, { members, values }: Rows): void {
  const own = codeOf(table);
  const placeOf = (column?: string) =>
    members.findIndex((member) => member.toLowerCase() === column);
  const [id, code] = [placeOf('id'), placeOf(own)];
  if (id < 0 || code < 0) return;
  const known = engine.rows<{ place: number; old: string }>(
    `SELECT n.key AS place, o.${own} AS old
     FROM json_each(?) n CROSS JOIN ${table} o ON o.id = n.value ->> 0 WHERE o.${own} <> n.value ->> 1`,
    [JSON.stringify(values.map((row) => [row[id], row[code]]))],
  );
  for (const { place, old } of known) {
    const row = values[place];
    if (row && isSameCode(old, String(row[code]))) row[code] = old;
  }
}
