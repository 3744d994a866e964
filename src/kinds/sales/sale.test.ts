/*
 * Drives sales, orders, quotations and sales with collection from the first header to storing,
 * editing and deletion, against an in-memory database with the dialogs, navigation and container
 * balances mocked. Most tests open a document with begin or reopen, change its draft, store it
 * with complete or checkPayAndStore, and then compare the books: document count, stock, customer
 * balance and daily summary. The expected figures rest on one shared setting, customer C1 with a
 * debt of 900 and a limit of 1000, 40 pieces of S1 in stock, and 118 for a piece. Database, user
 * rights, visit and clock are shared state that is set anew before each test, so a test switches
 * on the rights it needs after that.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { getlocalstorage, setlocalstorage } from '../../base/storage';
import type { BaseDocument } from '../../document/document';
import { cash, header, setUpUser, stock } from '../../document/fixture';
import type { StokItem } from '../../document/types';
import { MODUL_TIP, O_EVRAK_TIPI } from '../../domain/enums';
import { askida_fatura_getir, askida_fatura_var_mi } from '../../domain/suspendedInvoice';
import { glbPelmorUser, layOver } from '../../domain/user';
import { newHeader } from '../../entry/header';
import { checkPayAndStore } from '../../flow/complete';
import { backupOf, noteChange } from '../../flow/draftBackup';
import { reopen } from '../../flow/edit';
import { closeDocument, openEditor } from '../../flow/editor';
import { begin, complete, type Fields } from '../../flow/fixture';
import { resumeDraft } from '../../flow/interrupted';
import { CANCELLED, type Kind, type OpenDocument } from '../../flow/kind';
import { deleteDocument } from '../../flow/remove';
import { missingTotal, storeHeader } from '../../flow/store';
import { setZiyaret } from '../../flow/visit';
import { db } from '../../store/databases';
import { nextNumber } from '../../store/documents/counters';
import { GUNLUK_OZET } from '../../store/documents/dailySummary';
import { evrak_getir, leaveEditor } from '../../store/documents/documents';
import { interruptedBackups, interruptedDraft } from '../../store/documents/draftBackups';
import { evraklari_getir } from '../../store/documents/listing';
import { notePayment } from '../../store/documents/paymentJournal';
import { gonderilecek_evraklari_getir } from '../../store/documents/sendQueue';
import { openMemoryStore } from '../../store/memoryStore';
import { loadCachedData } from '../../store/referenceCache';
import { cari_stok_bakiyesi_indir } from '../../sync/online/balances';
import { lowerSuspendedInvoice } from '../../sync/online/riskLimits';
import { askConfirm, showAlert } from '../../ui/dialogs';
import { olderKinds } from '../older/kinds';
import { collection } from '../payments/collection';
import { paysByHand } from '../terminal/payment';
import { collectedSale } from './collectedSale';
import { customerOrder } from './customerOrder';
import { plannedSale } from './plannedSale';
import { quotation } from './quotation';
import { type Sale, sale } from './sale';

// The work runs at once and its result is handed on, so errors thrown inside it still reach the
// test.
vi.mock('../../ui/waiting', () => ({ covered: (work: () => unknown) => work() }));
// Questions are answered with yes unless a test queues a no with mockResolvedValueOnce. That no is
// used up by the next question, so completing the same document again gets a yes.
vi.mock('../../ui/dialogs', () => ({
  showAlert: vi.fn(async () => undefined),
  askConfirm: vi.fn(async () => true),
}));
vi.mock('../../ui/screen', () => ({ navigate: vi.fn(), goBackTo: vi.fn() }));
vi.mock('../../platform/tab', async (original) => ({ ...(await original()), onHidden: vi.fn() }));
// No customer holds containers by default; holds() below queues another answer for one call.
vi.mock('../../sync/online/balances', () => ({ cari_stok_bakiyesi_indir: vi.fn(async () => []) }));

/**
 * C1 has 100 left below its limit, so a single piece at 118 oversteps it by 18, a figure that
 * recurs below. E1 is the counterpart: an e-invoice customer without an open account, whom an
 * ordinary invoice is refused. The text is split at semicolons before it is run, so no value in it
 * may contain one.
 */
const MASTER = `
  INSERT INTO DOVIZ (id, kur_no, sembol, carpan, ana_doviz) VALUES (1, 1, 'TL', 1, 1);
  INSERT INTO DEPOLAR (id, depo_kodu, depo_adi, tipi) VALUES (1, '5', 'Araç', 0);
  INSERT INTO KULLANICI_DEPO (kullanici_adi, depo_kodu, tip) VALUES ('rep', 5, 0);
  INSERT INTO CARI_HESAPLAR (id, cari_kodu, cari_adi, doviz_id, bakiye, risklimiti, is_efatura, is_acikhesap)
    VALUES (1, 'C1', 'Bakkal', 1, 900, 1000, 0, 1), (2, 'E1', 'Market', 1, 0, 0, 1, 0);
  INSERT INTO CARI_HESAP_ADRESLERI (id, cari_kodu, adres_no, adres) VALUES (1, 'C1', 1, 'Çarşı'), (2, 'E1', 1, 'Sahil');
  INSERT INTO STOK_MIKTAR (stokkodu, depo_kodu, miktar, rezerve_miktar) VALUES ('S1', '5', 40, 0);
  INSERT INTO ROTA_TANIMLARI (id, cari_kodu) VALUES (7, 'C1')`;

beforeEach(async () => {
  // Electronic numbers bear the year.
  vi.setSystemTime('2026-06-01 12:00');
  await openMemoryStore();
  for (const sql of MASTER.split(';')) await db.run(sql);
  // The base rights leave the risk limit, the container check and electronic documents switched
  // off. A test about one of these has to switch it on, and the others don't disturb its figures.
  setUpUser({
    kullanici_adi: 'rep',
    mali_yil: 2026,
    toptan_ticaret_tercihi: 2,
    yetki_risklimiti: 0,
    depozito_bakiye_kontrol: 0,
    is_earsiv: 0,
    is_efatura: 0,
    is_eirsaliye: 0,
    fatura_kesilmeyecek_cariler: '',
  });
  // Has to follow the inserts, because it reads reference data into memory. Tests that add a
  // currency or an article later call it again for the same reason.
  await loadCachedData();
  // mockClear forgets the calls but keeps the default answers given above.
  vi.mocked(showAlert).mockClear();
  vi.mocked(askConfirm).mockClear();
  // The visit is held outside the database, so a new store alone would not end the one a previous
  // test began.
  setZiyaret(undefined);
});

/** Sells pieces of S1 for 118 each, VAT included. */
async function sell(pieces: number, fields: Fields = {}): Promise<number> {
  // Without further arguments begin opens the document for C1. Fields override the proposed
  // header, such as evrak_turu '1' for a dispatch note or normal_iade '1' for a return.
  const document = await begin(sale, fields);
  await document.draft.satirEkle(stock(), pieces);
  return complete(document);
}

/**
 * Sets the last line to the given quantity; pieces is the new amount, not an addition. For a
 * document with several lines the others stay as they are, and without a line the document is
 * stored unchanged.
 */
