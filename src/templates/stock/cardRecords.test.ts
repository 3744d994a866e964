import { beforeEach, expect, test, vi } from 'vitest';
import { openTestOffice } from '../../../peers/backOffice/testOffice';
import { storedAs } from '../../domain/storedKinds';
import { glbPelmorUser, userText } from '../../domain/user';
import { ceviriGetir, type Text } from '../../languages';
import { mayRecode } from '../../store/cards/following';
import { db } from '../../store/databases';
import { evrak_getir, saveDocument } from '../../store/documents/documents';
import { backupEvrak, backupLines, readBackup } from '../../store/documents/draftBackups';
import { openMemoryStore } from '../../store/memoryStore';
import { satis_fiyati_getir } from '../../store/prices/prices';
import { son_maliyet_fiyati_getir_islem_ve_ana_depo } from '../../store/prices/purchasePrices';
import { enqueue, queued } from '../../store/queues/queue';
import { queues } from '../../store/queues/queues';
import { loadCachedData } from '../../store/referenceCache';
import { addBarcode, barcodesOf, stockCodeOf, withdrawBarcode } from '../../store/stock/barcodes';
import { stockCardOf } from '../../store/stock/cardRecord';
import { findCards } from '../../store/stock/cardSearch';
import { checkedStockOf, fiyat_getir, storedQuantity } from '../../store/stock/priceCheck';
import { barkoddan_stok_getir } from '../../store/stock/stockSearch';
import { downloadData } from '../../sync/download/download';
import { f9MaliyetRaporGetir, online_depodaki_miktar_getir } from '../../sync/online/stock';
import { queueSenders } from '../../sync/upload/changeUpload';
import { veri_gonder_tt } from '../../sync/upload/documentUpload';
import { birim_tanit_popup_ok } from './addUnit';
import {
  type CardForm,
  db_stok_bilgileri_getir,
  db_stok_duzenle,
  emptyCardForm,
  yeni_stok_ekle,
  yeni_stok_ekle_v2,
} from './cardRecords';
import { type CardUnits, cardUnits } from './mapBarcode';

vi.mock('../../platform/secrets');
vi.mock('../../platform/files', () => ({ downloadFiles: async () => {} }));

const { office, wholesaler, signIn } = await openTestOffice();

async function download(): Promise<void> {
  await downloadData({ veri_tipleri: [], storeTime: false, anew: true, starter: 'user' });
  await loadCachedData();
}
const upload = async () => [await send(5), await send(6), await send(7)];
const send = (step: 5 | 6 | 7) => queueSenders()[step]?.();

beforeEach(async () => {
  office.reset();
  await openMemoryStore();
  signIn();
  await download();
});

const form = (typed: Partial<CardForm> = {}): CardForm => ({
  ...emptyCardForm(),
  ...{ stok_kodu: 'incir', stok_adi: 'Kuru incir', fiyat: '12,5', birim1_adi: 'ADET' },
  ...{ perakende_kdv: '2', toptan_kdv: '2' },
  ...typed,
});
const said = (fault: Text | undefined) => fault && ceviriGetir(fault);
const known = () => wholesaler.rows('BARKOD_TANIMLARI')[0] ?? {};
const barcode = (barkod: string, stok_kodu = String(known().stok_kodu)) =>
  addBarcode({ barkod, stok_kodu, birim_adi: 'KOLİ', tip: 0 });

async function edit(stok_kodu: string, typed: Partial<CardForm>): Promise<void> {
  const shown = await db_stok_bilgileri_getir(stok_kodu);
  if (!shown) throw new Error(`No card ${stok_kodu}`);
  expect(said(await db_stok_duzenle({ ...shown, ...typed }, shown))).toBeUndefined();
}

test('a new item has its price at once, whatever code the main warehouse has', async () => {
  await db.run("UPDATE DEPOLAR SET depo_kodu = 'MRK' WHERE tipi = 0");
  await loadCachedData();
  expect(said(await yeni_stok_ekle(form({ stok_kodu: 'ERIK' })))).toBeUndefined();
  const query = { stok_kodu: 'STOK.ERIK', depo_kodu: '4', sira_no: 1 };
  expect(await satis_fiyati_getir(query)).toMatchObject({ fiyat: 12.5 });
});

