import { beforeAll, expect, test } from 'vitest';
import { fold } from '../../base/text';
import { ARAMA_SEKLI } from '../../domain/enums';
import { db } from '../databases';
import { openMemoryStore } from '../memoryStore';
import { alphabetical } from '../sql';
import { SEARCH_TARGETS, stoklari_listele } from '../stock/stockSearch';
import { rebuildSearchIndex } from './searchIndex';

const ITEMS = 12_000;
const PAGE = 20;
const WORDS = [
  'Ayva',
  'süt',
  'Şurup',
  'Sucuk',
  'ışık',
  'İncir',
  'Îlaç',
  'Zeytin',
  'zeytin',
  'Zeytinli',
];

type Item = Record<(typeof SEARCH_TARGETS)[number] | 'grup', string>;
let inOrder: Item[];

// Thousands of matches that stand together, early or late in the alphabet, and a few that stand apart.
beforeAll(async () => {
  await openMemoryStore();
  const items = Array.from({ length: ITEMS }, (_, n) => {
    const word = n % WORDS.length;
    const name = n === 5 ? null : `${WORDS[word]}${n % 97 === 0 ? '' : ` ${(n * 7) % 1000}`}`;
    return [
      n + 1,
      `${word > 6 ? 'Z' : 'K'}0${n}`,
      name,
      `${word > 6 ? '27' : n % 50 ? '869' : 'ab'}${n}`,
    ];
  });
  const args = [JSON.stringify(items)];
  await db.batch([
    { sql: 'INSERT INTO DOVIZ (id, kur_no, carpan) VALUES (1, 1, 1)' },
    {
      sql: `INSERT INTO STOKLAR (id, stok_kodu, stok_adi, stok_ana_grup_kodu, doviz_kur_no)
            SELECT value ->> 0, value ->> 1, value ->> 2, key % 101, 1 FROM json_each(?)`,
      args,
    },
    {
      sql: `INSERT INTO BARKOD_TANIMLARI (stok_kodu, bar_kodu)
            SELECT value ->> 1, value ->> 3 FROM json_each(?) ORDER BY key DESC`,
      args,
    },
    // Every item has a second one that the same texts find.
    {
      sql: `INSERT INTO BARKOD_TANIMLARI (stok_kodu, bar_kodu)
            SELECT stok_kodu, bar_kodu || '/' FROM BARKOD_TANIMLARI`,
    },
  ]);
  await rebuildSearchIndex();
  inOrder = await db.rows<Item>(
    `SELECT stok_kodu, IFNULL(stok_adi, '') AS stok_adi, bar_kodu, stok_ana_grup_kodu AS grup
     FROM STOKLAR s JOIN BARKOD_TANIMLARI USING (stok_kodu) WHERE bar_kodu NOT GLOB '*/' ORDER BY ${alphabetical('s.stok_adi')}, s.rowid`,
  );
});

test.each([
  [0, ['k', 'z', 'z0', 'Z01', '0', '11', 'k05', 'x']],
  [1, ['s', 'su', 'şu', 'i', 'il', 'z', 'zeytin', 'zeytin 1', 'yt', 'ayva', '7', 'x', 'a ', 'xq']],
  [2, ['8', '27', '271', '869', '99', 'AB', 'ab50', 'b', '7x']],
] as const)('target %i gives the pages that reading every row gives', async (target, texts) => {
  const field = SEARCH_TARGETS[target];
  for (const arama_sekli of [ARAMA_SEKLI.ICEREN, ARAMA_SEKLI.BASLAYAN]) {
    for (const arama_text of texts) {
      for (const ana_grup_kodu of ['', '7']) {
        const typed = fold(arama_text.trim());
        const matches = inOrder.filter((item) => {
          const at = fold(item[field]).indexOf(typed);
          const isMatch = arama_sekli === ARAMA_SEKLI.ICEREN ? at >= 0 : at === 0;
          return isMatch && (!ana_grup_kodu || item.grup === ana_grup_kodu);
        });
        const isOther = (item: Item) => Number(fold(item[field]) !== typed);
        const codes = matches.sort((a, b) => isOther(a) - isOther(b)).map((it) => it.stok_kodu);
        const last = Math.floor(codes.length / PAGE);
        for (const pageIndex of new Set([0, 1, last >> 1, last])) {
          const request = { arama_text, arama_sekli, ana_grup_kodu, pageIndex };
          const rows = await stoklari_listele({
            ...request,
            arama_filtre_tipi: target,
            pageSize: PAGE,
          });
          expect(
            rows.map((row) => row.stok_kodu),
            JSON.stringify(request),
          ).toEqual(codes.slice(pageIndex * PAGE, (pageIndex + 1) * PAGE));
        }
      }
    }
  }
});
