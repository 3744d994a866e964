/*
 * Runs the print flow from stored document to printer job against an in-memory store, with the
 * dialogs, the transport and the balance download mocked. A test binds printers, stores documents
 * through their kinds and prints them, then compares what reached `send` and `showAlert`. Printers
 * get their target's name as address, so an expected paper also proves which printer was chosen.
 * The tests share one customer, C1, whose balance moves with the documents stored, so the order of
 * storing decides the balances that are printed.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { readEscPos } from '../../peers/printer/escPos';
import { setUpUser } from '../document/fixture';
import type { Kind, Printing } from '../flow/kind';
import { edit, print } from '../flow/listActions';
import { offerPrint, printStored, son_evrak_yazdir } from '../flow/print';
import { draftOf, store } from '../flow/store';
import { DeviceError } from '../platform/deviceError';
import { storeDesigns } from '../print/fixture';
import { outputText } from '../print/job';
import { bindPrinter, transferGroups } from '../print/printers/bindings';
import { collectedSaleRecord, getTmpTax } from '../print/record/builders';
import { PRINT_KIND, PRINT_TARGETS } from '../print/targets';
import { send } from '../print/transports/send';
import { recode } from '../store/cards/following';
import { db } from '../store/databases';
import { evrak_getir, evrak_sil, saveDocument } from '../store/documents/documents';
import { evraklari_getir } from '../store/documents/listing';
import { openMemoryStore } from '../store/memoryStore';
import { cari_stok_bakiyesi_indir } from '../sync/online/balances';
import { ask, askConfirm, askPassword, showAlert } from '../ui/dialogs';
import { collection } from './payments/collection';
import { paymentOut } from './payments/paymentOut';
import { customerOrder } from './sales/customerOrder';
import { quotation } from './sales/quotation';
import { sale } from './sales/sale';
import { transfer } from './warehouse/transfer';

// Runs the work at once without a waiting screen. A rejection still reaches the caller, and
// `coveredUntilBack` keeps the `{ result }` wrapper that its callers unpack.
vi.mock('../ui/waiting', () => ({
  covered: (work: () => unknown) => work(),
  coveredUntilBack: async (work: Promise<unknown>) => ({ result: await work }),
}));
vi.mock('../ui/dialogs');
vi.mock('../print/transports/send');
vi.mock('../sync/online/balances');

// The reset comes first because it would wipe the answers set after it. `ask` and `askPassword`
// get no default here, so a test that needs their answer sets it itself.
beforeEach(async () => {
  vi.resetAllMocks();
  vi.spyOn(console, 'error').mockReturnValue();
  vi.mocked(askConfirm).mockResolvedValue(true);
  vi.mocked(send).mockResolvedValue(undefined);
  await openMemoryStore();
  setUpUser({ ayarlar_sifre: '42' });
  // The previous balances in the tests start from this 500: a sale of 100 makes it 600, while a
  // return or a collection of 100 makes it 400.
  await db.run(
    `INSERT INTO CARI_HESAPLAR (cari_kodu, cari_adi, bakiye) VALUES ('C1', 'Bakkal', 500)`,
  );
  await storeDesigns();
});

type Target = keyof typeof PRINT_TARGETS;

/**
 * The address is the only part that differs, and `papers` reports it back.
 */
const printer = (adresi: string) => ({ tipi: '1', adi: '', adresi });
function bind(...targets: Target[]): void {
  for (const target of targets) bindPrinter(PRINT_TARGETS[target], printer(target));
}

/**
 * One line of 2 at 50 and one payment of 100 give sales and payment documents the same amount,
 * 100. `given` is spread last, so a test can replace any field.
 */
const header = (given: object = {}) => ({
  modul_tip: 10,
  seri_no: 'A',
  sira_no: 1,
  cari_kodu: 'C1',
  evrak_tarihi: '2024-05-01',
  evrak_turu: 0,
  normal_iade: 0,
  stok_listesi: [
    {
      stok_kodu: 'S1',
      stok_adi: 'Su',
      miktar: 2,
      birim_katsayi: 1,
      fiyat: 50,
      vergi_tutar: 0,
      doviz_sembol: 'TL',
      doviz_kuru: 1,
    },
  ],
  islem_listesi: [{ cinsi: 0, meblag: 100 }],
  ...given,
});

