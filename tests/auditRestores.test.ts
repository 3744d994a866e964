/*
 * Takes backups of a device at random moments, restores them later in one of four places, and
 * checks that what ended in the meantime stays ended and what still waited is there. `waiting` is
 * what the audit expects on the device, and `over` what was sent, settled or dropped; the steps
 * change them along with the real store. `restoreOne` reckons the new `waiting` from the backup's
 * own and from what is over. `check` compares store, office and audit after each step, and the
 * walk ends with `finish`, which sends everything and finds what was lost.
 */
import { expect, test, vi } from 'vitest';
import { openTestOffice } from '../peers/backOffice/testOffice';
import type { DepoSayimDocument } from '../src/document/count';
import { BaseDocument } from '../src/document/document';
import { cash, stock } from '../src/document/fixture';
import { O_EVRAK_TIPI } from '../src/domain/enums';
import { storedKinds } from '../src/domain/storedKinds';
import { layOver } from '../src/domain/user';
import { backupOf } from '../src/flow/draftBackup';
import { reopen } from '../src/flow/edit';
import { begin, complete, type Fields } from '../src/flow/fixture';
import { resumeDraft } from '../src/flow/interrupted';
import type { Kind, OpenDocument } from '../src/flow/kind';
import { deleteDocument } from '../src/flow/remove';
import { collection } from '../src/kinds/payments/collection';
import { sale } from '../src/kinds/sales/sale';
import { count } from '../src/kinds/warehouse/count/count';
import { addressesOf, deleteAddress, insertAddress } from '../src/store/customers/addresses';
import { addCard, type Card, cardOf, changeCard } from '../src/store/customers/cards';
import { db } from '../src/store/databases';
import { closingSettled, noteClosing, openClosings } from '../src/store/documents/closings';
import { interruptedBackups, interruptedDraft } from '../src/store/documents/draftBackups';
import { notePayment, openPayments, paymentDropped } from '../src/store/documents/paymentJournal';
import { EVRAK_AKTARIM_DURUM } from '../src/store/documents/row';
import { countUnsentWork } from '../src/store/documents/waiting';
import type { CardRecord } from '../src/store/stock/cardRecord';
import { addStockCard } from '../src/store/stock/cards';
import { uploadAll } from '../src/sync/upload/upload';
import {
  type BackedUp,
  backUp,
  download,
  host,
  openDevice,
  restore,
  signInAgain,
} from './audit/device';
import { VAN } from './audit/goodsLedger';
import { rounds, type Step, walk } from './audit/walk';

/*
 * Random days on which a backup is restored later: nothing that was over by then is done again or undone, and
 * nothing that still waited is lost.
 */

const STEPS = 30;
const HOUR = 3_600_000;

vi.mock('../src/ui/waiting', () => ({ covered: (work: () => unknown) => work() }));
vi.mock('../src/ui/dialogs', () => ({ showAlert: async () => {}, askConfirm: async () => true }));
vi.mock('../src/platform/tab', () => ({ guardPage: vi.fn(), onHidden: vi.fn() }));
vi.mock('../src/platform/secrets', () => ({
  writeSecret: async () => {},
  readSecret: async () => undefined,
}));
vi.mock('../src/platform/files', () => ({ downloadFiles: async () => {} }));

const { office, wholesaler, signIn } = await openTestOffice();
const [first, second] = wholesaler.rows('CARI_HESAPLAR').map((it) => String(it.cari_kodu));
const CUSTOMERS = [String(first), String(second)];
const ITEM = String(wholesaler.rows('STOKLAR').find((it) => !it.stok_renk_kodu)?.stok_kodu);

/** What waits on the device, as its user knows it. */
interface Waiting {
  /** By their uuid. */
  documents: ReadonlyMap<string, Made>;
  /** E-mail addresses by customer, and new cards and addresses by what they are marked with. */
  changes: ReadonlyMap<string, string>;
  /**
   * Both sets hold names that `next` made. They get a second member only through a restore, which
   * joins two states.
   */
  closings: ReadonlySet<string>;
  payments: ReadonlySet<string>;
}
interface Made {
  /**
   * The id at the time of storing. `changeable` puts the present one in its place, since it finds
   * the document by its uuid.
   */
  id: number;
  kind: Kind;
  sira_no: string;
  /** The customer, by his code or by the mark of one who was new. */
  buyer: string;
}

