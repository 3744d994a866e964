/*
 * Takes marketplace sales and returns from the waiting list through picking, closing, storing and
 * upload, against a test office and a store in memory. Tests queue faults for single office
 * methods, so that a request or its reply gets lost, and then check that document, order and noted
 * closing still agree. Dialogs are mocked, and a test answers them in the user's place. Most cases
 * start from claimed or picked, which open a real draft; the office, the store and the mocks are
 * shared and set back before every test.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { openTestOffice } from '../../../peers/backOffice/testOffice';
import type { Fault } from '../../../peers/faults';
import { setlocalstorage } from '../../base/storage';
import { setUpUser, stock } from '../../document/fixture';
import type { PazaryeriSatir } from '../../document/marketplace';
import { DEPOMIKTAR_KONTROL_TIP } from '../../document/options';
import type { PreparedStock } from '../../document/types';
import { O_EVRAK_TIPI } from '../../domain/enums';
import { onPazaryeriSocketEvent } from '../../domain/events';
import { layOver } from '../../domain/user';
import { checkPayAndStore } from '../../flow/complete';
import { closeDocument, onDocumentClosed, openDocument, openEditor } from '../../flow/editor';
import { complete } from '../../flow/fixture';
import { CANCELLED, isRefusal } from '../../flow/kind';
import { isPageGuarded } from '../../platform/tab';
import { marketplaceRecord } from '../../print/record/builders';
import { readPrinted } from '../../print/record/stored';
import { PazaryeriService } from '../../services/marketplace/client';
import type { SiparisBilgileri } from '../../services/marketplace/rows';
import { db } from '../../store/databases';
import { openClosings } from '../../store/documents/closings';
import { backupEvrak, interruptedBackups } from '../../store/documents/draftBackups';
import { DB_TABLES } from '../../store/import/dataSets';
import { openMemoryStore } from '../../store/memoryStore';
import { cachedData, loadCachedData } from '../../store/referenceCache';
import { downloadData } from '../../sync/download/download';
import { veri_gonder_tt } from '../../sync/upload/documentUpload';
import { logoff } from '../../templates/account/session';
import { btn_veri_indir_nwo } from '../../templates/sync/download';
import { askValues } from '../../ui/askValues';
import { choose } from '../../ui/choose';
import { ask, askConfirm, confirmationDialog, showAlert } from '../../ui/dialogs';
import { openPopup } from '../../ui/popup';
import { askReplacedQuantity } from './alternatives';
import { applyFilters, noFilters } from './filters';
import { resumeClosings } from './interrupted';
import { onIslemlerClicked, satirIptal, sipYenile } from './orderActions';
import { iadepazaryeritamamla } from './return';
import { CODE_TOO_LONG } from './sale';
import { satispazaryeribasla } from './start';

// The work has to run for real here: a bare mock of covered would return undefined and skip the
// request inside it.
vi.mock('../../ui/waiting', () => ({
  covered: (work: () => unknown) => work(),
  suspendWaits: () => () => {},
}));
// Without an answer from the test these mocks return undefined, which the code under test takes as
// a dialog that was dismissed.
vi.mock('../../ui/dialogs');
vi.mock('../../ui/askValues');
vi.mock('../../ui/choose');
vi.mock('../../ui/popup');
vi.mock('../../ui/screen');
vi.mock('../../platform/tab');
vi.mock('../../templates/sync/download');

/**
 * One office serves the whole file, so whatever a test changes in it has to be undone by
 * office.reset.
 */
const { office, signIn } = await openTestOffice();
const [ORDER, RETURN] = ['9104001', '9104004'];
const CLOSE = 'online_pazaryeri_siparis_kontrol_v2';
const CANCEL = 'online_pazaryeri_siparis_terminal_iptal';

beforeEach(async () => {
  // Two calls are needed: the first puts back the service methods that a test spied on, the second
  // drops answers still queued on the mocked modules. The default yes of askConfirm has to come
  // after them, or it would be wiped as well.
  vi.restoreAllMocks();
  vi.resetAllMocks();
  vi.mocked(askConfirm).mockResolvedValue(true);
  office.reset();
  await openMemoryStore();
  // The customer is marked for is_efatura while the user below is not, so a test can switch the
  // electronic series on by changing the user alone.
  await db.run(
    `INSERT INTO CARI_HESAPLAR (id, cari_kodu, cari_adi, is_efatura) VALUES (1, '120.01.00002', 'Ayşe', 1)`,
  );
  await db.run(
    `INSERT INTO CARI_HESAP_ADRESLERI (id, cari_kodu, adres_no, adres) VALUES (1, '120.01.00002', 3, 'Sahil')`,
  );
  // These settings are the common ground, and tests lay single values over them. With
  // sip_miktarasim_pazaryeri_satis at 0 a sale above the ordered quantity is stopped, and with
  // qr_kapat_pazaryeri_satis at 0 an order is closed by upload instead of by code.
  setUpUser({
    varsayilan_kaynak_depo_kodu: '4',
    tam_adi: 'A <i>',
    entegrasyon_tipi: 0,
    is_efatura: 0,
    gonderilen_evraklari_sakla: 5,
    iptal_islem_pazaryeri_satis: 2,
    alternatif_islem_pazaryeri_satis: 2,
    sip_stokekler_pazaryeri_satis: 1,
    sip_miktarasim_pazaryeri_satis: 0,
    qr_kapat_pazaryeri_satis: 0,
  });
  signIn();
});

/**
 * A reply without data counts as an empty list.
 */
const waiting = async () => (await PazaryeriService.siparisler_getir()).data ?? [];
const stored = () => db.rows('SELECT evrakSeri1 AS seri, evrakAktarimDurum AS durum FROM doc2');
/**
 * Reads the first stored document, so it suits tests that store just one. Where none is stored,
 * JSON.parse throws on the empty text and the test fails there instead of comparing nothing.
 */
async function storedQuantities(): Promise<number[]> {
  const [row] = await db.rows<{ evrakDetay: string }>('SELECT evrakDetay FROM doc2');
  return JSON.parse(row?.evrakDetay ?? '').stok_listesi.map((line: PazaryeriSatir) => line.miktar);
}
/**
 * Answers one question about a quantity. The answer is used up by it, so a test that cancels twice
 * has to type twice.
 */
