/*
 * Tests the printing operations that stored scripts can call: printing a document, fetching a
 * design, finding and saving printers, and building QR content and amounts in words. Each call is
 * written as script text and evaluated in the global scope, so it reaches the operations the way a
 * real script would. Documents go into a fresh memory store, and sending to a printer is mocked,
 * so the tests read the printed papers from the jobs handed to `send`. Results that come through
 * callbacks are collected by the global `heard`.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createHandheld } from '../../peers/shell/handheld';
import { setUpUser } from '../document/fixture';
import { storeDesigns } from '../print/fixture';
import { outputText } from '../print/job';
import { bindPrinter } from '../print/printers/bindings';
import { PRINT_TARGETS } from '../print/targets';
import { send } from '../print/transports/send';
import { db } from '../store/databases';
import { evrak_getir } from '../store/documents/documents';
import { openMemoryStore } from '../store/memoryStore';
import { showAlert } from '../ui/dialogs';
import { publishOperations } from './operations';

// Without a waiting screen the work simply runs; `coveredUntilBack` must still wrap its outcome in
// `result`, as its callers unpack it.
vi.mock('../ui/waiting', () => ({
  covered: (work: () => unknown) => work(),
  coveredUntilBack: async (work: Promise<unknown>) => ({ result: await work }),
}));
vi.mock('../ui/dialogs');
vi.mock('../print/transports/send');

/**
 * `new Function` sees globals but nothing of this module, so whatever a script text names must
 * first be put on `globalThis`. The text must be an expression, since `return` is set before it.
 */
const script = (code: string): unknown => new Function(`return ${code}`)();
/**
 * The document numbers in the order of sending, read from the text of each job; a job without one
 * gives undefined.
 */
const papers = () =>
  vi.mocked(send).mock.calls.map(([, job]) => /Belge No: (\w+)/.exec(outputText(job))?.[1]);
const heard = vi.fn();

beforeEach(async () => {
  // This also drops the answer given to `send`, which is why it is set again on the next line.
  vi.resetAllMocks();
  vi.mocked(send).mockResolvedValue('Yazdırıldı');
  Object.assign(globalThis, { heard });
  await openMemoryStore();
  setUpUser({});
  publishOperations();
  await db.run("INSERT INTO CARI_HESAPLAR (cari_kodu, cari_adi) VALUES ('C1', 'Bakkal')");
  await storeDesigns();
});

/**
 * The digits after the first letter become the serial number: 'B2' is stored with `sira_no` 2. The
 * answer is the row by which a script names the document.
 */
const store = (kind: 'satis' | 'teklif', belge_no: string) =>
  script(`db_templates.${kind}_evrak_kaydet({
    seri_no: 'A', sira_no: ${belge_no.slice(1)}, belge_no: '${belge_no}', cari_kodu: 'C1', evrak_turu: 0,
    normal_iade: 0, evrak_tarihi: '2026-05-01', stok_listesi: [], modul_tip: ${kind === 'satis' ? 1 : 3},
  })`) as Promise<number>;

test('a script prints a stored document by its row, or the newest of its kind', async () => {
  // Only this target gets a printer; the quotation below has none, and its refusal depends on
  // that.
  bindPrinter(PRINT_TARGETS.fatura, { tipi: '1', adi: '', adresi: '0' });
  const first = await store('satis', 'B1');
  await store('satis', 'B2');
  const quotation = await store('teklif', 'B3');

  // The row is passed as a quoted string here and as a bare number further down; both forms must
  // work.
  await script(`satisv2_print('${first}', () => heard('printed'), () => heard('failed'))`);
  expect((await evrak_getir(first))?.evrak.yazdir).toBe(true);
  // The callback takes the place of the message.
  expect(showAlert).not.toHaveBeenCalled();
  // Without a row the newest sale is taken: B2, although the quotation B3 was stored after it.
  await script('satisv2_print()');
  expect(papers()).toEqual(['B1', 'B2']);
  expect(showAlert).toHaveBeenLastCalledWith('Yazdırıldı');

  const log = vi.spyOn(console, 'error').mockReturnValue();
  // The row exists but belongs to a quotation, so printing it as a sale calls the failure
  // callback, logs once and sends nothing.
  await script(`satisv2_print(${quotation}, () => heard('printed'), () => heard('missing'))`);
  expect(log).toHaveBeenCalledOnce();
  await script(`teklif_print(${quotation}, false)`);
  expect(showAlert).toHaveBeenLastCalledWith(expect.stringMatching('^Teklif için yazıcı ayarı'));
  expect(heard.mock.calls).toEqual([['printed'], ['missing']]);
  expect(papers()).toHaveLength(2);
});