test('a refused form writes nothing', async () => {
  const cases: [typeof yeni_stok_ekle_v2, Partial<CardForm>, string][] = [
    [yeni_stok_ekle, { stok_kodu: ' ' }, 'Stok Kodu Boş Geçilemez'],
    [yeni_stok_ekle, { stok_adi: '', fiyat: '' }, 'Stok Adı Boş Geçilemez'],
    [yeni_stok_ekle, { fiyat: 'on' }, 'Fiyat numerik bir değer olmalı'],
    [yeni_stok_ekle, { birim1_adi: '' }, 'Birim 1 Adı Boş Geçilemez'],
    [yeni_stok_ekle, { birim3_adi: 'KOLİ' }, 'Birim 3 Katsayısı 1den Büyük Olmalıdır'],
    [yeni_stok_ekle_v2, { fiyat: '0' }, 'Fiyat Boş Geçilemez'],
    [yeni_stok_ekle_v2, { sube_miktar: '-100000' }, 'Miktar 6 Haneden Fazla Girilemez!'],
    [yeni_stok_ekle_v2, { birim_tanit_birim_barkod: `${known().bar_kodu}` }, 'Barkod kullanımda!'],
    [yeni_stok_ekle_v2, { birim_tanit_birim_barkod: '1', birim1_adi: 'BİDON' }, 'Geçersiz birim!'],
  ];
  for (const [save, typed, text] of cases) expect(said(await save(form(typed)))).toBe(text);
  glbPelmorUser.varsayilan_kaynak_depo_kodu = '99';
  expect(said(await yeni_stok_ekle(form()))).toBe('Varsayılan Kaynak Depo Tanımı Bulunamadı!');
  expect(await db.rows('SELECT 1 FROM STOKLAR WHERE id < 0')).toEqual([]);
  expect(await upload()).toEqual([3, 3, 3]);
});

test('a card survives a lost reply and a download, and comes back as the server’s', async () => {
  await yeni_stok_ekle(form({ birim2_adi: 'KOLİ', birim2_katsayi: '12' }), 'INCIR-1');
  expect(said(await yeni_stok_ekle(form()))).toContain('Sistemde Kayıtlı');
  office.misbehave([{ kind: 'drop-after', veri_tipi: 5 }]);
  // The office's items tell that it has got in.
  expect(await send(5)).toBe(1);
  await download();
  await edit('STOK.INCIR', { fiyat: '15' });
  expect(await upload()).not.toContain(101);
  await download();

  const { stok } = await checkedStockOf('incir-1');
  expect(stok).toMatchObject({ stok_adi: 'KURU INCIR', birim2_adi: 'KOLİ', birim2_katsayi: -12 });
  expect(stok?.id).toBeGreaterThan(0);
  expect(await fiyat_getir('STOK.INCIR', '1', '4')).toEqual([{ fiyat: 15, sembol: 'TL' }]);
  expect(await upload()).toEqual([3, 3, 3]);
});

test('a changed item whose id is a text goes up as a change, also from where it was queued as a new one', async () => {
  signIn('MIKROV16');
  await download();
  const [first, second] = wholesaler.rows('STOKLAR').map((it) => String(it.stok_kodu));
  await edit(String(first), { stok_adi: 'Bir' });
  expect(await queued(db, queues.newItems)).toEqual([]);
  const card = { ...form({ stok_adi: 'İki' }), stok_kodu: second };
  await db.transaction((tx) => enqueue(tx, queues.newItems, card));
  await loadCachedData();
  expect(await upload()).toEqual([3, 1, 3]);
  const names = wholesaler.rows('STOKLAR').map(({ stok_adi }) => stok_adi);
  expect(names.slice(0, 2)).toEqual(['BIR', 'İki']);
});

test('quick codes are never cut and skip taken ones; an edit keeps quantity and cost', async () => {
  await db.run(`UPDATE KODYONETIMI SET sira = '9999' WHERE kod = 'seri_yeni_stok'`);
  await db.run(`INSERT INTO STOKLAR (id, stok_kodu) VALUES (9000, 'STOK.Y.10000')`);
  const quick = form({ sube_miktar: '7', sube_maliyet_fiyat: '9,5' });
  await yeni_stok_ekle_v2(quick);
  expect(quick.stok_kodu).toBe('STOK.Y.10001');
  const depo_kodu = userText('varsayilan_kaynak_depo_kodu');
  const cost = () =>
    son_maliyet_fiyati_getir_islem_ve_ana_depo({ stok_kodu: 'STOK.Y.10001', depo_kodu });
  expect(await cost()).toMatchObject({ fiyat: 9.5 });
  await edit('STOK.Y.10001', { stok_adi: 'pestil' });
  expect(await queued(db, queues.newItems)).toMatchObject([
    { stok_kodu: 'STOK.Y.10001', stok_adi: 'PESTIL', sube_miktar: 7, sube_maliyet_fiyat: 9.5 },
  ]);
  expect(await upload()).toEqual([1, 3, 3]);
  await download();
  expect(await storedQuantity('STOK.Y.10001', depo_kodu)).toBe(7);
  expect(await cost()).toMatchObject({ fiyat: 9.5 });
});