async function edit(id: number, pieces: number): Promise<number> {
  const document = await reopen(sale, id);
  const line = document.draft.stok_listesi.at(-1);
  if (line) await document.draft.satirMiktarDegistir(line, pieces);
  return complete(document);
}

/** What a sale moves, and nothing else. */
async function books() {
  // Takes the first column of the first row, so each query must select a single value. A missing
  // row gives undefined.
  const value = async (sql: string) => Object.values((await db.row(sql)) ?? {})[0];
  // The summary lives in local storage, not in the database, so a rollback of the database alone
  // would not restore it. An unset or empty entry counts as an empty list.
  const summary = JSON.parse(getlocalstorage(GUNLUK_OZET) || '[]') as Record<string, unknown>[];
  return {
    documents: await value('SELECT count(*) FROM doc2'),
    stock: await value("SELECT miktar FROM STOK_MIKTAR WHERE stokkodu = 'S1'"),
    balance: await value("SELECT bakiye FROM CARI_HESAPLAR WHERE cari_kodu = 'C1'"),
    summary: summary.map(({ veriTipi, sira, tutar }) => [veriTipi, sira, tutar]),
  };
}

/**
 * Finds the newest stored row, whatever its kind.
 */
const LAST_ROW = 'SELECT max(id) AS id FROM doc2';

/**
 * The books as MASTER leaves them. Comparing with this after a delete or a refusal shows that
 * stock, balance and summary all came back, not just the row.
 */
const EMPTY = { documents: 0, stock: 40, balance: 900, summary: [] };

test('completing moves stock, balance and summary, an edit the difference, a delete all of it back', async () => {
  // Two pieces are 236: stock 40 - 2 = 38, balance 900 + 236 = 1136.
  const id = await sell(2);
  expect(await books()).toEqual({
    documents: 1,
    stock: 38,
    balance: 1136,
    summary: [[1, '1', 236]],
  });

  // The edit keeps the row and books the three added pieces: 1136 + 354 = 1490. Booking the whole
  // new total on top would give 1726.
  expect(await edit(id, 5)).toBe(id);
  expect(await books()).toEqual({
    documents: 1,
    stock: 35,
    balance: 1490,
    summary: [[1, '1', 590]],
  });

  await deleteDocument(sale, id);
  expect(await books()).toEqual(EMPTY);
});

test('a row of an older version gets its total, and a delete takes back what it did', async () => {
  const id = await sell(2);
  // Blanks the remembered total and balance movement, which leaves a row that knows neither. The
  // total must come to 236 again, and the delete must still lower the balance from 1136 to 900
  // although the row says it moved 0.
  await db.run('UPDATE doc2 SET ozelAlan1 = NULL, cariHareket = 0');
  expect(await missingTotal(sale, id)).toBe(236);
  expect(await evraklari_getir(sale.stored.tip)).toMatchObject([{ yekun: 236 }]);
  await deleteDocument(sale, id);
  expect(await books()).toEqual(EMPTY);
});

test('a dispatch note leaves the balance alone, a return goes the other way', async () => {
  // Goods on a dispatch note leave the stock, 40 - 1 = 39, but are not yet owed, so the balance
  // stays at 900.
  const note = await sell(1, { evrak_turu: '1' });
  expect(await books()).toMatchObject({ stock: 39, balance: 900 });
  // Three pieces come back: stock 39 + 3 = 42, balance 900 - 354 = 546. The return has its own
  // type in the summary and its own number, so it starts at 1 beside the sale's 1.
  const back = await sell(3, { normal_iade: '1' });
  expect(await books()).toMatchObject({
    stock: 42,
    balance: 546,
    summary: [
      [1, '1', 118],
      [5, 1, 354],
    ],
  });
  await deleteDocument(sale, note);
  await deleteDocument(sale, back);
  expect(await books()).toEqual(EMPTY);
});

test('what can not be stored whole changes nothing, and can be completed again', async () => {
  // Makes the balance update fail while the document is being stored. Row, stock and summary then
  // have to be as they were, wherever in the sequence the failure strikes.
  await db.run(`CREATE TRIGGER master.full_disk BEFORE UPDATE ON CARI_HESAPLAR
                BEGIN SELECT RAISE(ABORT, 'disk full'); END`);
  const document = await begin(sale);
  await document.draft.satirEkle(stock(), 1);
  await expect(complete(document)).rejects.toThrow('disk full');
  expect(await books()).toEqual(EMPTY);
  // The number was not used up by the failed attempt, so a new header is still offered 1.
  expect((await newHeader(sale.start.layout)).values.sira_no).toBe('1');

  await db.run('DROP TRIGGER master.full_disk');
  // The same open document is completed again, without a new begin: a failure must not leave it
  // marked as stored.
  await complete(document);
  const id = (await db.row<{ id: number }>('SELECT id FROM doc2'))?.id as number;
  const stored = await books();

  // The trigger is put back, now against the delete, which updates the balance too and must be
  // just as undivided.
  await db.run(`CREATE TRIGGER master.full_disk BEFORE UPDATE ON CARI_HESAPLAR
                BEGIN SELECT RAISE(ABORT, 'disk full'); END`);
  await expect(deleteDocument(sale, id)).rejects.toThrow('disk full');
  expect(await books()).toEqual(stored);
});

test('a number that was used meanwhile is replaced, in the summary too', async () => {
  const typed = { sira_no: '7' };
  // All four are opened before one is stored, so the first two are both offered FAT 1 and the last
  // two both bear the typed 7. The clash shows only on completing.
  const documents = [await begin(sale), await begin(sale)];
  documents.push(await begin(sale, typed), await begin(sale, typed));
  for (const document of documents) {
    await document.draft.satirEkle(stock(), 1);
    await complete(document);
  }
  // Read from the summary, since a replaced number must be written there as well and not just in
  // the document.
  const numbers = (
    JSON.parse(getlocalstorage(GUNLUK_OZET)) as { seri: string; sira: unknown }[]
  ).map(({ seri, sira }) => `${seri} ${sira}`);
  // Only what was typed has to give way.
  expect(numbers).toEqual(['FAT 1', 'FAT 2', 'FAT 7', 'CKSN 1']);
});

test('a number is refused that another document has, and an electronic series that is missing is named', async () => {
  await sell(1);
  // The message names the number that is taken and, on its second line, the next free one. The dot
  // in the pattern doesn't match a line break, hence the explicit one.
  await expect(begin(sale, { sira_no: '1' })).rejects.toThrow(
    /^FAT 1: .* başka bir evrakta kullanılmış!\n.*: FAT 2$/,
  );
  // The right for archive invoices is on but no seri_earsiv is stored, so there is no series to
  // number from and the start is refused.
  glbPelmorUser.is_earsiv = 1;
  await expect(begin(sale)).rejects.toThrow('E-Arşiv: Seri No Boş Geçilemez');
});

test('the first return line that an edit adds gives the sale its return number', async () => {
  const id = await sell(1);
  // Two edits, because only the first may draw a return number. If the second drew one too, the
  // document would end with IAD 2 and the counter would offer 3 instead of 2.
  for (const miktar of [-1, -2]) {
    const document = await reopen(sale, id);
    await document.draft.satirEkle(stock({ stok_kodu: 'S2' }), miktar);
    await complete(document);
  }
  const stored = await db.row('SELECT evrakSeri2, evrakSira2 FROM doc2 WHERE id = ?', [id]);
  expect(stored).toEqual({ evrakSeri2: 'IAD', evrakSira2: 1 });
  expect((await evrak_getir(id))?.evrak).toMatchObject({ iade_seri: 'IAD', iade_sira_no: 1 });
  expect(await nextNumber('seri_iade')).toEqual({ seri: 'IAD', sira: 2 });
});

