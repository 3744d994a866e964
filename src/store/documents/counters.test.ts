/*
 * Checks which numbers the store proposes and which it takes as used, from single counters up to
 * whole documents. Counters move in two ways here: storeChanges carries out what usedNumber,
 * usedDocumentNumber or seedCounters has prepared, and saveDocument or evrak_guncelle uses numbers
 * along with a document. nextNumber, nextDocumentNumber and nextCountNumber then tell what comes
 * next. Several tests delete the rows of doc2 or wipe the terminal in between, so that the answer
 * has to come from what was noted apart from the documents. The clock matters because electronic
 * numbers are counted by year.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { getlocalstorage } from '../../base/storage';
import { type StoredKind, storedAs } from '../../domain/storedKinds';
import { glbPelmorUser } from '../../domain/user';
import { storeChanges } from '../changes';
import { db } from '../databases';
import { wipePelmorData } from '../import/wipe';
import { openMemoryStore } from '../memoryStore';
import {
  nextCountNumber,
  nextDocumentNumber,
  nextNumber,
  seedCounters,
  usedDocumentNumber,
  usedNumber,
} from './counters';
import { evrak_guncelle, evrak_sil, saveDocument } from './documents';
import type { StorableEvrak } from './row';

beforeEach(async () => {
  // Electronic numbers bear the year.
  vi.setSystemTime('2026-06-01 12:00');
  await openMemoryStore();
  glbPelmorUser.mali_yil = 2026;
});

/**
 * Series and number as one text, such as FAT 16. Asking uses nothing up: the same question has the
 * same answer until a number is used.
 */
const next = async (key: string) => Object.values(await nextNumber(key)).join(' ');

// Digits alone count as a number, so 007 gives 8. After letters only the digits at the end grow
// and the zeros before them stay: A009 is A00 and 9, which gives A00 and 10. The long number lies
// above 2 ** 53, where a JavaScript number would lose its last digit, so it stays a text.
test.each([
  ['007', 8],
  ['', 1],
  ['0', 1],
  ['ABC', 'ABC1'],
  ['7A7', '7A8'],
  ['A009', 'A0010'],
  ['9007199254740993', '9007199254740994'],
  ['A099', 'A0100'],
  ['A000', 'A001'],
])('after %s comes %s', async (last, sira) => {
  // The row has no series of its own, so the answer falls back on FAT.
  await db.run('INSERT INTO KODYONETIMI (kod, seri, sira) VALUES (?, ?, ?)', [
    'seri_satis',
    '',
    last,
  ]);
  expect(await nextNumber('seri_satis')).toEqual({ seri: 'FAT', sira });
});

test('within a series a counter only grows', async () => {
  // Each step builds on the one before. FAT 12 doesn't lower 15, but a new series starts from its
  // own number. A9 can't displace the plain 3 of FTR, while in FTX, A10 counts as more than A9,
  // although it sorts before it as text.
  const steps: [seri: string, sira: string | number, next: string][] = [
    ['FAT', 15, 'FAT 16'],
    ['FAT', 12, 'FAT 16'],
    ['FTR', 3, 'FTR 4'],
    ['FTR', 'A9', 'FTR 4'],
    ['FTX', 'A9', 'FTX A10'],
    ['FTX', 'A10', 'FTX A11'],
    ['FTX', 'A8', 'FTX A11'],
  ];
  for (const [seri, sira, expected] of steps) {
    await storeChanges(usedNumber('seri_satis', { seri, sira }));
    expect(await next('seri_satis')).toBe(expected);
  }
  await storeChanges(usedNumber('seri_efatura', { seri: 'EFA', sira: 40 }));
  await storeChanges(usedNumber('seri_efatura', { seri: 'EFA', sira: 9 }));
  expect(await next('seri_efatura')).toBe('EFA 41');
});

