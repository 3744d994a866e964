/*
 * Runs documents through their whole life on a memory store: numbering, saving, editing, locking,
 * sending, deleting and listing. The tests call the same functions as the program and then look at
 * the rows of doc2, the counters in KODYONETIMI and the key-value storage. Where a state is hard
 * to reach that way, such as a damaged text or a document already on its way, they write it with
 * SQL. Each test starts with an empty store and a clock set to June 2026, as document numbers
 * depend on the year.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { getlocalstorage } from '../../base/storage';
import { LCK_FLG, O_EVRAK_TIPI } from '../../domain/enums';
import { type StoredKind, storedAs } from '../../domain/storedKinds';
import { glbPelmorUser } from '../../domain/user';
import { storeChanges } from '../changes';
import { db } from '../databases';
import { openMemoryStore } from '../memoryStore';
import { nextDocumentNumber, nextNumber, usedNumber } from './counters';
import {
  clearLock,
  evrak_getir,
  evrak_guncelle,
  evrak_sil,
  invoicesPaid,
  leaveEditor,
  markPrinted,
  openInEditor,
  saveDocument,
  setLock,
} from './documents';
import { evraklari_getir } from './listing';
import { evrak_belge_no_kontrol, isTaken } from './numbering';
import { evrak_aktarim_isaretle, gonderilecek_evraklari_getir, takeDocuments } from './sendQueue';

beforeEach(async () => {
  // Electronic numbers bear the year.
  vi.setSystemTime('2026-06-01 12:00');
  await openMemoryStore();
  // The prefix of a document number takes the later of this year and the clock's. Both are 2026,
  // so series ABC gives ABC2026 whichever of them decides.
  glbPelmorUser.mali_yil = 2026;
});

const sale = storedAs.SATIS;
const quotation = storedAs.TEKLIF;

/**
 * Gives a new object on each call, which matters because saveDocument writes into the record it
 * gets: the uuid, and another series and number when the wanted one is taken. A shared object
 * would carry these from one save to the next.
 */
const evrak = (fields: object = {}): Record<string, unknown> => ({
  seri_no: 'A',
  sira_no: 7,
  belge_no: 'B1',
  evrak_tarihi: '2026-03-05 09:00:00',
  cari_kodu: 'C1',
  stok_listesi: [{ stok_kodu: 'S1', miktar: 2 }],
  ...fields,
});

const row = (id: number) => db.row('SELECT * FROM doc2 WHERE id = ?', [id]);
/**
 * Gives series and number as one text, such as 'A 7', or undefined when the counter has no row.
 */
const counter = async (key: string) => {
  const stored = await db.row('SELECT seri, sira FROM KODYONETIMI WHERE kod = ?', [key]);
  return stored && `${stored.seri} ${stored.sira}`;
};

/**
 * A line with a negative quantity is a return. Mixed with a sold line, it makes the sale need a
 * second series and number.
 */
const returns = { stok_listesi: [{ miktar: 2 }, { miktar: -1 }] };
/**
 * What the columns of doc2 hold for an unchanged `evrak`. A case below lists only the columns in
 * which its kind differs.
 */
const PLAIN = { seri: 'A', sira: 7, seri2: '', sira2: '', belge_no: 'B1', cari: 'C1', durum: 0 };