test('a sale that midnight overtakes bears the new day, and an edit leaves yesterday’s time alone', async () => {
  vi.setSystemTime('2026-12-31 23:58:07');
  // Gives the real clock back even when an expectation fails halfway.
  onTestFinished(() => void vi.useRealTimers());
  glbPelmorUser.is_earsiv = 1;
  // The counter holds the last number used, so the next one is 5.
  setlocalstorage('seri_earsiv', '{"seri":"EAR","sira":4}');
  const document = await begin(sale);
  await openEditor(document);
  await document.draft.satirEkle(stock(), 1);
  // Midnight passes between opening and completing. Date, time and the year within the document
  // number must come from the moment of storing, not from the header that was built in the old
  // year.
  vi.setSystemTime('2027-01-01 00:03:09');
  const id = await complete(document);
  // The two fields are written differently: evrak_tarihi has no leading zeros in its time,
  // evrak_saat has them.
  const times = { evrak_tarihi: '2027-01-01 0:3:9', evrak_saat: '00:03' };
  const { evrak } = (await evrak_getir(id)) ?? {};
  expect(evrak).toMatchObject({ ...times, belge_no: 'EAR2027000000005' });

  vi.setSystemTime('2027-01-02 09:00');
  // Only a first storing sets the time; this edit comes a day later and must not touch it.
  await edit(id, 2);
  expect((await evrak_getir(id))?.evrak).toMatchObject(times);
});

test('whoever dates an invoice into another year is told its new document number', async () => {
  glbPelmorUser.is_earsiv = 1;
  setlocalstorage('seri_earsiv', '{"seri":"EAR","sira":4}');
  const id = await sell(1);
  // Storing the new sale shows no change of number, so the message expected below can only come
  // from the edit.
  expect(showAlert).not.toHaveBeenCalledWith(expect.stringContaining('→'));
  const document = await reopen(sale, id);
  // The year is part of the document number, so the new date needs another one. The running part
  // begins again for the new year: 5 in 2026 becomes 1 in 2027.
  document.draft.evrak.evrak_tarihi = '2027-01-02 00:00:00';
  await complete(document);
  const numbers = 'EAR2026000000005 → EAR2027000000001';
  expect(showAlert).toHaveBeenCalledWith(expect.stringContaining(numbers));
});

/** The page is ended without warning; the next start finds what was in its editor. */
async function interrupt(kind: Kind, document?: OpenDocument): Promise<OpenDocument> {
  // Backups are written on their own time, so the last one has to be settled before it is looked
  // for. Callers that pass no document have waited for theirs already.
  if (document) await backupOf(document.draft)?.settledId();
  // The newest backup comes first in the list and is the one that goes on. Older ones stay for
  // later calls.
  const [backup = 0] = await interruptedBackups();
  const interrupted = await interruptedDraft(backup);
  if (!interrupted) throw new Error('Nothing is left of it');
  return resumeDraft(kind, interrupted);
}

test('an interrupted edit goes on with its own discount, and its containers with their item', async () => {
  // Ties a container to S1: the article CRATE, its barcode 77, the link from S1 to that barcode,
  // and a price for it. Adding S1 to a document then brings a CRATE line along.
  await db.run(`INSERT INTO STOKLAR (id, stok_kodu, stok_cins_id, toptan_kdv, birim1_adi, birim1_katsayi)
    VALUES (1, 'CRATE', -5, 4, 'ADET', 1)`);
  await db.run("INSERT INTO BARKOD_TANIMLARI (id, stok_kodu, bar_kodu) VALUES (1, 'CRATE', '77')");
  await db.run(
    "INSERT INTO STOK_DEPOZITO (id, ana_stok_kodu, depozito_barkod, ana_depozito) VALUES (1, 'S1', 77, 1)",
  );
  await db.run(`INSERT INTO FIYAT_TANIMLARI (id, sira, default_fiyat) VALUES (1, 1, 'true')`);
  await db.run(`INSERT INTO STOK_SATIS_FIYAT_LISTELERI (stok_kodu, sira_no, fiyat, kdv_dahil, depo_kodu, doviz_kur_no)
    VALUES ('CRATE', 1, 10, 'false', '5', 1)`);
  // The rows above came after the first load, so the cached reference data has to be read again.
  await loadCachedData();
  const edited = await reopen(sale, await sell(1));
  await openEditor(edited);
  // The discount exists in the open editor alone and has not been stored, so the resumed draft can
  // have it only from the backup.
  edited.draft.araToplamIskontoUygula(50);
  await edited.draft.satirEkle(stock(), 1);
  leaveEditor(edited.id);

  const { draft } = (await interrupt(sale, edited)) as typeof edited;
  expect(draft.dip_toplam).toEqual(edited.draft.dip_toplam);
  // Tells whether the link between item and container was restored too: 1 stored, 1 added before
  // the interruption and 1 after it make 3 of each. A lost link would leave the container line
  // behind.
  await draft.satirEkle(stock(), 1);
  expect(draft.stok_listesi.map(({ miktar }) => miktar)).toEqual([3, 3]);
});

test('what was in an editor goes on after the end of the page, as the new or the stored document it was', async () => {
  const begun = await begin(sale);
  await openEditor(begun);
  await begun.draft.satirEkle(stock(), 2);
  await begun.draft.satirEkle(stock({ stok_kodu: 'S2' }), 1);
  const resumed = await interrupt(sale, begun);
  expect(resumed.draft.total).toBe(begun.draft.total);
  // The lines are left out of the comparison; the total above speaks for them.
  const { stok_listesi: _, ...header } = begun.draft.evrak;
  expect(resumed.draft.evrak).toMatchObject(header);
  const id = await complete(resumed);
  // Completing has to take the backup away, or the next start would offer a document that is
  // already stored.
  expect(await interruptedBackups()).toEqual([]);
  expect(await books()).toMatchObject({ documents: 1, stock: 38 });

  const edited = await reopen(sale, id);
  await openEditor(edited);
  const [line] = edited.draft.stok_listesi;
  if (line) await edited.draft.satirMiktarDegistir(line, 5);
  leaveEditor(id);
  // The resumed edit must land in the row it came from: same id, still one document, and stock 40
  // - 5 = 35.
  expect(await complete(await interrupt(sale, edited))).toBe(id);
  expect(await books()).toMatchObject({ documents: 1, stock: 35 });

  const receipt = await begin(collection);
  await openEditor(receipt);
  receipt.draft.evrak.islem_listesi.push(cash(50));
  // The payment was pushed straight into the list, which tells nobody, so the change has to be
  // reported by hand for the backup to contain it.
  noteChange(receipt.draft);
  await complete(await interrupt(collection, receipt));
  expect(await books()).toMatchObject({ documents: 2 });

  // What the user has left himself is no interruption.
  const left = await begin(quotation);
  await openEditor(left);
  await left.draft.satirEkle(stock(), 1);
  closeDocument();
  // Waits for a write that may still be under way, so that an empty list below doesn't merely mean
  // it was read too early.
  await backupOf(left.draft)?.settledId();
  expect(await interruptedBackups()).toEqual([]);
});