test('a download raises the counters, or sets them to a new series', async () => {
  // A lower count of the same series changes nothing: 100 after 120 still gives 121. A new series
  // is taken over with its count even if that is lower, so FTR 100 follows FAT 130. A blank after
  // the series doesn't make it a new one.
  const steps: [user: object, sale: string, einvoice: string][] = [
    [{ seri_satis1: 120, seri_efatura: 'EFA', seri_efatura1: 40 }, 'FAT 121', 'EFA 41'],
    [{ seri_satis1: '100', seri_efatura: 'EFA', seri_efatura1: '35' }, 'FAT 121', 'EFA 41'],
    [
      { seri_satis: 'FAT', seri_satis1: 130, seri_efatura: 'EFA', seri_efatura1: 52 },
      'FAT 131',
      'EFA 53',
    ],
    [
      { seri_satis: 'FTR', seri_satis1: 100, seri_efatura: 'EFB', seri_efatura1: 35 },
      'FTR 101',
      'EFB 36',
    ],
    [{ seri_satis: 'FTR ', seri_efatura: 'EFB ' }, 'FTR 101', 'EFB 36'],
  ];
  for (const [user, sale, einvoice] of steps) {
    await storeChanges(await seedCounters({ ...user, seri_sarf_evrak: 'SF', seri_sarf_evrak1: 4 }));
    expect([await next('seri_satis'), await next('seri_efatura')]).toEqual([sale, einvoice]);
  }
  // The download calls this series seri_sarf_evrak, the counter is called seri_sarfevrak.
  expect(await next('seri_sarfevrak')).toBe('SF 5');
});

test('planned sales and electronic documents are seeded in both stores', async () => {
  await storeChanges(
    await seedCounters({
      seri_planli_satis: 'PL',
      seri_planli_satis1: 7,
      seri_efatura: 'EFA',
      seri_efatura1: 40,
    }),
  );
  // The local storage keeps the number as it was told, the table keeps it as text.
  expect(JSON.parse(getlocalstorage('seri_planli_satis'))).toEqual({ seri: 'PL', sira: 7 });
  const rows = await db.rows('SELECT kod, seri, sira FROM KODYONETIMI');
  expect(rows).toContainEqual({ kod: 'seri_planli_satis', seri: 'PL', sira: '7' });
  expect(rows).toContainEqual({ kod: 'seri_efatura', seri: 'EFA', sira: '40' });
  // A series that the download doesn't mention still gets its row, empty and at 0.
  expect(rows).toContainEqual({ kod: 'seri_earsiv', seri: '', sira: '0' });
});

test('the new year begins at 1 before a download tells of it', async () => {
  const told = { seri_earsiv_belgeno: 'EAX2026', seri_earsiv_belgeno1: 102 };
  await storeChanges(await seedCounters({ seri_earsiv: 'EAX', seri_earsiv1: 102, ...told }));
  const numbers: unknown[] = [];
  for (const now of ['2026-12-31 23:59', '2027-01-01 00:01', '2027-01-01 00:02']) {
    vi.setSystemTime(now);
    // With numara_onerildi the number is a mere proposal: saveDocument settles it at the moment of
    // storing and writes it into this object, where the test reads it.
    const evrak: StorableEvrak = { seri_kaynak: 'seri_earsiv', numara_onerildi: true };
    await saveDocument(storedAs.SATIS, evrak);
    numbers.push(evrak.belge_no);
  }
  expect(numbers).toEqual(['EAX2026000000103', 'EAX2027000000001', 'EAX2027000000002']);
});

test('a document number of last year starts this year at 1, and never sets it back', async () => {
  // No download has told of the new year yet.
  vi.setSystemTime('2027-01-01 00:10');
  onTestFinished(() => void vi.useRealTimers());
  // The second number raises the count of 2027 to 4. The third is of 2026 again and must not touch
  // it, so 5 is still next.
  for (const [used, expected] of [
    ['ABC2026000000057', 'ABC2027000000001'],
    ['ABC2027000000004', 'ABC2027000000005'],
    ['ABC2026000000058', 'ABC2027000000005'],
  ] as const) {
    await storeChanges(usedDocumentNumber('seri_efatura', 'ABC', used));
    // The 90 is the count of the series and has no part in the document number, which has a count
    // of its own.
    expect(await nextDocumentNumber('seri_efatura', { seri: 'ABC', sira: 90 })).toBe(expected);
  }
});