const typing = (text: string) => vi.mocked(askValues).mockResolvedValueOnce([text]);

/** The order has two pieces of one item and two packs of six of another. */
async function claimed(no = ORDER) {
  const siparis = (await waiting()).find(({ sip_no }) => sip_no === no);
  if (!siparis) throw new Error(`${no} does not wait`);
  // The claim has to come first, as opening refuses an order that somebody else is picking. Sales
  // and returns are claimed by different calls.
  await (siparis.is_iade
    ? PazaryeriService.iade_topla(siparis.sip_guid, false)
    : PazaryeriService.siparis_topla(siparis, false));
  const open = await satispazaryeribasla(siparis);
  // A refusal becomes an exception, so that tests of a failed opening can expect a rejection with
  // its text.
  if (isRefusal(open)) throw new Error(open.refused);
  // Lines are found by their number on the order, not by their place in the draft, which changes
  // as lines are added.
  const line = (n: number) =>
    open.draft.stok_listesi.find((it) => it.sip_satir_no === n) as PazaryeriSatir;
  return { open, draft: open.draft, pieces: line(0), packs: line(1) };
}

/**
 * Picks both pieces and leaves the twelve of the other item unpicked. Such a partial sale can
 * still be completed.
 */
async function picked() {
  const order = await claimed();
  await order.draft.sipMiktarKarsila(order.pieces, 2);
  return order;
}

/** These tests have no socket: this says what it would. */
function announceCancels() {
  // The real method is kept before the spy replaces it; looked up inside the mock, it would call
  // itself without end.
  const cancel = PazaryeriService.pazaryeri_siparis_iptal;
  return vi
    .spyOn(PazaryeriService, 'pazaryeri_siparis_iptal')
    .mockImplementation(async (evrak, lines) => {
      const reply = await cancel(evrak, lines);
      // Published once the office has answered, so whoever hears it and reads the order again
      // finds the cancel already made.
      onPazaryeriSocketEvent.publish({ msgType: 1, data: [Number(ORDER), 0] });
      return reply;
    });
}

test("address and series come from the order's customer; prices get VAT where they lack it", async () => {
  // Claimed first under the plain settings, to have the price without added VAT as the measure for
  // the second claim.
  const { pieces: included } = await claimed();
  // What companies withhold of an item's VAT, its consumers pay.
  const tevkifat_bilgileri = '[{"id":3,"kod":"601","tevkifat_oran":90}]';
  // The item's tevkifat of 3, inserted next, points to the entry with id 3 here, which withholds
  // 90 percent. Applied to a consumer, it would shrink the added VAT to a tenth.
  layOver({ is_efatura: 1, entegrasyon_tipi: 2, tevkifat_bilgileri });
  await db.run('INSERT INTO STOKLAR (id, stok_kodu, tevkifat) VALUES (1, ?, 3)', [
    included.stok_kodu,
  ]);
  setlocalstorage('seri_efatura', JSON.stringify({ seri: 'EFA', sira: 16 }));
  // Warehouse 4 is the user's default source, so its 7 pieces are what the line reports as
  // depodaki_miktar.
  await db.run(`INSERT INTO STOK_MIKTAR (stokkodu, depo_kodu, miktar) VALUES (?, '4', 7)`, [
    included.stok_kodu,
  ]);
  const { open, draft, pieces } = await claimed();
  expect(draft.evrak).toMatchObject({
    cari_adres: 'Sahil',
    cari_adres_no: 3,
    seri_kaynak: 'seri_efatura',
    edoc_type: 2,
  });
  expect(pieces).toMatchObject({ miktar: 0, sip_miktar: 2, depodaki_miktar: 7 });
  // The VAT is added in full: the factor is 1.01, where withholding 90 percent of it would give
  // 1.001.
  expect(pieces.fiyat).toBeCloseTo(included.fiyat * 1.01);
  await draft.sipMiktarKarsila(pieces, 2);
  const closing = vi.spyOn(PazaryeriService, 'siparis_tamamla');
  await complete(open);
  // The total that goes out with the closing is rounded to two decimals. Two pieces at about 78.60
  // make 157.20, and with the factor 1.01 that is 158.772, sent as 158.77.
  expect(closing.mock.lastCall?.[1]).toBe(158.77);
});

test('an order finds its customer and its items however the server spells them', async () => {
  const { pieces } = await claimed();
  // Cards on the device may carry a trailing space that the order lacks. Item and customer both
  // get one, and the draft has to take over the spelling of the device, since that is the key of
  // its own tables.
  const card = `${pieces.stok_kodu} `;
  await db.run(`INSERT INTO STOKLAR (id, stok_kodu) VALUES (1, ?)`, [card]);
  await db.run(`UPDATE CARI_HESAPLAR SET cari_kodu = cari_kodu || ' '`);
  const { draft, pieces: named } = await claimed();
  expect([draft.evrak.cari_kodu, named.stok_kodu]).toEqual(['120.01.00002 ', card]);
  // With another sip_guid in the draft the refresh still has to find the order and match its
  // lines, although the item codes differ by the space.
  draft.evrak.sip_guid = 'older';
  await sipYenile(draft);
  expect(named.sip_miktar).toBe(2);
});

test('an order of a new customer waits for a download that runs, which may bring him', async () => {
  // Not awaited, so that the opening below runs into a download in progress. The customer of this
  // order is not in the store yet.
  const download = downloadData({
    veri_tipleri: [DB_TABLES.CARI_HESAPLAR],
    storeTime: false,
    starter: 'periodic',
  });
  expect((await claimed('9104002')).draft.evrak.cari_adi).not.toBe('');
  expect(btn_veri_indir_nwo).not.toHaveBeenCalled();
  // Waited for at the end, or it would go on writing into the store of the next test.
  await download;
});