test('the price list that was chosen for a sale outlasts the end of the page and its storing, and stays here', async () => {
  const begun = await begin(sale);
  await openEditor(begun);
  // The chosen list is kept with the document. It has to come through three passages: the backup,
  // the stored row and the backup of a later edit, where 3 replaces 2.
  await begun.draft.fiyatTanimDegistir(2);
  await begun.draft.satirEkle(stock(), 1);
  const resumed = await interrupt(sale, begun);
  expect((resumed.draft as Sale).context.cari?.fiyat_liste_no).toBe(2);
  const id = await complete(resumed);

  const edited = await reopen(sale, id);
  expect((edited.draft as Sale).context.cari?.fiyat_liste_no).toBe(2);
  await openEditor(edited);
  await edited.draft.fiyatTanimDegistir(3);
  await edited.draft.satirEkle(stock(), 1);
  leaveEditor(id);
  const edit = await interrupt(sale, edited);
  const draft = edit.draft as Sale;
  expect(draft.context.cari?.fiyat_liste_no).toBe(3);
  for (const line of draft.stok_listesi) await draft.satirFiyatDegistir(line, 10);
  await complete(edit);
  expect((await evrak_getir(id))?.evrak).toHaveProperty('secilen_fiyat_tanimi', 3);
  // The choice is of use on this device only, so it is kept in the stored document but stripped
  // from what goes out.
  const [sent] = await gonderilecek_evraklari_getir(O_EVRAK_TIPI.SATIS);
  expect(sent).not.toHaveProperty('secilen_fiyat_tanimi');
});

test('a sale of the two tabs goes on there, within the range of its customer', async () => {
  // An older kind opens the document, yet collectedSale resumes and reopens it. Page and range
  // rule must follow what the document remembers, not the kind that is handed in.
  const tabs = olderKinds.get('tabs') as typeof collectedSale;
  const begun = await begin(tabs);
  await openEditor(begun);
  await begun.draft.satirEkle(stock(), 1);
  const resumed = (await interrupt(collectedSale, begun)) as typeof begun;
  // Pays the one piece in full, 118, as nothing here grants the right to leave a rest open.
  resumed.draft.islem_listesi.push(cash(118));
  const reopened = await reopen(collectedSale, await complete(resumed));
  for (const document of [resumed, reopened]) {
    expect(collectedSale.editor.page(document)).toBe(tabs.editor.page(begun));
    expect(document.draft.rules.keepsToRange).toBe(true);
  }
  leaveEditor(reopened.id);
  const [sent] = await gonderilecek_evraklari_getir(O_EVRAK_TIPI.TAHSILATLI_SATIS);
  // The dot is read as a path: iki_sekmede inside satis must be absent.
  expect(sent).not.toHaveProperty('satis.iki_sekmede');
});

test('each of several interrupted documents goes on by itself, the older ones as they were left', async () => {
  const stored = await sell(1);
  const begun = await begin(sale);
  setZiyaret({ id: 7, cari_kodu: 'C1', adres_no: 1, cari_adres_id: 1 });
  await openEditor(begun);
  await begun.draft.satirEkle(stock(), 2);
  // The backup must be written while the visit still stands, because the visit is saved with it
  // and checked further down.
  await backupOf(begun.draft)?.settledId();
  setZiyaret(undefined);
  const edits = [];
  // Two edits of the same stored sale are both interrupted, so three backups lie there in the end:
  // 6 pieces, 5 pieces and the new sale.
  for (const pieces of [5, 6]) {
    const edited = await reopen(sale, stored);
    await openEditor(edited);
    const [line] = edited.draft.stok_listesi;
    if (line) await edited.draft.satirMiktarDegistir(line, pieces);
    edits.push(await backupOf(edited.draft)?.settledId());
    leaveEditor(stored);
  }
  // Newest first, the reverse of the order in which they were made.
  const [newer, older, first = 0] = await interruptedBackups();
  expect([older, newer]).toEqual(edits);

  // Its header is corrected, then the newer edit goes on: the older one must not undo either.
  await storeHeader(await reopen(sale, stored), { aciklama: 'NOT' });
  // Without a document the newest backup is taken, the edit to 6 pieces. The remark NOT, stored in
  // the meantime, must outlast it.
  await complete(await interrupt(sale));
  expect((await evrak_getir(stored))?.evrak).toMatchObject({
    aciklama: 'NOT',
    stok_listesi: [{ miktar: 6 }],
  });
  // The edit to 5 pieces has gone as well. Left in place, it would set the sale back from 6 when
  // resumed. The new sale is untouched by this.
  expect(await interruptedBackups()).toEqual([first]);
  expect(await interruptedDraft(first)).toMatchObject({ ziyaret: { id: 7 } });
  await complete(await interrupt(sale));
  // Stock 40 - 6 - 2 = 32.
  expect(await books()).toMatchObject({ documents: 2, stock: 32 });
});

test('an interrupted edit never reaches another document that has got the row of its own', async () => {
  const sent = await sell(1);
  const edited = await reopen(sale, sent);
  await openEditor(edited);
  await edited.draft.satirEkle(stock(), 4);
  await backupOf(edited.draft)?.settledId();
  // With the table empty the next sale gets the same id again. An id alone therefore doesn't prove
  // that the row is still the document which was being edited, and the resume must fail with
  // 'gone' instead of overwriting a stranger.
  await db.run('DELETE FROM doc2');
  expect(await sell(3)).toBe(sent);
  await expect(interrupt(sale)).rejects.toMatchObject({ reason: 'gone' });
});

test('a header edit can take no number that another sale has', async () => {
  // The elements are awaited one after the other, so the first sale is FAT 1 and the second FAT 2.
  const [first, second] = [await sell(1), await sell(1)];
  const document = await reopen(sale, second);
  const edited = storeHeader(document, { seri_no: 'FAT', sira_no: '1' });
  await expect(edited).rejects.toMatchObject({ reason: 'number' });
  // A document's own number doesn't count as taken, and the refusal before leaves it open for
  // another try.
  await storeHeader(document, { seri_no: 'FAT', sira_no: '2', aciklama: 'NOT' });
  expect((await evrak_getir(first))?.evrak.sira_no).toBe('1');
});

/**
 * Switches on the three kinds of electronic documents together.
 */
const E_INVOICES = { is_earsiv: 1, is_efatura: 1, is_eirsaliye: 1 };

