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

test('no two subjects publish the same name', () => {
  const subjects = import.meta.glob<object>('../**/operations.ts', { eager: true });
  const names = Object.values(subjects).flatMap(Object.keys);
  expect(names.filter((name, n) => names.indexOf(name) !== n)).toEqual([]);
});