test.each(['artık beklemiyor', 'toplayan: Ece'])(
  'an order that is lost between claim and opening says so: %s',
  async (said) => {
    // This copy of the order is taken before anything happens to it and goes stale on purpose:
    // opening must notice the change by asking the office.
    const siparis = (await waiting()).find(({ sip_no }) => sip_no === ORDER) as SiparisBilgileri;
    await PazaryeriService.siparis_topla(siparis, false);
    if (said === 'artık beklemiyor') {
      office.change({ change: 'marketplace-withdraw', no: ORDER });
    } else {
      layOver({ kullanici_adi: 'toplayici', tam_adi: 'Ece' });
      // The true lets the second user take the order over although it is claimed already.
      // Afterwards the first user is put back, so that he is the one who tries to open it.
      await PazaryeriService.siparis_topla(siparis, true);
      layOver({ kullanici_adi: 'demo', tam_adi: 'Ali' });
    }
    expect(await satispazaryeribasla(siparis)).toEqual({ refused: expect.stringContaining(said) });
  },
);

test('a missing customer is downloaded once', async () => {
  // The download is declined, so the customer stays unknown. The opening must then give up with a
  // refusal, not offer the download again.
  vi.mocked(btn_veri_indir_nwo).mockResolvedValue(false);
  await expect(claimed('9104002')).rejects.toThrow('Cari Bilgilerine Ulaşılamadı!');
  expect(vi.mocked(btn_veri_indir_nwo).mock.calls).toEqual([[[12, 13], false]]);
});

// With drop-after the office has done the work and just its reply is lost; with drop the request
// never reached it. The device sees no difference, yet the sale must end up stored and sent once
// in both cases.
test.each<[string, Fault['kind']]>([
  ['the reply is lost', 'drop-after'],
  ['the request is lost', 'drop'],
])('%s: the sale is stored and sent once, by the next try or without one', async (_, kind) => {
  for (const retries of [true, false]) {
    // The hook before each test does not run between the rounds of this loop, so the office and
    // the stored documents are cleared here.
    office.reset();
    await db.run('DELETE FROM doc2');
    const { open } = await picked();
    office.misbehave([{ method: CLOSE, kind }]);
    await expect(complete(open)).rejects.toThrow();
    // Nothing may be stored while it is unknown whether the order was closed.
    expect(await stored()).toEqual([]);
    if (retries) await complete(open);
    // The first call finishes what is still noted, the second must find nothing left. After a lost
    // request the order still waits, and the default yes of askConfirm lets it be closed now.
    await resumeClosings();
    await resumeClosings();
    await veri_gonder_tt(O_EVRAK_TIPI.PAZARYERI_SATIS);
    // One element with one arrival: a second document, or the same one sent twice, would both fail
    // here. The uuid shows that it is the sale as first completed.
    expect(office.received()).toMatchObject([
      { arrivals: 1, evrak: { uuid: open.draft.evrak.uuid } },
    ]);
  }
});

// The last column is the number of documents stored in the end. When the request itself was lost
// and the picker has left the order, it still waits and nothing is stored for him.
test.each([
  ['drop-after', 'changed', 1],
  ['drop-after', 'as it was', 1],
  ['drop-after', 'emptied', 1],
  ['drop', 'changed', 0],
] as const)('after a lost reply (%s) its picker leaves an order %s', async (kind, how, stores) => {
  const { open, draft, pieces } = await picked();
  office.misbehave([{ method: CLOSE, kind }]);
  await expect(complete(open)).rejects.toThrow();
  if (how !== 'as it was') await draft.satirMiktarDegistir(pieces, how === 'changed' ? 1 : 0);
  // Stands for leaving the document. The state in which he left it is kept with the closing, and
  // finishClosings reads it from there.
  onDocumentClosed.publish(open);
  vi.mocked(choose).mockImplementation(async ([sent]) => sent?.answer);
  await resumeClosings();
  // The question comes in one case out of four: the order was closed and the lines were changed to
  // something else. An unchanged or emptied document leaves no choice to make.
  expect(choose).toHaveBeenCalledTimes(Number(how === 'changed') * stores);
  expect(await stored()).toHaveLength(stores);
  expect((await waiting()).some(({ sip_no }) => sip_no === ORDER)).toBe(stores === 0);
  // The picker chose what was sent, so the stored quantity is 2 although the draft was last at 1
  // or 0.
  if (stores) expect(await storedQuantities()).toContain(2);
});

const REFUSED: Fault = { method: CLOSE, kind: 'status', status: 90 };
test.each<[string, Fault[], lagging?: true]>([
  ['accepted', []],
  ['refused', [REFUSED]],
  ['refused as the list of orders lags behind', [REFUSED], true],
])(
  'an order that was closed as first sent is completed once more with a change, which is %s: the picker sees both',
  async (_, faults, lagging) => {
    const { open, draft, pieces } = await picked();
    // This list still holds the order. The lagging case hands it out again after the order was
    // closed, as a server that is behind would do.
    const before = await PazaryeriService.siparisler_getir();
    // The order of the faults counts: the first closing succeeds without a reply, and REFUSED
    // meets the repeated one.
    office.misbehave([{ method: CLOSE, kind: 'drop-after' }, ...faults]);
    vi.mocked(ask).mockResolvedValue(true);
    await expect(complete(open)).rejects.toThrow();
    await draft.satirMiktarDegistir(pieces, 1);
    if (lagging) vi.spyOn(PazaryeriService, 'siparisler_getir').mockResolvedValueOnce(before);
    // Clears the count, so that the single call expected below belongs to the second completion.
    vi.mocked(choose).mockClear();
    vi.mocked(choose).mockImplementation(async ([sent, last]) => {
      // The picker has to see both versions with their quantities, 2,00 as sent first and 1,00 as
      // changed, because the office may hold either.
      expect([sent?.note, last?.note]).toEqual([
        expect.stringContaining('· 2,00'),
        expect.stringContaining('· 1,00'),
      ]);
      return last?.answer;
    });
    await complete(open);
    expect(choose).toHaveBeenCalledOnce();
    // He chose the last version, so 1 is stored, whatever the second request was answered with.
    expect(await storedQuantities()).toContain(1);
    expect(await openClosings()).toEqual([]);
  },
);