// Each row gives the rights, the typed fields, the customer and the expected "seri_no sira_no
// belge_no edoc_type". With the counters set below, the archive invoice takes 16 + 1 = 17 from its
// series and 30 + 1 = 31 from the separate counter of document numbers. No such counter is set for
// EIR, so its 3 serves for both. The double space in the last row is an empty document number, the
// typed one not being kept there.
test.each([
  [
    'on paper it keeps the number of the page',
    {},
    { seri_no: 'b', sira_no: '9' },
    'C1',
    'B 9 X1 0',
  ],
  ['a return has a counter of its own', E_INVOICES, { normal_iade: '1' }, 'C1', 'IAD 1 X1 0'],
  [
    'an archive invoice is numbered with its year',
    E_INVOICES,
    {},
    'C1',
    'EAR 17 EAR2026000000031 1',
  ],
  [
    'an e-invoice customer gets e-invoices',
    E_INVOICES,
    { evrak_turu: '1' },
    'E1',
    'EIR 3 EIR2026000000003 3',
  ],
  [
    'a right decides on invoice or dispatch note',
    { ...E_INVOICES, yetki_evrak_turu_efatura: 1 },
    {},
    'E1',
    'EIR 3 EIR2026000000003 3',
  ],
  [
    'some customers get paper whatever is set',
    { ...E_INVOICES, fatura_kesilmeyecek_cariler: ',X,C' },
    {},
    'C1',
    'FAT 1  0',
  ],
])('%s', async (_, rights, fields, cari_kodu, numbered) => {
  // The blank right comes first, so that a row which doesn't name it starts without it.
  layOver({ yetki_evrak_turu_efatura: '', ...rights });
  setlocalstorage('seri_earsiv', JSON.stringify({ seri: 'EAR', sira: 16 }));
  setlocalstorage('seri_earsiv_belgeno', JSON.stringify({ seri: 'EAR2026', sira: 30 }));
  setlocalstorage('seri_eirsaliye', JSON.stringify({ seri: 'EIR', sira: 2 }));
  // Gives E1 an open account too; otherwise begin would refuse its invoice before any number is
  // chosen.
  await db.run('UPDATE CARI_HESAPLAR SET is_acikhesap = 1');
  // The document number is typed in small letters, and so is the series of the first row; both are
  // expected back in capitals.
  const { evrak } = (await begin(sale, { belge_no: 'x1', ...fields }, cari_kodu)).draft;
  const { seri_no, sira_no, belge_no, edoc_type } = evrak;
  expect(`${seri_no} ${sira_no} ${belge_no} ${edoc_type}`).toBe(numbered);
});

test('a start is refused for a used document number and for a closed account', async () => {
  await sell(1, { belge_no: 'B1' });
  // Case makes no difference: b1 is the stored B1.
  await expect(begin(sale, { belge_no: 'b1' })).rejects.toThrow('tekrar kullanılamaz');
  await expect(begin(sale, {}, 'E1')).rejects.toThrow('Açık Hesap İzni Olmayan');
  // The closed account bars an invoice, not a dispatch note, which puts nothing on the account.
  expect((await begin(sale, { evrak_turu: '1' }, 'E1')).draft.evrak.cari_kodu).toBe('E1');
});

test('above the risk limit a sale is suspended or not made, and the difference is held against it', async () => {
  glbPelmorUser.yetki_risklimiti = 1;
  // Answers the first question about the limit with no, so the sale is given up and the books stay
  // empty.
  vi.mocked(askConfirm).mockResolvedValueOnce(false);
  const document = await begin(sale);
  await document.draft.satirEkle(stock(), 1);
  expect(await checkPayAndStore(document)).toEqual(CANCELLED);
  expect(await books()).toEqual(EMPTY);

  // The same document is tried again, now with the default yes. It is stored and suspended with
  // 900 + 118 - 1000 = 18.
  const id = await complete(document);
  expect(askida_fatura_getir()).toMatchObject({ cari_kodu: 'C1', acikta_kalan_meblag: 18 });
  // While an invoice is suspended, neither of the two kinds may be started or opened in an editor;
  // each check gives its reason as text.
  for (const { start, editor } of [sale, plannedSale]) {
    expect([start.fault?.(), editor.fault?.()]).toEqual(Array(2).fill(expect.any(String)));
  }

  // The suspended invoice is recorded by its number, so a changed header has to be carried over
  // there, and into the summary, or the two would no longer be found together.
  await storeHeader(await reopen(sale, id), { seri_no: 'Z', sira_no: '5' });
  expect(askida_fatura_getir()).toMatchObject({ seri_no: 'Z', sira_no: '5' });
  expect((await books()).summary).toEqual([[1, '5', 118]]);

  await deleteDocument(sale, id);
  expect(askida_fatura_getir()).toBeUndefined();
  expect(await books()).toEqual(EMPTY);
});

test('an invoice suspended since a sale was begun keeps its place', async () => {
  glbPelmorUser.yetki_risklimiti = 1;
  const begun = await begin(sale);
  await begun.draft.satirEkle(stock(), 2);
  // This sale takes the suspended place after the other was begun, so the check at the start can't
  // have caught it. It has to be made again on storing.
  const id = await sell(1);
  const suspended = askida_fatura_getir();
  // Refused with the same text as a start would be, and without replacing the invoice that is
  // already there.
  expect(await checkPayAndStore(begun)).toEqual({ refused: sale.start.fault?.() });
  expect(askida_fatura_getir()).toEqual(suspended);
  await deleteDocument(sale, id);
  // Once the place is free the waiting sale can be completed after all.
  await complete(begun);
});

test('a planned sale with the number of the suspended invoice neither renumbers nor frees it', async () => {
  glbPelmorUser.yetki_risklimiti = 1;
  // Opened directly, to give it the number 8 that a sale will bear too. Half a piece is 59, and
  // 959 is still below the limit, so nothing is suspended yet.
  const draft = plannedSale.open({ ...header(), seri_no: 'FAT', sira_no: 8 }, {});
  await draft.satirEkle(stock(), 0.5);
  const planned = await complete({ kind: plannedSale, draft });
  // 959 + 118 - 1000 = 77, the amount held open for this sale.
  await sell(1, { sira_no: '8' });
  const suspended = { sira_no: '8', acikta_kalan_meblag: 77, tahsil_edildi: false };
  // Both documents are FAT 8, but only the planned one is renumbered. Matching by number alone
  // would change the suspended sale as well.
  await storeHeader(await reopen(plannedSale, planned), { sira_no: 9 });
  expect(askida_fatura_getir()).toMatchObject(suspended);
  // Back to 8, so that the delete too meets two documents of the same number. It lowers the open
  // amount by its worth, 77 - 59 = 18, and doesn't clear it.
  await storeHeader(await reopen(plannedSale, planned), { sira_no: 8 });
  await deleteDocument(plannedSale, planned);
  expect(askida_fatura_getir()).toMatchObject({ ...suspended, acikta_kalan_meblag: 18 });
});

test('a deleted sale in another currency lowers the suspended invoice by its worth in lira', async () => {
  await db.run("INSERT INTO DOVIZ (id, kur_no, sembol, carpan) VALUES (2, 2, 'EUR', 40)");
  await loadCachedData();
  const inEuro = await sell(1, { dovizlistesecim: '2' });
  // Sets a round debt just at the limit, so the two pieces sold next are open in full, 236.
  await db.run('UPDATE CARI_HESAPLAR SET bakiye = 1000');
  glbPelmorUser.yetki_risklimiti = 1;
  await sell(2);
  await deleteDocument(sale, inEuro);
  // The deleted sale is 2.95 euros, which at 40 are 118 lira: 236 - 118 = 118. Taking off the bare
  // euros would leave 233.05.
  expect(askida_fatura_getir()?.acikta_kalan_meblag).toBe(118);
});

