/*
 * Lets documents of many kinds, a vehicle desk and a marketplace take numbers in random order, and
 * checks each number when it is given. `highest` says what the next of a series has to be and
 * `taken` which numbers are in use; the audit keeps both itself and does not read them back from
 * the device. Uploads, downloads, purges and sign-outs come between and leave the two as they are,
 * so a counter that such a step loses shows at the next number. After the walk the office's own
 * record is searched for numbers that came twice.
 */
import { expect, test, vi } from 'vitest';
import { openTestOffice } from '../peers/backOffice/testOffice';
import { BaseDocument } from '../src/document/document';
import type { Draft } from '../src/document/draft';
import { cash, header, stock } from '../src/document/fixture';
import { EVRAK_SERI_TIP, type O_EVRAK_TIPI } from '../src/domain/enums';
import type { Header } from '../src/domain/evrak';
import type { PaymentEntry } from '../src/domain/payments';
import { storedAs, storedKinds } from '../src/domain/storedKinds';
import { layOver } from '../src/domain/user';
import { headerRecord, newHeader } from '../src/entry/header';
import { reopen } from '../src/flow/edit';
import { begin, complete } from '../src/flow/fixture';
import { deleteDocument } from '../src/flow/remove';
import { storeHeader } from '../src/flow/store';
import { nextOf } from '../src/kinds/sales/eDocuments';
import { joined, storeChanges } from '../src/store/changes';
import { db } from '../src/store/databases';
import {
  isElectronic,
  nextDocumentNumber,
  nextNumber,
  usedDocumentNumber,
  usedNumber,
} from '../src/store/documents/counters';
import { leaveEditor, saveDocument } from '../src/store/documents/documents';
import { gonderilenEvraklariSil } from '../src/store/documents/purge';
import { EVRAK_AKTARIM_DURUM, type StorableEvrak } from '../src/store/documents/row';
import { DB_TABLES } from '../src/store/import/dataSets';
import { wipePelmorData } from '../src/store/import/wipe';
import { openMemoryStore } from '../src/store/memoryStore';
import { loadCachedData } from '../src/store/referenceCache';
import { setUpDatabases } from '../src/store/schema/setUp';
import { downloadData } from '../src/sync/download/download';
import { veri_gonder_tt } from '../src/sync/upload/documentUpload';
import { NUMBERED, type Numbered } from './audit/numbered';
import { withHalfBad } from './audit/trouble';
import { rounds, type Step, walk } from './audit/walk';

/*
 * Random days across New Year. A proposed number is the one after the highest of its series; one that was typed
 * is kept, or refused where a document has it. So none comes twice, and only deleted documents and typed jumps
 * leave gaps.
 */

const STEPS = 60;
const HOUR = 3_600_000;

vi.mock('../src/ui/waiting', () => ({ covered: (work: () => unknown) => work() }));
vi.mock('../src/ui/dialogs', () => ({
  showAlert: async () => {},
  ask: async () => 0,
  askConfirm: async () => true,
}));
vi.mock('../src/platform/tab', () => ({ guardPage: vi.fn() }));
vi.mock('../src/platform/secrets', () => ({ writeSecret: async () => {} }));
vi.mock('../src/platform/files', () => ({ downloadFiles: async () => {} }));

const { AKTARILDI, AKTARILMADI, BEKLIYOR } = EVRAK_AKTARIM_DURUM;
const { office, wholesaler, signIn } = await openTestOffice();
const ITEM = String(wholesaler.rows('STOKLAR')[0]?.stok_kodu);
const CUSTOMER = String(wholesaler.rows('CARI_HESAPLAR')[0]?.cari_kodu);

interface Entry {
  id: number;
  what: Numbered;
  evrak: StorableEvrak & { sayim_evrak_no?: unknown };
}
let entries: Entry[] = [];
/** The highest number of each series, and of each prefix of document numbers. */
let highest = new Map<string, number>();
/** The numbers that documents have, or had when they went to the office. */
let taken = new Set<string>();

/**
 * `Number` brings typed and stored forms together: '0012' and 12 both give the same key.
 */
const numberIn = (seri: unknown, sira: unknown): string => `${seri} ${Number(sira)}`;