test('what an order was closed with is not forgotten when the next reply is lost too', async () => {
  const { open, draft, pieces } = await picked();
  // Both closings lose their reply. The first one went out with 2 pieces and is what the office
  // closed the order with; the second goes out with 1.
  office.misbehave([
    { method: CLOSE, kind: 'drop-after' },
    { method: CLOSE, kind: 'drop-after' },
  ]);
  await checkPayAndStore(open);
  // Logging off has to warn about the unfinished order, since it can be finished by this user on
  // this device alone. The question stays unanswered here and the test goes on in the same
  // session.
  await logoff();
  expect(vi.mocked(ask).mock.lastCall?.[0].text).toMatch(
    new RegExp(`^#${ORDER} .* yalnız siz, bu cihazda`),
  );
  await draft.satirMiktarDegistir(pieces, 1);
  await checkPayAndStore(open);
  vi.mocked(choose).mockImplementation(async ([sent]) => sent?.answer);
  await complete(open);
  // The 2 of the first request has to survive the second: had the later note replaced it, the
  // choice would offer 1 in both places.
  expect(await storedQuantities()).toContain(2);
});

test.each([true, false])(
  'a repeated closing is refused and the order is gone: the user decides (%s)',
  async (keeps) => {
    const { open } = await picked();
    // The first request closes the order without a reply. The two refusals are for its
    // repetitions, which then cannot tell whether it was this user who closed it.
    office.misbehave([
      { method: CLOSE, kind: 'drop-after' },
      { ...REFUSED, times: 2 },
    ]);
    await checkPayAndStore(open);
    // The application has ended meanwhile.
    await backupEvrak(open.draft.evrak, undefined, { tip: O_EVRAK_TIPI.PAZARYERI_SATIS });
    // The answer decides whether the sale is stored or dropped.
    vi.mocked(ask).mockResolvedValue(keeps);
    await resumeClosings();
    // Either way the closing is settled, so the user is not asked about it again.
    expect([(await stored()).length, await openClosings()]).toEqual([Number(keeps), []]);
    // The backup goes with it; otherwise the same sale would be offered once more as an
    // interrupted draft.
    expect(await interruptedBackups()).toEqual([]);
  },
);

/**
 * Stands for a browser that repeats a request on its own, so that the office gets the same closing
 * twice.
 */
const COPIED: Fault = { method: CLOSE, kind: 'copied' };
/**
 * Dropping the list of waiting orders takes away the means to tell whether the order is gone.
 */
const LIST = 'online_pazaryeri_siparisler';
test.each<[string, Fault[]]>([
  ['', []],
  [', and he leaves it before anybody can tell', [{ method: LIST, kind: 'drop' }]],
])(
  'an order whose closing a browser has repeated is stored without a question%s',
  async (_, faults) => {
    const { open } = await picked();
    office.misbehave([COPIED, ...faults]);
    // With the list at hand the closing is recognised at once. Without it the completion ends in a
    // refusal, and the closing stays noted.
    expect(isRefusal(await checkPayAndStore(open))).toBe(faults.length > 0);
    onDocumentClosed.publish(open);
    // Now the list can be read: in the second case this is where the sale gets stored, while in
    // the first nothing is left to do.
    await resumeClosings();
    expect(ask).not.toHaveBeenCalled();
    expect([(await stored()).length, await openClosings()]).toEqual([1, []]);
  },
);

test('what closed an order after a lost request was the change, when a browser has repeated that', async () => {
  const { open, draft, pieces } = await picked();
  // The first request, with 2 pieces, never arrived, so the order still waited when the changed
  // one with 1 piece came, and came twice.
  office.misbehave([{ method: CLOSE, kind: 'drop' }, COPIED]);
  await expect(complete(open)).rejects.toThrow();
  await draft.satirMiktarDegistir(pieces, 1);
  await complete(open);
  // Neither dialog may open: the request with 1 piece is the only one that can have closed the
  // order.
  expect([ask, choose].map((it) => vi.mocked(it).mock.calls.length)).toEqual([0, 0]);
  expect(await storedQuantities()).toContain(1);
});

const withdraw = () => office.change({ change: 'marketplace-withdraw', no: ORDER });
// The columns say whether the picker himself closed the order, what happens to it, and which
// faults hide that at first. In all three cases the order is no longer waiting, and only the
// picker can know why.
test.each<[string, boolean, () => void, Fault[]?]>([
  ['its customer has withdrawn it', false, withdraw],
  ['likewise, but nobody can tell at first', false, withdraw, [{ method: LIST, kind: 'drop' }]],
  [
    'a browser has repeated the request that closed it',
    true,
    () => office.misbehave([COPIED, { ...REFUSED, times: 3 }]),
  ],
])(
  'an order that is gone when it is completed is left, unless its picker has closed it: %s',
  async (_, wasHe, happens, faults = []) => {
    const { open } = await picked();
    // Opened in the editor, because the test also checks whether the document stays open. The
    // clean-up below closes it even if an expectation fails.
    await openEditor(open);
    onTestFinished(closeDocument);
    happens();
    // Adds to the faults that are queued already: in the last case the list is empty, and those
    // set by happens stay in force.
    office.misbehave(faults);
    // While the list cannot be read, each try ends in an error and not in a question.
    for (const _ of faults) await expect(complete(open)).rejects.toThrow('artık açık değil');
    // The back key gives no answer.
    expect(await checkPayAndStore(open)).toBe(CANCELLED);
    // Without an answer nothing is decided: the document stays open and its closing stays noted,
    // so the next try asks again.
    expect([openDocument, (await openClosings()).length]).toEqual([open, 1]);
    // The strong button is the one that leaves the order. The picker who closed it himself
    // therefore presses the other: for wasHe true the search takes the button that is not strong.
    vi.mocked(ask).mockImplementationOnce(
      async ({ buttons }) => buttons.find(({ strong = false }) => strong !== wasHe)?.answer,
    );
    expect(isRefusal(await checkPayAndStore(open))).toBe(!wasHe);
    expect([(await stored()).length, await openClosings()]).toEqual([Number(wasHe), []]);
    // Leaving a withdrawn order closes its document; a sale that was his own stays with the
    // caller, which goes on after storing.
    expect(openDocument).toBe(wasHe ? open : undefined);
  },
);