/** Stores a document and prints it from its list; answers whether that has marked it. */
async function printOne(kind: Kind, given?: object): Promise<boolean> {
  // The document is stored first and then printed by its id, as from the list. The mark is read
  // back from the store, and a row that is gone counts as not marked.
  const id = await store({ kind, draft: kind.open(header(given), {}) }, []);
  await printStored(kind, id);
  return (await evrak_getir(id))?.evrak.yazdir === true;
}

/**
 * Borrows the rest of the quotation kind, so a record builder and print code can be tried without
 * the kind that normally owns them.
 */
const printing = (print: Printing): Kind => ({ ...quotation, print });
/**
 * Pairs the address with the decoded job, in the order of sending, including jobs whose sending
 * was made to fail.
 */
const papers = () => vi.mocked(send).mock.calls.map(([to, job]) => [to.adresi, outputText(job)]);
const alerts = () => vi.mocked(showAlert).mock.calls.map(([text]) => text);
/**
 * There is no WHERE, so the stored designs of all targets change together.
 */
const setDesign = (tasarim: string) =>
  db.run('UPDATE YAZICI_SABLONLARI SET tasarim = ?', [tasarim]);

// Each is printed when it is stored a second time: the balance before it is the one after the first.
test.each<[Target, Kind, object, RegExp]>([
  ['fatura', sale, {}, /[^ ]FATURA.*Onceki Bakiye +\*600\.00/s],
  ['faturaIade', sale, { normal_iade: 1 }, /IADE FATURASI.*Onceki Bakiye +\*400\.00/s],
  ['irsaliye', sale, { evrak_turu: '1' }, /IRSALIYE.*Su +2\.00/s],
  ['irsaliyeIade', sale, { evrak_turu: 1, normal_iade: 1 }, /IADE IRSALIYESI.*\*YUZ TL \*/s],
  ['teklif', quotation, {}, /TEKLIF.*100,00 TL/s],
  ['siparis', customerOrder, {}, /SIPARIS/],
  ['makbuz', collection, {}, /[^ ]MAKBUZ\n.*NAKIT.*Onceki Bakiye +\*400\.00/s],
  ['makbuz', paymentOut, {}, /TEDIYE MAKBUZU\n.*NAKIT.*Onceki Bakiye +\*600\.00/s],
  [
    'malkabul',
    printing({ record: getTmpTax, code: PRINT_KIND.MALKABUL }),
    { normal_iade: 1, seri_kaynak: 'seri_efatura' },
    /MAL KABUL IADESI.*"tip":"IADE"/s,
  ],
])('%s has its own printer and design', async (target, kind, given, paper) => {
  // Without a printer the document is stored but not marked. It has still moved the balance, which
  // is why the second sale shows 600.00 as the previous one.
  expect(await printOne(kind, given)).toBe(false);
  expect(alerts()).toEqual([expect.stringContaining(' için yazıcı ayarı yapılmamış.')]);
  bind(target);
  expect(await printOne(kind, { ...given, sira_no: 2 })).toBe(true);
  expect(papers()).toEqual([[target, expect.stringMatching(paper)]]);
  // Latin-1 turns each character back into one byte, so the reader gets the job as bytes again. It
  // must neither refuse the job nor report anything lost.
  const read = await readEscPos(Buffer.from(papers()[0]?.[1] ?? '', 'latin1'), 576);
  expect([read.refused, read.lost]).toEqual([undefined, []]);
});

