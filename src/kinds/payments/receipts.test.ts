/*
 * Runs both receipt kinds through the real flow against a database in memory, with only the
 * dialogs replaced. The helpers begin, fill and complete a document or reopen a stored one, and
 * the tests then compare the customer's balance, the daily summary, the suspended invoice and the
 * cash statement. Amounts build on the rows in MASTER, where customer C1 starts with a balance of
 * 500 and a risk limit of 1000.
 */
import * as v from 'valibot';
import { beforeEach, expect, test, vi } from 'vitest';
import { getlocalstorage, setlocalstorage } from '../../base/storage';
import { setUpUser } from '../../document/fixture';
import { PaymentEntry } from '../../domain/payments';
import { ASKIDA_FATURA, askida_fatura_getir } from '../../domain/suspendedInvoice';
import { layOver } from '../../domain/user';
import { newHeader } from '../../entry/header';
import { reopen } from '../../flow/edit';
import { begin, complete, type Fields } from '../../flow/fixture';
import type { Kind } from '../../flow/kind';
import { deleteDocument } from '../../flow/remove';
import { storeHeader } from '../../flow/store';
import { kasalar_getir } from '../../store/cashBoxes';
import { riskOf } from '../../store/customers/lookups';
import { db } from '../../store/databases';
import { cashStatement } from '../../store/documents/cashStatement';
import { GUNLUK_OZET } from '../../store/documents/dailySummary';
import { evrak_getir } from '../../store/documents/documents';
import { openMemoryStore } from '../../store/memoryStore';
import { loadCachedData } from '../../store/referenceCache';
import { collection } from './collection';
import type { Receipt } from './draft';
import { offerCollection } from './offer';
import { paymentOut } from './paymentOut';

// Vitest moves this above the imports, so the flow gets these dialogs too. Every confirmation is
// answered with yes, which offerCollection needs to go on.
vi.mock('../../ui/dialogs', () => ({ askConfirm: async () => true, showAlert: async () => {} }));

/**
 * Split at each semicolon before it is run, so no value in it may contain one.
 */
const MASTER = `
  INSERT INTO CARI_HESAPLAR (id, cari_kodu, cari_adi, bakiye, risklimiti)
    VALUES (1, 'C1', 'Bakkal', 500, 1000), (2, 'C2', 'Market', 0, 0);
  INSERT INTO CARI_HESAP_ADRESLERI (id, cari_kodu, adres_no, adres) VALUES (1, 'C1', 1, 'Çarşı'), (2, 'C2', 1, 'Sahil');
  INSERT INTO KASA_TANIMLARI (id, kasa_kodu, kasa_adi, kasa_tipi)
    VALUES (1, 'A1', 'Merkez', 1), (2, 'B1', 'Şube', 3), (3, 'K1', 'Kart', 101);
  INSERT INTO KULLANICI_KASA_TANIMLARI VALUES ('rep', 'A1'), ('rep', 'B1'), ('rep', 'K1')`;

// The order matters: the rows need an open store, and the cached data is loaded last, when rows
// and user are in place.
beforeEach(async () => {
  await openMemoryStore();
  for (const sql of MASTER.split(';')) await db.run(sql);
  setUpUser({ kullanici_adi: 'rep', yetki_risklimiti: 1, belgeno_zorunlu: 0 });
  await loadCachedData();
});

const entry = (meblag: string, given: Partial<PaymentEntry> = {}) =>
  v.parse(PaymentEntry, { kasa: 'A1', meblag, ...given });

/**
 * The entries are pushed straight into the draft, past the editor page. The result of complete
 * serves the tests as the id of the stored document.
 */
async function make(kind: Kind<Receipt>, entries: PaymentEntry[], fields?: Fields, cari?: string) {
  const document = await begin(kind, fields, cari);
  document.draft.evrak.islem_listesi.push(...entries);
  return complete(document);
}

/**
 * Replaces the whole list, so an entry that isn't passed again is dropped from the document.
 */
async function edit(kind: Kind<Receipt>, id: number, ...entries: PaymentEntry[]) {
  const document = await reopen(kind, id);
  document.draft.evrak.islem_listesi = entries;
  return complete(document);
}

