import { expect, test } from 'vitest';
import { header, setUpUser } from '../document/fixture';
import { setOpenDocument } from '../document/open';
import { quotation } from '../kinds/sales/quotation';
import { db } from '../store/databases';
import { openMemoryStore } from '../store/memoryStore';
import { loadCachedData } from '../store/referenceCache';
import { publishOperations } from './operations';

const script = (code: string): unknown => new Function(`return ${code}`)();

test('a script sees the state of the moment, and saves by name', async () => {
  await openMemoryStore();
  setUpUser({});
  publishOperations();

  await db.run("INSERT INTO DOVIZ (id, kur_no, sembol, carpan) VALUES (1, 2, 'USD', 40)");
  await loadCachedData();
  expect(script('cachedData.DOVIZ[0].sembol')).toBe('USD');

  setOpenDocument(quotation.open(header({}), {}));
  await script('db_templates.teklif_evrak_kaydet(glb_document.evrak)');
  expect(await db.rows('SELECT evrakTipi FROM doc2')).toEqual([{ evrakTipi: 'TEKLİF' }]);
});

test('a script moves counters, and changes what is stored', async () => {
  await openMemoryStore();
  setUpUser({});
  publishOperations();

  await script(
    `ss_kod_ekle('seri_satis', 'FAT', 15).then(() => ss_kod_ekle('seri_satis', 'FAT', 12))`,
  );
  expect(await script(`ss_kod_getir2('seri_satis')`)).toEqual({ seri: 'FAT', sira: 16 });
  for (const key of ['seri_efatura_belgeno', 'seri_cakisan']) {
    expect(await script(`ss_local_getir2('${key}')`)).toEqual({ seri: '', sira: 0 });
    await script(`ss_local_ekle('${key}', 'A', 9).then(() => ss_local_ekle('${key}', 'A', 4))`);
    expect(await script(`ss_local_getir2('${key}')`)).toEqual({ seri: 'A', sira: 5 });
  }

  await script(`insertUpdateDoc(true, 'k', 'lost').then(() => insertUpdateDoc(false, 'k', 'new'))`);
  await expect(script(`insertUpdateDoc(false, 'k', 'again')`)).rejects.toThrow('UNIQUE');

  const id = await script(`db_templates.depo_sevk_evrak_kaydet({ seri_no: 'A', sira_no: 1 })`);
  await script(`db_templates.evrak_lck_change(${id}, 6)`);
  expect(await script(`db_templates.evraklari_getir2(['DEPO SEVK'])`)).toMatchObject([
    { lckFlg: 6 },
  ]);
  await script(`db_templates.son_aracyb_har_kaydet('EVRAK_KAYIT_ARACY')`);
  expect(await db.rows('SELECT log_detay FROM LOG')).toEqual([{ log_detay: String(id) }]);
});

test('no two subjects publish the same name', () => {
  const subjects = import.meta.glob<object>(['../scripts/*.ts', '!../scripts/*.test.ts'], {
    eager: true,
  });
  const names = Object.values(subjects).flatMap(Object.keys);
  expect(names.filter((name, n) => names.indexOf(name) !== n)).toEqual([]);
});