// The first sale has no printer yet and stays unprinted; the second is printed. The listing gives
// the printed one first, hence false before true for `edit`. The rights to edit and delete are
// granted, so the lock alone explains the missing action.
test('where the user is set so, a printed document can only be printed again', async () => {
  setUpUser({ yetki_evrak_duzenleme: 1, yetki_evrak_silme: 1, yetki_yazdirilan_evrak_kilitle: 1 });
  await printOne(sale);
  bind('fatura');
  await printOne(sale, { sira_no: 2 });
  const rows = await evraklari_getir(sale.stored.tip, { fields: [] });
  const offered = rows.map((row) => sale.list.actions.filter((action) => action.isOffered(row)));
  expect(offered[0]).toContain(print);
  expect(offered.map((actions) => actions.includes(edit))).toEqual([false, true]);
});

test('a missing or broken design is told, and nothing is sent', async () => {
  bind('fatura', 'teklif');
  // An unclosed brace is not valid JSON, so the design is found but cannot be parsed.
  await setDesign('{');
  await printOne(sale);
  await db.run('DELETE FROM YAZICI_SABLONLARI');
  await printOne(sale, { sira_no: 2 });
  // With the table empty, a sale is told that the design was not found, whereas a quotation gets a
  // message that names its kind.
  expect(await printOne(quotation)).toBe(false);
  expect(alerts()).toEqual([
    'Tasarım Şablonunda Bir Hata İle Karşılaşıldı!',
    'Tasarım bulunamadı!',
    'Teklif için yazıcı tasarımı seçimi yapılmamış. Lütfen yöneticinizle iletişime geçiniz!',
  ]);
  expect(papers()).toEqual([]);
});

test('an invoice that shows containers prints only with their balances', async () => {
  bind('fatura');
  await setDesign('{"alanlar":[{"type":"deposit_prodcountnet"}]}');
  const crate = {
    stok_barkod: '',
    stok_adi: '',
    stok_kodu: '',
    depozito_giden: 9,
    depozito_gelen: 2,
  };
  // The first download fails and later ones answer, so the first sale only raises the alert and
  // the second is printed.
  vi.mocked(cari_stok_bakiyesi_indir).mockRejectedValueOnce(new Error()).mockResolvedValue([crate]);
  await printOne(sale);
  await printOne(sale, { sira_no: 2 });
  expect(alerts()).toEqual(['Depozito bakiyesi indirilirken bir hata ile karşılaşıldı!']);
  // After the printer reset, ESC @, comes the net count: 9 given out less 2 taken back is 7.
  expect(papers()).toEqual([['fatura', '\x1b@7\n\n\n\n\n']]);
});

// The second sale lacks the text MINE, so the test fails if the completion prints the latest
// stored document instead of the one it was given. The row is deleted before the offer, which
// leaves the draft as the source.
test('a completion offers its own document where there is a printer, even when its row is gone', async () => {
  const draft = draftOf(sale, header({ belge_no: 'MINE' }));
  const saved = { kind: sale, draft, id: await saveDocument(sale.stored, draft.evrak) };
  await saveDocument(sale.stored, header({ sira_no: 2 }));
  await evrak_sil(saved.id);
  bind('irsaliye');
  await offerPrint(saved);
  // Only the waybill has a printer at this point and the document is an invoice, so no question is
  // asked.
  expect(askConfirm).not.toHaveBeenCalled();
  bind('fatura');
  await offerPrint(saved);
  expect(papers()).toEqual([['fatura', expect.stringContaining('MINE')]]);
});

test.each([true, false])(
  'a sale is printed for its customer, though another gets his code meanwhile (sent and gone: %s)',
  async (isGone) => {
    bind('fatura');
    const draft = draftOf(sale, header());
    const id = await store({ kind: sale, draft }, []);
    // The change happens while the question is open: C1 becomes C2, and another customer takes
    // over the code C1. Looking the customer up by the old code after the answer would print Manav
    // instead of Bakkal.
    vi.mocked(askConfirm).mockImplementationOnce(async () => {
      await recode('customers', { from: 'C1', to: 'C2' }, (tx) =>
        tx.run(`INSERT INTO CARI_HESAPLAR (cari_kodu, cari_adi) VALUES ('C1', 'Manav')`),
      );
      if (isGone) await evrak_sil(id);
      return true;
    });
    await offerPrint({ kind: sale, draft, id });
    expect(papers()).toEqual([['fatura', expect.stringContaining('Bakkal')]]);
  },
);

