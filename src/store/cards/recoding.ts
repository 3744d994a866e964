import { isRecord, parsePayload } from '../../base/payload';
import { fold } from '../../base/text';
import { ASKIDA_FATURA } from '../../domain/suspendedInvoice';
import type { Engine } from '../../platform/database';
import { GUNLUK_OZET } from '../documents/dailySummary';
import { noteRecodings, recodingsSince } from '../documents/over';
import { EVRAK_AKTARIM_DURUM, READABLE_DETAIL, UNSENT } from '../documents/row';
import { UNSENT_ROWS, USER_DAY } from '../import/unsentRows';
import { type ChangeQueue, identified, overName } from '../queues/queue';
import { queueLists, queues } from '../queues/queues';
import { masterTables } from '../schema/masterSchema';
import { noteChangedRows } from '../search/searchJobs';
import { type Register, type RegisterName, registers } from './registers';

/*
 * Cards that get another code. All that names them here follows in one transaction: their rows, what waits for
 * the office, drafts, labels and the day's summary. The database worker runs this.
 */

export interface Recoding {
  from: string;
  to: string;
  /** The customer whose address it is. */
  cari_kodu?: string;
  /** It was made here, and the code stays with a card of the office. */
  isNew?: boolean;
  /** Its card is gone, and the code is another's: whatever has this name means that one. */
  unlessNamed?: string;
}

/** What the main thread has in memory follows too. */
export interface Recoded {
  register: RegisterName;
  recodings: readonly Recoding[];
  /** Stored values that have changed, by their keys. */
  values: Readonly<Record<string, string>>;
}

const KEPT = [...queueLists, UNSENT_ROWS, ASKIDA_FATURA];

/** Documents, finished or not, and labels. What the office has stays as it went up. */
const PLACES = [
  ['doc2', 'evrakDetay', `evrakAktarimDurum <> ${EVRAK_AKTARIM_DURUM.AKTARILDI}`],
  ['terminal_odemeleri', 'icerik', 'islendi = 0'],
  ['depo_sayim_yedekler', 'icerik', 'TRUE'],
  ['depo_sayim_yedekler', 'ziyaret', 'ziyaret IS NOT NULL'],
  ['depo_sayim_yedek_satirlari', 'icerik', 'TRUE'],
  ['etiket_kuyruk_yedek', 'icerik', 'TRUE'],
  [
    'doc',
    '_value',
    `_id IN (${KEPT.map((key) => `'${key}'`).join(', ')}) OR _id GLOB '${USER_DAY}*'`,
  ],
] as const;

/** By what they change: a code, and the customer to whom an address belongs. */
export type RecodingsByCode = ReadonlyMap<string, Recoding>;
const keyOf = (code: unknown, cari_kodu: unknown = '') => `${cari_kodu}\n${code}`;
export const byCode = (recodings: readonly Recoding[]): RecodingsByCode =>
  new Map(recodings.map((it) => [keyOf(it.from, it.cari_kodu), it]));

/** A name as it is compared. Documents have an address on one line. */
export const folded = (name: unknown): string =>
  fold(
    String(name ?? '')
      .trim()
      .replace(/\s+/g, ' '),
  );

/** Whether what has this name means the card that has the code now. */
const isAnothers = ({ unlessNamed }: Recoding, name: string | undefined): boolean =>
  unlessNamed !== undefined && (name === undefined || name === folded(unlessNamed));

/** Tells of each member that names one of these cards, at any depth. A part without a name goes by that around it. */
function visit(
  value: unknown,
  register: Register,
  recodings: RecodingsByCode,
  found: (record: Record<string, unknown>, member: string, recoding: Recoding) => void,
  outerName?: string,
): void {
  if (Array.isArray(value)) {
    for (const it of value) visit(it, register, recodings, found, outerName);
  }
  if (!isRecord(value)) return;
  const ownName = value[register.nameInDocuments] ?? value[register.name];
  const name = ownName === undefined ? outerName : folded(ownName);
  for (const it of Object.values(value)) visit(it, register, recodings, found, name);
  for (const member of register.members) {
    const recoding = recodings.get(keyOf(value[member], register.within && value[register.within]));
    if (recoding && !isAnothers(recoding, name)) found(value, member, recoding);
  }
}

export function isNamedIn(value: unknown, register: Register, cards: RecodingsByCode): boolean {
  let isNamed = false;
  visit(value, register, cards, () => {
    isNamed = true;
  });
  return isNamed;
}

/** Which members of a record have their new codes. */
export type Done = WeakMap<object, Set<string>>;

/** Puts the new codes into a value. False: it names none of these cards. */
export function recodeIn(
  value: unknown,
  register: Register,
  recodings: RecodingsByCode,
  done: Done = new WeakMap(),
): boolean {
  let isChanged = false;
  visit(value, register, recodings, (record, member, { to }) => {
    const members = done.get(record) ?? new Set();
    if (members.has(member)) return;
    done.set(record, members.add(member));
    record[member] = typeof record[member] === 'number' ? Number(to) : to;
    isChanged = true;
  });
  return isChanged;
}