/** Every number of a document, as series and number. */
function numbersOf({ evrak }: Pick<Entry, 'evrak'>): [string, number][] {
  const { seri_no, sira_no, iade_seri, iade_sira_no, tahsilat, belge_no = '' } = evrak;
  // A document number ends in nine digits, and what precedes them is taken as its series:
  // 'EAR2026000000012' counts as 12 of 'EAR2026'. A count has no series of its own and gets the
  // name 'count'.
  const numbers: [unknown, unknown][] = [
    [seri_no, sira_no],
    [iade_seri, iade_sira_no],
    [tahsilat?.seri_no, tahsilat?.sira_no],
    [belge_no.slice(0, -9), belge_no.slice(-9)],
    [evrak.sayim_evrak_no && 'count', evrak.sayim_evrak_no],
  ];
  return numbers.filter(([seri]) => seri).map(([seri, sira]) => [String(seri), Number(sira)]);
}

function book(seri: string, sira: number): void {
  // A typed number can lie below the highest: after 12, a typed 9 is taken but the next is still
  // 13.
  highest.set(seri, Math.max(highest.get(seri) ?? 0, sira));
  taken.add(numberIn(seri, sira));
}

/** Each of these has to be the next of its series. */
function bookNext(numbered: Pick<Entry, 'evrak'>): void {
  for (const [seri, sira] of numbersOf(numbered)) {
    expect(numberIn(seri, sira)).toBe(numberIn(seri, (highest.get(seri) ?? 0) + 1));
    // Booked inside the loop, so two numbers of one series in the same document have to follow
    // each other.
    book(seri, sira);
  }
}

/** By their uuid: an id can be that of a document which has been sent and deleted. */
async function inState(durum: number): Promise<Entry[]> {
  const rows = await db.rows<{ evrakUUID: string }>(
    'SELECT evrakUUID FROM doc2 WHERE evrakAktarimDurum = ?',
    [durum],
  );
  return entries.filter(({ evrak }) => rows.some(({ evrakUUID }) => evrakUUID === evrak.uuid));
}

async function begun({ kind, fields, isPlanned }: Numbered, typed?: number) {
  if (!isPlanned)
    return begin(kind, { ...fields, ...(typed && { sira_no: String(typed) }) }, CUSTOMER);
  const number = headerRecord(await newHeader(kind.start.layout));
  const draft = kind.open({ ...header({ depoid: '1', cari_kodu: CUSTOMER }), ...number }, {});
  return { kind, draft };
}

async function fill(draft: Draft, comesBack: boolean): Promise<void> {
  const evrak: Header & { islem_listesi?: PaymentEntry[] } = draft.evrak;
  evrak.islem_listesi?.push(cash(5));
  if (!(draft instanceof BaseDocument)) return;
  await draft.satirEkle(stock({ stok_kodu: ITEM }), 2);
  if (comesBack) await draft.satirEkle(stock({ stok_kodu: ITEM, tmp_girilen_fiyat: '9' }), -1);
}

const make: Step = async ({ oneOf, below, say }) => {
  const what = oneOf(NUMBERED);
  const isElectronic = below(3) === 0;
  // Has to come before `newHeader`, which is asked under these settings for the series that the
  // page would show.
  layOver({ is_earsiv: Number(isElectronic), is_eirsaliye: Number(isElectronic) });
  const { seri_no } = (await newHeader(what.kind.start.layout)).values;
  // A return of sold goods has a series that its page does not show.
  const canType = seri_no !== '' && !what.isPlanned && !isElectronic && what.name !== 'return';
  const isTyped = canType && below(4) === 0;
  // Aims around the next number: with 20 as the highest, a draw of 0 gives 24 and so a gap, 3
  // gives the next, 21, and 10 gives 14, which is refused if a document has it.
  const typed = isTyped ? Math.max(1, (highest.get(seri_no) ?? 0) + 4 - below(12)) : undefined;
  say(`${what.name}${isElectronic ? ', electronic' : ''}${typed ? `, typed ${typed}` : ''}`);
  if (typed && taken.has(numberIn(seri_no, typed))) {
    await expect(begun(what, typed)).rejects.toThrow('başka bir evrakta');
    return;
  }
  const document = await begun(what, typed);
  await fill(document.draft, what.name === 'sale' && below(3) === 0);
  const id = await complete(document);
  const entry: Entry = { id, what, evrak: document.draft.evrak };
  for (const [seri, sira] of numbersOf(entry)) {
    const isKept = typed && seri === seri_no;
    expect(numberIn(seri, sira)).toBe(
      numberIn(seri, isKept ? typed : (highest.get(seri) ?? 0) + 1),
    );
    book(seri, sira);
  }
  entries.push(entry);
};

