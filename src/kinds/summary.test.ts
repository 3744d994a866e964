/*
 * Completes, edits, renumbers and deletes whole documents of many kinds and checks that the daily
 * reports match what is left. `trade`, `pay` and `sellAndCollect` each fill a draft, complete it
 * and return its id, with which the tests reopen or delete it. All of them draw numbers from one
 * counter that runs on from test to test, while `openDay` has to come first in each test to set up
 * store, user and customers.
 */
import * as v from 'valibot';
import { expect, test, vi } from 'vitest';
import type { BaseDocument } from '../document/document';
import { cash, header, setUpUser, stock } from '../document/fixture';
import type { EvrakGirdisi } from '../document/types';
import { PaymentEntry } from '../domain/payments';
import { reopen } from '../flow/edit';
import { complete } from '../flow/fixture';
import type { Kind } from '../flow/kind';
import { deleteDocument } from '../flow/remove';
import { storeHeader } from '../flow/store';
import { db } from '../store/databases';
import { openMemoryStore } from '../store/memoryStore';
import { endOfDay, gunlukOzetRaporu } from '../store/reports/day';
import { collection } from './payments/collection';
import { paymentOut } from './payments/paymentOut';
import { plannedReceipt } from './purchasing/plannedReceipt';
import { purchaseOrder } from './purchasing/purchaseOrder';
import { unplannedReceipt } from './purchasing/unplannedReceipt';
import { collectedSale } from './sales/collectedSale';
import { customerOrder } from './sales/customerOrder';
import { plannedSale } from './sales/plannedSale';
import { quotation } from './sales/quotation';
import { sale } from './sales/sale';

vi.mock('../ui/dialogs');
// Still runs the work and passes its result on; an automatic mock would do neither.
vi.mock('../ui/waiting', () => ({ covered: (work: () => unknown) => work() }));

let sira_no = 0;
/**
 * `given` is spread last, so a test can set a number of its own. The counter moves on all the
 * same.
 */
const numbered = (given?: Partial<EvrakGirdisi>) =>
  header({ seri_no: 'A', sira_no: ++sira_no, cari_adi: 'Bakkal', ticaret_turu: 1, ...given });

/** Pieces at 100 each, in the document's currency. */
async function trade<D extends BaseDocument>(
  kind: Kind<D>,
  pieces: number,
  given?: Partial<EvrakGirdisi>,
) {
  const draft = kind.open(numbered(given), {});
  // The line gets the rate of the header, or 1 if none is given: a piece at 100 with a rate of
  // 32.5 counts as 3250.
  await draft.satirEkle(stock({ doviz_kuru: Number(given?.doviz_kuru ?? 1) }), pieces);
  return complete({ kind, draft });
}

function pay(kind: typeof collection, ...entries: Partial<PaymentEntry>[]) {
  const draft = kind.open(numbered(), {});
  // Parsed by the schema, so a test can name just the fields that matter to it.
  draft.evrak.islem_listesi.push(...entries.map((entry) => v.parse(PaymentEntry, entry)));
  return complete({ kind, draft });
}

/** A sale with collection to a third customer; with an id, one more piece in an edit of that one. */
async function sellAndCollect(paid: number, id?: number) {
  const document = id
    ? await reopen(collectedSale, id)
    : {
        kind: collectedSale,
        draft: collectedSale.open(numbered({ cari_kodu: 'C3', cari_adi: 'Büfe' }), {}),
      };
  await document.draft.satirEkle(stock(), 1);
  // In an edit `paid` is the new total, not an addition: 100 followed by 150 is reported as 150,
  // whereas the pieces do add up.
  document.draft.islem_listesi.push(cash(paid));
  return complete(document);
}

async function openDay() {
  await openMemoryStore();
  setUpUser({ yetki_risklimiti: 0, depozito_bakiye_kontrol: 0, yetki_tsat_tahsilat_serbest: 1 });
  await db.run(
    `INSERT INTO CARI_HESAPLAR (id, cari_kodu, bakiye) VALUES (1, 'C1', 0), (2, 'C2', 0), (3, 'C3', 0)`,
  );
}