/** Changes a value in place. False: there was nothing to change. */
export type Change = (value: unknown) => boolean;

/** The changed JSON text; undefined when there was nothing to change. */
function changedText(text: unknown, change: Change) {
  const value = parsePayload(text);
  return change(value) ? JSON.stringify(value) : undefined;
}

/** Changes the documents, drafts and queues that wait in a document file. `besides` is the SQL for documents that stay. */
export function changeWaiting(
  engine: Engine,
  change: Change,
  { file = 'documents', besides = 'FALSE' }: { file?: string; besides?: string } = {},
): void {
  for (const [table, column, waits] of PLACES) {
    const isMeant = table === 'doc2' ? `${waits} AND NOT ${besides}` : waits;
    const rows = engine.rows<{ place: number; text: string }>(
      `SELECT rowid AS place, ${column} AS text FROM ${file}.${table} WHERE ${isMeant}`,
    );
    for (const { place, text } of rows) {
      const changed = changedText(text, change);
      if (changed === undefined) continue;
      engine.run(`UPDATE ${file}.${table} SET ${column} = ? WHERE rowid = ?`, [changed, place]);
    }
  }
}

/** On its way a code is nobody's, so that two cards can change theirs. */
const PARKED = 'char(1)';

function recodeRows(
  engine: Engine,
  { members, within }: Register,
  recodings: readonly Recoding[],
  file = 'master',
): void {
  engine.run(
    'CREATE TEMP TABLE recodings (kod, cari_kodu, yeni, is_new, PRIMARY KEY (kod, cari_kodu)) WITHOUT ROWID',
  );
  engine.run(
    `INSERT OR REPLACE INTO recodings
     SELECT value ->> 'from', ifnull(value ->> 'cari_kodu', ''), value ->> 'to', value ->> 'isNew' FROM json_each(?)`,
    [JSON.stringify(recodings)],
  );
  for (const [table, columns] of Object.entries(masterTables)) {
    if (within && !(within in columns)) continue;
    for (const column of members.filter((it) => it in columns)) {
      const conditions = [
        `o.${column} = r.kod`,
        within && `o.${within} = r.cari_kodu`,
        'id' in columns && '(r.is_new IS NULL OR o.id < 0)',
      ];
      const { changes } = engine.run(
        `UPDATE OR REPLACE ${file}.${table} AS o SET ${column} = ${PARKED} || r.yeni
         FROM recodings r WHERE ${conditions.filter(Boolean).join(' AND ')}`,
      );
      if (changes === 0) continue;
      engine.run(
        `UPDATE OR REPLACE ${file}.${table} SET ${column} = substr(${column}, 2)
         WHERE ${column} >= ${PARKED} AND ${column} < char(2)`,
      );
    }
  }
  engine.run('DROP TABLE temp.recodings');
}