test('an electronic document is numbered in the year that it is dated', async () => {
  await storeChanges(
    await seedCounters({
      seri_efatura: 'E',
      seri_efatura_belgeno: 'E2026',
      seri_efatura_belgeno1: 57,
    }),
  );
  vi.setSystemTime('2027-01-01 00:10');
  onTestFinished(() => void vi.useRealTimers());
  const nextYear = { seri_efatura_belgeno: 'E2027', seri_efatura_belgeno1: 3 };
  // The count of 2026 stands at 57 and must outlive this download, which brings 3 for 2027. Both
  // years go on side by side.
  await storeChanges(await seedCounters({ seri_efatura: 'E', ...nextYear }));
  const proposed = { seri_kaynak: 'seri_efatura', numara_onerildi: true as const };
  // The row is deleted straight after it is stored, so the next number can't be found by looking
  // through the documents.
  const sell = async (evrak_tarihi: string) => {
    const evrak: StorableEvrak = { ...proposed, evrak_tarihi };
    await saveDocument(storedAs.SATIS, evrak);
    await db.run('DELETE FROM doc2');
    return evrak.belge_no;
  };
  expect([
    await sell('2027-01-01 0:10:0'),
    await sell('2026-12-31 0:10:0'),
    await sell('2026-12-31 0:10:0'),
    await sell('2027-01-01 0:10:0'),
  ]).toEqual(['E2027000000004', 'E2026000000058', 'E2026000000059', 'E2027000000005']);
  const edited: StorableEvrak = { ...proposed, evrak_tarihi: '2027-01-01 0:10:0' };
  const id = await saveDocument(storedAs.SATIS, edited);
  // The copy still bears the number 6 of 2027. Dated back into 2026, it has to get a new one from
  // that year's count, which stood at 59.
  const back = { ...edited, evrak_tarihi: '2026-12-31 0:10:0' };
  await evrak_guncelle(back, id);
  expect([edited.belge_no, back.belge_no]).toEqual(['E2027000000006', 'E2026000000060']);
  // Nobody knows how far that year has come.
  expect(await sell('2025-12-31 0:10:0')).toBe('E2027000000007');
});

// With E2026 the 57 belongs to 2026, and 2027 begins at 1. With E alone both years go on from 57,
// so each of them gives 58 first: a gap is accepted where a repeat could not be ruled out.
test.each([
  ['E2026', ['E2027000000001', 'E2026000000058', 'E2027000000002']],
  // Without a year, the count may be that of either.
  ['E', ['E2027000000058', 'E2026000000058', 'E2027000000059']],
])(
  'an invoice that is dated into the new year beforehand has a number of that year: %s',
  async (seri_efatura_belgeno, expected) => {
    const told = { seri_efatura_belgeno, seri_efatura_belgeno1: 57 };
    await storeChanges(await seedCounters({ seri_efatura: 'E', ...told }));
    const numbers: unknown[] = [];
    for (const [now, evrak_tarihi] of [
      ['2026-12-31 18:00', '2027-01-01 18:00:0'],
      ['2026-12-31 18:01', '2026-12-31 18:01:0'],
      ['2027-01-01 08:00', '2027-01-01 08:00:0'],
    ] as const) {
      vi.setSystemTime(now);
      const evrak: StorableEvrak = { seri_kaynak: 'seri_efatura', numara_onerildi: true };
      await saveDocument(storedAs.SATIS, Object.assign(evrak, { evrak_tarihi }));
      numbers.push(evrak.belge_no);
    }
    expect(numbers).toEqual(expected);
  },
);

// Either nothing is told of document numbers or a count of 0 without a year. The 40 belongs to the
// series and must not appear in them.
test.each([{}, { seri_efatura_belgeno: 'E', seri_efatura_belgeno1: 0 }])(
  'no electronic document number comes twice where the back office tells %j of them',
  async (told) => {
    const numbers: unknown[] = [];
    const download = async () =>
      storeChanges(await seedCounters({ seri_efatura: 'E', seri_efatura1: 40, ...told }));
    await download();
    for (const date of ['2026-12-30', '2026-12-31', '2027-01-01', '2027-01-02']) {
      vi.setSystemTime(date);
      const evrak: StorableEvrak = { seri_kaynak: 'seri_efatura', numara_onerildi: true };
      await saveDocument(storedAs.SATIS, evrak);
      numbers.push(evrak.belge_no);
      // It is sent, and kept no longer.
      await db.run('DELETE FROM doc2');
      // The same old count arrives after each sale and must not set the counter back.
      await download();
    }
    expect(numbers).toEqual([
      ...['E2026000000001', 'E2026000000002'],
      ...['E2027000000001', 'E2027000000002'],
    ]);
  },
);