/** What a kind stores of `evrak`, the counters it leaves behind, and what a second one is numbered. */
const cases: [
  name: string,
  StoredKind,
  fields: object,
  stored: object,
  counters: object,
  again: unknown,
][] = [
  ['quotation', quotation, {}, {}, { seri_teklif: 'A 7' }, 'CKSN'],
  ['customer order', storedAs.FIRMA_SIPARIS, {}, {}, { seri_siparis: 'A 7' }, 'CKSN'],
  ['planned sale', storedAs.PLANLI_SATIS, {}, {}, { seri_planli_satis: 'A 7' }, 'CKSN'],
  ['purchase order', storedAs.SATINALMA_SIPARIS, {}, {}, { seri_satinalmasiparis: 'A 7' }, 'CKSN'],
  ['planned receipt', storedAs.PLANLI_MALKABUL, {}, {}, { seri_planli_malkabul: 'A 7' }, 'CKSN'],
  ['receipt', storedAs.PLANSIZ_MALKABUL, {}, {}, { seri_plansiz_malkabul: 'A 7' }, 'CKSN'],
  [
    'marketplace sale',
    storedAs.PAZARYERI_SATIS,
    {},
    { cari: null },
    { seri_pazaryeri_satis: 'A 7' },
    'CKSN',
  ],
  [
    'marketplace return',
    storedAs.PAZARYERI_IADE,
    { iade_seri: 'I', iade_sira_no: 3 },
    { seri2: 'I', sira2: 3 },
    { seri_iade: 'A 7' },
    'A',
  ],
  [
    'marketplace sale by code',
    storedAs.PAZARYERI_QR,
    {},
    { seri: '', sira: '', cari: null, durum: 2 },
    {},
    '',
  ],
  [
    'count',
    storedAs.DEPO_SAYIM,
    { sayim_evrak_no: 41, sayim_sira_no: 2 },
    { seri: '41', sira: 2, belge_no: null, cari: null },
    {},
    '41',
  ],
  [
    'consumption',
    storedAs.SARF_EVRAK,
    {},
    { belge_no: null, cari: null },
    { seri_sarfevrak: 'A 7' },
    'CKSN',
  ],
  ['sale', sale, { seri_kaynak: 'seri_satis' }, {}, { seri_satis: 'A 7' }, 'CKSN'],
  [
    'return invoice',
    sale,
    { seri_kaynak: 'seri_iade', ...returns },
    {},
    { seri_iade: 'A 7' },
    'CKSN',
  ],
  [
    'sale with return lines',
    sale,
    returns,
    { seri2: 'IAD', sira2: 1 },
    { seri_satis: 'A 7', seri_iade: 'IAD 1' },
    'CKSN',
  ],
  [
    'vehicle unload',
    storedAs.DEPO_SEVK,
    { islem_tipi: '2' },
    {},
    { seri_aracbosalt: 'A 7' },
    'CKSN',
  ],
  ['transfer of no kind', storedAs.DEPO_SEVK, { islem_tipi: 0 }, {}, {}, 'CKSN'],
  ['planned transfer', storedAs.PLANLI_DEPO_SEVK, {}, {}, { seri_planli_deposevk: 'A 7' }, 'CKSN'],
  [
    'sale with collection',
    storedAs.TAHSILATLI_SATIS,
    {},
    { seri2: 'TAH', sira2: 1 },
    { seri_satis: 'A 7', seri_tahsilat: 'TAH 1' },
    'CKSN',
  ],
  ['branch order', storedAs.SUBE_SIPARIS, {}, {}, { seri_subesiparis: 'A 7' }, 'CKSN'],
  ['branch delivery', storedAs.SUBE_SIPARIS_TESLIM, {}, {}, {}, 'A'],
  ['collection', storedAs.TAHSILAT, {}, {}, { seri_tahsilat: 'A 7' }, 'CKSN'],
  ['payment', storedAs.TEDIYE, {}, {}, { seri_tediye: 'A 7' }, 'CKSN'],
];

test.each(cases)('%s', async (_name, kind, fields, stored, counters, again) => {
  const record = evrak(fields);
  const id = await saveDocument(kind, record);
  const doc = await row(id);
  expect({
    seri: doc?.evrakSeri1,
    sira: doc?.evrakSira1,
    seri2: doc?.evrakSeri2,
    sira2: doc?.evrakSira2,
    belge_no: doc?.evrakBelgeNo,
    cari: doc?.evrakCariKodu,
    durum: doc?.evrakAktarimDurum,
  }).toEqual({ ...PLAIN, ...stored });
  expect(doc).toMatchObject({ evrakTipi: kind.tip, evrakUUID: record.uuid });
  const detail = JSON.parse(String(doc?.evrakDetay));
  // A sale with collection is stored as a pair, with the sale under `satis`; the other kinds store
  // the record itself. The comparison is with the record after the save, so what saveDocument has
  // written into it must be in the stored text too.
  expect(kind.tip === O_EVRAK_TIPI.TAHSILATLI_SATIS ? detail.satis : detail).toEqual(record);

  // Compares the full list of counters, so a save that moves one it should leave alone fails here,
  // even if the expected ones are right.
  const kept = await db.rows<{ kod: string }>('SELECT kod FROM KODYONETIMI');
  expect(kept.map(({ kod }) => kod).sort()).toEqual(Object.keys(counters).sort());
  for (const [key, last] of Object.entries(counters)) expect(await counter(key)).toBe(last);

  // The same series and number come a second time. Kinds that need unique numbers move to the
  // collision series CKSN, while a marketplace return, a branch delivery and a count keep their
  // own series.
  const second = await saveDocument(kind, evrak(fields));
  expect((await row(second))?.evrakSeri1).toBe(again);
});

