import { beforeEach, expect, test, vi } from 'vitest';
import { getlocalstorage, setlocalstorage } from '../../base/storage';
import { registerCompletion } from '../../document/completion';
import type { BaseDocument } from '../../document/document';
import { setUpUser, stock } from '../../document/fixture';
import { makeDocument } from '../../document/open';
import type { Evrak } from '../../document/types';
import { MODUL_TIP } from '../../domain/storedKinds';
import { askida_fatura_getir } from '../../domain/suspendedInvoice';
import { glbPelmorUser, layOver } from '../../domain/user';
import { newHeader } from '../../entry/header';
import type { HeaderField } from '../../entry/header/types';
import { db } from '../../store/databases';
import { GUNLUK_OZET } from '../../store/documents/dailySummary';
import { evrak_getir } from '../../store/documents/documents';
import { openMemoryStore } from '../../store/memoryStore';
import { loadCachedData } from '../../store/referenceCache';
import { cari_stok_bakiyesi_indir } from '../../sync/online/balances';
import { askConfirm, showAlert } from '../../ui/dialogs';
import { completeDocument } from '../flow/complete';
import { storeHeader } from '../flow/edit';
import { deleteDocument } from '../flow/remove';
import { newDocument } from '../flow/start';
import { setZiyaret } from '../flow/visit';
import { sale } from './sale';

vi.mock('../../ui/waiting', () => ({ covered: (work: () => unknown) => work() }));
vi.mock('../../ui/dialogs', () => ({
  showAlert: vi.fn(async () => undefined),
  askConfirm: vi.fn(async () => true),
}));
vi.mock('../../sync/online/balances', () => ({ cari_stok_bakiyesi_indir: vi.fn(async () => []) }));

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
  await openMemoryStore();
  for (const sql of MASTER.split(';')) await db.run(sql);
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
  await loadCachedData();
  vi.mocked(showAlert).mockClear();
  vi.mocked(askConfirm).mockClear();
  registerCompletion(MODUL_TIP.SATIS, (document, id) => completeDocument(sale, document, id));
  setZiyaret(undefined);
});

type Fields = Partial<Record<HeaderField, string>>;

async function begin(fields: Fields = {}, cari_kodu = 'C1'): Promise<BaseDocument> {
  const form = await newHeader(sale.header, { cari_kodu });
  Object.assign(form.values, fields);
  const document = await newDocument(sale, form);
  if (!document) throw new Error(String(vi.mocked(showAlert).mock.calls.at(-1)));
  return document;
}

/** Sells pieces of S1 for 118 each, VAT included. */
async function sell(pieces: number, fields: Fields = {}): Promise<number> {
  const document = await begin(fields);
  await document.satirEkle(stock(), pieces);
  const result = await document.evrakTamamla();
  if (!result.status) throw new Error(result.message);
  return result.id;
}

const reopen = async (id: number): Promise<BaseDocument> =>
  makeDocument((await evrak_getir(id))?.evrak as Evrak);

async function edit(id: number, pieces: number) {
  const document = await reopen(id);
  const line = document.stok_listesi.at(-1);
  if (line) await document.satirMiktarDegistir(line, pieces);
  return document.evrakTamamla(id);
}

/** What a sale moves, and nothing else. */
async function books() {
  const value = async (sql: string) => Object.values((await db.row(sql)) ?? {})[0];
  const summary = JSON.parse(getlocalstorage(GUNLUK_OZET) || '[]') as Record<string, unknown>[];
  return {
    documents: await value('SELECT count(*) FROM doc2'),
    stock: await value("SELECT miktar FROM STOK_MIKTAR WHERE stokkodu = 'S1'"),
    balance: await value("SELECT bakiye FROM CARI_HESAPLAR WHERE cari_kodu = 'C1'"),
    summary: summary.map(({ veriTipi, sira, tutar }) => [veriTipi, sira, tutar]),
  };
}

const EMPTY = { documents: 0, stock: 40, balance: 900, summary: [] };

test('completing moves stock, balance and summary, an edit the difference, a delete all of it back', async () => {
  const id = await sell(2);
  expect(await books()).toEqual({
    documents: 1,
    stock: 38,
    balance: 1136,
    summary: [[1, '1', 236]],
  });

  expect(await edit(id, 5)).toMatchObject({ status: true, id });
  expect(await books()).toEqual({
    documents: 1,
    stock: 35,
    balance: 1490,
    summary: [[1, '1', 590]],
  });

  await deleteDocument(sale, id);
  expect(await books()).toEqual(EMPTY);
});

test('a dispatch note leaves the balance alone, a return goes the other way', async () => {
  const note = await sell(1, { evrak_turu: '1' });
  expect(await books()).toMatchObject({ stock: 39, balance: 900 });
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
  await db.run(`CREATE TRIGGER master.full_disk BEFORE UPDATE ON CARI_HESAPLAR
                BEGIN SELECT RAISE(ABORT, 'disk full'); END`);
  const document = await begin();
  await document.satirEkle(stock(), 1);
  await expect(document.evrakTamamla()).rejects.toThrow('disk full');
  expect(await books()).toEqual(EMPTY);
  expect((await newHeader(sale.header)).values.sira_no).toBe('1');

  await db.run('DROP TRIGGER master.full_disk');
  expect(await document.evrakTamamla()).toMatchObject({ status: true });
  const id = (await db.row<{ id: number }>('SELECT id FROM doc2'))?.id as number;
  const stored = await books();

  await db.run(`CREATE TRIGGER master.full_disk BEFORE UPDATE ON CARI_HESAPLAR
                BEGIN SELECT RAISE(ABORT, 'disk full'); END`);
  await expect(deleteDocument(sale, id)).rejects.toThrow('disk full');
  expect(await books()).toEqual(stored);
});