test('after a sign-out no number comes twice while its document waits here', async () => {
  const kind = storedAs.SATIS;
  // A new object for each call, because saveDocument may change the numbers in it. The line with a
  // negative amount is a return and takes a number from the series for returns.
  const paper = () => ({
    seri_no: 'P',
    sira_no: 31,
    stok_listesi: [{ miktar: 1 }, { miktar: -1 }],
  });
  const einvoice = {
    seri_no: 'E',
    sira_no: 8,
    belge_no: 'E2026000000012',
    seri_kaynak: 'seri_efatura',
  };
  await saveDocument(kind, paper());
  await saveDocument(kind, einvoice);
  // P 31 is taken by now. This sale and its return both get numbers of the CKSN series, which is
  // why 3 comes next there.
  await saveDocument(kind, paper());
  // Orders share the series, not the numbers.
  await saveDocument(storedAs.FIRMA_SIPARIS, { seri_no: 'P', sira_no: 300 });

  await wipePelmorData();
  // The back office is behind the terminal in all three counts: 20 against 31, 2 against 8, and 3
  // against 12. The higher one has to win.
  await storeChanges(
    await seedCounters({
      ...{ seri_satis: 'P', seri_satis1: 20, seri_efatura: 'E', seri_efatura1: 2 },
      ...{ seri_efatura_belgeno: 'E', seri_efatura_belgeno1: 3 },
    }),
  );
  // The second time they have been sent, and are kept no longer.
  for (let time = 1; time <= 2; time++) {
    expect(await next('seri_satis')).toBe('P 32');
    expect(await next('seri_iade')).toBe('IAD 2');
    expect(await next('seri_efatura')).toBe('E 9');
    expect(await nextDocumentNumber('seri_efatura', { seri: 'E', sira: 9 })).toBe('E2026000000013');
    expect(await next('seri_cakisan')).toBe('CKSN 3');
    await db.run('DELETE FROM doc2');
  }
});

/** The terminal is signed in anew, and the back office tells how far it has come, if it counts at all. */
const signInAnew = async (told: Readonly<Record<string, unknown>> = {}) => {
  // The wipe comes first, so that the seeding must reckon with the numbers used before it.
  await wipePelmorData();
  await storeChanges(await seedCounters(told));
};

test('a marketplace sale that the till issues leaves no gap in the electronic numbers', async () => {
  vi.setSystemTime('2026-12-01');
  const numbers: unknown[] = [];
  for (const kind of [storedAs.SATIS, storedAs.PAZARYERI_QR, storedAs.SATIS]) {
    const number = { seri: 'E', sira: 1 };
    const belge_no = await nextDocumentNumber('seri_efatura', number);
    const evrak: StorableEvrak = { seri_kaynak: 'seri_efatura', seri_no: 'E', belge_no };
    await saveDocument(kind, { ...evrak, sira_no: numbers.length + 1 });
    numbers.push(belge_no);
  }
  // The marketplace sale was stored with 2, yet 2 is offered again to the sale after it: its
  // number doesn't count as used.
  expect(numbers).toEqual(['E2026000000001', 'E2026000000002', 'E2026000000002']);
});

test('a number is not given again, whoever gave it and whatever became of its document', async () => {
  const { SATIS, TAHSILATLI_SATIS, TEKLIF } = storedAs;
  const sent = () => db.run('UPDATE doc2 SET evrakAktarimDurum = 2');
  await signInAnew();
  const id = await saveDocument(SATIS, { seri_no: 'FAT', sira_no: 4 });
  // An edit uses a number as well, also when it is a text. The 5 that follows is lower and leaves
  // the counter at 20.
  await evrak_guncelle({ seri_no: 'FAT', sira_no: '20' }, id);
  await saveDocument(TAHSILATLI_SATIS, { seri_no: 'FAT', sira_no: 5 });
  expect([await next('seri_satis'), await next('seri_tahsilat')]).toEqual(['FAT 21', 'TAH 2']);
  // Deleting the offer doesn't give its 7 back to the counter, so 8 is proposed later.
  await evrak_sil(await saveDocument(TEKLIF, { seri_no: 'TEK', sira_no: 7 }));
  // Another series, typed once.
  await saveDocument(TEKLIF, { seri_no: 'X', sira_no: 300 });
  await sent();
  await db.run('DELETE FROM doc2');
  await signInAnew();
  // The 300 of the series X has not carried over: the offers go on in TEK.
  expect([
    await next('seri_satis'),
    await next('seri_tahsilat'),
    await next('seri_teklif'),
  ]).toEqual(['FAT 21', 'TAH 2', 'TEK 8']);
});

