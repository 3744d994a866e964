/*
 * Checks the paged searches over items against a plain reference: all rows are read in list order,
 * then filtered, sorted and cut in JavaScript. Both stoklari_listele, ordered by name, and
 * stok_fiyat_getir, ordered by code, must give the same codes page by page. The tests share one
 * store and their order counts: the first group runs on the index as built, the second changes
 * items beforehand, and the last test drops the index of STOKLAR.
 */
import { beforeAll, describe, expect, test } from 'vitest';
import { fold } from '../../base/text';
import { ARAMA_SEKLI } from '../../domain/enums';
import { db } from '../databases';
import { openMemoryStore } from '../memoryStore';
import { stok_fiyat_getir } from '../prices/stockPrice';
import { alphabetical } from '../sql';
import { findCards } from '../stock/cardSearch';
import { SEARCH_TARGETS, stoklari_listele } from '../stock/stockSearch';
import { rebuildSearchIndex, reindex } from './searchIndex';
import { forgetSearchIndex } from './searchJobs';

/**
 * For a first page of 20, askIndex looks at no more than 20 * 100 = 2000 matches, so it takes
 * thousands of items for a search to reach that bound.
 */
const ITEMS = 6000;
const PAGE = 20;
/**
 * Four codes whose items stand far apart. K0400 has id 401, so change() renames it.
 */
const FEW = ['K0490', 'Z05998', 'K0400', 'Z0597'];
/**
 * They differ in case, accents and dotted or dotless i, which `fold` has to level. The last three
 * share a beginning, so 1800 items stand close together in the alphabet.
 */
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