test('a number that was used meanwhile is replaced, in the summary too', async () => {
  const [first, second] = [await begin(), await begin()];
  for (const document of [first, second]) {
    await document.satirEkle(stock(), 1);
    expect(await document.evrakTamamla()).toMatchObject({ status: true });
  }
  expect(second.evrak).toMatchObject({ seri_no: 'CKSN', sira_no: 1 });
  const seriler = (JSON.parse(getlocalstorage(GUNLUK_OZET)) as { seri: string }[]).map(
    ({ seri }) => seri,
  );
  expect(seriler).toEqual(['FAT', 'CKSN']);
});

const E_INVOICES = { is_earsiv: 1, is_efatura: 1, is_eirsaliye: 1 };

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
  layOver({ yetki_evrak_turu_efatura: '', ...rights });
  setlocalstorage('seri_earsiv', JSON.stringify({ seri: 'EAR', sira: 16 }));
  setlocalstorage('seri_earsiv_belgeno', JSON.stringify({ seri: 'EAR2026', sira: 30 }));
  setlocalstorage('seri_eirsaliye', JSON.stringify({ seri: 'EIR', sira: 2 }));
  await db.run('UPDATE CARI_HESAPLAR SET is_acikhesap = 1');
  const { evrak } = await begin({ belge_no: 'x1', ...fields }, cari_kodu);
  const { seri_no, sira_no, belge_no, edoc_type } = evrak;
  expect(`${seri_no} ${sira_no} ${belge_no} ${edoc_type}`).toBe(numbered);
});

test('a start is refused for a used document number and for a closed account', async () => {
  await sell(1, { belge_no: 'B1' });
  await expect(begin({ belge_no: 'b1' })).rejects.toThrow('tekrar kullanılamaz');
  await expect(begin({}, 'E1')).rejects.toThrow('Açık Hesap İzni Olmayan');
  expect((await begin({ evrak_turu: '1' }, 'E1')).evrak.cari_kodu).toBe('E1');
});

test('above the risk limit a sale is suspended or not made, and the difference is held against it', async () => {
  glbPelmorUser.yetki_risklimiti = 1;
  vi.mocked(askConfirm).mockResolvedValueOnce(false);
  const document = await begin();
  await document.satirEkle(stock(), 1);
  expect(await document.evrakTamamla()).toEqual({ status: false, message: '' });
  expect(await books()).toEqual(EMPTY);

  const result = await document.evrakTamamla();
  const id = result.status ? result.id : 0;
  expect(askida_fatura_getir()).toMatchObject({ cari_kodu: 'C1', acikta_kalan_meblag: 18 });
  expect(sale.startFault?.()).toBeDefined();
  expect(sale.editFault?.()).toBeDefined();

  const { evrak } = await reopen(id);
  await storeHeader(sale, id, evrak, { ...evrak, seri_no: 'Z', sira_no: '5' });
  expect(askida_fatura_getir()).toMatchObject({ seri_no: 'Z', sira_no: '5' });
  expect((await books()).summary).toEqual([[1, '5', 118]]);

  await deleteDocument(sale, id);
  expect(askida_fatura_getir()).toBeUndefined();
  expect(await books()).toEqual(EMPTY);
});

test('an edit is held against the limit with what it adds', async () => {
  await db.run('UPDATE CARI_HESAPLAR SET risklimiti = 1254');
  glbPelmorUser.yetki_risklimiti = 1;
  const id = await sell(2);
  for (const [pieces, asked] of [
    [3, 0],
    [4, 1],
  ] as const) {
    await edit(id, pieces);
    expect(askConfirm).toHaveBeenCalledTimes(asked);
  }
  expect(askida_fatura_getir()?.acikta_kalan_meblag).toBe(118);
});

const crate = { stok_kodu: 'K1', tmp_barkod: '77', stok_cins_id: -5 };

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

test.each([
  ['more than the customer may hold', 5, 0, 2, 'aşımına sebep olan'],
  ['nothing held', 5, 5, 2, ''],
  ['as many back as are held', 5, 0, -7, ''],
])('containers: %s', async (_, giden, gelen, miktar, message) => {
  glbPelmorUser.depozito_bakiye_kontrol = 2;
  holds(['66', 9, 0], ['77', giden, gelen]);
  const document = await begin();
  await document.satirEkle(stock(), 1);
  await document.satirEkle(stock(crate), miktar);
  const result = await document.evrakTamamla();
  expect(result.message).toContain(message);
  expect(result.status).toBe(message === '');
});

test('containers that the document itself has brought do not count against its edit', async () => {
  const document = await begin();
  await document.satirEkle(stock(crate), 2);
  const result = await document.evrakTamamla();
  glbPelmorUser.depozito_bakiye_kontrol = 2;
  holds(['77', 2, 0]);
  expect(result.status && (await edit(result.id, 3))).toMatchObject({ status: true });
});

test('a sale on a visit of the route marks the visit', async () => {
  setZiyaret({ id: 7, cari_kodu: 'C1', adres_no: 1 });
  await sell(1);
  const visit = await db.row(
    "SELECT son_islem_tarih = date('now', 'localtime') AS today FROM ROTA_TANIMLARI",
  );
  expect(visit?.today).toBe(1);
});