/**
 * Shared by all runs. A backup keeps the value of `waiting` itself and no copy, so a step has to
 * make new maps and sets and must never alter the old ones.
 */
const NOTHING: Waiting = {
  documents: new Map(),
  changes: new Map(),
  closings: new Set(),
  payments: new Set(),
};
let waiting = NOTHING;
/** What has ended, in whatever way: sent, settled or dropped. */
let over: Set<string>;
/** When a thing's change has last reached the office. */
let changedThere: Map<string, number>;
/** E-mail addresses that something newer has replaced in the office. */
let replaced: Set<string>;
let mails: Map<string, string>;
let backups: { backup: BackedUp; held: Waiting; at: number }[];
/** A count that stands in its editor. */
let counting: OpenDocument<DepoSayimDocument> | undefined;
/** Numbers that deletes have given back. */
let free: string[];
/**
 * Serves names and order at once: `changedThere` and the `at` of a backup hold values of it, so it
 * must only go up, also from one run to the next.
 */
let last = 0;
/**
 * The closing sign ends the number: `unseenThere` looks for marks in plain text, and 'M#1#' is not
 * found in 'M#12#', as 'M#1' would be.
 */
const next = (kind: string): string => `${kind}#${++last}#`;

const without = <K, V>(map: ReadonlyMap<K, V>, key: K) =>
  new Map([...map].filter(([it]) => it !== key));
const withAll = <K, V>(map: ReadonlyMap<K, V>, ...entries: [K, V][]) =>
  new Map([...map, ...entries]);

async function fill({ draft }: OpenDocument, quantity: number): Promise<void> {
  if (draft instanceof BaseDocument) {
    await draft.satirEkle(stock({ stok_kodu: ITEM, depodaki_miktar: 1000 }), quantity);
  } else Object(draft.evrak).islem_listesi.push({ ...cash(quantity), kasa: BOX });
}
const BOX = String(wholesaler.rows('KASA_TANIMLARI')[0]?.kasa_kodu);

async function store(document: OpenDocument, buyer = ''): Promise<string> {
  const id = await complete(document);
  const { uuid = '', sira_no = '' } = document.draft.evrak;
  // A count has no buyer, and the empty text keeps `noteArrivals` from asking for one.
  const made = { id, kind: document.kind as Kind, sira_no: String(sira_no), buyer };
  waiting = { ...waiting, documents: withAll(waiting.documents, [uuid, made]) };
  return uuid;
}

/** Customers who were added on a terminal. A restore may have taken the address of one. */
const newHere = () =>
  db.rows<{ code: string; mark: string }>(
    `SELECT cari_kodu AS code, eposta AS mark FROM CARI_HESAPLAR
     WHERE eposta GLOB 'C#*' AND cari_kodu IN (SELECT cari_kodu FROM CARI_HESAP_ADRESLERI) ORDER BY mark`,
  );

const make: Step = async ({ oneOf, below, say }) => {
  const kind = oneOf([sale, sale, collection] as unknown as Kind[]);
  const fields: Fields = kind === (sale as unknown) ? { depoid: VAN } : {};
  // A number that a deleted sale gave back is typed once more, and `pop` takes it off the list so
  // that no second sale gets it.
  const typed = kind === (sale as unknown) && below(3) === 0 ? free.pop() : undefined;
  if (typed) fields.sira_no = typed;
  // New customers are drawn by their present code but noted by their mark, since the office may
  // give them another code before the sale arrives.
  const buyer = oneOf([...CUSTOMERS.map((code) => ({ code, mark: code })), ...(await newHere())]);
  const document = await begin(kind, fields, buyer.code);
  await fill(document, 1 + below(5));
  const uuid = await store(document, buyer.mark);
  say(`makes ${kind.stored.tip} ${uuid}${typed ? ` as ${typed}` : ''} for ${buyer.mark}`);
};