test('an edit is held against the limit with what it adds', async () => {
  // 1254 is 900 plus three pieces. After the sale of two the balance is 1136; the edit to three
  // adds 118 and meets the limit exactly, which is allowed, and the edit to four oversteps it by
  // 118. Counting the whole document again would already ask at three.
  await db.run('UPDATE CARI_HESAPLAR SET risklimiti = 1254');
  glbPelmorUser.yetki_risklimiti = 1;
  const id = await sell(2);
  for (const [pieces, asked] of [
    [3, 0],
    [4, 1],
  ] as const) {
    // The calls are not cleared between the rounds, so the expected count is the running sum.
    await edit(id, pieces);
    expect(askConfirm).toHaveBeenCalledTimes(asked);
  }
  expect(askida_fatura_getir()?.acikta_kalan_meblag).toBe(118);
});

test('a corrected dispatch note is held against the limit with what it adds too', async () => {
  await db.run('UPDATE CARI_HESAPLAR SET risklimiti = 1254');
  glbPelmorUser.yetki_risklimiti = 1;
  const note = await sell(2, { evrak_turu: '1' });
  // The balance is still 900, as a note doesn't move it. The two added pieces make 1136, below
  // 1254, while the whole note would make 1372 and raise the question.
  await edit(note, 4);
  expect(askConfirm).not.toHaveBeenCalled();
  // Four more pieces add 472: 900 + 472 - 1254 = 118.
  await edit(note, 8);
  expect(askida_fatura_getir()).toMatchObject({ acikta_kalan_meblag: 118, irsaliye_meblag: 472 });

  // FREE is declared further down. That works because test bodies run after the whole module has
  // been evaluated.
  layOver(FREE);
  const collected = await begin(collectedSale, { evrak_turu: '1' });
  await collected.draft.satirEkle(stock(), 3);
  collected.draft.islem_listesi.push(cash(10));
  const document = await reopen(collectedSale, await complete(collected));
  // Moves the balance between storing and editing. The edit adds a payment and no goods, so it
  // must go through; the whole note of 354 less both payments would come to 1334 and be turned
  // away at 1254.
  await db.run('UPDATE CARI_HESAPLAR SET bakiye = 1000');
  document.draft.islem_listesi.push(cash(10));
  await complete(document);
});

test('a sale in dollars that has moved the balance bare is held against the limit for the rest', async () => {
  await db.run("INSERT INTO DOVIZ (id, kur_no, sembol, carpan) VALUES (2, 2, 'USD', 40)");
  await loadCachedData();
  const id = await sell(1, { dovizlistesecim: '2' });
  // As its row remembers it from before it was counted in lira.
  await db.run('UPDATE doc2 SET cariHareket = 2.95');
  await db.run('UPDATE CARI_HESAPLAR SET bakiye = 902.95');
  glbPelmorUser.yetki_risklimiti = 1;
  await edit(id, 1);
  expect(askConfirm).toHaveBeenCalledOnce();
  expect(askida_fatura_getir()).toMatchObject({ acikta_kalan_meblag: 18 });
  expect(await books()).toMatchObject({ balance: 1018 });
});

test('a suspended dispatch note stands in no balance: it follows its own edits, and frees later sales', async () => {
  glbPelmorUser.yetki_risklimiti = 1;
  // Gives the amount still open, or false when no invoice is suspended any more.
  const open = () => askida_fatura_var_mi() && askida_fatura_getir()?.acikta_kalan_meblag;
  const note = await sell(1, { evrak_turu: '1' });
  expect(open()).toBe(18);
  // Two more pieces: 18 + 236 = 254. The next edit takes one back, 254 - 118 = 136.
  await edit(note, 3);
  expect(open()).toBe(254);
  await edit(note, 2);
  expect(open()).toBe(136);
  // The balance is 900, below the limit, yet this must not free the note, whose goods are not in
  // that balance.
  await lowerSuspendedInvoice();
  expect(open()).toBe(136);

  const receipt = await begin(collection);
  receipt.draft.evrak.islem_listesi.push(cash(136));
  await complete(receipt);
  // The receipt of 136 pays just what was open, and the balance falls to 764.
  expect([open(), (await books()).balance]).toEqual([false, 764]);
  const later = await sell(1);
  // 764 + 236 = 1000 meets the limit exactly, so neither the sale nor its edit suspends anything.
  await edit(later, 2);
  expect(open()).toBe(false);
  vi.mocked(askConfirm).mockClear();
  await deleteDocument(sale, later);
  // The later sale is gone by now, so the receipt is the newest row. Deleting it brings back the
  // open 136.
  await deleteDocument(collection, (await db.row<{ id: number }>(LAST_ROW))?.id ?? 0);
  expect(open()).toBe(136);
  // One and a half pieces less are 177, more than the 136 open, so the note is freed and no
  // question is asked.
  await edit(note, 0.5);
  expect([open(), vi.mocked(askConfirm).mock.calls]).toEqual([false, []]);
});

test('a sale with collection that also pays old debt frees the suspended invoice, to the kuruş', async () => {
  layOver(FREE);
  await sell(1);
  // What was counted more finely before leaves a trace.
  await db.run('UPDATE CARI_HESAPLAR SET bakiye = bakiye + 0.0006');
  expect(askida_fatura_getir()?.acikta_kalan_meblag).toBe(18);
  // 118 go to the new goods and the remaining 18 to the suspended invoice.
  await sellAndCollect(1, 136);
  expect(askida_fatura_getir()).toMatchObject({ acikta_kalan_meblag: 0, tahsil_edildi: true });
  // The debt of about 1000 plus 118 reaches this limit but for the trace. The trace must not raise
  // a question.
  await db.run('UPDATE CARI_HESAPLAR SET risklimiti = 1118');
  vi.mocked(askConfirm).mockClear();
  await sell(1);
  expect(askConfirm).not.toHaveBeenCalled();
});

test('goods for dollars are collected in lira, and a hundred dollars are no hundred lira of debt', async () => {
  await db.run("INSERT INTO DOVIZ (id, kur_no, sembol, carpan) VALUES (2, 2, 'USD', 40)");
  await loadCachedData();
  layOver({ yetki_tsat_tahsilat_serbest: 0, yetki_risklimiti: 1 });
  const document = await begin(collectedSale, { dovizlistesecim: '2' });
  await document.draft.satirEkle(stock(), 1);
  // 118 lira at 40 are 2.95 dollars.
  expect(document.draft.total).toBeCloseTo(2.95, 8);
  // Payments are in lira, so a figure equal to the dollar total doesn't cover the goods. The
  // 115.05 added afterwards bring it to 118, and the paid sale leaves the balance at 900.
  document.draft.islem_listesi.push(cash(2.95));
  await expect(complete(document)).rejects.toThrow('Fatura tutarı kadar');
  document.draft.islem_listesi.push(cash(115.05));
  await complete(document);
  expect(await books()).toMatchObject({ balance: 900 });

  // Worth 118 lira, the sale oversteps the limit and the question comes. Taken as 2.95 it would
  // reach 902.95, nobody would be asked and the queued no would not cancel it.
  vi.mocked(askConfirm).mockResolvedValueOnce(false);
  const onAccount = await begin(sale, { dovizlistesecim: '2' });
  await onAccount.draft.satirEkle(stock(), 1);
  expect(await checkPayAndStore(onAccount)).toEqual(CANCELLED);
});