test('a number that was typed is taken for good once its document may have been sent', async () => {
  const { SATIS, TAHSILAT, TAHSILATLI_SATIS } = storedAs;
  // Answers with the number that the document has after storing, which differs from the typed one
  // when that was taken.
  const stored = async (kind: StoredKind, evrak: StorableEvrak) => {
    await saveDocument(kind, evrak);
    return [evrak.seri_no, evrak.sira_no].join(' ');
  };
  const form = (sira_no: number) => ({ seri_no: 'FAT', sira_no });
  // Deleted before it could be sent, the document leaves its number free to be typed again.
  await evrak_sil(await saveDocument(SATIS, form(101)));
  expect(await stored(SATIS, form(101))).toBe('FAT 101');
  // State 1 is enough to take the number for good, even though the row is gone afterwards. The
  // sale with a collection then meets it, since both kinds of sale share their numbers.
  await db.run('UPDATE doc2 SET evrakAktarimDurum = 1');
  await db.run('DELETE FROM doc2');
  expect(await stored(TAHSILATLI_SATIS, form(101))).toBe('CKSN 1');
  // The collection of that sale, and the return lines of another, have numbers too.
  expect(await stored(TAHSILAT, { seri_no: 'TAH', sira_no: 1 })).toBe('CKSN 2');
  await saveDocument(SATIS, { ...form(102), stok_listesi: [{ miktar: -1 }] });
  expect(await stored(SATIS, { seri_no: 'IAD', sira_no: 1 })).toBe('CKSN 3');
});

test('the next count has a number of its own, also after a further round of another', async () => {
  // Count 1 gets a second round after count 2 was begun. The next number follows the highest
  // count, not the one stored last, or 2 would be given twice.
  const rounds = [
    [1, 1],
    [2, 1],
    [1, 2],
  ];
  for (const [sayim_evrak_no = 0, sayim_sira_no = 0] of rounds) {
    await saveDocument(storedAs.DEPO_SAYIM, { sayim_evrak_no, sayim_sira_no });
  }
  expect(await nextCountNumber()).toBe(3);
  await db.run('DELETE FROM doc2');
  await signInAnew();
  expect(await nextCountNumber()).toBe(3);
});

test('a series that the back office writes in small letters is the one that documents bear', async () => {
  const numbers: unknown[] = [];
  // Told anew before every sale, the small letters must not pass for a change of series, or each
  // sale would be number 1.
  const told = { seri_satis: 'fat', seri_efatura: 'efa', seri_efatura_belgeno: 'efa2026' };
  for (const seri_kaynak of ['seri_satis', 'seri_satis', 'seri_efatura', 'seri_efatura']) {
    await storeChanges(await seedCounters(told));
    const evrak: StorableEvrak = { seri_kaynak, numara_onerildi: true };
    await saveDocument(storedAs.SATIS, evrak);
    numbers.push(evrak.belge_no ?? `${evrak.seri_no} ${evrak.sira_no}`);
  }
  expect(numbers).toEqual(['FAT 1', 'FAT 2', 'EFA2026000000001', 'EFA2026000000002']);
});

test('numbers with letters, and those that no document bears, are not given twice either', async () => {
  for (const sira_no of ['A7', 'A8']) {
    await saveDocument(storedAs.TEKLIF, { seri_no: 'T', sira_no });
  }
  // These numbers are noted without a document, so after the wipe nothing in doc2 could bring them
  // back.
  for (const [key, seri, sira] of [
    ['seri_efatura', 'E', 41],
    ['seri_planli_satis', 'PL', 12],
    ['seri_yeni_stok', 'STOK.Y.', 41],
  ] as const) {
    await storeChanges(usedNumber(key, { seri, sira }));
  }
  await storeChanges(usedDocumentNumber('seri_efatura', 'E', 'E2026000000077'));
  await wipePelmorData();
  // Every count told here is lower than the one used, such as A6 against A8. Of seri_yeni_stok
  // nothing is told at all, and it still goes on from 41.
  await storeChanges(
    await seedCounters({
      ...{ seri_teklif: 'T', seri_teklif1: 'A6', seri_planli_satis: 'PL', seri_planli_satis1: 3 },
      ...{
        seri_efatura: 'E',
        seri_efatura1: 2,
        seri_efatura_belgeno: 'E',
        seri_efatura_belgeno1: 3,
      },
    }),
  );
  expect(await next('seri_teklif')).toBe('T A9');
  expect(await next('seri_planli_satis')).toBe('PL 13');
  expect(await next('seri_yeni_stok')).toBe('STOK.Y. 42');
  expect(await next('seri_efatura')).toBe('E 42');
  // The 42 is again the count of the series. The document number follows the 77 noted before the
  // wipe.
  expect(await nextDocumentNumber('seri_efatura', { seri: 'E', sira: 42 })).toBe('E2026000000078');
});