/** What the device still lets him change. */
async function changeable(): Promise<[string, Made][]> {
  const rows = await db.rows<{ id: number; uuid: string }>(
    'SELECT id, evrakUUID AS uuid FROM doc2 WHERE evrakAktarimDurum = ? ORDER BY id',
    [EVRAK_AKTARIM_DURUM.AKTARILMADI],
  );
  // A row that the audit doesn't know drops out; `check` notices it, as the two counts then
  // differ.
  return rows.flatMap(({ id, uuid }): [string, Made][] => {
    const made = waiting.documents.get(uuid);
    return made ? [[uuid, { ...made, id }]] : [];
  });
}

const edit: Step = async ({ oneOf, say }) => {
  const [uuid, made] = oneOf(await changeable()) ?? [];
  if (!made) return;
  say(`changes ${uuid}`);
  const document = await reopen(made.kind, made.id);
  await fill(document, 1);
  await complete(document);
};

const remove: Step = async ({ oneOf, say }) => {
  const [uuid = '', made] = oneOf(await changeable()) ?? [];
  if (!made) return;
  say(`deletes ${uuid}`);
  expect(await deleteDocument(made.kind, made.id)).toBeUndefined();
  // A deleted document is not put in `over`: a backup that still holds it brings it back.
  waiting = { ...waiting, documents: without(waiting.documents, uuid) };
  if (made.kind === (sale as unknown)) free.push(made.sira_no);
};

const countGoods: Step = async ({ say }) => {
  // Takes two calls: the first leaves the count open in its editor, the second stores it. Backups
  // taken in between find a draft and no stored document.
  if (!counting) {
    counting = await begin(count);
    backupOf(counting.draft)?.opened({ tip: count.stored.tip });
    await fill(counting, 3);
    await backupOf(counting.draft)?.settledId();
    say(`begins to count ${counting.draft.evrak.uuid}`);
    return;
  }
  const uuid = await store(counting);
  say(`ends the count ${uuid}`);
  counting = undefined;
};

/** At a start, he goes on with what is offered. */
async function goOn(say: (text: string) => void): Promise<void> {
  // The draft from before the restore is no longer the one in the store, so it is given up and
  // only an offered one goes on.
  counting = undefined;
  for (const backup of await interruptedBackups()) {
    const draft = await interruptedDraft(backup);
    if (!draft) continue;
    const { uuid = '' } = draft.evrak;
    say(`is offered ${uuid}`);
    // A new device can't know that a count has ended since, so it may offer it there.
    if (place !== NEW) expect(over, 'it is offered again').not.toContain(uuid);
    counting = await resumeDraft(count, draft);
  }
}

const changeMail: Step = async ({ oneOf, say }) => {
  const code = oneOf(CUSTOMERS);
  const eposta = next('M');
  const card = { ...((await cardOf(code)) as Card), eposta };
  // One change of a card waits at a time.
  if (await changeCard(card, new Set(['eposta']))) return;
  say(`makes the mail of ${code} ${eposta}`);
  waiting = { ...waiting, changes: withAll(waiting.changes, [code, eposta]) };
};
const officeChangesMail: Step = async ({ oneOf, say }) => {
  const cari_kodu = oneOf(CUSTOMERS);
  const eposta = next('M');
  say(`Office makes the mail of ${cari_kodu} ${eposta}`);
  // `waiting` stays as it is: a mail that the device still has to send must replace this one when
  // it arrives.
  office.change({ change: 'row', table: 'CARI_HESAPLAR', row: { cari_kodu, eposta } });
};

/**
 * Tells how to know a card that was added here: the letter that its mark begins with, the field
 * that holds its code, the one that holds the mark, and the name, which equals the mark until the
 * office changes it.
 */