test('a number that is taken moves the collision counter alone', async () => {
  await saveDocument(quotation, evrak());
  const [first, second] = [evrak(), evrak()];
  await Promise.all([saveDocument(quotation, first), saveDocument(quotation, second)]);
  // A 7 belongs to the first quotation, and both saves run at once. Had they looked for a free
  // number side by side, both would have found CKSN 1. The document number B1 is not replaced
  // along with the series.
  expect([first, second]).toMatchObject([
    { seri_no: 'CKSN', sira_no: 1, belge_no: 'B1' },
    { seri_no: 'CKSN', sira_no: 2 },
  ]);
  expect(await counter('seri_teklif')).toBe('A 7');

  // The server makes two documents of a sale with return lines, and numbers the second one higher.
  await saveDocument(sale, evrak());
  const mixed = evrak({ ...returns, seri_kaynak: 'seri_satis' });
  await saveDocument(sale, mixed);
  // Two collisions came before, so the sale gets CKSN 3. Number 4 is kept for the document of its
  // return lines, which the record does not name, and the next free one is therefore 5.
  expect(mixed).toMatchObject({ sira_no: 3, seri_kaynak: 'seri_cakisan' });
  expect(mixed).not.toHaveProperty('iade_seri');
  expect(await nextNumber('seri_cakisan')).toEqual({ seri: 'CKSN', sira: 5 });

  // A sale with collection and a plain sale must not share a number, whichever comes first.
  const later = [evrak(), evrak({ sira_no: 8 }), evrak({ sira_no: 8 })];
  // A 7 is held by the plain sale, so the first pair moves to CKSN. The second pair takes A 8,
  // which then is no longer free for the plain sale after it.
  const kinds = [storedAs.TAHSILATLI_SATIS, storedAs.TAHSILATLI_SATIS, sale];
  for (const [n, kind] of kinds.entries()) await saveDocument(kind, later[n] ?? {});
  expect(later.map(({ seri_no }) => seri_no)).toEqual(['CKSN', 'A', 'CKSN']);
});

test('a sale and its return lines get two numbers, also of one series', async () => {
  await db.run(
    `INSERT INTO KODYONETIMI (kod, seri, sira) VALUES ('seri_satis', 'A', 6), ('seri_iade', 'A', 6)`,
  );
  // Both counters stand at A 6 and would each propose A 7. The sale takes 7, so the number for its
  // return lines has to step over it to 8.
  const id = await saveDocument(sale, evrak({ ...returns, numara_onerildi: true }));
  expect(await row(id)).toMatchObject({ evrakSira1: 7, evrakSeri2: 'A', evrakSira2: 8 });
});

