/*
 * Checks which price sources a document asks, in what order and with what query. A helper puts a
 * recorder in the place of every source, so that a look-up leaves a trace of names and queries.
 * The user's priority lists are set first and the cached data loaded after that, because
 * fiyatGetir reads the lists from the cache; only then is a price asked for.
 */
import { expect, test } from 'vitest';
import { formatYYYYMMDD } from '../base/dates';
import { openMemoryStore } from '../store/memoryStore';
import type { PriceQuery } from '../store/prices/prices';
import { loadCachedData } from '../store/referenceCache';
import { BaseDocument } from './document';
import { header, rules, setUpUser, sources } from './fixture';
import { type PriceRule, SALES_PRICES, transferPrices } from './prices';

const transfer = transferPrices('A', 'B');
const purchase: PriceRule = {
  standard: [
    'satinalma_sarti_fiyati_getir',
    'son_maliyet_fiyati_getir_islem_ve_ana_depo',
    'satis_fiyati_getir',
  ],
};

/** Asks for a price that nobody has, and tells who was asked for it. */
async function askedBy(prices: PriceRule, finder?: string) {
  const asked: [string, PriceQuery][] = [];
  const recording = Object.fromEntries(
    Object.keys(sources()).map((name) => [
      name,
      async (query: PriceQuery) => {
        asked.push([name, query]);
        // Without a finder each source answers undefined, so the chain runs to its end and shows
        // in full; a finder stops it at its own place.
        return name === finder ? { fiyat: 5 } : undefined;
      },
    ]),
  );
  const cari = { cari_kodu: 'C1', fiyat_liste_no: 8 };
  const document = new BaseDocument(header(), rules({ prices }), { cari }, sources(recording));
  return { row: await document.fiyatGetir('S1'), asked };
}

/**
 * Writes a source as its code in the priority lists, so that an expected chain reads like the list
 * it came from.
 */
const SHORT = {
  satis_fiyati_getir: 'list',
  satis_sarti_fiyati_getir: -1,
  satinalma_sarti_fiyati_getir: -2,
  son_maliyet_fiyati_getir_islem_ve_ana_depo: -3,
  son_maliyet_fiyati_getir_kaynak_ve_islem_depo: -6,
} as const;

// A list that has entries counts even if no source comes out of it: '[0]' asks nobody, while ''
// falls back to the standard sources. For the transfer, -1 and -2 are filtered out before
// grouping, which leaves -6 and the group [3].
test.each([
  ['groups neighbouring lists', '[5,3,-1,0,2]', SALES_PRICES, [[5, 3], -1, [2]]],
  ['a zero parts two lists', '[3,0,4]', SALES_PRICES, [[3], [4]]],
  ['an unknown code ends the chain', '[4,-9,1]', SALES_PRICES, [[4]]],
  ['nothing but zeros is a list too', '[0]', SALES_PRICES, []],
  ['no list: the standard of the kind', '', SALES_PRICES, [-1, 'list']],
  ['a purchase order never has one', '[5]', purchase, [-2, -3, 'list']],
  ['a transfer has no conditions', '[-1,-2,-6,3]', transfer, [-6, [3]]],
  ['a consumption has no price', '[5]', { standard: [] }, []],
])('%s', async (_name, list, given, expected) => {
  await openMemoryStore();
  setUpUser({ satis_fiyat_oncelik_tercih: list, dsevk_fiyat_oncelik_tercih: list });
  await loadCachedData();
  const { asked, row } = await askedBy(given);
  expect(row).toBeUndefined();
  expect(
    asked.map(([name, query]) =>
      query.satis_fiyat_listesi?.length
        ? query.satis_fiyat_listesi
        : SHORT[name as keyof typeof SHORT],
    ),
  ).toEqual(expected);
});

test('the first source that has a price ends it; each is asked about this document', async () => {
  setUpUser({ satis_fiyat_oncelik_tercih: '', dsevk_fiyat_oncelik_tercih: '' });
  await loadCachedData();
  const sale = await askedBy(SALES_PRICES, 'satis_sarti_fiyati_getir');
  expect(sale.row).toEqual({ fiyat: 5 });
  expect(sale.asked).toHaveLength(1);
  const datenow = `${formatYYYYMMDD(new Date())} 00:00:00Z`;
  const about = { stok_kodu: 'S1', sira_no: 8, evrak_doviz_id: 1, datenow };
  expect(sale.asked[0]?.[1]).toMatchObject({ ...about, cari_kodu: 'C1', depo_kodu: '5' });

  const { asked } = await askedBy(transfer);
  expect(asked[0]?.[1]).toMatchObject({ ...about, depo_kodu: 'B', kaynak_depo_kodu: 'A' });
  // The customer is there, but the rule has withoutCari, which keeps the code out of the query.
  expect(asked[0]?.[1].cari_kodu).toBeUndefined();
  const order = await askedBy(transferPrices('B', 'A'));
  expect(order.asked[0]?.[1]).toMatchObject({ depo_kodu: 'A', kaynak_depo_kodu: 'B' });
});