const CARDS = {
  CARI_HESAPLAR: { kind: 'C', code: 'cari_kodu', mark: 'eposta', name: 'cari_adi' },
  CARI_HESAP_ADRESLERI: { kind: 'A', code: 'adres_no', mark: 'fax', name: 'adres' },
  STOKLAR: { kind: 'I', code: 'stok_kodu', mark: 'stok_ana_grup_kodu', name: 'stok_adi' },
} as const;
type Table = keyof typeof CARDS;
const TABLES = Object.keys(CARDS) as Table[];
const rowsOf = (table: Table) => wholesaler.rows(table) as Record<string, string | number | null>[];

/** What a terminal adds is known by a mark that nobody changes. */
const isAdded = ({ kind, mark }: (typeof CARDS)[Table], row: object): boolean =>
  String(Object(row)[mark]).startsWith(`${kind}#`);

const added = (mark: string) => {
  waiting = { ...waiting, changes: withAll(waiting.changes, [mark, mark]) };
};
const addressOf = (mark: string) => ({ adres: mark, tel: '', fax: mark, konumx: '0', konumy: '0' });

const addCustomer: Step = async ({ say }) => {
  const mark = next('C');
  // `last` is read before `home` takes the next value, so the code has the number of the mark:
  // 'C#7#' gets 'YENI7', and its address is 'A#8#'.
  const card = { cari_kodu: `YENI${last}`, cari_adi: mark, vergi_dairesi: '', vergi_numarasi: '' };
  const home = next('A');
  say(`adds ${mark}, at ${home}`);
  expect(await addCard({ ...card, eposta: mark }, addressOf(home))).toBe(true);
  for (const it of [mark, home]) added(it);
};
const addAddress: Step = async ({ oneOf, say }) => {
  const mark = next('A');
  const code = oneOf(CUSTOMERS);
  say(`adds ${mark} to ${code}`);
  await insertAddress(db, code, addressOf(mark));
  added(mark);
};
const addItem: Step = async ({ say }) => {
  const mark = next('I');
  say(`adds ${mark}`);
  const card = { stok_kodu: `YENI${last}`, stok_adi: mark, birim1_adi: 'ADET', fiyat: 3 };
  const item = { ...card, stok_ana_grup_kodu: mark } as CardRecord;
  expect(await addStockCard(item)).toBeUndefined();
  added(mark);
};
/** Once: nobody could know a card again that has another name and another code. */
const officeTakesOver: Step = async ({ oneOf, below, say }) => {
  const table = oneOf(TABLES);
  const { code, mark, name } = CARDS[table];
  // Completing the name or giving a code that begins with OFIS ends this state, so a card is
  // changed at most once.
  const isUntouched = (row: ReturnType<typeof rowsOf>[number]) =>
    row[name] === row[mark] && !String(row[code]).startsWith('OFIS');
  const row = oneOf(rowsOf(table).filter((it) => isAdded(CARDS[table], it) && isUntouched(it)));
  if (!row) return;
  if (table === 'CARI_HESAP_ADRESLERI' || below(2) === 0) {
    say(`Office completes the name of ${row[mark]}`);
    const { cari_kodu = null } = row;
    const which = { [code]: row[code] ?? null, ...(code === 'adres_no' && { cari_kodu }) };
    office.change({ change: 'row', table, row: { ...which, [name]: `${row[mark]} LTD` } });
  } else {
    say(`Office gives ${row[mark]} another code`);
    const [from, to] = [String(row[code]), `OFIS${++last}`];
    office.change({ change: 'recode', table, from, to });
  }
};
const removeAddress: Step = async ({ oneOf, say }) => {
  const code = oneOf(CUSTOMERS);
  const address = oneOf((await addressesOf(code)).filter(({ fax }) => fax.startsWith('A#')));
  if (!address) return;
  say(`deletes ${address.fax} of ${code}`);
  // An address that the office knows waits as a deletion, written as an empty value. One that it
  // doesn't know was only an addition, which is dropped with nothing to send.
  const isKnown = await deleteAddress(address);
  const changes = without(waiting.changes, address.fax);
  const gone: [string, string][] = isKnown ? [[address.fax, '']] : [];
  waiting = { ...waiting, changes: withAll(changes, ...gone) };
};