test('a sent document keeps its numbers from others, also once it is gone', async () => {
  const number = { belge_no: 'A2026000000005' };
  const id = await saveDocument(sale, evrak({ ...number, seri_kaynak: 'seri_earsiv' }));
  const isUsed = () => evrak_belge_no_kontrol(sale.tip, number.belge_no);
  const other = await saveDocument(sale, evrak({ sira_no: 8 }));
  await evrak_sil(id);
  // The document was never sent, so deleting it gives back both its document number and A 7, and
  // the next save can use them again.
  expect([await isUsed(), await isTaken(sale, 'A', 7)]).toEqual([false, false]);
  const again = await saveDocument(sale, evrak({ ...number, seri_kaynak: 'seri_earsiv' }));
  // Imitates an upload: the state is set to 1 and the row is removed by SQL. Going through
  // evrak_sil would not do, as it refuses a document that has been taken for sending.
  await db.run('UPDATE doc2 SET evrakAktarimDurum = 1 WHERE id = ?', [again]);
  await db.run('DELETE FROM doc2 WHERE id = ?', [again]);
  // No row bears the numbers any more, so the answer can only come from the record of used
  // numbers.
  expect([await isUsed(), await isTaken(sale, 'A', 7)]).toEqual([true, true]);
  // An edit is held to the same rule as a new document: it can't take over a document number that
  // was used up by another.
  await expect(evrak_guncelle(evrak({ sira_no: 8, ...number }), other)).rejects.toMatchObject({
    reason: 'documentNumber',
  });
  // A supplier may write his numbers alike, and a collection name the invoice: neither gives it back.
  for (const kind of [storedAs.PLANSIZ_MALKABUL, storedAs.TAHSILAT]) {
    expect(await evrak_belge_no_kontrol(kind.tip, number.belge_no)).toBe(false);
    await evrak_sil(await saveDocument(kind, evrak(number)));
  }
  expect(await isUsed()).toBe(true);
  // The vehicle desk's returns are known by their counter alone.
  const { seri_planli_satis } = storedAs.PLANLI_SATIS.series;
  await storeChanges(usedNumber('seri_planli_satis', { seri: seri_planli_satis, sira: 3 }));
  expect(await isTaken(storedAs.PLANLI_SATIS, seri_planli_satis, 3)).toBe(true);
});

test('a document number that was typed and changed again can be typed once more', async () => {
  // The text has room for one digit: 5 gives A2026000000005, which is the prefix A2026 and nine
  // digits. A longer number would not be split into year and sequence as intended.
  const typed = (sira: number) =>
    evrak({ seri_kaynak: 'seri_earsiv', belge_no: `A202600000000${sira}` });
  const id = await saveDocument(sale, typed(5));
  // The first edit changes 5 to 9 and has to release 5, or the second edit would be refused its
  // own former number. Going back releases 9 in turn.
  for (const sira of [9, 5]) await evrak_guncelle(typed(sira), id);
  expect(await row(id)).toMatchObject({ evrakBelgeNo: 'A2026000000005' });
  expect(await evrak_belge_no_kontrol(sale.tip, 'A2026000000009')).toBe(false);
});

test('an electronic document moves its own two counters, and keeps its document number', async () => {
  const number = { seri: 'ABC', sira: 5 };
  const einvoice = {
    seri_no: 'ABC',
    sira_no: 5,
    belge_no: await nextDocumentNumber('seri_efatura', number),
    seri_kaynak: 'seri_efatura',
  };
  // No document number has been used yet, so the sequence starts from the number of the document
  // itself: 5, padded to nine digits after ABC2026.
  expect(einvoice.belge_no).toBe('ABC2026000000005');
  await saveDocument(sale, evrak(einvoice));
  expect(await nextNumber('seri_efatura')).toEqual({ seri: 'ABC', sira: 6 });
  expect(await nextDocumentNumber('seri_efatura', number)).toBe('ABC2026000000006');

  // Its series collides, but the number that the customer has on paper is used up all the same.
  await saveDocument(sale, evrak({ ...einvoice, belge_no: 'ABC2026000000006' }));
  // The document number is split after the series and four digits of year: ABC2026 and 6. The
  // counter stood at 5 and moves on, although the series and number of the document went to the
  // collision counter.
  expect(JSON.parse(getlocalstorage('seri_efatura_belgeno'))).toEqual({ seri: 'ABC2026', sira: 6 });
});