/** Documents that the office has, and whose customer gets another code. */
function* sentTo(engine: Engine, recodings: RecodingsByCode, file: string) {
  const customers = [...recodings.values()].filter(({ isNew }) => !isNew);
  const rows = engine.rows<{ id: number; code: string; cari_adi: string | null }>(
    `SELECT id, evrakCariKodu AS code, coalesce(${READABLE_DETAIL} ->> '$.cari_adi',
       ${READABLE_DETAIL} ->> '$.satis.cari_adi') AS cari_adi
     FROM ${file}.doc2 WHERE NOT (${UNSENT}) AND evrakCariKodu IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(customers.map(({ from }) => from))],
  );
  for (const { id, code, cari_adi } of rows) {
    const recoding = recodings.get(keyOf(code));
    if (recoding && !isAnothers(recoding, folded(cari_adi))) yield { id, recoding };
  }
}

/** What the office has stays as it went up, but its row knows whom it is about. */
function recodeSent(engine: Engine, recodings: RecodingsByCode, file: string): void {
  for (const { id, recoding } of sentTo(engine, recodings, file)) {
    engine.run(`UPDATE ${file}.doc2 SET evrakCariKodu = ? WHERE id = ?`, [recoding.to, id]);
  }
}

/** In what a document file holds. */
export function recodeInDocuments(
  engine: Engine,
  name: RegisterName,
  recodings: readonly Recoding[],
  file = 'documents',
): void {
  const all = byCode(recodings);
  changeWaiting(engine, (value) => recodeIn(value, registers[name], all), { file });
  if (name !== 'customers') return;
  recodeSent(engine, all, file);
  engine.run(
    `UPDATE ${file}.doc2
     SET evrakCariKodu = ifnull(evrakDetay ->> '$.cari_kodu', evrakDetay ->> '$.satis.cari_kodu')
     WHERE evrakAktarimDurum <> ${EVRAK_AKTARIM_DURUM.AKTARILDI}
       AND evrakCariKodu IN (SELECT value FROM json_each(?)) AND json_valid(evrakDetay)`,
    [JSON.stringify(recodings.map(({ from }) => from))],
  );
}

/** A change that is over stays over under the new code: a backup of before it is recoded, too. */
function recodeOver(engine: Engine, register: Register, recodings: readonly Recoding[]): void {
  const all = byCode(recodings.filter(({ isNew }) => !isNew));
  const moved = Object.values<ChangeQueue>(queues).flatMap((queue) =>
    engine
      .rows<{ ad: string; zaman: number }>('SELECT ad, zaman FROM bitenler WHERE ad GLOB ?', [
        `${queue.key}:*`,
      ])
      .flatMap(({ ad, zaman }) => {
        const record = identified(queue, ad);
        return recodeIn(record, register, all) ? [{ ad, to: overName(queue, record), zaman }] : [];
      }),
  );
  for (const { ad } of moved) engine.run('DELETE FROM bitenler WHERE ad = ?', [ad]);
  for (const { to, zaman } of moved) {
    engine.run(
      `INSERT INTO bitenler (ad, zaman) VALUES (?, ?)
       ON CONFLICT (ad) DO UPDATE SET zaman = max(zaman, excluded.zaman)`,
      [to, zaman],
    );
  }
}

/** Its card is still there. */
const isOwned = ({ unlessNamed }: Recoding): boolean => unlessNamed === undefined;

/** The two files of an opened backup follow the cards that have been recoded since. */
export function recodeBackup(
  engine: Engine,
  { master, documents }: Readonly<Record<'master' | 'documents', string>>,
): void {
  const steps = new Map<string, [RegisterName, Recoding[]]>();
  for (const { recoded, step } of engine.rows<{ recoded: string; step: number }>(
    recodingsSince(documents),
  )) {
    const [name, recoding]: [RegisterName, Recoding] = JSON.parse(recoded);
    const [, recodings] = steps.get(`${step} ${name}`) ?? [name, []];
    steps.set(`${step} ${name}`, [name, [...recodings, recoding]]);
  }
  for (const [name, recodings] of steps.values()) {
    recodeRows(engine, registers[name], recodings.filter(isOwned), master);
    recodeInDocuments(engine, name, recodings, documents);
  }
}

/** The suspended invoice and the day's summary. */
const storedValues = (engine: Engine): { key: string; value: string }[] =>
  engine
    .rows<{ key: string; value: string }>(
      `SELECT key, value FROM main.storage WHERE key = '${ASKIDA_FATURA}' OR key GLOB '${GUNLUK_OZET}*'`,
    )
    .map(({ key, value }) => ({ key, value: decodeURIComponent(value) }));

/** Those of these recodings that change anything in the documents and the values beside them. */
function effective(engine: Engine, name: RegisterName, all: readonly Recoding[]): Recoding[] {
  if (all.length === 0) return [];
  const recodings = byCode(all);
  const found = new Set<Recoding>();
  const look = (text: unknown) =>
    visit(parsePayload(text), registers[name], recodings, (_record, _member, it) => found.add(it));
  for (const [table, column, waits] of PLACES) {
    const rows = engine.rows<{ text: string }>(
      `SELECT ${column} AS text FROM ${table} WHERE ${waits}`,
    );
    for (const { text } of rows) look(text);
  }
  for (const { value } of storedValues(engine)) look(value);
  if (name === 'customers') {
    for (const { recoding } of sentTo(engine, recodings, 'documents')) found.add(recoding);
  }
  return [...found];
}

export function recodeCards(
  engine: Engine,
  name: RegisterName,
  asked: readonly Recoding[],
): Recoded {
  const register: Register = registers[name];
  const owned = asked.filter(isOwned);
  const gone = asked.filter((it) => !isOwned(it));
  const recodings = [...owned, ...effective(engine, name, gone)];
  const all = byCode(recodings);
  const values: Record<string, string> = {};
  if (recodings.length === 0) return { register: name, recodings, values };
  engine.run(noteRecodings('documents'), [name, JSON.stringify(recodings)]);
  // Whatever still names a gone card is its own: others come only after the next of its code.
  recodeRows(engine, register, recodings);
  recodeOver(engine, register, owned);
  for (const table of [register.table, `${register.table}_Guid`]) {
    noteChangedRows(
      engine,
      table,
      owned.map(({ to }) => to),
    );
  }

  recodeInDocuments(engine, name, recodings);
  for (const { key, value } of storedValues(engine)) {
    const changed = changedText(value, (it) => recodeIn(it, register, all));
    if (changed === undefined) continue;
    values[key] = changed;
    engine.run('UPDATE main.storage SET value = ? WHERE key = ?', [
      encodeURIComponent(changed),
      key,
    ]);
  }
  return { register: name, recodings, values };
}

/** Whether something that waits here, or is in progress, names a card of this code. */
export const isCodeNamed = (engine: Engine, register: Register, code: string): boolean =>
  PLACES.some(([table, column, waits]) =>
    engine
      .rows<{ text: string }>(
        `SELECT ${column} AS text FROM ${table} WHERE (${waits}) AND instr(${column}, ?)`,
        [JSON.stringify(code).slice(1, -1)],
      )
      .some(({ text }) =>
        isNamedIn(parsePayload(text), register, byCode([{ from: code, to: '' }])),
      ),
  );