const close: Step = async ({ oneOf, say }) => {
  const siparis = oneOf([...waiting.closings]);
  // With a closing open it is settled, otherwise a new one is noted. What is settled goes into
  // `over`, so a restore on this device must not bring it back.
  if (siparis) {
    say(`has closed ${siparis}`);
    const { sql, args } = closingSettled(siparis);
    await db.run(sql, args);
    over.add(siparis);
    const closings = new Set(waiting.closings);
    closings.delete(siparis);
    waiting = { ...waiting, closings };
  } else {
    const order = next('order');
    say(`closes ${order}`);
    await noteClosing({ siparis: order, tur: 'code', evrak: {} });
    waiting = { ...waiting, closings: new Set([order]) };
  }
};
const pay: Step = async ({ oneOf, say }) => {
  const uuid = oneOf([...waiting.payments]);
  if (uuid) {
    say(`finds ${uuid} unpaid`);
    const { sql, args } = paymentDropped(uuid);
    await db.run(sql, args);
    over.add(uuid);
    const payments = new Set(waiting.payments);
    payments.delete(uuid);
    waiting = { ...waiting, payments };
  } else {
    const payment = next('payment');
    say(`asks for ${payment}`);
    const evrak = { cari_kodu: 'nobody' };
    await notePayment(O_EVRAK_TIPI.SATIS, { uuid: payment, purpose: 'invoice', amount: 1, evrak });
    waiting = { ...waiting, payments: new Set([payment]) };
  }
};

const tips = [...storedKinds.keys()];
/** The changes that the office lacks. */
function unseenThere(): ReadonlyMap<string, string> {
  // Searches the text of all three tables. A change with a value is there when the value is; a
  // deletion, with '' as its value, when the key is gone.
  const cards = JSON.stringify(TABLES.map(rowsOf));
  const isThere = ([key, value]: [string, string]) =>
    value ? cards.includes(value) : !cards.includes(key);
  return new Map([...waiting.changes].filter((it) => !isThere(it)));
}
async function send(): Promise<void> {
  await uploadAll();
  await noteArrivals();
  const left = await unseenThere();
  // What has just arrived is stamped with the present `last`, which `restoreOne` compares with the
  // age of a backup.
  for (const key of waiting.changes.keys()) if (!left.has(key)) changedThere.set(key, last);
  waiting = { ...waiting, changes: left };
}
const upload: Step = async ({ below, oneOf, say }) => {
  const isLost = below(4) === 0;
  const veri_tipi = oneOf([17, 17, 0, 2, 5]);
  say(`sends${isLost ? `, and hears nothing of ${veri_tipi}` : ''}`);
  const fault = { kind: 'drop-after', method: 'pelmor_veri_gonder_v2', veri_tipi } as const;
  if (isLost) office.misbehave([fault]);
  await send();
  // Clears a fault that has not struck, so that it can't hit a later step.
  office.change({ change: 'no-fault' });
};
const receive: Step = async ({ say }) => {
  say('downloads');
  await download();
};

/** What has come to the office is over. */
async function noteArrivals(): Promise<void> {
  for (const { uuid, evrak } of office.received()) {
    const buyer = waiting.documents.get(uuid)?.buyer;
    if (buyer) {
      const row = rowsOf('CARI_HESAPLAR').find((it) => it.cari_kodu === evrak.cari_kodu);
      // `buyer` is a code for the two known customers and a mark for a new one, so either field
      // may match.
      expect([row?.eposta, row?.cari_kodu], `${uuid} is booked on another`).toContain(buyer);
    }
    over.add(uuid);
    waiting = { ...waiting, documents: without(waiting.documents, uuid) };
  }
}

const takeBackup: Step = async ({ say }) => {
  say(`backup ${backups.length}`);
  // Moves the count on, so that what arrived before this backup is older than it. If a key arrived
  // at 5 and the backup is at 6, a change of it held in the backup is a later one and still waits.
  // If it arrives at 6 or after, that change is over.
  last += 1;
  backups.push({ backup: await backUp(), held: waiting, at: last });
};