/** The vehicle desk stores no documents, but takes its numbers from their counters. */
const atTheDesk: Step = async ({ oneOf, say }) => {
  const key = oneOf([EVRAK_SERI_TIP.SERI_EARSIV, EVRAK_SERI_TIP.SERI_PLANLI_SATIS]);
  const next = await nextNumber(key);
  const belge_no = isElectronic(key) ? await nextDocumentNumber(key, next) : '';
  say(`${next.seri} ${next.sira} at the vehicle desk`);
  bookNext({ evrak: { seri_no: next.seri, sira_no: next.sira, belge_no } });
  // Both counters are stored together; without this the next document would be proposed the same
  // number.
  await storeChanges(joined([usedNumber(key, next), usedDocumentNumber(key, next.seri, belge_no)]));
};

/** An order of the marketplace has ended with a document, and that has gone up at once. */
const atTheMarketplace: Step = async ({ oneOf, say }) => {
  const [kind, seri_kaynak] = oneOf([
    [storedAs.PAZARYERI_SATIS, EVRAK_SERI_TIP.SERI_PAZARYERI_SATIS],
    [storedAs.PAZARYERI_SATIS, EVRAK_SERI_TIP.SERI_EARSIV],
    [storedAs.PAZARYERI_IADE, EVRAK_SERI_TIP.SERI_IADE],
  ] as const);
  const number = await nextOf(seri_kaynak);
  const evrak: StorableEvrak = { ...header({ cari_kodu: CUSTOMER }), ...number, seri_kaynak };
  const id = await saveDocument(kind, evrak);
  // Marked as sent by hand, so that no upload takes it. It gets no entry, since a sent document is
  // neither renumbered nor deleted here.
  await db.run('UPDATE doc2 SET evrakAktarimDurum = ? WHERE id = ?', [AKTARILDI, id]);
  say(`${evrak.seri_no} ${evrak.sira_no} at the marketplace`);
  bookNext({ evrak });
};

const renumber: Step = async ({ oneOf, below, say }) => {
  const entry = oneOf(
    (await inState(AKTARILMADI)).filter(({ evrak }) => !evrak.belge_no && evrak.seri_no),
  );
  if (!entry) return;
  const { what, id, evrak } = entry;
  const seri = String(evrak.seri_no);
  // Shifts the number by a few either way and never below 1: from 10, a draw of 0 gives 6, and a
  // draw of 4 gives 10 again.
  const sira = Math.max(1, Number(evrak.sira_no) + below(9) - 4);
  const [old, number] = [numberIn(seri, evrak.sira_no), numberIn(seri, sira)];
  say(`${old} becomes ${number}`);
  // Not awaited yet, as the next lines expect either a refusal or success. A number that stays the
  // same is in `taken` through the document itself and must pass.
  const stored = storeHeader(await reopen(what.kind, id), { sira_no: String(sira) });
  if (number !== old && taken.has(number)) {
    await expect(stored).rejects.toMatchObject({ reason: 'number' });
    return leaveEditor(id);
  }
  await stored;
  // Deleted before it is booked again, or a number that stayed the same would be lost from
  // `taken`. `highest` does not go down, so a document moved from 12 to 10 leaves 13 as the next.
  taken.delete(old);
  evrak.sira_no = sira;
  book(seri, sira);
};

const remove: Step = async ({ oneOf, say }) => {
  const entry = oneOf(await inState(AKTARILMADI));
  if (!entry) return;
  say(`${numbersOf(entry)} is deleted`);
  expect(await deleteDocument(entry.what.kind, entry.id)).toBeUndefined();
  entries = entries.filter((it) => it !== entry);
  // The numbers can be typed again, but `highest` stays: the next proposal does not fill the gap.
  for (const number of numbersOf(entry)) taken.delete(numberIn(...number));
};

const send = async () => {
  for (const tip of storedKinds.keys()) await veri_gonder_tt(tip as O_EVRAK_TIPI);
};

