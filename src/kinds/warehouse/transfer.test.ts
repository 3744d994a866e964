/*
 * Takes transfers through creating, editing and deleting, and checks what that leaves in the
 * database: stock per warehouse, the stored header and the vehicle log. It also covers the choices
 * each type offers, the refusals and the rights. The tests share `move`, which stores a one-line
 * document and returns its id, and a mocked server clock that each test can set anew.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { stock } from '../../document/fixture';
import { layOver } from '../../domain/user';
import { newHeader } from '../../entry/header';
import { reopen } from '../../flow/edit';
import { begin, complete, type Fields } from '../../flow/fixture';
import { deleteDocument } from '../../flow/remove';
import { db } from '../../store/databases';
import { evrak_getir } from '../../store/documents/documents';
import { getCurDatetime } from '../../sync/activityLog';
import { setUpWarehouses } from './fixture';
import { transfer, transferKind } from './transfer';

// Runs the work directly, so that no waiting cover is needed here.
vi.mock('../../ui/waiting', () => ({ covered: (work: () => unknown) => work() }));
vi.mock('../../sync/activityLog', () => ({ getCurDatetime: vi.fn() }));

const [LOAD, UNLOAD, PLAIN] = [1, 2, 3];
/**
 * The time stays until the next call, so a test can move the clock between two steps.
 */
const serverTime = (time: string) => vi.mocked(getCurDatetime).mockResolvedValue(time);

beforeEach(async () => {
  // The daily limit starts switched off, so tests may load freely; the last test turns it on.
  await setUpWarehouses({ yetki_limitli_aracyb: 0, belgeno_zorunlu: 0 });
  // Ten minutes before midnight, so that a few minutes more lead to the next day.
  serverTime('2026-03-05 23:50:00');
});

/** Moves 5 boxes of 12. */
async function move(type: number, fields: Fields = {}): Promise<number> {
  const document = await begin(transferKind(type), fields);
  await document.draft.satirEkle(
    stock({ tmp_birim: 'KOLİ', tmp_birim_pntr: 2, tmp_katsayi: 12 }),
    5,
  );
  return complete(document);
}

const column = async (sql: string) => (await db.rows(sql)).flatMap(Object.values);
/**
 * Gives one text per stock and warehouse: 'S1@4=60' means 60 of S1 in warehouse 4. Sorting makes
 * the order fixed for comparison.
 */
const quantities = () =>
  column(
    `SELECT stokkodu || '@' || depo_kodu || '=' || CAST(miktar AS INT) FROM STOK_MIKTAR ORDER BY 1`,
  );

test('a load moves base units, an edit the difference, a delete all of it back', async () => {
  const id = await move(LOAD);
  // 5 boxes of 12 are 60 base units: warehouse 1 falls from 100 to 40 and warehouse 4 rises to 60.
  expect(await quantities()).toEqual(['S1@1=40', 'S1@4=60']);

  const edited = await reopen(transfer, id);
  // Loops over a copy, because removing lines from the array being looped over could skip some.
  for (const line of [...edited.draft.stok_listesi]) edited.draft.satirSil(line);
  await edited.draft.satirEkle(stock({ stok_kodu: 'S2' }), 3);
  await complete(edited);
  // The 60 of S1 return, 40 + 60 = 100, and 3 of S2 move instead. S2 had no stock in warehouse 1,
  // which therefore goes to -3.
  expect(await quantities()).toEqual(['S1@1=100', 'S1@4=0', 'S2@1=-3', 'S2@4=3']);

  await deleteDocument(transfer, id);
  expect(await quantities()).toEqual(['S1@1=100', 'S1@4=0', 'S2@1=0', 'S2@4=0']);
});

test('a transfer is stored with both warehouses, and without customer or notes', async () => {
  // The number is typed in lower case with spaces around it and must be stored as 'A1'.
  const evrak = (await evrak_getir(await move(UNLOAD, { belge_no: ' a1 ' })))?.evrak;
  expect(evrak).toMatchObject({
    seri_no: 'ARB',
    belge_no: 'A1',
    islem_tipi: 2,
    modul_tip: 11,
    normal_iade: 0,
    depoid: '4',
    depoid_kaynak: '4',
    depoadi_kaynak: 'Araç',
    depoid_hedef: '1',
    depoadi_hedef: 'Merkez',
    doviz_sembol: 'TL',
  });
  for (const field of ['cari_kodu', 'aciklama', 'proje_alani', 'sorumluluk_merkezi']) {
    expect(evrak).not.toHaveProperty(field);
  }
});

test.each([
  [LOAD, 'ARY', ['1'], ['4']],
  [UNLOAD, 'ARB', ['4'], ['1', '8']],
  [PLAIN, 'DSPZ', ['1', '4', '7'], ['1', '4', '8']],
])('type %i has its own series and warehouses', async (type, seri, from, to) => {
  const { values, options } = await newHeader(transferKind(type).start.layout);
  // Reduces both lists of choices to their codes, source first, to match the `from` and `to`
  // columns of the table.
  const codes = [options.depoid_kaynak, options.depoid_hedef].map((list) =>
    list?.map(({ value }) => value),
  );
  expect([values.seri_no, ...codes]).toEqual([seri, from, to]);
});

test.each<[Fields, string]>([
  [{ depoid_hedef: '' }, 'Depo Boş Geçilemez'],
  [{ depoid_hedef: '1' }, 'Hedef Depo Kaynak Depodan Farklı Olmalıdır'],
  [{ depoid_hedef: '8', evrak_tarihi: '' }, 'Evrak Tarihi Boş Geçilemez'],
])('%o is refused', (fields, message) => expect(move(PLAIN, fields)).rejects.toThrow(message));

test('a stored load goes by the rights for vehicles, a transfer by its own', async () => {
  layOver({
    depo_miktarkontrol_aracyuklebosalt: 2,
    aynikodlu_aracyb: 1,
    depo_miktarkontrol_deposevk: 1,
    aynikodlu_deposevk: 0,
  });
  const optionsOf = async (id: number) => {
    const { options } = (await reopen(transfer, id)).draft;
    return [options.depo_miktar_kontrol_tip, options.aynikodlu_stok_kontrol_tip];
  };
  // Both are reopened through `transfer`, the plain kind, so the differing results show that the
  // stored islem_tipi picks the rights.
  expect(await optionsOf(await move(LOAD))).toEqual([2, 1]);
  expect(await optionsOf(await move(PLAIN, { depoid_hedef: '8' }))).toEqual([1, 0]);
});

test("a vehicle is loaded once on each of the server's days, unless that load is deleted", async () => {
  layOver({ yetki_limitli_aracyb: 1 });
  const id = await move(LOAD);
  // The same day as before, but written day first, which has to be recognised as equal.
  serverTime('05.03.2026 23:55:00');
  await expect(move(LOAD)).rejects.toThrow('birden fazla Araç Yükleme yapamazsınız!');
  const unload = await move(UNLOAD);

  // Correcting it on another day doesn't use that day up.
  await complete(await reopen(transfer, id));
  // One entry for the load and one for the unload: the unload isn't blocked by the load, and the
  // correction adds none.
  expect(await column('SELECT log_detay FROM LOG ORDER BY id')).toEqual([id, unload].map(String));
  // Deleting the load takes its log entry away, so the next load on the same day is accepted.
  await deleteDocument(transfer, id);
  await move(LOAD);
  serverTime('2026-03-06 00:05:00');
  await move(LOAD);
});