test('what goes with a document is stored with it or not at all', async () => {
  const record = evrak({ sayim_evrak_no: 9 });
  // A copy is needed for the comparison after the failure, because a save writes into the record
  // itself. A save that fails has to leave it as it was, so that it can be tried again.
  const before = structuredClone(record);
  const count = storedAs.DEPO_SAYIM;
  const log = { sql: "INSERT INTO LOG (log_tipi) VALUES ('x')" };
  const values = { gunluk_ozet: 'new' };

  // The first statement is valid and the second names a column that `doc` does not have. The log
  // row has therefore been accepted by the time the error comes, and must be rolled back with the
  // document.
  const broken = { statements: [log, { sql: 'INSERT INTO doc (nothing) VALUES (1)' }], values };
  await expect(saveDocument(count, record, broken)).rejects.toThrow('nothing');
  expect(record).toEqual(before);
  expect(await db.rows('SELECT id FROM doc2 UNION ALL SELECT id FROM LOG')).toEqual([]);
  expect(
    await db.rows('SELECT key FROM storage WHERE key IN (?, ?)', [
      'gunluk_ozet',
      'hafiza_sayim_evrak_no',
    ]),
  ).toEqual([]);
  // The table was checked above; the value that callers read without waiting must not show the
  // failed change either.
  expect(getlocalstorage('gunluk_ozet')).toBe('');

  // The broken save holds nobody up. What goes along may depend on the number that was decided.
  await saveDocument(count, record, ({ evrak_saat }) => ({
    statements: [log],
    values: { gunluk_ozet: String(evrak_saat) },
  }));
  expect(await db.rows('SELECT log_tipi FROM LOG')).toHaveLength(1);
  // The record came without a time, so this shows that the function was called after saveDocument
  // had filled it in.
  expect(getlocalstorage('gunluk_ozet')).toMatch(/^\d\d:\d\d$/);
  expect(getlocalstorage('hafiza_sayim_evrak_no')).toBe('9');

  const id = await saveDocument(quotation, evrak());
  await expect(evrak_sil(id, broken)).rejects.toThrow('nothing');
  expect(await row(id)).toBeDefined();
});

test('what documents share loses nothing when several are stored at once', async () => {
  const [edited, deleted] = [
    await saveDocument(quotation, evrak()),
    await saveDocument(quotation, evrak({ sira_no: 8 })),
  ];
  // Gives a function, so the stored text is read when the save has its turn. With plain values
  // each of the three would have started from the empty text, and the last one would have
  // overwritten the others.
  const add = (text: string) => () => ({
    values: { gunluk_ozet: getlocalstorage('gunluk_ozet') + text },
  });
  await Promise.all([
    saveDocument(quotation, evrak({ sira_no: 9 }), add('a')),
    evrak_guncelle(evrak(), edited, add('b')),
    evrak_sil(deleted, add('c')),
  ]);
  expect(getlocalstorage('gunluk_ozet')).toBe('abc');
});

test('an edit rewrites its row; a sale keeps the collection it was stored with', async () => {
  const id = await saveDocument(quotation, evrak(), { yekun: 10 });
  const changed = evrak({ sira_no: 8, belge_no: 'B2', evrak_tarihi: '2026-03-06' });
  expect(await evrak_guncelle(changed, id, { yekun: 12.5 })).toBe(id);
  expect(await row(id)).toMatchObject({
    evrakSira1: 8,
    evrakBelgeNo: 'B2',
    evrakTarih: '2026-03-06',
  });
  expect((await evrak_getir(id))?.evrak).toEqual(changed);

  const kind = storedAs.TAHSILATLI_SATIS;
  const pair = await saveDocument(kind, evrak({ islem_listesi: [{ meblag: 5 }] }));
  await markPrinted(pair);
  const islem_listesi = [{ meblag: 6 }];
  // The new record has neither the printed mark nor the collection. Both must be taken over from
  // the stored document, or the edit would lose the number TAH 1.
  await evrak_guncelle(evrak({ islem_listesi }), pair);
  expect((await evrak_getir(pair))?.evrak).toMatchObject({
    yazdir: true,
    seri_no: 'A',
    tahsilat: { seri_no: 'TAH', islem_listesi },
  });
  const [sent] = await gonderilecek_evraklari_getir(kind.tip);
  // For sending, the pair is taken apart again. The changed payment of 6 has to appear in the sale
  // as well as in the collection, and not the 5 of the first save.
  expect(sent).toMatchObject({
    yazdir: true,
    satis: { islem_listesi, tahsilat: { islem_listesi } },
    tahsilat: { seri_no: 'TAH', sira_no: 1, islem_listesi },
  });
});

