/*
 * Takes the store through seeded random walks of adding, writing, uploading, deleting and
 * downloading, and compares what the test office received with lists the test keeps itself. Steps
 * that change customers or documents in the store record the same change in those lists, along
 * with a mark saying how the office will react. The lists, the counter and the office's faults are
 * shared by the steps, so begin sets up office, store and lists before a walk. At the end the
 * faults are lifted, and one last upload must bring up everything but the refused documents.
 */
import { expect, test, vi } from 'vitest';
import { openTestOffice, type System } from '../peers/backOffice/testOffice';
import { type StoredKind, storedAs } from '../src/domain/storedKinds';
import { addCard } from '../src/store/customers/cards';
import {
  evrak_sil,
  leaveEditor,
  openInEditor,
  saveDocument,
} from '../src/store/documents/documents';
import { DB_TABLES } from '../src/store/import/dataSets';
import { openMemoryStore } from '../src/store/memoryStore';
import { downloadData } from '../src/sync/download/download';
import { uploadAll } from '../src/sync/upload/upload';
import { FAILURES } from './audit/trouble';
import { rounds, type Step, type Walker, walk } from './audit/walk';

/*
 * Up to half of what waits upsets the office, each record in its own way, and now and then it breaks down halfway.
 * After every run that it lives through all good ones are up; whatever it may have booked can't be changed here, and
 * is booked once and as it was.
 */

const STEPS = 15;

// Vitest hoists these calls above the imports, so the store and sync modules already load with the
// replacements.
vi.mock('../src/domain/storedUser', () => ({ storeUser: async () => undefined }));
vi.mock('../src/platform/files', () => ({ downloadFiles: async () => {} }));

const { office, wholesaler, signIn } = await openTestOffice(5);
const method = 'pelmor_veri_gonder_v2';
const KINDS: readonly StoredKind[] = [storedAs.SATIS, storedAs.TAHSILAT, storedAs.FIRMA_SIPARIS];
const CUSTOMER = String(wholesaler.rows('CARI_HESAPLAR')[0]?.cari_kodu);
const ITEM = String(wholesaler.rows('STOKLAR')[0]?.stok_kodu);

/** In the name or note of what upsets the office, each in a way of its own. */
const BAD = FAILURES.map((_, n) => `BOZUK${n}`);
/** The office says so itself: it knows no such customer. */
const REFUSED = 'REFUSED';
const GOOD = 'GOOD';

interface Customer {
  code: string;
  mark: string;
}
interface Made {
  id: number;
  sira_no: number;
  mark: string;
  customer: Customer;
}
let customers: Customer[] = [];
let documents: Made[] = [];
/**
 * Numbers customers and documents alike and is not reset between rounds: after customer _K1 the
 * next document gets 2. isBooked matches by this number alone, so it must not repeat.
 */
let last = 0;

/** Half of them are good at least. */
function markOf({ oneOf, below }: Walker, marks: string[], made: readonly { mark: string }[]) {
  // With one bad among four, 2 < 4 lets another bad one in; with two among four, 4 < 4 fails and
  // the next is good. An empty list gives 0 < 0, so the first is good too. Deleting good documents
  // can tip the balance, and then only good ones follow until it is restored.
  const bad = made.filter(({ mark }) => mark !== GOOD).length;
  return 2 * bad < made.length && below(3) > 0 ? oneOf(marks) : GOOD;
}

const addCustomer: Step = async (walker) => {
  const mark = markOf(walker, BAD, customers);
  const code = `_K${++last}`;
  const card = { cari_kodu: code, cari_adi: `${mark} ${last}`, vergi_dairesi: '', eposta: '' };
  const address = { adres: 'LIMAN', tel: '', fax: '', konumx: '', konumy: '' };
  await addCard({ ...card, vergi_numarasi: '' }, address);
  walker.say(`adds ${code}: ${mark}`);
  customers.push({ code, mark });
};