test('a card from the office can be edited, whatever its units are', async () => {
  const stok_kodu = String(known().stok_kodu);
  await db.run('UPDATE STOKLAR SET birim2_katsayi = 0.001 WHERE stok_kodu = ?', [stok_kodu]);
  await edit(stok_kodu, { stok_adi: 'Yeni ad' });
  expect(await stockCardOf(stok_kodu)).toMatchObject({
    stok_adi: 'YENI AD',
    birim2_katsayi: 0.001,
  });
});

test.each([
  ['paket-7', 'PAKET-7'],
  ['2700042012345', '2700042098765'],
])('the barcode %s is found when %s is scanned', async (saved, scanned) => {
  await barcode(saved);
  const { stok } = await barkoddan_stok_getir({ barkod: scanned });
  expect(stok?.stok_kodu).toBe(known().stok_kodu);
});

test('an edit changes only the price that was shown, and the last edit is sent', async () => {
  const stok_kodu = String(known().stok_kodu);
  const prices = () =>
    db.rows('SELECT * FROM STOK_SATIS_FIYAT_LISTELERI WHERE stok_kodu = ? ORDER BY id', [
      stok_kodu,
    ]);
  const before = await prices();
  await edit(stok_kodu, { stok_adi: 'Yeni ad' });
  expect(await prices()).toEqual(before);
  await edit(stok_kodu, { fiyat: '99' });
  expect(await prices()).toMatchObject([before[0], { sira_no: 1, fiyat: 99 }, ...before.slice(2)]);
  expect(await queued(db, queues.changedItems)).toMatchObject([
    { stok_adi: 'YENI AD', fiyat: '99', birim2_adi: 'KOLİ' },
  ]);
});

test('a price without VAT is shown with it, as the new one is stored', async () => {
  const stok_kodu = String(known().stok_kodu);
  const setTo = async (table: string, values: string) =>
    db.run(`UPDATE ${table} SET ${values} WHERE stok_kodu = ?`, [stok_kodu]);
  await setTo('STOKLAR', 'perakende_kdv = 4');
  await setTo('STOK_SATIS_FIYAT_LISTELERI', "fiyat = 100, kdv_dahil = 'false'");
  expect(await db_stok_bilgileri_getir(stok_kodu)).toMatchObject({ fiyat: '120' });
  // With another rate, the price that stood in the form stays.
  await edit(stok_kodu, { perakende_kdv: '2' });
  expect(await db_stok_bilgileri_getir(stok_kodu)).toMatchObject({ fiyat: '120' });
  await setTo('STOK_SATIS_FIYAT_LISTELERI', "fiyat = 100, kdv_dahil = 'false'");
  await edit(stok_kodu, { fiyat: '132' });
  expect(await db_stok_bilgileri_getir(stok_kodu)).toMatchObject({ fiyat: '132' });
});

test('a price in another currency takes the place of the one that the item had there, and of no third', async () => {
  const stok_kodu = String(known().stok_kodu);
  await db.run(
    `INSERT INTO STOK_SATIS_FIYAT_LISTELERI (stok_kodu, sira_no, depo_kodu, doviz_kur_no, fiyat)
     SELECT stok_kodu, sira_no, depo_kodu, value, 3
     FROM STOK_SATIS_FIYAT_LISTELERI, json_each('[2, 3]') WHERE stok_kodu = ? AND sira_no = 1`,
    [stok_kodu],
  );
  await edit(stok_kodu, { doviz_kur_no: '2', fiyat: '5' });
  expect(await db_stok_bilgileri_getir(stok_kodu)).toMatchObject({ doviz_kur_no: '2', fiyat: '5' });
  const query = { stok_kodu, depo_kodu: '1', sira_no: 1, doviz_listesi: [3] };
  expect(await satis_fiyati_getir(query)).toMatchObject({ fiyat: 3 });
});