/**
 * Has the stok_cins_id and the barcode that mark the container article in the interrupted edit
 * above.
 */
const crate = { stok_kodu: 'K1', tmp_barkod: '77', stok_cins_id: -5 };

/**
 * Queues one answer for the next query of container balances. What a customer holds is
 * depozito_giden less depozito_gelen.
 */
function holds(...moves: [stok_barkod: string, depozito_giden: number, depozito_gelen: number][]) {
  vi.mocked(cari_stok_bakiyesi_indir).mockResolvedValueOnce(
    moves.map(([stok_barkod, depozito_giden, depozito_gelen]) => ({
      stok_barkod,
      stok_adi: '',
      stok_kodu: '',
      depozito_giden,
      depozito_gelen,
    })),
  );
}

// Held, brought back and moved now: 5 held and 2 more are refused; 5 - 5 = 0 held lets 2 pass;
// with 5 held, a line of -7 passes because containers come back. An empty message stands for a
// sale that is stored.
test.each([
  ['more than the customer may hold', 5, 0, 2, 'aşımına sebep olan'],
  ['nothing held', 5, 5, 2, ''],
  ['as many back as are held', 5, 0, -7, ''],
])('containers: %s', async (_, giden, gelen, miktar, message) => {
  glbPelmorUser.depozito_bakiye_kontrol = 2;
  // The 9 held under barcode 66 belong to another container and must not count against 77.
  holds(['66', 9, 0], ['77', giden, gelen]);
  const document = await begin(sale);
  await document.draft.satirEkle(stock(), 1);
  await document.draft.satirEkle(stock(crate), miktar);
  expect(await checkPayAndStore(document)).toMatchObject(
    message ? { refused: expect.stringContaining(message) } : { id: 1 },
  );
});

test('containers held under a barcode that has lost its leading zeros count too', async () => {
  glbPelmorUser.depozito_bakiye_kontrol = 2;
  holds(['77', 5, 0]);
  const document = await begin(sale);
  await document.draft.satirEkle(stock({ ...crate, tmp_barkod: '00000077' }), 2);
  expect(await checkPayAndStore(document)).toMatchObject({ refused: expect.any(String) });
});

test('containers that the document itself has brought do not count against its edit', async () => {
  const document = await begin(sale);
  await document.draft.satirEkle(stock(crate), 2);
  const id = await complete(document);
  // Switched on after the first storing, so that the check applies to the edit alone. The 2 held
  // are the ones this document brought, so its third must pass.
  glbPelmorUser.depozito_bakiye_kontrol = 2;
  holds(['77', 2, 0]);
  expect(await edit(id, 3)).toBe(id);
});

test('a document is stored once, however often it is completed', async () => {
  const document = await begin(sale);
  await document.draft.satirEkle(stock(), 1);
  // Both calls start before either has finished, as with a double tap. One stores, the other is
  // cancelled, and so is a later third call.
  const answers = await Promise.all([checkPayAndStore(document), checkPayAndStore(document)]);
  expect([...answers, await checkPayAndStore(document)]).toMatchObject([
    { id: 1 },
    CANCELLED,
    CANCELLED,
  ]);
  expect(await books()).toMatchObject({ documents: 1, stock: 39 });
});

// The last two columns are whether the visit is marked as worked on today, and the expected
// ticaret_turu.
test.each([
  ['a sale', sale, 1, '0'],
  ['an order', customerOrder, 1, 1],
  ['a quotation', quotation, null, 1],
])('%s on a visit of the route', async (_, kind: Kind<BaseDocument>, today, ticaret_turu) => {
  glbPelmorUser.siparis_ticaret_turu = '1';
  setZiyaret({ id: 7, cari_kodu: 'C1', adres_no: 1, cari_adres_id: 1 });
  const document = await begin(kind);
  await document.draft.satirEkle(stock(), 1);
  const stored = await evrak_getir(await complete(document));
  expect(stored?.evrak).toMatchObject({ ticaret_turu });
  // Comparing with NULL gives NULL in SQL, so the quotation's null shows that the visit was never
  // marked, as distinct from a wrong date, which would give 0.
  const visit = await db.row(
    "SELECT son_islem_tarih = date('now', 'localtime') AS today FROM ROTA_TANIMLARI",
  );
  expect(visit?.today).toBe(today);
});

test("another customer's sale that is corrected on a visit is no work on that visit", async () => {
  // A dispatch note, since E1 has no open account for an invoice.
  const other = await begin(sale, { evrak_turu: '1' }, 'E1');
  await other.draft.satirEkle(stock(), 1);
  const id = await complete(other);
  setZiyaret({ id: 7, cari_kodu: 'C1', adres_no: 1, cari_adres_id: 1 });
  // The visit is to C1 while the edited document belongs to E1, so the route must stay unmarked.
  await edit(id, 2);
  expect(await db.row('SELECT son_islem_tarih FROM ROTA_TANIMLARI')).toEqual({
    son_islem_tarih: null,
  });
});

test.each([0, 1])(
  'the right to discount decides about every sale: %i',
  (yetki_iskonto_degistirme) => {
    setUpUser({ yetki_iskonto_degistirme });
    const kinds: Kind<BaseDocument>[] = [
      sale,
      plannedSale,
      collectedSale,
      quotation,
      customerOrder,
    ];
    // Opening the draft is enough, as the options are worked out from the rights there; nothing is
    // stored.
    const offered = kinds.map((kind) => kind.open(header(), {}).options.alt_iskonto_uygulanabilsin);
    expect(offered).toEqual(kinds.map(() => yetki_iskonto_degistirme === 1));
  },
);

test('rights decide what a document allows', () => {
  setUpUser({
    depo_miktarkontrol_satis: '2',
    aynikodlu_satis: 1,
    yetki_fiyat_degistirme: 1,
    sip_miktarasim_firma_siparis: 1,
  });
  // The right for the stock check is held as the text '2' and arrives in the options as a number.
  expect(sale.open(header(), {}).options).toMatchObject({
    depo_miktar_kontrol_tip: 2,
    aynikodlu_stok_kontrol_tip: 1,
    fiyat_degistirebilsin: true,
    depozito_islem_yap: true,
  });
  // Opens an order for a firm with the given lines; whether it counts as tied to one depends on
  // the lines themselves.
  const order = (stok_listesi: StokItem[]) =>
    customerOrder.open(header({ modul_tip: MODUL_TIP.FIRMA_SIPARIS, stok_listesi }), {}).options;
  expect(order([])).toMatchObject({ is_siparis: false, siparisdisi_stok_kontrol_tip: 0 });
  // A line with a sip_id makes it such an order. The price may then no longer be changed, although
  // the same user has that right for the sale above, and the right to exceed quantities turns that
  // check to 0.
  expect(order([{ miktar: 0, sip_id: 4 } as StokItem])).toMatchObject({
    is_siparis: true,
    siparismiktar_kontrol_tip: 0,
    siparisdisi_stok_kontrol_tip: 1,
    fiyat_degistirebilsin: false,
  });
});

/**
 * Zero pieces add no line, which makes an empty sale. Each amount becomes a cash payment of its
 * own.
 */