const upload: Step = async (walker) => {
  const { oneOf, say, below } = walker;
  if (below(2) === 0) {
    say('upload of much that is bad');
    const waiting = [...(await inState(AKTARILMADI)), ...(await inState(BEKLIYOR))];
    const uuids = waiting.map(({ evrak }) => String(evrak.uuid));
    await withHalfBad(office, walker, uuids, send);
    return;
  }
  // A back office never sends back what it has booked.
  const isUnsure = (await inState(BEKLIYOR)).length > 0;
  const kind = oneOf([undefined, 'drop', 'drop-after', isUnsure ? 'drop' : 'refuse'] as const);
  say(`upload${kind ? `, with ${kind}` : ''}`);
  if (kind) office.misbehave([{ kind, method: 'pelmor_veri_gonder_v2' }]);
  await send();
};

/**
 * The counter of a series is a user field that ends in 1, and the name of the series is in the
 * field without it: `seri_satis1` counts for `seri_satis`.
 */
const SERIES = Object.keys(wholesaler.users[0] ?? {}).filter((it) => /^seri_.*1$/.test(it));
const forgetNumbers = () =>
  office.change({ change: 'user', set: Object.fromEntries(SERIES.map((key) => [key, 0])) });

test.each(rounds(8))(
  'no number comes twice, and none is missing: $seed, $system',
  async ({ seed, system }) => {
    // New Year is 64 hours away. `later` moves the clock by drawn hours before each step, so the
    // walk can pass into 2027 while `mali_yil` is still 2026.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-29 08:00') });
    office.reset();
    signIn(system);
    // With an odd seed the office's counters are set to 0 before each download, so a download
    // tells the device nothing of the numbers already given.
    const counts = seed % 2 === 0;
    const set = {
      gonderilen_evraklari_sakla: seed % 3 === 0 ? 0 : 5,
      ...{ mali_yil: 2026, is_efatura: 0, yetki_risklimiti: 0, yetki_limitli_aracyb: 0 },
      ...{ seri_earsiv_belgeno: 'EAR2026', seri_eirsaliye_belgeno: 'EIR2026' },
    };
    office.change({ change: 'user', set });
    // Seeds 2 and 3 share a series, 4 and 5 do not. The counter is copied along with the name,
    // since both pairs of fields then speak of one series.
    if (seed % 4 > 1) {
      // One series for what is sold and for what comes back.
      const { seri_satis = '', seri_satis1 = 0 } = wholesaler.users[0] ?? {};
      office.change({ change: 'user', set: { seri_iade: seri_satis, seri_iade1: seri_satis1 } });
    }
    if (!counts) forgetNumbers();
    const download = async (veri_tipleri: number[]) => {
      if (!counts) forgetNumbers();
      const result = await downloadData({ veri_tipleri, storeTime: true, starter: 'user' });
      expect(result.failure).toBe('');
      await loadCachedData();
    };
    await openMemoryStore();
    await download([]);
    [entries, highest, taken] = [[], new Map(), new Set()];
    for (const key of SERIES) {
      const user: Record<string, unknown> = { ...wholesaler.users[0] };
      // With 'A' in `seri_satis` and 41 in `seri_satis1`, the first number proposed has to be A
      // 42. Prefixes of document numbers are not entered here and begin at 1.
      highest.set(String(user[key.slice(0, -1)]), Number(user[key]));
    }

    const refresh: Step = async ({ say }) => {
      say('download');
      // Once the sent documents are purged, the next number can't be found by looking at them.
      await download([DB_TABLES.KULLANICI_YETKILERI]);
      await gonderilenEvraklariSil();
    };
    const signOut: Step = async ({ say }) => {
      say('signs out and in');
      // `entries`, `highest` and `taken` stay: after the wipe, the numbers must go on where they
      // stood.
      await wipePelmorData();
      await setUpDatabases();
      await download([]);
    };
    const often = [make, make, make, make, make, make, make, make];
    const steps = [
      ...often,
      atTheDesk,
      atTheMarketplace,
      renumber,
      remove,
      upload,
      upload,
      refresh,
      refresh,
      signOut,
    ];
    const later = (step: Step): Step => {
      return (walker) => {
        vi.advanceTimersByTime(HOUR * walker.below(9));
        return step(walker);
      };
    };
    // Nothing is checked between the steps, as each step checks its own numbers.
    await walk(seed, STEPS, steps.map(later), async () => {});
    // `sameNumber` comes from the office, which sees all that arrived; type and uuid show in the
    // failure which documents they were.
    const twice = office.received().filter(({ sameNumber }) => sameNumber);
    expect(twice.map(({ tip, uuid }) => `${tip} ${uuid}`)).toEqual([]);
    vi.useRealTimers();
  },
);