const NEW = 'on a new device';
const PLACES = {
  'on the same device': async () => {},
  'after a sign-out': () => signInAgain(),
  'under another address': () =>
    signInAgain(
      host().startsWith('l')
        ? host().replace('localhost', '127.0.0.1')
        : host().replace('127.0.0.1', 'localhost'),
    ),
  [NEW]: openDevice,
};
type Place = keyof typeof PLACES;
let place: Place;

const restoreOne: Step = async ({ oneOf, say }) => {
  const chosen = oneOf(backups);
  if (!chosen) return;
  const { backup, held, at } = chosen;
  say(`restores backup ${backups.indexOf(chosen)} ${place}`);
  await PLACES[place]();
  const sent = new Set(office.received().map(({ uuid }) => uuid));
  // On a new device, only what the office has is over. A closing or payment that was settled on
  // the old device may come back there.
  const isOver = (name: string) => over.has(name) && (place !== NEW || sent.has(name));
  // Another device can't know what this one has done since.
  if (place === NEW) waiting = NOTHING;
  await restore(backup);
  await noteArrivals();
  const came = office.received().filter(({ uuid }) => !sent.has(uuid));
  expect(
    came.filter(({ uuid }) => !waiting.documents.has(uuid)).map(({ uuid }) => uuid),
    'what came back was sent unasked',
  ).toEqual([]);
  // Documents and changes are those of the backup, without what has ended since. Closings and
  // payments are joined with those that the device still had. A held change counts as ended once
  // its key has reached the office at or after the backup.
  waiting = {
    documents: new Map([...held.documents].filter(([uuid]) => !isOver(uuid))),
    changes: new Map([...held.changes].filter(([key]) => (changedThere.get(key) ?? 0) < at)),
    closings: new Set([...waiting.closings, ...held.closings].filter((it) => !isOver(it))),
    payments: new Set([...waiting.payments, ...held.payments].filter((it) => !isOver(it))),
  };
  // A document that was deleted after the backup is back, and with it its number, which must not
  // be typed again.
  const taken = new Set(Array.from(waiting.documents.values(), ({ sira_no }) => sira_no));
  free = free.filter((it) => !taken.has(it));
  await goOn(say);
};

async function check(): Promise<void> {
  await noteArrivals();
  const received = office.received();
  const wrong = received.filter(({ altered, sameNumber }) => altered || sameNumber);
  const wrongs = wrong.map(({ uuid }) => uuid);
  // On a new device such documents are let pass: it can't know what was sent or numbered after the
  // backup.
  if (place !== NEW) expect(wrongs, 'altered, or its number given twice').toEqual([]);
  const open = new Set((await changeable()).map(([uuid]) => uuid));
  const rows = await db.rows<{ uuid: string }>(
    'SELECT evrakUUID AS uuid FROM doc2 WHERE evrakAktarimDurum = ?',
    [EVRAK_AKTARIM_DURUM.AKTARILMADI],
  );
  expect(
    rows.filter(({ uuid }) => over.has(uuid)),
    'the office has it',
  ).toEqual([]);
  // Each unsent row must be one that the audit expects. A document that is missing shows only in
  // `finish`.
  expect(open.size).toBe(rows.length);
  expect(new Set((await openClosings()).map(({ siparis }) => siparis))).toEqual(waiting.closings);
  const payments = await openPayments(O_EVRAK_TIPI.SATIS);
  expect(new Set(payments.map(({ uuid }) => uuid))).toEqual(waiting.payments);
  for (const row of wholesaler.rows('CARI_HESAPLAR')) {
    const [code, eposta] = [String(row.cari_kodu), String(row.eposta)];
    // When 'M#3#' gives way to 'M#8#', the first is an old one for good; a restored change that
    // sent it again would fail here.
    const before = mails.get(code);
    if (before !== undefined && before !== eposta) replaced.add(before);
    mails.set(code, eposta);
    if (eposta) expect(replaced, `the mail of ${code} is an old one again`).not.toContain(eposta);
  }
  // A card that was booked twice would stand in the office with one mark in two rows.
  const marks = TABLES.flatMap((table) =>
    rowsOf(table).flatMap((row) => (isAdded(CARDS[table], row) ? [row[CARDS[table].mark]] : [])),
  );
  expect(marks, 'made twice').toEqual([...new Set(marks)]);
}