test('a script gets a design as the office has bound it, and a refusal in its words', async () => {
  // The same operation hands over one design as an object and another as a string, so a script has
  // to expect both.
  script(`tasarim_getir(0, ({ tip, tasarim }) => heard(tip, typeof tasarim.alanlar))`);
  await vi.waitFor(() => expect(heard).toHaveBeenLastCalledWith(expect.any(Number), 'object'));
  script('tasarim_getir(14, ({ tasarim }) => heard(typeof tasarim))');
  await vi.waitFor(() => expect(heard).toHaveBeenLastCalledWith('string'));
  script('tasarim_getir(99, null, heard)');
  await vi.waitFor(() => expect(heard).toHaveBeenLastCalledWith('Tasarım bulunamadı!'));

  // A space in the value becomes `&nbsp;` and angle brackets become character codes, so a
  // customer's name can't turn into markup.
  const design = `{ alanlar: [{ type: 'customername', row: 1, col: 0, is_bold: true }] }`;
  expect(script(`testprinthtml({ customername: 'Ece <b>' }, ${design}, 1000)[1].data`)).toContain(
    '<span style="font-weight: bold;">Ece&nbsp;&#60;b&#62;</span>',
  );
});

test('a script finds the printers of a type, and hears nothing after a failure', async () => {
  // Taking the calls out with `splice` empties the record, so the second search is judged by its
  // own calls alone.
  const find = async (...usbPrinters: string[]) => {
    vi.stubGlobal('window', { terminalBridge: createHandheld({ usbPrinters }) });
    await script(`yazici_tara('2', heard)`);
    return heard.mock.calls.splice(0);
  };
  // The outer lists are the calls and their arguments; the innermost is the list of printers
  // found.
  expect(await find('Kasa')).toEqual([[[{ address: 'Kasa', name: 'Kasa' }]]]);
  expect(await find()).toEqual([]);
  expect(showAlert).toHaveBeenCalledExactlyOnceWith('USB Yazıcı Bulunamadı!');
  vi.unstubAllGlobals();

  script(`yazicilariKaydet([{ tipi: '1', adi: 'Depo', adresi: '0' }])`);
  // `label` was not saved with the printer; it is added when the list is read.
  expect(script('kayitliYazicilariGetir()')).toEqual([
    { tipi: '1', adi: 'Depo', adresi: '0', label: 'Ağ Yazıcısı' },
  ]);
});

test('a script gets the content of an e-document’s QR code, and an amount in words', () => {
  const record = {
    eevrak_tipi: 'E-Arşiv',
    documentno: 'EAR2026000000001',
    invoicedate: '2026-05-01 10:20:30',
    taxnumber: '1234567890',
    kdv_bilgileri: { 18: { kdv_matrah: 100, kdv_toplam: 18 } },
  };
  Object.assign(globalThis, { record });
  // The time is cut from the date, and the amount due is base plus tax: 100 + 18 = 118.00.
  expect(script('prepareQrData(record)')).toMatchObject({
    senaryo: 'EARSIVFATURA',
    tarih: '2026-05-01',
    'kdvmatrah(18)': '100.00',
    odenecek: '118.00',
  });
  expect(script(`prepareQrData({ ...record, eevrak_tipi: '' })`)).toBeNull();
  // The length in the command counts three bytes besides the content: 300 + 3 = 303 = 1 × 256 +
  // 47, sent low byte first as 2f 01.
  expect(script(`getPrintQrCommand('x'.repeat(300), 4)`)).toContain('\x1d(k\x2f\x011P0x');
  // The fraction is read in hundredths, so .5 is fifty (`elli`) and not five.
  expect(script(`sayiyiYaziyaCevir('125.5', 2, 'TL', 'KR', '*')`)).toBe('*yüzyirmibeş TL elli KR*');
  // A number comes back as a string, while null passes through unchanged.
  expect(
    script(`[clearTurkishChar('Şişe'), clearTurkishChar(12.5), clearTurkishChar(null)]`),
  ).toEqual(['Sise', '12.5', null]);
});