const write: Step = async (walker) => {
  // Counts down to zero inclusive, so a draw of 0 still writes one document and a draw of 2 writes
  // three.
  for (let n = walker.below(40); n >= 0; n--) {
    const mark = markOf(walker, [...BAD, REFUSED], documents);
    const customer = walker.oneOf(customers);
    const kind = walker.oneOf(KINDS);
    const sira_no = ++last;
    const id = await saveDocument(kind, {
      seri_no: 'T',
      sira_no,
      aciklama: mark,
      cari_kodu: mark === REFUSED ? 'YOK' : customer.code,
      depoid: '4',
      ticaret_turu: '1',
      evrak_turu: '0',
      normal_iade: '0',
      stok_listesi: [{ stok_kodu: ITEM, miktar: 1, birim_katsayi: 1, satir_fiyati: 10 }],
      islem_listesi: [{ cinsi: 0, kasa: 'NK01', meblag: 10 }],
    });
    walker.say(`writes ${kind.tip} ${sira_no} for ${customer.code}: ${mark}`);
    // The customer is kept beside the mark because a good document for a bad customer isn't
    // expected to go up while the faults stand.
    documents.push({ id, sira_no, mark, customer });
  }
};

const isBooked = ({ sira_no }: Made) =>
  office.received().some(({ evrak }) => Number(evrak.sira_no) === sira_no);

/** Deletes what can be deleted of all that waits. */
const remove: Step = async ({ oneOf, say }) => {
  const one = oneOf(documents);
  // The list is empty after begin, so there may be nothing to draw. A document that can't be
  // changed stays listed and is therefore still expected at the office.
  if (!one || !(await canBeChanged(one))) return;
  say(`deletes ${one.sira_no}`);
  await evrak_sil(one.id);
  documents = documents.filter((other) => other !== one);
};

/**
 * Tries it out by opening the document and leaving it at once, so that the probe doesn't keep it
 * open. An error on the way counts as no.
 */
async function canBeChanged({ id }: Made): Promise<boolean> {
  try {
    await openInEditor(id);
    leaveEditor(id);
    return true;
  } catch {
    return false;
  }
}

const plan = () =>
  office.misbehave(FAILURES.map((fault, n) => ({ method, marked: BAD[n], ...fault })));

const upload: Step = async ({ below, say }) => {
  const count = below(6);
  say(`uploads${count ? `; the office breaks down after ${count}` : ''}`);
  if (count) office.misbehave([{ method, kind: 'halfway', count, after: below(4) }]);
  await uploadAll();
  const late = documents.filter(
    (it) => it.mark === GOOD && it.customer.mark === GOOD && !isBooked(it),
  );
  expect(
    late.map(({ sira_no }) => sira_no),
    'good documents that wait',
  ).toEqual([]);
};

const outage: Step = async ({ say }) => {
  say('uploads while nobody answers');
  // The standing faults are lifted for the outage and set again by plan, so that later steps meet
  // the marked records as before.
  office.change({ change: 'no-fault' });
  office.misbehave([{ marked: '', kind: 'drop' }]);
  await uploadAll();
  office.change({ change: 'no-fault' });
  plan();
};

const download: Step = async ({ say }) => {
  say('downloads');
  const veri_tipleri = [DB_TABLES.CARI_HESAPLAR, DB_TABLES.CARI_HESAP_ADRESLERI];
  const result = await downloadData({ veri_tipleri, storeTime: false, starter: 'user' });
  expect(result.failure).toBe('');
};

async function check(): Promise<void> {
  for (const one of documents) {
    if (isBooked(one)) expect(await canBeChanged(one), `${one.sira_no} can be changed`).toBe(false);
  }
}

async function begin(system: System): Promise<void> {
  office.reset();
  signIn(system);
  await openMemoryStore();
  await downloadData({ veri_tipleri: [], storeTime: true, starter: 'user' });
  // Gives write a customer to draw before addCustomer has run.
  customers = [{ code: CUSTOMER, mark: GOOD }];
  documents = [];
  plan();
}

test.each(rounds(4))(
  'what is good goes up on random days, whatever the rest does: $seed, $system',
  async ({ seed, system }) => {
    const steps = [addCustomer, write, write, upload, upload, remove, outage, download];
    await walk(seed, STEPS, steps, check, () => begin(system));
    office.change({ change: 'no-fault' });
    await uploadAll();
    // With the faults gone, the BAD records must be up as well; only an unknown customer still
    // keeps a document back.
    const sent = documents.filter(({ mark }) => mark !== REFUSED);
    const booked = office.received();
    expect(sent.filter((it) => !isBooked(it))).toEqual([]);
    // Together with the check above, equal counts rule out double bookings and deleted documents
    // that went up: of 5, 6 and 7 with 6 refused, two bookings are right, and a second one for 5
    // would make three.
    expect(booked).toHaveLength(sent.length);
    expect(booked.filter(({ altered, sameNumber }) => altered || sameNumber)).toEqual([]);
  },
);