test('documents that share a number count each for itself', async () => {
  await openDay();
  await sellAndCollect(100);
  // `sira_no` is read before `numbered` raises it, so this sale shares its number with the one
  // just collected.
  const sold = await trade(sale, 2, { sira_no });
  const paid = await pay(collection, { cinsi: 0, meblag: '30' });
  // That of the collection that is stored with the sale: older versions didn't refuse it.
  await db.run('DELETE FROM kullanilan_numaralar');
  await storeHeader(await reopen(collection, paid), { seri_no: 'TAH', sira_no: 1 });
  // 100 and 200 sold, 100 and 30 collected in cash.
  expect(await gunlukOzetRaporu()).toMatchObject({
    gunluk_satis_tutar: 300,
    gunluk_nakit_tahsilat_tutar: 130,
  });
  // Each delete may take away only its own 200 or 30. Finding the entry by its number alone could
  // hit the sale with collection instead.
  await deleteDocument(sale, sold);
  await deleteDocument(collection, paid);
  expect(await gunlukOzetRaporu()).toMatchObject({
    gunluk_satis_tutar: 100,
    gunluk_nakit_tahsilat_tutar: 100,
  });
});

test('after a day with edits, new numbers, deletes and dollars, the reports agree with the documents', async () => {
  await openDay();

  // Ends up with two pieces after the edit below, which makes the 200 that Bakkal has bought.
  const edited = await trade(sale, 1);
  await trade(sale, 1, {
    cari_kodu: 'C2',
    cari_adi: 'Market',
    doviz_sembol: 'USD',
    doviz_kuru: 32.5,
  });
  const deleted = await trade(sale, 9);
  await trade(sale, 3, { normal_iade: 1 });
  await trade(customerOrder, 4);
  // Together with the 7 pieces of the planned receipt this makes 1200; the 6 returned are reported
  // apart as 600.
  await trade(unplannedReceipt, 5);
  await trade(unplannedReceipt, 6, { normal_iade: 1 });
  await trade(plannedReceipt, 7);
  // These three count nowhere.
  await trade(plannedSale, 11);
  await trade(purchaseOrder, 12);
  await trade(quotation, 13);
  // The inner call runs first and gives the id for the edit: two pieces sold for 200, 150 of it
  // collected.
  await sellAndCollect(150, await sellAndCollect(100));
  await deleteDocument(collectedSale, await sellAndCollect(40));
  // 0.1 and 0.2 don't add up to exactly 0.3 in floating point, so the report has to round. The
  // third entry is 10 at a rate of 32.5, which is 325.
  await pay(
    collection,
    { cinsi: 0, meblag: '0.1' },
    { cinsi: 0, meblag: '0.2' },
    { cinsi: 19, meblag: '10', kur_carpani: 32.5 },
  );
  await pay(paymentOut, { cinsi: 3, meblag: '70' }, { cinsi: 17, meblag: '5' });

  await storeHeader(await reopen(sale, edited), { sira_no: 71 });
  const document = await reopen(sale, edited);
  for (const line of document.draft.stok_listesi) await document.draft.satirMiktarDegistir(line, 2);
  await complete(document);
  // Renumbered before it is deleted, so its 900 must be found and taken away under the new number
  // too.
  await storeHeader(await reopen(sale, deleted), { sira_no: 72 });
  await deleteDocument(sale, deleted);

  const { gunluk_ozet_detay_list, gunluk_ozet_toplam } = endOfDay();
  // Drops the zeros, so the rows below name only what is filled. An amount in a wrong column still
  // fails the comparison.
  const filled = (row: object) =>
    Object.fromEntries(Object.entries(row).filter(([, it]) => it !== 0));
  const day = await gunlukOzetRaporu();
  // Taken from the report itself, so the expected rows don't depend on the day of the run.
  const { gunluk_ozet_gun } = day;
  expect(gunluk_ozet_detay_list.map(filled)).toEqual([
    {
      cari_adi: 'Bakkal',
      gunluk_satis_tutar: 200,
      gunluk_satis_iade_tutar: 300,
      gunluk_siparis_tutar: 400,
      gunluk_satinalma_tutar: 1200,
      gunluk_satinalma_iade_tutar: 600,
      gunluk_tahsilat_tutar: 325.3,
      gunluk_nakit_tahsilat_tutar: 0.3,
      gunluk_kredikarti_tahsilat_tutar: 325,
      gunluk_tediye_tutar: 75,
      gunluk_cek_tediye_tutar: 70,
      gunluk_havale_tediye_tutar: 5,
      gunluk_ozet_gun,
    },
    { cari_adi: 'Market', gunluk_satis_tutar: 3250, gunluk_ozet_gun },
    {
      cari_adi: 'Büfe',
      gunluk_satis_tutar: 200,
      gunluk_tahsilat_tutar: 150,
      gunluk_nakit_tahsilat_tutar: 150,
      gunluk_ozet_gun,
    },
  ]);
  // The two reports have to agree with each other, and the sales also with the sum worked out by
  // hand: 200 + 3250 + 200.
  expect(day).toMatchObject({ ...gunluk_ozet_toplam, gunluk_satis_tutar: 3650 });
});