// The sale is stored at a balance of 500, then the balance is set to 40. Both the offer at
// completion and the later print from the list must still show 500.
test('an edited sale keeps the previous balance that it had, whatever came after it', async () => {
  bind('fatura');
  const draft = draftOf(sale, header());
  const id = await store({ kind: sale, draft }, []);
  await db.run('UPDATE CARI_HESAPLAR SET bakiye = 40');
  await offerPrint({ kind: sale, draft, id });
  await printStored(sale, id);
  const before = expect.stringMatching(/Onceki Bakiye +\*500\.00/);
  expect(papers()).toEqual([
    ['fatura', before],
    ['fatura', before],
  ]);
});

test('a transfer prints with the chosen group, and a cancelled choice does not mark it', async () => {
  transferGroups.bind('MATBU', printer('other'));
  // `ask` has been reset and answers undefined, which counts as a cancelled choice: no mark and no
  // alert.
  expect(await printOne(transfer)).toBe(false);
  vi.mocked(ask).mockResolvedValue(true);
  await printOne(transfer, { sira_no: 2 });
  // The one alert comes from the second transfer, whose choice was made while its group had no
  // printer. The group bound first, MATBU, is not used in its place.
  expect(alerts()).toEqual([expect.stringContaining('deposevk grubu ile bir yazıcı eşleştiriniz')]);
  transferGroups.bind('MERKEZ', printer('merkez'));
  expect(await printOne(transfer, { sira_no: 3, depoadi_hedef: 'Araç' })).toBe(true);
  expect(papers()).toEqual([['merkez', expect.stringMatching(/Hedef: +Arac/)]]);
});

test.each([sale, quotation, collection, transfer])(
  '$stored.tip stays open when its print fails',
  async (kind) => {
    bind('fatura', 'teklif', 'makbuz');
    transferGroups.bind('MERKEZ', printer('merkez'));
    vi.mocked(ask).mockResolvedValue(true);
    vi.mocked(send).mockRejectedValueOnce(new DeviceError('Kapalı'));
    // The array is evaluated in order, so the first document takes the single failure and the
    // second one goes through. The alert shows the text of the error itself.
    expect([await printOne(kind), await printOne(kind, { sira_no: 2 })]).toEqual([false, true]);
    expect(alerts()).toEqual(['Kapalı']);
  },
);

// The kind's own text appears after a delivery only; the failed attempt shows just the error.
test('a kind may have a text of its own for the delivery', async () => {
  const code = PRINT_KIND.TAHSILATLI_SATIS;
  const kind = printing({ record: collectedSaleRecord, code, printedText: 'Yazdırıldı' });
  bind('tsatis');
  vi.mocked(send).mockRejectedValueOnce(new DeviceError('Kapalı'));
  expect([await printOne(kind), await printOne(kind, { sira_no: 2 })]).toEqual([false, true]);
  expect(alerts()).toEqual(['Kapalı', 'Yazdırıldı']);
});

test('the last printed sale comes again as it was, behind the password', async () => {
  bind('irsaliye', 'teklif');
  // The first answer differs from the password 42 that `beforeEach` gives the user. The second
  // matches, but nothing has been printed by then.
  vi.mocked(askPassword).mockResolvedValueOnce('41').mockResolvedValue('42');
  await son_evrak_yazdir();
  await son_evrak_yazdir();
  expect(alerts()).toEqual(['Şifre Hatalı!', 'Daha önce hiç evrak yazdırılmamış']);
  await printOne(sale, { evrak_turu: 1 });
  await printOne(quotation);
  // The reprint may not depend on the customer's row. It must equal the first paper, the sale,
  // although a quotation was printed after it.
  await db.run('DELETE FROM CARI_HESAPLAR');
  await son_evrak_yazdir();
  expect(papers()[2]).toEqual(papers()[0]);
});