test('a code that does not fit keeps the order open; one that fits is stored as sent', async () => {
  // Going over the ordered quantity is allowed here. Otherwise the 900 pieces would be stopped for
  // that reason, before the length of the code matters.
  layOver({ qr_kapat_pazaryeri_satis: 1, sip_miktarasim_pazaryeri_satis: 1 });
  const { open, draft, pieces } = await picked();
  await draft.satirMiktarDegistir(pieces, 900);
  await expect(complete(open)).rejects.toThrow(CODE_TOO_LONG);
  await draft.satirMiktarDegistir(pieces, 2);
  const { barkod, stok_kodu } = pieces;
  pieces.barkod = '';
  // The refusal names the item, so that the picker knows which line the till could not read.
  await expect(complete(open)).rejects.toThrow(`kasa okuyamaz: ${pieces.stok_adi}`);
  await db.run(`INSERT INTO STOK_BIRIMLERI (id, birim_adi) VALUES (1, 'ADET')`);
  // Once the device defines a barcode and a unit for the item, completing finds the barcode and
  // writes it into the line.
  await db.run(
    `INSERT INTO BARKOD_TANIMLARI (id, stok_kodu, bar_kodu, birim) VALUES (1, ?, ?, 1)`,
    [stok_kodu, barkod],
  );
  await complete(open);
  expect(pieces.barkod).toBe(barkod);
  expect(await stored()).toEqual([{ seri: '', durum: 2 }]);
});

test('more than was ordered stops the sale; paper shows only what was picked', async () => {
  const { open, draft, pieces, packs } = await picked();
  // One more than the 2 ordered, which this user may not sell.
  await draft.satirMiktarDegistir(pieces, 3);
  await expect(complete(open)).rejects.toThrow(
    'Sipariş miktarlarını aşan satır(lar) mevcut! İşleme',
  );
  // The array has one entry: the line with nothing picked does not reach the paper, although the
  // draft still holds it.
  expect(await marketplaceRecord(readPrinted(draft.evrak))).toMatchObject({
    marketplace_ordernumber: ORDER,
    prods: [{ prodcount: '3.00' }],
    invoicetotal: `${Number(draft.total.toFixed(2))} TL`,
  });
  // Of the other item more was delivered than was ordered, by somebody else.
  packs.sip_miktar = -6;
  await draft.satirMiktarDegistir(pieces, 2);
  await complete(open);
});

// The rows follow the order of the checks, on a line of 12 that goes in packs of 6 with 11 of the
// alternative in stock. 8 fits no pack; 18 is above the order as well as the stock, and the order
// is named first.
test.each([
  ['x', 'Miktar numerik bir değer olmalı'],
  ['-6', 'Lütfen sıfırdan büyük bir değer giriniz.'],
  ['8', 'Alternatif adedi 6 ve katları olacak şekilde girilmelidir!'],
  ['18', 'Alternatif adedi sipariş miktarından büyük girilemez!'],
  ['12', 'Satış Miktarı Eldeki Miktardan Fazla Olamaz!'],
])('%s is no quantity of an alternative', async (typed, refusal) => {
  const { draft, packs } = await claimed();
  // Needed for the last row: 12 passes every other check and fails because the stock of 11 is set
  // to stop the sale.
  draft.options.depo_miktar_kontrol_tip = DEPOMIKTAR_KONTROL_TIP.DURDUR;
  typing(typed);
  expect(await askReplacedQuantity(draft, stock({ depodaki_miktar: 11 }), packs)).toBeUndefined();
  expect(showAlert).toHaveBeenCalledWith(refusal);
});

/** The user gives it in place of so much of an order line. */
function replacing(line: PazaryeriSatir, miktar: number) {
  vi.mocked(confirmationDialog).mockResolvedValue(true);
  vi.mocked(openPopup).mockResolvedValue({ line, miktar });
}

test('what an alternative no longer covers is to be picked again', async () => {
  const { draft, packs } = await claimed();
  replacing(packs, 12);
  // The scan of 1 becomes the 12 agreed in the popup, which covers two packs of six: alt_miktar
  // counts packs, sip_miktar the pieces still to pick.
  const given = await draft.satirEkle(stock(), 1);
  expect(packs).toMatchObject({ sip_miktar: 0, alt_miktar: 2 });
  // The 3 extra pieces cover nothing more, as the line has no further packs to replace.
  await draft.satirMiktarDegistir(given, 15);
  expect(packs).toMatchObject({ sip_miktar: 0, alt_miktar: 2 });
  // 8 pieces hold one full pack of six. The other pack is open again, so 6 pieces come back to the
  // order line.
  await draft.satirMiktarDegistir(given, 8);
  expect(packs).toMatchObject({ sip_miktar: 6, alt_miktar: 1 });
  // Without the alternative the whole order line is to be picked, as before the replacement.
  draft.satirSil(given);
  expect(packs).toMatchObject({ sip_miktar: 12, alt_miktar: 0 });
});

test('of two scans beside the order, the second is asked about when the first is settled', async () => {
  const { draft, packs } = await claimed();
  vi.mocked(confirmationDialog).mockResolvedValue(true);
  // A placeholder until the promise below hands over its resolver, which lets the test decide when
  // the first popup is answered.
  let settle = (_: unknown) => {};
  const first = new Promise((resolve) => {
    settle = resolve;
  });
  vi.mocked(openPopup).mockReturnValueOnce(first).mockResolvedValueOnce(undefined);
  // Both scans start before either is settled, as when the user scans faster than he answers.
  const added = [draft.satirEkle(stock(), 1), draft.satirEkle(stock(), 1)];
  await vi.waitFor(() => expect(openPopup).toHaveBeenCalled());
  // With the first popup still open, the second scan must wait: asked now, it would offer
  // quantities that the first answer is about to change.
  expect(confirmationDialog).toHaveBeenCalledTimes(1);
  settle({ line: packs, miktar: 6 });
  await Promise.all(added);
  expect(confirmationDialog).toHaveBeenCalledTimes(2);
});

// For weight and for boxes the entered number is no count of pieces that could be held against the
// packs of the order line.
test.each<[string, Partial<PreparedStock>, number, number]>([
  ['a weighed item', { tmp_barkod: '2700001' }, 0.42, 0.4],
  ['a box', { tmp_birim: 'KOLİ', tmp_birim_pntr: 2, tmp_katsayi: 12 }, 2, 1],
])('%s is given as it was entered, whatever it replaces', async (_, item, entered, corrected) => {
  // Declares barcodes that begin with 27 as weighed, which makes the first row's item one.
  Object.assign(cachedData, {
    terazi_barkod: [{ baslangic_degeri: '27', icerik_tipi: 2, barkod_tip: 19 }],
  });
  const { draft, packs } = await claimed();
  replacing(packs, 12);
  const given = await draft.satirEkle(stock(item), entered);
  // The line keeps 0.42 or 2 and does not become 12, while the order line counts as replaced in
  // full.
  expect([given.miktar, packs.sip_miktar]).toEqual([entered, 0]);
  // Correcting a weight or a number of boxes gives nothing back to the order line, unlike the
  // pieces in the test before last; deleting the line does.
  await draft.satirMiktarDegistir(given, corrected);
  expect(packs.sip_miktar).toBe(0);
  draft.satirSil(given);
  expect(packs.sip_miktar).toBe(12);
});