test('the balance before a document follows what happens to those before it', async () => {
  await db.run(`INSERT INTO CARI_HESAPLAR (id, cari_kodu, bakiye) VALUES (1, 'C1', 50)`);
  const sell = async (cariHareket: number, sira_no: number) => {
    const id = await saveDocument(sale, evrak({ sira_no, belge_no: `B${sira_no}` }), {
      cariHareket,
    });
    // The test moves the account itself after each save, so that the next document finds the new
    // balance: 50, then 150, 180 and finally 200.
    await db.run('UPDATE CARI_HESAPLAR SET bakiye = bakiye + ?', [cariHareket]);
    return id;
  };
  const [first = 0, second = 0, third = 0] = [
    await sell(100, 1),
    await sell(30, 2),
    await sell(20, 3),
  ];
  // 50 + 100 + 30 = 180. Once the first sale counts 60 and the second is gone, it is 50 + 60 =
  // 110, while the balance before the first stays 50.
  expect((await evrak_getir(third))?.oncekiBakiye).toBe(180);
  await evrak_guncelle(evrak({ sira_no: 1 }), first, { cariHareket: 60 });
  await evrak_sil(second);
  expect((await evrak_getir(third))?.oncekiBakiye).toBe(110);
  expect((await evrak_getir(first))?.oncekiBakiye).toBe(50);
});

test('an upload reads no more than it can send, and is not stopped by what it cannot read', async () => {
  const ids: number[] = [];
  for (const sira_no of [7, 8, 9]) ids.push(await saveDocument(quotation, evrak({ sira_no })));
  await db.run("UPDATE doc2 SET evrakDetay = '{' WHERE id = ?", [ids[0] ?? 0]);
  vi.spyOn(console, 'error').mockReturnValue();
  const take = async (ids: readonly number[]) => {
    // With 0 as the last argument a call still gets through one document, so an upload always
    // moves forward. The ids it did not reach come back as `rest`.
    const { documents, rest } = await takeDocuments(O_EVRAK_TIPI.TEKLIF, ids, 0);
    return [documents.map((it) => it.pelmor_evrak_id), rest];
  };
  // The unreadable document is used up without giving anything to send. Were it left in `rest`,
  // the upload would meet it again and again.
  expect(await take(ids)).toEqual([[], ids.slice(1)]);
  expect(await take(ids.slice(1))).toEqual([[ids[1]], ids.slice(2)]);
  expect(await take(ids.slice(2))).toEqual([[ids[2]], []]);
});

test('an upload and an editor never hold the same document', async () => {
  const [open, free, cancelling] = [
    await saveDocument(quotation, evrak()),
    await saveDocument(quotation, evrak({ sira_no: 8 })),
    await saveDocument(quotation, evrak({ sira_no: 9 })),
  ];
  await setLock(cancelling, LCK_FLG.PAVO_PAYMENT_LCK);
  // The two locks are set one after the other and are held together; clearing the second further
  // down must leave the first.
  await setLock(cancelling, LCK_FLG.PAVO_CANCEL_SALE_LCK);
  const take = async () =>
    (await gonderilecek_evraklari_getir(O_EVRAK_TIPI.TEKLIF)).map((it) => [
      it.pelmor_evrak_id,
      it.aktarim_durum,
    ]);

  expect((await openInEditor(open)).evrak).toMatchObject({ sira_no: 7 });
  // One document is open in the editor and another has the cancel lock, so a single one is taken.
  // It is returned with the state it had before, 0; the second call offers it again, now as 1.
  expect(await take()).toEqual([[free, 0]]);
  expect(await take()).toEqual([[free, 1]]);

  // Taken: too late for the editor, and what should have gone with the edit has not happened.
  await expect(openInEditor(free)).rejects.toMatchObject({ reason: 'taken' });
  const values = { gunluk_ozet: 'wrong' };
  await expect(evrak_guncelle(evrak(), free, { values })).rejects.toMatchObject({
    reason: 'taken',
  });
  await expect(evrak_sil(free)).rejects.toMatchObject({ reason: 'taken' });
  await expect(setLock(free, LCK_FLG.PAVO_CANCEL_SALE_LCK)).rejects.toMatchObject({
    reason: 'taken',
  });
  await expect(evrak_sil(99)).rejects.toMatchObject({ reason: 'gone' });
  expect(getlocalstorage('gunluk_ozet')).toBe('');
  // Printing is still allowed after the document was taken, unlike editing, deleting and locking.
  await markPrinted(free);
  expect((await evrak_getir(free))?.evrak.yazdir).toBe(true);

  // Saving the edit also ends the editor's hold, as the upload below takes this document.
  // leaveEditor does the same for one that is left without a save.
  await evrak_guncelle(evrak(), open);
  await clearLock(cancelling, LCK_FLG.PAVO_CANCEL_SALE_LCK);
  expect((await row(cancelling))?.lckFlg).toBe(LCK_FLG.PAVO_PAYMENT_LCK);
  await openInEditor(cancelling);
  leaveEditor(cancelling);
  // One that can't be read keeps no other from being sent or listed.
  vi.spyOn(console, 'error').mockReturnValue();
  await db.run(`UPDATE doc2 SET evrakDetay = '{' WHERE id = ?`, [free]);
  expect(await evraklari_getir(quotation.tip)).toHaveLength(3);
  // The payment lock is still set on the second document and does not keep it from being sent.
  expect(await take()).toEqual([
    [open, 0],
    [cancelling, 0],
  ]);

  // With false the row stays and is marked as sent, state 2. With true it is removed.
  await evrak_aktarim_isaretle([open], false);
  await evrak_aktarim_isaretle([cancelling], true);
  expect((await row(open))?.evrakAktarimDurum).toBe(2);
  expect(await row(cancelling)).toBeUndefined();
});