test('what an edit doesn’t touch stays as it is at the office, also what can’t be read here', async () => {
  const stok_kodu = String(known().stok_kodu);
  const ofItem = (it: { stok_kodu?: unknown }) => it.stok_kodu === stok_kodu;
  const cards = () => structuredClone(wholesaler.rows('STOKLAR').filter(ofItem));
  const prices = () =>
    structuredClone(wholesaler.rows('STOK_SATIS_FIYAT_LISTELERI').filter(ofItem));
  const [card] = cards();
  const before = prices();
  for (const unread of ['STOKLAR SET birim2_katsayi', 'STOK_SATIS_FIYAT_LISTELERI SET fiyat']) {
    await db.run(`UPDATE ${unread} = NULL WHERE stok_kodu = ?`, [stok_kodu]);
  }
  await edit(stok_kodu, { stok_adi: 'Yeni ad' });
  expect(await upload()).toEqual([3, 1, 3]);
  const { birim2_katsayi, stok_reyon_kodu } = card ?? {};
  expect(cards()).toMatchObject([{ stok_adi: 'YENI AD', birim2_katsayi, stok_reyon_kodu }]);
  expect(prices()).toEqual(before);

  const shown = (await db_stok_bilgileri_getir(stok_kodu)) as CardForm;
  const inDollars = { ...shown, doviz_kur_no: '2' };
  expect(said(await db_stok_duzenle(inDollars, shown))).toBe('Fiyat Boş Geçilemez');
});

test('a card that was open while the office changed it sends only what was typed, and so does the next', async () => {
  const stok_kodu = String(known().stok_kodu);
  const prices = () =>
    wholesaler
      .rows('STOK_SATIS_FIYAT_LISTELERI')
      .filter((it) => it.stok_kodu === stok_kodu)
      .map(({ sira_no, fiyat }) => [sira_no, fiyat]);
  const before = prices();
  const shown = (await db_stok_bilgileri_getir(stok_kodu)) as CardForm;
  office.change({ change: 'price', stok_kodu, fiyat: 54.93 });
  await db_stok_duzenle({ ...shown, stok_adi: 'Yeni ad' }, shown);
  await download();
  await edit(stok_kodu, { iskd: '5' });
  expect(await upload()).toEqual([3, 1, 3]);
  expect(wholesaler.rows('STOKLAR').find((it) => it.stok_kodu === stok_kodu)).toMatchObject({
    stok_adi: 'YENI AD',
    iskd: 5,
  });
  expect(prices()).toEqual([before[0], [1, 54.93], ...before.slice(2)]);
});

test('the server refuses a taken barcode, which can be taken back', async () => {
  await yeni_stok_ekle(form());
  await barcode('555');
  await barcode('556');
  office.change({ change: 'item', stok_kodu: 'STOK.INCIR', stok_adi: 'Başka', bar_kodu: '555' });
  expect(await upload()).toEqual([1, 3, 101]);

  const stok_kodu = String(known().stok_kodu);
  const refused = (await barcodesOf(stok_kodu)).filter(({ isRefused }) => isRefused);
  expect(refused).toEqual([{ bar_kodu: '555', isRefused: true }]);
  await withdrawBarcode(stok_kodu, '555');
  expect(await send(7)).toBe(3);
  // The queue is empty, and the sent barcode's row still has its id.
  expect(await barcode('557')).toBeUndefined();
  expect(await stockCodeOf('556')).toBe(stok_kodu);
});

test('a card with another item’s code goes up under a free one, or that of its maker', async () => {
  const code = 'STOK.INCIR';
  const atOffice = (kod: string) =>
    wholesaler.rows('STOKLAR').find((it) => it.stok_kodu === kod)?.stok_adi;
  await yeni_stok_ekle(form(), 'INCIR-1');
  expect(await mayRecode('items', code)).toBe(false);
  office.change({ change: 'item', stok_kodu: code, stok_adi: 'Başka', bar_kodu: '555' });
  const stok_listesi = [{ stok_kodu: code, stok_adi: 'KURU INCIR', miktar: 2 }];
  const backup = await backupEvrak({ depo_adi: 'ANA', ...{ stok_listesi } });
  await backupLines(backup, [[1, { ...stok_listesi[0] }]]);
  const count = await saveDocument(storedAs.DEPO_SAYIM, { stok_listesi });
  // The count waits: the server would give it to the other item.
  expect(await veri_gonder_tt(storedAs.DEPO_SAYIM.tip)).toBe(101);
  await download();

  expect((await db_stok_bilgileri_getir(code))?.stok_adi).toBe('Başka');
  expect(await fiyat_getir(code, '1', '4')).toEqual([{ fiyat: 10, sembol: 'TL' }]);
  const shown = (await db_stok_bilgileri_getir(`${code}-2`)) as CardForm;
  expect(shown).toMatchObject({ stok_adi: 'KURU INCIR', fiyat: '12,5' });
  expect(await mayRecode('items', `${code}-2`)).toBe(true);
  expect(said(await db_stok_duzenle({ ...shown, stok_kodu: 'STOK.' }, shown))).toContain('Boş');
  expect(said(await db_stok_duzenle({ ...shown, stok_kodu: code }, shown))).toContain('Kayıtlı');
  expect(await db_stok_duzenle({ ...shown, stok_kodu: 'stok.incir2' }, shown)).toBeUndefined();
  expect(await upload()).toEqual([1, 3, 1]);
  await download();

  expect([code, 'STOK.INCIR2'].map(atOffice)).toEqual(['Başka', 'KURU INCIR']);
  const line = { stok_kodu: 'STOK.INCIR2' };
  expect((await evrak_getir(count))?.evrak.stok_listesi).toMatchObject([line]);
  expect((await readBackup(backup))?.stok_listesi).toMatchObject([line, line]);
  expect(await stockCodeOf('INCIR-1')).toBe('STOK.INCIR2');
  expect(await fiyat_getir('STOK.INCIR2', '1', '4')).toEqual([{ fiyat: 12.5, sembol: 'TL' }]);
});

