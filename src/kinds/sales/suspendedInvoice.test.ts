/*
 * Follows the one suspended invoice through payments, deletes, new risk limits and the loss of its
 * customer. Most of the functions tested only return the values to be written, so a result has to
 * go through `store` before `open` can see it. Each test begins with invoice F 1 of customer C1,
 * which has 50 left to collect.
 */
import { beforeEach, expect, test } from 'vitest';
import { type StorageValues, setlocalstorage } from '../../base/storage';
import { setUpUser } from '../../document/fixture';
import {
  askida_fatura_durum_guncelle,
  askida_fatura_getir,
  askida_fatura_var_mi,
  suspendedInvoiceAfter,
} from '../../domain/suspendedInvoice';
import { db } from '../../store/databases';
import { openMemoryStore } from '../../store/memoryStore';
import { lowerSuspendedInvoice } from '../../sync/online/riskLimits';
import { askidan_fatura_indir, fatura_askiya_al, renumbered } from './suspendedInvoice';

const store = (values: StorageValues) => {
  for (const [key, value] of Object.entries(values)) setlocalstorage(key, value ?? '');
};
const suspend = (sira_no: number, acikta_kalan_meblag: number) =>
  store(
    fatura_askiya_al({
      seri_no: 'F',
      sira_no,
      cari_kodu: 'C1',
      acikta_kalan_meblag,
      tahsil_edildi: false,
    }),
  );
/**
 * 'none' means that nothing has to be collected. The invoice may still be there, which is why some
 * tests read `askida_fatura_getir` as well.
 */
const open = () => (askida_fatura_var_mi() ? askida_fatura_getir()?.acikta_kalan_meblag : 'none');

beforeEach(async () => {
  await openMemoryStore();
  setUpUser();
  suspend(1, 50);
});

test('it is collected step by step, and owes again what is taken back', () => {
  // Each step goes on from the one before. C2's payment changes nothing, since the invoice is
  // C1's. 20 less 19.996 counts as collected, and the tiny rest doesn't show in the 10 that
  // follows. 110 is 100 more than is due, so taking back 90 opens nothing and the next 20 leave
  // 10.
  const steps: [cari: string, meblag: number, lower: boolean, left: unknown][] = [
    ['C1', 30, true, 20],
    ['C2', 20, true, 20],
    ['C1', 19.996, true, 'none'],
    ['C1', 10, false, 10],
    ['C1', 110, true, 'none'],
    ['C1', 90, false, 'none'],
    ['C1', 20, false, 10],
  ];
  for (const [cari_kodu, meblag, lower, left] of steps) {
    store(askida_fatura_durum_guncelle(cari_kodu, meblag, lower));
    expect(open()).toBe(left);
  }
  // A new suspension replaces what was there, under the same number or another.
  suspend(1, 15);
  expect(open()).toBe(15);
  suspend(2, 5);
  expect(open()).toBe(5);
});

test('once collected it stays so when more is sold, but not when the collection is taken back', () => {
  store(suspendedInvoiceAfter([['C1', -50]]));
  // The flag marks the 200 as newly sold. They aren't kept for later either: taking back 50 leaves
  // exactly 50.
  store(suspendedInvoiceAfter([['C1', 200]], {}, true));
  expect(open()).toBe('none');
  store(suspendedInvoiceAfter([['C1', 50]]));
  expect(open()).toBe(50);
});

test.each([
  [1200, 0, 200],
  [1200, 50, 150],
  [900, 0, 'none'],
])('a balance of %d less %d hands it on with %s', async (bakiye, less, left) => {
  // Number 1 is the invoice that goes. The search runs from the end, so it passes over the 9 of C2
  // and over 1 itself and stops at 2 before it reaches 3.
  const sales = [3, 2, 1].map((sira_no) => ({ seri_no: 'F', sira_no, cari_kodu: 'C1' }));
  await db.run("INSERT INTO doc (_id, _value) VALUES ('hafiza_satis_listesi', ?)", [
    JSON.stringify([...sales, { seri_no: 'F', sira_no: 9, cari_kodu: 'C2' }]),
  ]);
  await db.run(
    "INSERT INTO CARI_HESAPLAR (id, cari_kodu, bakiye, risklimiti) VALUES (1, 'C1', ?, 1000)",
    [bakiye],
  );
  store(await askidan_fatura_indir(less));
  expect(askida_fatura_getir()?.sira_no).toBe(2);
  expect(open()).toBe(left);
});

// The balance is 1050. A limit of 1030 leaves 20; one of 900 is exceeded by 150, yet the amount
// stays at 50, because a new limit can't raise it.
test.each([
  [900, 50],
  [1030, 20],
  [1050, 'none'],
  // He may owe anything now.
  [0, 'none'],
])('a new risk limit of %d leaves %s of it', async (risklimiti, left) => {
  await db.run(
    "INSERT INTO CARI_HESAPLAR (id, cari_kodu, bakiye, risklimiti) VALUES (1, 'C1', 1050, ?)",
    [risklimiti],
  );
  await lowerSuspendedInvoice();
  expect(open()).toBe(left);
});

test('it goes with its customer when the company takes him off this device', async () => {
  // Before the customers have come nobody can tell.
  await lowerSuspendedInvoice();
  expect(open()).toBe(50);
  // One other customer is enough to show that the list has come, so the missing C1 now counts as
  // gone.
  await db.run("INSERT INTO CARI_HESAPLAR (id, cari_kodu) VALUES (2, 'C2')");
  await lowerSuspendedInvoice();
  expect(open()).toBe('none');
});

test('a sale whose payment was interrupted takes no place that was taken meanwhile', () => {
  // Decided but not stored, so the place still belongs to C1.
  const decided = fatura_askiya_al({
    seri_no: 'F',
    sira_no: 2,
    cari_kodu: 'C2',
    acikta_kalan_meblag: 5,
    tahsil_edildi: false,
  });
  store(renumbered(decided, { seri_no: 'F', sira_no: 3 }));
  expect(askida_fatura_getir()).toMatchObject({ cari_kodu: 'C1', sira_no: 1 });
  // Paying the 50 frees the place. The same decision is then written, under number 3, which the
  // sale got in the end, and not under 2.
  store(askida_fatura_durum_guncelle('C1', 50, true));
  store(renumbered(decided, { seri_no: 'F', sira_no: 3 }));
  expect(askida_fatura_getir()).toMatchObject({ cari_kodu: 'C2', sira_no: 3 });
});