test('a collection on the payment terminal marks the invoices that are still here', async () => {
  // The cast holds only after the saves below, which write the uuid into these same objects.
  // invoicesPaid finds the rows by it.
  const invoices = [evrak(), evrak({ sira_no: 8 })] as { uuid: string }[];
  const [waiting, sent] = [
    await saveDocument(sale, invoices[0] as object),
    await saveDocument(sale, invoices[1] as object),
  ];
  await evrak_aktarim_isaretle([sent], false);
  await setLock(waiting, 2);
  await db.batch([invoicesPaid(invoices)]);
  // The waiting invoice had flag 2 and keeps it: 2 + 4 = 6. The invoice already sent is left at 0.
  expect([(await row(waiting))?.lckFlg, (await row(sent))?.lckFlg]).toEqual([6, 0]);
});

test('lists come a page at a time: not sent, on their way, sent, each newest first', async () => {
  const ids: number[] = [];
  for (let n = 1; n <= 6; n++) {
    const fields = { sira_no: n, cari_adi: `Cari ${n}` };
    ids.push(await saveDocument(sale, evrak(fields), { yekun: n / 4 }));
  }
  await saveDocument(quotation, evrak());
  const [a, b, c, d, e, f] = ids as [number, number, number, number, number, number];
  await evrak_aktarim_isaretle([b, e], false);
  await db.run('UPDATE doc2 SET evrakAktarimDurum = 1 WHERE id IN (?, ?)', [a, d]);

  const pages = [];
  let after: { id: number; durum: 0 | 1 | 2 } | undefined;
  for (;;) {
    const page = await evraklari_getir(sale.tip, {
      fields: ['cari_adi'],
      limit: 4,
      ...(after && { after }),
    });
    // The next page starts after the last row of this one. Its state is needed beside its id,
    // because the ids start high again in each group. An empty page has no last row, which ends
    // the loop.
    after = page.at(-1);
    if (!after) break;
    pages.push(page);
  }
  // Sales c and f are not sent, a and d on their way, b and e sent. Four fit on a page, so the
  // first two groups fill it and the sent ones follow. The quotation must not appear.
  expect(pages.map((page) => page.map(({ id }) => id))).toEqual([
    [f, c, d, a],
    [e, b],
  ]);
  // The newest unsent sale is the sixth, with a total of 6 / 4 = 1.5.
  expect(pages[0]?.[0]).toMatchObject({ yekun: 1.5, yazdir: false, evrak: { cari_adi: 'Cari 6' } });
});