test('a barcode can be given to a piece of a card that names only the box', async () => {
  const stok_kodu = String(known().stok_kodu);
  await db.run("UPDATE STOKLAR SET birim1_adi = '' WHERE stok_kodu = ?", [stok_kodu]);
  expect(await cardUnits(stok_kodu)).toMatchObject({ units: ['ADET', 'KOLİ', 'PALET', ''] });
});

test('an added unit takes the first empty slot, and is stored with the barcode or not at all', async () => {
  const stok_kodu = 'STOK.INCIR';
  await yeni_stok_ekle(form({ birim3_adi: 'PALET', birim3_katsayi: '60' }));
  const stock = (await cardUnits(stok_kodu)) as CardUnits;
  expect(birim_tanit_popup_ok(stock, 'KOLİ', '0')).toBe('Alanlar boş geçilemez.');
  expect(birim_tanit_popup_ok(stock, 'PALET', '5')).toContain('daha önce');
  for (const factor of ['6', '12']) birim_tanit_popup_ok(stock, 'KOLİ', factor);
  const save = (barkod: string) =>
    addBarcode({ barkod, stok_kodu, birim_adi: 'KOLİ', tip: 0 }, stock.added);

  expect(await save(`${known().bar_kodu}`)).toBe('barcodeTaken');
  expect(await stockCardOf(stok_kodu)).toMatchObject({ birim2_adi: '' });
  await save('k888');
  expect(await stockCardOf(stok_kodu)).toMatchObject({
    birim2_adi: 'KOLİ',
    birim2_katsayi: -12,
    birim4_adi: '',
  });
  // A scan would find either.
  expect(await save('K888')).toBe('barcodeTaken');
});

test('a whole barcode beats a longer one; lists leave passive cards out', async () => {
  await yeni_stok_ekle(form({ stok_adi: '%5 incir' }));
  await barcode('77701');
  await barcode('777', 'STOK.INCIR');
  expect(await stockCodeOf('777')).toBe('STOK.INCIR');
  expect(await stockCodeOf('7770')).toBe(known().stok_kodu);
  expect(await stockCodeOf('7_7')).toBeUndefined();

  const find = async (text: string, withPassive = false) =>
    (await findCards({ text, targets: ['stok_kodu', 'stok_adi'], withPassive }, 0, 20)).length;
  expect([await find('%5 İnc'), await find('stok.inc')]).toEqual([1, 1]);
  await db.run('UPDATE STOKLAR SET sto_pasif_fl = NULL WHERE id < 0');
  expect([await find('stok.inc'), await find('stok.inc', true)]).toEqual([0, 1]);
});

test('the server tells quantities and prices; a dismissed user keeps the master data', async () => {
  expect(await online_depodaki_miktar_getir('1', `${known().bar_kodu}`)).toBeTypeOf('number');
  expect(await online_depodaki_miktar_getir('1', 'none')).toBeUndefined();
  const id = Number((await stockCardOf(`${known().stok_kodu}`))?.id);
  expect((await f9MaliyetRaporGetir(id, 1, '1'))?.length).toBeGreaterThan(1);
  expect(await f9MaliyetRaporGetir(-1, 1, '1')).toEqual([]);

  office.misbehave([{ kind: 'status', status: 0 }]);
  expect(await f9MaliyetRaporGetir(id, 1, '1')).toBeUndefined();
  expect(glbPelmorUser.parola).toBe('');
  expect(await stockCodeOf(`${known().bar_kodu}`)).toBeDefined();
});