test('an alternative that is on the order itself leaves its own order line alone', async () => {
  const { open, draft, pieces, packs } = await picked();
  replacing(packs, 12);
  const { stok_kodu, barkod: tmp_barkod, fiyat, birim_id } = pieces;
  // Same item, barcode, price and unit as the order line, so that nothing but its role as an
  // alternative keeps the new line from being added to it.
  const same = {
    stok_kodu,
    tmp_barkod,
    tmp_girilen_fiyat: String(fiyat),
    tmp_birim_pntr: birim_id,
  };
  expect(await draft.satirEkle(stock(same), 1)).toMatchObject({ miktar: 12 });
  // The picked 2 stay as they were; the 12 belong to a line of their own.
  expect(pieces.miktar).toBe(2);
  await complete(open);
});

test('cancelling what is missing leaves what was picked', async () => {
  const cancel = announceCancels();
  const { open, draft, packs } = await claimed();
  // Half of the 12 is picked, so the cancel of 6 concerns exactly what is missing.
  await draft.sipMiktarKarsila(packs, 6);
  typing('6');
  await satirIptal(open, packs);
  expect(cancel).toHaveBeenCalledOnce();
  // The order is down to 6, all of them picked already, so the cancel takes nothing from miktar.
  expect(packs).toMatchObject({ miktar: 6, sip_miktar: 6, iptal_miktar: 6 });
});

test('each cancel takes off only itself, and the last of all cancels the order', async () => {
  const cancel = announceCancels();
  const { open, draft, pieces, packs } = await claimed();
  await draft.sipMiktarKarsila(pieces, 2);
  // Both pieces were picked, so each cancel of one has to take a picked piece back: 2 becomes 1,
  // then 0.
  for (const left of [1, 0]) {
    typing('1');
    await satirIptal(open, pieces);
    expect(pieces).toMatchObject({ miktar: left, iptal_miktar: 2 - left });
  }
  // Nothing of this line is ordered any more, so it is no longer tied to the order.
  expect(pieces).not.toHaveProperty('sip_id');
  typing('12');
  // The reply to the last cancel is lost on purpose; success is told because the order has left
  // the waiting list.
  office.misbehave([{ method: CANCEL, kind: 'drop-after' }]);
  await satirIptal(open, packs);
  expect(showAlert).toHaveBeenLastCalledWith('Sipariş Başarıyla İptal Edildi!');
  // The first two requests name one line each. The third, which takes the last open quantity,
  // names none and so cancels the order as a whole.
  expect(cancel.mock.calls.map(([, lines]) => lines.length)).toEqual([1, 1, 0]);
  expect((await waiting()).map(({ sip_no }) => sip_no)).not.toContain(ORDER);
});

// The columns are the quantity that remains ordered and the message. After a lost reply the order
// is read again: 6 left of 12 means that the cancel worked and needs no message, 12 that it never
// arrived.
test.each([
  ['drop-after', 6, undefined],
  ['copied', 6, undefined],
  ['drop', 12, 'Sipariş İptal Edilemedi!'],
] as const)(
  'without a reply (%s) the order tells whether it was cancelled',
  async (kind, left, told) => {
    const { open, draft, pieces, packs } = await claimed();
    office.misbehave([{ method: CANCEL, kind }]);
    typing('6');
    await satirIptal(open, packs);
    expect([packs.sip_miktar, vi.mocked(showAlert).mock.lastCall?.[0]]).toEqual([left, told]);
    await draft.sipMiktarKarsila(pieces, 2);
    // The order has to stay usable after an unclear cancel, so the sale can still be closed.
    await complete(open);
  },
);

test.each(['the order', 'a line'])(
  'a sale whose order was closed without a reply outlives a cancel of %s without one',
  async (what) => {
    const { open, pieces } = await picked();
    // The closing did its work and the cancel did not, but the device has no answer to either.
    office.misbehave([
      { method: CLOSE, kind: 'drop-after' },
      { method: CANCEL, kind: 'drop' },
    ]);
    await checkPayAndStore(open);
    typing('1');
    // Takes the first choice, which is the cancel of the order; the case of a single line does not
    // come by here.
    vi.mocked(choose).mockImplementation(async ([cancel]) => cancel?.answer);
    await (what === 'a line' ? satirIptal(open, pieces) : onIslemlerClicked(open));
    expect(showAlert).toHaveBeenCalledWith(expect.stringContaining('belli değil'));
    await complete(open);
    // The unclear cancel may not touch the closing noted before: the sale is stored with the 2
    // pieces it was sent with.
    expect(await storedQuantities()).toContain(2);
  },
);

test('a change takes an order from its picker: each refresh and the last cancel claim it again', async () => {
  announceCancels();
  const { open, draft, pieces, packs } = await claimed();
  // Goes straight to the service, past the draft, so that the draft learns of it no sooner than at
  // its next refresh.
  const cancelElsewhere = ({ sip_barkod = '' }: PazaryeriSatir) =>
    PazaryeriService.pazaryeri_siparis_iptal(draft.evrak, [
      { itemBarkod: sip_barkod, itemIptalMiktar: 1, itemAlternatifMiktar: 0 },
    ]);
  await cancelElsewhere(pieces);
  // The first refresh fails to claim the order again. The second must try once more, although it
  // finds no further change in the order.
  office.misbehave([{ method: 'online_pazaryeri_siparis_topla', kind: 'drop' }]);
  await sipYenile(draft);
  await sipYenile(draft);
  typing('1');
  await satirIptal(open, pieces);
  await cancelElsewhere(packs);
  // The picker types 12 although one was cancelled elsewhere; together they finish the line, and
  // the order is gone because the cancel claimed it again before.
  typing('12');
  await satirIptal(open, packs);
  expect((await waiting()).map(({ sip_no }) => sip_no)).not.toContain(ORDER);
});