const balance = async () => (await riskOf('C1'))?.bakiye;
/**
 * Missing or empty storage reads as an empty summary.
 */
const summary = (): unknown => JSON.parse(getlocalstorage(GUNLUK_OZET) || '[]');

/**
 * Written directly to storage as an invoice of C1, so receipts of C2 must leave it alone.
 */
const suspend = (acikta_kalan_meblag: number) =>
  setlocalstorage(
    ASKIDA_FATURA,
    JSON.stringify({ seri_no: 'F', sira_no: 1, cari_kodu: 'C1', acikta_kalan_meblag }),
  );

test.each([
  ['collection', collection, -1, 3],
  ['payment out', paymentOut, 1, 4],
])('a %s moves balance and summary by the difference, in TL', async (_, kind, sign, veriTipi) => {
  // 10 at rate 30 is 300, the 0.1 with rate 0 counts at its face value, and with 0.2 the total is
  // 300.3. The balance of 500 becomes 199.7 for a collection and 800.3 for a payment out.
  const dollars = entry('10', { kur_carpani: 30 });
  const id = await make(kind, [dollars, entry('0.1', { kur_carpani: 0 }), entry('0.2')]);
  expect(await balance()).toBe(500 + sign * 300.3);
  expect(summary()).toMatchObject([{ veriTipi, sira: '1', tutar: 300.3, cari_adi: 'Bakkal' }]);

  // Dropping the two small entries must move the balance by 0.3 only, not book 300 a second time.
  // The header change that follows renumbers the summary line and leaves the amounts alone.
  await edit(kind, id, dollars);
  await storeHeader(await reopen(kind, id), { sira_no: '77' });
  expect(await balance()).toBe(500 + sign * 300);
  expect(summary()).toMatchObject([{ sira: '77', tutar: 300, islem_listesi: [dollars] }]);

  // Deleting takes back the remaining 300, so the balance returns to 500.
  await deleteDocument(kind, id);
  expect([await balance(), summary(), await evrak_getir(id)]).toEqual([500, [], undefined]);
});

test('a collection that can not be stored changes nothing', async () => {
  suspend(50);
  // The trigger makes the balance update fail in the middle of storing. Summary, document and
  // suspended invoice must then all be as before, though the 50 would have settled the invoice.
  await db.run(
    `CREATE TEMP TRIGGER full BEFORE UPDATE ON CARI_HESAPLAR BEGIN SELECT RAISE(ABORT, 'full'); END`,
  );
  await expect(make(collection, [entry('50')])).rejects.toThrow('full');
  expect([summary(), await evrak_getir(1)]).toEqual([[], undefined]);
  expect(askida_fatura_getir()?.acikta_kalan_meblag).toBe(50);
});

test('the suspended invoice follows both kinds, and refuses what would raise it', async () => {
  const owes = (acikta_kalan_meblag: number) =>
    expect(askida_fatura_getir()).toMatchObject({
      acikta_kalan_meblag,
      tahsil_edildi: acikta_kalan_meblag === 0,
    });
  suspend(50);
  // Of the 50 owed, 30 are paid and 20 stay open. The same amount from C2 changes nothing.
  const first = await make(collection, [entry('30')]);
  await make(collection, [entry('30')], {}, 'C2');
  owes(20);
  // The empty series would be a fault too, but the suspended invoice has to be reported first.
  await expect(begin(paymentOut, { seri_no: '' })).rejects.toThrow(
    'Tediye evrakı oluşturamazsınız',
  );
  expect((await deleteDocument(collection, first))?.refused).toContain('silemezsiniz');

  // Raising the collection from 30 to 50 settles the invoice, and only then can a payment out
  // begin. Its 10 are owed again until it is deleted, which has to happen before the collection
  // can be deleted in turn.
  await edit(collection, first, entry('50'));
  owes(0);
  const paid = await make(paymentOut, [entry('10')]);
  owes(10);
  await deleteDocument(paymentOut, paid);
  owes(0);
  await deleteDocument(collection, first);
  owes(50);
});