async function sellAndCollect(pieces: number, ...amounts: number[]): Promise<number> {
  const document = await begin(collectedSale);
  if (pieces > 0) await document.draft.satirEkle(stock(), pieces);
  document.draft.islem_listesi.push(...amounts.map(cash));
  return complete(document);
}

test('a sale with collection moves the balance by what is left unpaid, and is collected anew in an edit', async () => {
  layOver({ yetki_tsat_tahsilat_serbest: 1 });
  // 236 sold less 136 paid leaves 100, so the balance goes from 900 to 1000. Sold and paid stand
  // in the summary as separate entries.
  const id = await sellAndCollect(2, 100, 36);
  const summary = (sold: number, paid: number) => [
    [1, '1', sold],
    [3, 1, paid],
  ];
  expect(await books()).toEqual({
    documents: 1,
    stock: 38,
    balance: 1000,
    summary: summary(236, 136),
  });

  const document = await reopen(collectedSale, id);
  await document.draft.satirEkle(stock(), 1);
  // The earlier 136 don't carry over into the edit; it must be collected from the start.
  await expect(complete(document)).rejects.toThrow('Tahsilat işlemi gerçekleştirmeden');
  // 354 - 350 = 4, reckoned from the balance before the sale: 904. The receipt keeps its number 1.
  document.draft.islem_listesi.push(cash(350));
  await complete(document);
  expect(await books()).toEqual({
    documents: 1,
    stock: 37,
    balance: 904,
    summary: summary(354, 350),
  });
  expect((await evrak_getir(id))?.evrak.tahsilat).toMatchObject({
    sira_no: 1,
    islem_listesi: [cash(350)],
  });

  await deleteDocument(collectedSale, id);
  expect(await books()).toEqual(EMPTY);
});

/**
 * Payment needn't cover the sale, but the risk limit is watched.
 */
const FREE = { yetki_tsat_tahsilat_serbest: 1, yetki_risklimiti: 1 };

// Rights, debt, pieces, amount collected and the refusal, if any. Without rights 117.90 still
// passes for 118 and 117.89 doesn't. With a terminal assigned a partial payment will do, but none
// at all won't, and a further right rules out cash. In the last row 900 + 118 - 18 is exactly the
// limit, which is allowed.
test.each([
  [{}, 900, 0, 1, 'Hiçbir ürün eklemediniz!'],
  [{}, 900, 1, 117.9, undefined],
  [{}, 900, 1, 117.89, 'Fatura tutarı kadar'],
  [{ plasiyer_pavopay_cihaz_id: 1 }, 900, 1, 1, undefined],
  [{ plasiyer_pavopay_cihaz_id: 1 }, 900, 1, 0, 'Tahsilat işlemi gerçekleştirmeden'],
  [{ plasiyer_pavopay_cihaz_id: 1 }, 900, 1, 118, undefined],
  [
    { plasiyer_pavopay_cihaz_id: 1, yetki_ts_odeme_araci_secim: 1 },
    900,
    1,
    118,
    'yalnızca PavoPay',
  ],
  [FREE, 900, 1, 18, undefined],
])(
  'with %o and a debt of %d, %d sold and %d collected: %s',
  async (rights, bakiye, pieces, paid, refusal) => {
    // Zeroes first, then the rights of the row, so that each row states just what differs.
    layOver({
      yetki_tsat_tahsilat_serbest: 0,
      plasiyer_pavopay_cihaz_id: 0,
      yetki_ts_odeme_araci_secim: 0,
      ...rights,
    });
    await db.run('UPDATE CARI_HESAPLAR SET bakiye = ?', [bakiye]);
    // Nothing collected means no payment line at all, not a payment of 0.
    const completing = sellAndCollect(pieces, ...(paid > 0 ? [paid] : []));
    await (refusal ? expect(completing).rejects.toThrow(refusal) : completing);
    expect((await books()).documents).toBe(refusal ? 0 : 1);
  },
);

// The debts afterwards would be 1000.01, 1001 and 1119, each above 1000. The second shows that a
// fully paid sale is refused too when the debt was too high before it.
test.each([
  [900, 17.99],
  [1001, 118],
  // Nobody is asked about change for a sale that can't be.
  [1201, 200],
])('with a debt of %d and %d collected, no answer gets it past the limit', async (bakiye, paid) => {
  layOver(FREE);
  await db.run('UPDATE CARI_HESAPLAR SET bakiye = ?', [bakiye]);
  await expect(sellAndCollect(1, paid)).rejects.toThrow('Cancelled');
  // The default answer is yes and the sale is cancelled all the same, unlike a plain sale, which
  // would be suspended. Exactly one question means that the one about change was never reached.
  expect(askConfirm).toHaveBeenCalledExactlyOnceWith('Risk limitini aştınız!');
  expect((await books()).documents).toBe(0);
});

test('what is paid too much becomes the customer’s credit only when the cashier says so', async () => {
  layOver({ yetki_tsat_tahsilat_serbest: 1 });
  // The no refuses to turn the 82 paid beyond 118 into credit, so nothing is stored. The second
  // attempt gets a yes and the balance falls by them: 900 - 82 = 818.
  vi.mocked(askConfirm).mockResolvedValueOnce(false);
  await expect(sellAndCollect(1, 200)).rejects.toThrow('Cancelled');
  expect(askConfirm).toHaveBeenCalledExactlyOnceWith(
    expect.stringMatching(/82,00 TL fazla .* Para üstü/),
  );
  expect(await books()).toEqual(EMPTY);
  await sellAndCollect(1, 200);
  expect(await books()).toMatchObject({ documents: 1, balance: 818 });
});

test('money that is collected with a dispatch note lowers the balance', async () => {
  const document = await begin(collectedSale, { evrak_turu: '1' });
  await document.draft.satirEkle(stock(), 1);
  document.draft.islem_listesi.push(cash(118));
  const id = await complete(document);
  // The goods leave the balance alone, but the cash counts at once: 900 - 118 = 782.
  expect(await books()).toMatchObject({ stock: 39, balance: 782 });
  await deleteDocument(collectedSale, id);
  expect(await books()).toEqual(EMPTY);
});

test('a customer who may have paid on the terminal is asked about when a sale is new, not when it is changed', async () => {
  const evrak = { cari_kodu: 'C1' };
  // Leaves a payment of 50 by C1 in the journal that no stored document accounts for.
  await notePayment(O_EVRAK_TIPI.TAHSILAT, { uuid: '1', purpose: 'collection', amount: 50, evrak });
  vi.mocked(askConfirm).mockResolvedValueOnce(false);
  const begun = await begin(collectedSale);
  expect(await paysByHand(begun)).toBe(false);
  // The document now has the uuid of that payment. The queued no is spent and the default answer
  // is yes, so this refusal doesn't hang on a question.
  begun.draft.evrak.uuid = '1';
  expect(await paysByHand(begun)).toBe(false);
  expect(showAlert).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('PavoPay ile'));
  const id = await sellAndCollect(1, 118);
  vi.mocked(askConfirm).mockClear();
  // A stored sale that is reopened may be paid by hand at once, though the payment is still in the
  // journal.
  expect(await paysByHand(await reopen(collectedSale, id))).toBe(true);
  expect(askConfirm).not.toHaveBeenCalled();
});