test('what a customer cancels after it was picked is named to its picker', async () => {
  const { draft, pieces } = await picked();
  // Both picked pieces are cancelled, so they have to be put back, and the message tells the
  // picker how many of which item.
  await PazaryeriService.pazaryeri_siparis_iptal(draft.evrak, [
    { itemBarkod: pieces.sip_barkod ?? '', itemIptalMiktar: 2, itemAlternatifMiktar: 0 },
  ]);
  await sipYenile(draft);
  expect(showAlert).toHaveBeenCalledExactlyOnceWith(
    expect.stringContaining(`\n2,00 ${pieces.birimadi} ${pieces.stok_adi}`),
  );
});

test('whoever has lost an order to another picker is told by its refresh', async () => {
  const { draft } = await claimed();
  // Replaced after claimed, which needs the real claim itself. Status 2 is the answer when another
  // user holds the order.
  vi.spyOn(PazaryeriService, 'siparis_topla').mockResolvedValue({ status: 2 });
  await sipYenile(draft);
  expect(showAlert).toHaveBeenCalledExactlyOnceWith('Siparişi artık başka bir kullanıcı topluyor.');
});

test('where nobody knows of a cancel, the next refresh shows it and keeps the order for its picker', async () => {
  const { open, draft, pieces, packs } = await claimed();
  // The cancel has worked, but its reply and the refresh that would show it are both lost, so the
  // user is told that the outcome is unclear.
  office.misbehave([
    { method: CANCEL, kind: 'drop-after' },
    { method: 'online_pazaryeri_siparis_yenile', kind: 'drop' },
  ]);
  typing('6');
  await satirIptal(open, packs);
  expect(showAlert).toHaveBeenCalledWith(expect.stringContaining('belli değil'));
  await sipYenile(draft);
  expect(packs.sip_miktar).toBe(6);
  await draft.sipMiktarKarsila(pieces, 2);
  // Completing succeeds only for the order's picker, so this also shows that the refresh has
  // claimed it again.
  await complete(open);
});

test('a line that could not be read is asked about, and not cancelled with the last one that could', async () => {
  announceCancels();
  // Taken before the spy is set, for the same reason as in announceCancels.
  const { siparis_detaylar_getir } = PazaryeriService;
  vi.spyOn(PazaryeriService, 'siparis_detaylar_getir').mockImplementation(async (order) => {
    const { data, ...reply } = await siparis_detaylar_getir(order);
    // Keeps the first line and reports that others exist, as when the device cannot read some of
    // them.
    const satirlar = data?.satirlar.slice(0, 1) ?? [];
    return { ...reply, data: { satirlar, eksik_satir_var: true } };
  });
  const { open, draft, pieces } = await picked();
  expect(draft.eksikSiparisSatirVarMi()).toBe(true);
  typing('2');
  await satirIptal(open, pieces);
  // The last readable line is cancelled in full, yet the order must not be cancelled as a whole,
  // because its unread lines would go with it.
  expect((await waiting()).map(({ sip_no }) => sip_no)).toContain(ORDER);
  expect(showAlert).toHaveBeenCalledWith(expect.stringContaining('olmayan satırlar'));
});

test('what was replaced stays on the order through a cancel of all the rest', async () => {
  announceCancels();
  const { open, draft, pieces, packs } = await claimed();
  vi.mocked(confirmationDialog).mockResolvedValue(true);
  // One of the two packs is replaced, so 6 pieces stay open for the cancel below.
  vi.mocked(openPopup).mockResolvedValue({ line: packs, miktar: 6 });
  expect(await draft.satirEkle(stock(), 1)).toMatchObject({ miktar: 6 });
  typing('2');
  await satirIptal(open, pieces);
  typing('6');
  await satirIptal(open, packs);
  // The 12 ordered pieces are accounted for: one pack replaced and 6 pieces cancelled. Nothing is
  // left to pick, but the order still has to be closed with the alternative.
  expect(packs).toMatchObject({ alt_miktar: 1, sip_miktar: 0, iptal_miktar: 6 });
  await complete(open);
});

test('the panel prices an item by its barcode; without its answer the price is 0', async () => {
  // Set before the claim, because openDraft looks at this setting once, when it builds the rules.
  layOver({ sip_alternatif_urun_fiyat_online: 1 });
  const { draft, packs } = await claimed();
  expect(await draft.rules.barcodePrice?.(packs.barkod)).toBe(packs.fiyat);
  expect(await draft.rules.barcodePrice?.('404')).toBe(0);
  // The known price comes without a message; the one alert belongs to the barcode that the panel
  // could not price.
  expect(showAlert).toHaveBeenCalledOnce();
});

test("an item beside the order has its list price, whatever the user's price sources", async () => {
  // The user prefers price list 9, where the item costs 7. The draft goes by the standard sales
  // prices and has to find 10 in list 1.
  layOver({ satis_fiyat_oncelik_tercih: '[9]' });
  for (const row of [
    `DOVIZ (id, kur_no, sembol, carpan, ana_doviz) VALUES (1, 1, 'TL', 1, 1)`,
    `DEPOLAR (id, depo_kodu, tipi) VALUES (1, '4', 0)`,
    `FIYAT_TANIMLARI (id, default_fiyat) VALUES (1, 'true')`,
    `STOK_SATIS_FIYAT_LISTELERI (id, stok_kodu, sira_no, depo_kodu, doviz_kur_no, fiyat)
     VALUES (1, 'SU', 1, '4', 1, 10), (2, 'SU', 9, '4', 1, 7)`,
  ]) {
    await db.run(`INSERT INTO ${row}`);
  }
  // The rows were written straight into the store, so the cached reference data has to be loaded
  // again before prices are looked up.
  await loadCachedData();
  const { draft } = await claimed();
  expect(await draft.fiyatGetir('SU')).toMatchObject({ fiyat: 10 });
});