// From a balance of 500, paying 500.01 would pass the limit of 1000 by 0.01. The edit from 400 to
// 500 adds just 100 to 900 and lands exactly on the limit, which is allowed. C2 has a limit of 0,
// which doesn't restrict it.
test('a payment out stops at the risk limit; an edit counts by what it adds', async () => {
  await expect(make(paymentOut, [entry('500.01')])).rejects.toThrow('Risk limitini aştınız!');
  const id = await make(paymentOut, [entry('400')]);
  await edit(paymentOut, id, entry('500'));
  expect(await balance()).toBe(1000);
  await expect(make(paymentOut, [entry('9999')], {}, 'C2')).resolves.toBeDefined();
});

// Blanks alone count as an empty number. ' m1 ' and 'M1' are the same number, as outer blanks and
// case are ignored, yet a payment out may use one that a collection has.
test('it needs an entry, and a document number that its kind has not used', async () => {
  await expect(make(collection, [])).rejects.toThrow('Hiç satır eklemediniz');
  layOver({ belgeno_zorunlu: 1 });
  await expect(begin(paymentOut, { belge_no: '  ' })).rejects.toThrow('Belge No Boş Geçilemez');
  await make(collection, [entry('1')], { belge_no: ' m1 ' });
  await expect(begin(collection, { belge_no: 'M1' })).rejects.toThrow('tekrar kullanılamaz');
  await expect(begin(paymentOut, { belge_no: 'M1' })).resolves.toBeDefined();
});

// The new box isn't assigned to the user and so isn't in the answer, but its presence turns type 1
// into 3 and 3 into 2, while 101 stays.
test('a box of type 0 anywhere in the company changes what its types mean', async () => {
  const types = async () => (await kasalar_getir()).map(({ kasa_tipi }) => kasa_tipi);
  expect(await types()).toEqual([1, 3, 101]);
  await db.run(`INSERT INTO KASA_TANIMLARI (id, kasa_kodu, kasa_tipi) VALUES (4, 'N', 0)`);
  expect(await types()).toEqual([3, 2, 101]);
});

test("the statement sums today's entries in TL, by box and customer", async () => {
  // Dated 2020 and still expected below: what counts as today's is not decided by the date in the
  // header.
  await make(collection, [entry('10.004')], { evrak_tarihi: '2020-01-01' }, 'C2');
  await make(collection, [entry('10.004'), entry('100', { kasa: '12', kur_carpani: 30 })]);
  await make(collection, [entry('50', { kasa: '12' }), entry('1', { kasa: '7' })]);
  await deleteDocument(collection, await make(collection, [entry('999')]));
  await make(paymentOut, [entry('5', { kasa: 'B1' })]);
  // As an upload may do with what it has sent.
  await db.run('DELETE FROM doc2');

  // Box 12 joins two documents of one customer: 100 at rate 30 plus 50 makes 3050. In Merkez each
  // 10.004 counts as 10, so the sum is 20. The deleted 999 is gone, and a box without a definition
  // has an empty name.
  expect(await cashStatement(true)).toMatchObject([
    { kasa_kodu: '7', kasa_adi: '', toplam_meblag: 1 },
    { kasa_kodu: '12', islemler: [{ cari_adi: 'Bakkal', meblag: 3050 }] },
    { kasa_adi: 'Merkez', toplam_meblag: 20, islemler: [{ cari_adi: 'Market' }, { meblag: 10 }] },
  ]);
  // The payment out appears only in this statement, asked for with false.
  expect(await cashStatement(false)).toMatchObject([{ kasa_adi: 'Şube', toplam_meblag: 5 }]);
});

test('the collection after a sale goes to the address of the sale, though another has its number', async () => {
  // C1 now has two addresses with number 1, Çarşı and Liman, so only the id can tell them apart.
  await db.run(
    `INSERT INTO CARI_HESAP_ADRESLERI (id, cari_kodu, adres_no, adres) VALUES (-1, 'C1', 1, 'Liman')`,
  );
  // Must run before newHeader, which takes up the customer and address picked here.
  await offerCollection({ cari_kodu: 'C1', cari_adres_no: 1, cari_adres_id: -1 });
  expect((await newHeader(collection.start.layout)).cari?.adres).toBe('Liman');
});