// Thousands of matches that stand together, early or late in the alphabet, and a few that stand apart.
beforeAll(async () => {
  await openMemoryStore();
  const items = Array.from({ length: ITEMS }, (_, n) => {
    const word = n % WORDS.length;
    // Most names come back after 1000 items, so the order by rowid among equal names is tested
    // too. Each 97th is the bare word, a whole match for a text such as 'ayva'. n = 12 gives
    // 'Şurup 84'.
    const name = n === 5 ? null : `${WORDS[word]}${n % 97 === 0 ? '' : ` ${(n * 7) % 1000}`}`;
    // n = 50 gives id 51, K050 and ab50; n = 7 gives id 8, Z07 and 277.
    return [
      n + 1,
      `${word > 6 ? 'Z' : 'K'}0${n}`,
      name,
      `${word > 6 ? '27' : n % 50 ? '869' : 'ab'}${n}`,
    ];
  });
  // One JSON text holds all items, so each insert needs a single parameter. `key` is n again, and
  // `key % 101` puts about 60 items in a group.
  const args = [JSON.stringify(items)];
  // The second barcode, such as ab50/, makes two matches of one item, which must still be listed
  // once.
  await db.batch([
    { sql: 'INSERT INTO DOVIZ (id, kur_no, carpan) VALUES (1, 1, 1)' },
    {
      sql: `INSERT INTO STOKLAR (id, stok_kodu, stok_adi, stok_ana_grup_kodu, stok_alt_grup_kodu, doviz_kur_no)
            SELECT value ->> 0, value ->> 1, value ->> 2, key % 101, '', 1 FROM json_each(?)`,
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
});

/** Items, and barcodes, that come, go and change while the index stays as it is. */
async function change(): Promise<void> {
  // Names move from one end of the alphabet to the other, and items enter group '7', leave the
  // table or join it. The new ones have negative ids, so they come before the items whose names
  // they copy. The last statement gives ab50 to K00 and leaves ab50/ with K050.
  const statements = [
    `UPDATE STOKLAR SET stok_adi = 'Zeytin 0' WHERE id % 400 = 1`,
    `UPDATE STOKLAR SET stok_adi = 'Ayva', stok_ana_grup_kodu = '7' WHERE id % 400 = 2`,
    `UPDATE STOKLAR SET stok_adi = 'Éclair xq' WHERE id % 3000 = 3`,
    'DELETE FROM STOKLAR WHERE id % 400 = 4',
    `INSERT INTO STOKLAR (id, stok_kodu, stok_adi, stok_ana_grup_kodu, stok_alt_grup_kodu, doviz_kur_no)
     SELECT -id, 'N' || id, stok_adi, stok_ana_grup_kodu, '', 1 FROM STOKLAR WHERE id % 400 = 5`,
    `INSERT INTO BARKOD_TANIMLARI (stok_kodu, bar_kodu) SELECT stok_kodu, '7x' || id FROM STOKLAR WHERE id < 0`,
    `UPDATE BARKOD_TANIMLARI SET stok_kodu = 'K00' WHERE bar_kodu = 'ab50'`,
  ];
  await db.batch(statements.map((sql) => ({ sql })));
  // Deleted items can't be in this list. A code that the index still gives for one finds no row in
  // askIndex's join.
  const changed = await db.rows<{ stok_kodu: string }>(
    'SELECT stok_kodu FROM STOKLAR WHERE id < 0 OR id % 400 IN (1, 2) OR id % 3000 = 3',
  );
  await reindex(db, 'STOKLAR', ...changed.map((row) => row.stok_kodu));
  await reindex(db, 'BARKOD_TANIMLARI', 'ab50');
}

describe.each([
  ['as it was built', async () => {}],
  ['after changes', change],
])('an index %s', (_, prepare) => {
  let inOrder: (Omit<Item, 'bar_kodu'> & { bar_kodu: string[] })[];

  beforeAll(async () => {
    await prepare();
    // Read after prepare(), so the reference reflects the changes. Equal names are ordered by
    // rowid, and `bar_kodu` arrives as a JSON array.
    const rows = await db.rows<Item>(
      `SELECT stok_kodu, IFNULL(stok_adi, '') AS stok_adi, stok_ana_grup_kodu AS grup,
         (SELECT json_group_array(bar_kodu) FROM BARKOD_TANIMLARI b WHERE b.stok_kodu = s.stok_kodu) AS bar_kodu
       FROM STOKLAR s ORDER BY ${alphabetical('s.stok_adi')}, s.rowid`,
    );
    inOrder = rows.map((row) => ({ ...row, bar_kodu: JSON.parse(row.bar_kodu) }));
  });

  // Some texts are shorter than three characters, some match nothing, and some, like ab50, are
  // whole matches.
  test.each([
    [0, ['k', 'z', 'z0', 'Z01', '0', '11', 'k05', 'x', 'n']],
    [
      1,
      ['s', 'su', 'şu', 'i', 'il', 'z', 'zeytin', 'zeytin 1', 'yt', 'ayva', '7', 'x', 'xq', 'éc'],
    ],
    [2, ['8', '27', '271', '869', '99', 'AB', 'ab50', 'b', '7x']],
  ] as const)(
    'by target %i gives the pages that reading every row gives',
    async (target, texts) => {
      const field = SEARCH_TARGETS[target];
      for (const arama_sekli of [ARAMA_SEKLI.ICEREN, ARAMA_SEKLI.BASLAYAN]) {
        for (const arama_text of texts) {
          for (const filter of [{}, { ana_grup_kodu: '7' }, { stok_kodlari: FEW }]) {
            const typed = fold(arama_text);
            // flat() makes a list of a single text as well as of many barcodes; one match is
            // enough for the item.
            const has = (item: (typeof inOrder)[0], matches: (text: string) => boolean) =>
              [item[field]].flat().some((text) => matches(fold(text)));
            const matches = inOrder.filter(
              (item) =>
                (!filter.ana_grup_kodu || item.grup === filter.ana_grup_kodu) &&
                (!filter.stok_kodlari || filter.stok_kodlari.includes(item.stok_kodu)) &&
                has(item, (text) =>
                  arama_sekli === ARAMA_SEKLI.ICEREN
                    ? text.includes(typed)
                    : text.startsWith(typed),
                ),
            );
            // 0 puts whole matches ahead of 1. toSorted is stable, so the order by name holds
            // within both.
            const isOther = (item: (typeof inOrder)[0]) => Number(!has(item, (it) => it === typed));
            const listed = matches.toSorted((a, b) => isOther(a) - isOther(b));
            const byCode = matches.toSorted(
              (a, b) => isOther(a) - isOther(b) || (a.stok_kodu < b.stok_kodu ? -1 : 1),
            );
            // 45 matches give 2, a page of five rows; 60 give 3, an empty page. The Set drops page
            // numbers that coincide.
            const last = Math.floor(matches.length / PAGE);
            for (const pageIndex of new Set([0, 1, last >> 1, last])) {
              const request = { arama_text, arama_sekli, ...filter, pageIndex };
              const list = await stoklari_listele({
                ...request,
                arama_filtre_tipi: target,
                pageSize: PAGE,
              });
              // The catalogue takes the text under a key that depends on the target, and has page
              // parameters of its own.
              const catalogue = await stok_fiyat_getir({
                [['stok_kodu_ara', 'stok_adi_ara', 'stok_barkod_ara'][target] as string]:
                  arama_text,
                ...request,
                page_index: pageIndex,
                page_length: PAGE,
                withUnpriced: true,
              });
              const codesOf = (rows: readonly { stok_kodu: string | null }[]) =>
                rows.map((row) => row.stok_kodu);
              const pageOf = (all: readonly { stok_kodu: string }[]) =>
                codesOf(all.slice(pageIndex * PAGE, (pageIndex + 1) * PAGE));
              // The request serves as the message, since one test runs through many combinations.
              expect([codesOf(list), codesOf(catalogue)], JSON.stringify(request)).toEqual([
                pageOf(listed),
                pageOf(byCode),
              ]);
            }
          }
        }
      }
    },
  );
});

test('a card without a name stands at its place, with an index and without', async () => {
  const first = async () => {
    const query = { text: 'k0', targets: ['stok_kodu', 'stok_adi'], withPassive: true } as const;
    return (await findCards(query, 0, 1))[0]?.stok_kodu;
  };
  // K05 is the item without a name, found by its code. This result has to be taken before the
  // index is dropped.
  const indexed = await first();
  await db.batch(forgetSearchIndex('STOKLAR'));
  expect([indexed, await first()]).toEqual(['K05', 'K05']);
});