/**
 * In whole hundredths, so that sums built in another order agree: 0.1 + 0.2 and 0.3 both give 30.
 */
const figures = (rows: readonly object[], key: string, value: string) =>
  Object.fromEntries(
    rows
      .filter((row) => CUSTOMERS.includes(Object(row)[key]))
      .map((row) => [Object(row)[key], Math.round(Object(row)[value] * 100)]),
  );

const finish: Step = async ({ say }) => {
  say('sends and downloads all');
  // Noted before sending, as `noteArrivals` takes away what arrives.
  const documents = [...waiting.documents.keys()];
  // What names a card by a code that it has no more is refused until the device has heard of the next.
  for (let n = 0; n < 2; n++) {
    await send();
    await download();
  }
  expect(await countUnsentWork(tips)).toEqual({ waiting: 0, refused: 0 });
  const arrived = new Set(office.received().map(({ uuid }) => uuid));
  expect(
    documents.filter((uuid) => !arrived.has(uuid)),
    'lost',
  ).toEqual([]);
  expect([...waiting.changes], 'lost').toEqual([]);
  expect(
    figures(await db.rows('SELECT cari_kodu, bakiye FROM CARI_HESAPLAR'), 'cari_kodu', 'bakiye'),
  ).toEqual(figures(wholesaler.rows('CARI_HESAPLAR'), 'cari_kodu', 'bakiye'));
};

/**
 * Their order counts, as `where` goes by index: seed 6 gives 0 + 2 * 1 = 2, another address, and
 * seed 7 gives 3, a new device.
 */
const places = Object.keys(PLACES) as Place[];
/** Each place under each accounting system. */
const DAYS = rounds(2).map((it) => ({
  ...it,
  where: places[((it.seed % 2) + 2 * Math.floor(it.seed / 6)) % places.length] as Place,
}));
test.each(DAYS)(
  'what is over stays over: $seed, $system, $where',
  async ({ seed, system, where }) => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-02 08:00') });
    office.reset();
    const sakla = Math.floor(seed / places.length) % 2 === 0 ? 0 : 5;
    const set = {
      evrak_kaydet_ve_gonder: 0,
      gonderilen_evraklari_sakla: sakla,
      yetki_risklimiti: 0,
    };
    office.change({ change: 'user', set });
    signIn(system);
    await openDevice();
    layOver({ is_earsiv: 0 });
    [over, replaced, changedThere, mails] = [new Set(), new Set(), new Map(), new Map()];
    [backups, free, counting] = [[], [], undefined];
    [waiting, place] = [NOTHING, where];
    // On a new device these are left out and the additions stand in the list twice, since the old
    // device's later changes can't be known there.
    const changes = [changeMail, officeChangesMail, removeAddress];
    const additions = [addCustomer, addAddress, addItem, officeTakesOver, officeTakesOver];
    const steps = [
      ...additions,
      ...[make, make, make, edit, remove, countGoods, countGoods, close, pay],
      ...(place === NEW ? additions : changes),
      ...[upload, upload, receive, takeBackup, takeBackup, restoreOne, restoreOne],
    ];
    const later =
      (step: Step): Step =>
      (walker) => {
        vi.advanceTimersByTime(HOUR / 10);
        return step(walker);
      };
    // The first 30 calls draw a step, and the last, which finds 0 here, runs `finish`; hence STEPS
    // + 1 below.
    let left = STEPS;
    const day: Step = (walker) => later(left-- > 0 ? walker.oneOf(steps) : finish)(walker);
    await walk(seed, STEPS + 1, [day], check);
    vi.useRealTimers();
  },
);