// The first row shows that the server's own message is not passed on; the user reads the general
// text.
test.each([
  [{ status: 90, message: 'Başka' }, 'Tanımlanamayan bir hata oluştu. Lütfen tekrar deneyiniz'],
  [{ status: 100 }, 'Sunucuyla bağlantı kurulamıyor. Lütfen tekrar deneyiniz'],
  [
    { status: 0 },
    'Kullanıcı bilgileriniz pasife alındı. Lütfen sistem yöneticisi ile iletişime geçiniz.',
  ],
])('a refresh that ends in %j has its own text', async (reply, text) => {
  const { draft } = await claimed();
  vi.mocked(isPageGuarded).mockReturnValue(true);
  vi.spyOn(PazaryeriService, 'siparis_yenile').mockResolvedValue(reply);
  await sipYenile(draft);
  expect(showAlert).toHaveBeenCalledWith(text, 'Bilgi');
});

test('names reach the panel as text', async () => {
  // With this setting a cancel asks the panel for approval instead of going to the order directly.
  layOver({ iptal_islem_pazaryeri_satis: 4 });
  const asked = vi.spyOn(PazaryeriService, 'dremlak_onay').mockResolvedValue({ status: 90 });
  const { open, pieces } = await claimed();
  await satirIptal(open, pieces);
  // The user's name contains a tag. It has to arrive with its brackets as character references,
  // while the tags of the message itself stay.
  expect(asked.mock.calls[0]?.[0]).toContain(
    `<b>A &#60;i&#62;</b> , <b>${ORDER}</b> No'lu Siparişte <b>`,
  );
});

test('a return of a customer who is not on the device has the address number 0', async () => {
  await db.run('DELETE FROM CARI_HESAPLAR');
  // A return opens without a known customer, whereas a sale is refused when he cannot be found.
  expect((await claimed(RETURN)).draft.evrak.cari_adres_no).toBe(0);
});

test('a return with items that could not be read is closed only if its picker says so', async () => {
  const { draft } = await claimed(RETURN);
  for (const line of draft.stok_listesi) await draft.decide(line, true);
  // Marks the return as incomplete. All its lines are decided, so the question about the unread
  // items is the only thing that can hold it back.
  draft.evrak.eksik_satir_var = true;
  vi.mocked(askConfirm).mockResolvedValueOnce(false);
  expect(await iadepazaryeritamamla(draft)).toBe(CANCELLED);
  expect((await waiting()).map(({ sip_no }) => sip_no)).toContain(RETURN);
  // The no was queued for one call; the second try meets the default yes, and undefined means that
  // nothing was refused.
  expect(await iadepazaryeritamamla(draft)).toBeUndefined();
});

test.each([true, false])(
  'a return whose reply is lost is stored if anything was accepted (%s)',
  async (accepts) => {
    const { draft, pieces } = await claimed(RETURN);
    // Every line needs a decision before a return can be closed; here one is accepted, or none at
    // all.
    for (const line of draft.stok_listesi) await draft.decide(line, accepts && line === pieces);
    office.misbehave([{ method: 'online_pazaryeri_iade_kontrol', kind: 'drop-after' }]);
    // The lost reply is reported as a refusal, although the office has closed the return.
    expect(await iadepazaryeritamamla(draft)).toBeDefined();
    await resumeClosings();
    await veri_gonder_tt(O_EVRAK_TIPI.PAZARYERI_IADE);
    const sent = {
      normal_iade: 1,
      seri_kaynak: 'seri_iade',
      stok_listesi: [{ miktar: 2, claimItemId: 'claim-40' }],
    };
    // A return in which everything was declined leaves no document to send, but its closing has to
    // be settled all the same.
    expect(office.received()).toMatchObject(accepts ? [{ evrak: sent }] : []);
    expect(await openClosings()).toEqual([]);
  },
);

test.each(['decides otherwise', 'opens it again and leaves it undecided'])(
  'a return of two pieces of one item is closed without a reply; its picker %s',
  async (then) => {
    const { open, draft, pieces, packs } = await claimed(RETURN);
    const { stok_adi, birimadi, fiyat, sip_miktar } = pieces;
    // Makes the two lines read alike to the user, so that claimItemId is what tells the accepted
    // piece from the declined one.
    Object.assign(packs, { stok_adi, birimadi, fiyat, sip_miktar });
    await draft.decide(pieces, true);
    await draft.decide(packs, false);
    // Interrupted, it goes on as it was: what comes back need not be in the warehouse.
    draft.options.depo_miktar_kontrol_tip = 2;
    pieces.depodaki_miktar = 0;
    expect(await draft.checkStockAgain()).toBe('');
    office.misbehave([{ method: 'online_pazaryeri_iade_kontrol', kind: 'drop-after' }]);
    await iadepazaryeritamamla(draft);
    // He swaps the two decisions, which looks the same on paper but names the other claim, or he
    // leaves the lines undecided, and then finish falls back on the document as it was sent.
    if (then === 'decides otherwise') {
      await draft.decide(pieces, false);
      await draft.decide(packs, true);
    } else for (const line of draft.stok_listesi) delete line.is_accepted;
    onDocumentClosed.publish(open);
    await resumeClosings();
    await veri_gonder_tt(O_EVRAK_TIPI.PAZARYERI_IADE);
    // The stored return has to carry the claim that the office closed, not the one chosen
    // afterwards.
    expect(office.received()).toMatchObject([
      { evrak: { stok_listesi: [{ claimItemId: 'claim-40' }] } },
    ]);
    expect(await openClosings()).toEqual([]);
  },
);

// One order is claimed by the user and the others have no picker, which is what the first two rows
// tell apart. The last shows that the number is compared from its beginning: 104 occurs inside
// 9104001 but does not start it.
test.each([
  [{ picker_status: 1 }, [1]],
  [{ picker_status: 2, order_by: 1 }, [2, 3, 4]],
  [{ platform: { 0: true } }, [4, 1]],
  [{ order_number: '104' }, []],
])('the filter %o', async (filters, shown) => {
  await claimed();
  // The time is made from sip_id, so a higher id means a later order and the expected ids show the
  // direction of sorting.
  const orders = (await waiting()).map((it) => ({
    ...it,
    sip_tarih: `2026-01-0${it.sip_id} 10:00:00`,
  }));
  // A filter given here replaces the whole default value: the platform row leaves just source 0
  // on, since sources missing from it count as hidden.
  expect(applyFilters(orders, { ...noFilters(), ...filters }).map(({ sip_id }) => sip_id)).toEqual(
    shown,
  );
});
