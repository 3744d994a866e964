/*
 * Checks that a sale keeps returnable containers in step with the items they belong to, and that a
 * change of price list reaches both. A fake look-up prescribes containers for one stock and offers
 * a choice for another, and the document is driven through additions, quantity changes, removals,
 * returns and reopening. The result is mostly read as a list of quantities and codes, in which
 * containers stand right above their item. Some tests hold back answers, to show that only the
 * newest look-up of a line counts.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { SATIR_TIP } from '../domain/enums';
import { header, rules, setUpUser, sources, stock } from './fixture';
import { SaleDocument, type SaleRules } from './sale';
import type { Depozito, DocumentSources } from './sources';
import type { EvrakGirdisi, StokItem } from './types';

const container = (stok_kodu: string, miktar: number): Depozito => ({
  depozit: {
    stok_kodu,
    stok_adi: stok_kodu,
    birim_pntr: 1,
    birim_adi: 'ADET',
    depodaki_miktar: 0,
    fiyat: 10,
    sira_no: 1,
    kdv_dahil: 'false',
    toptan_kdv: 4,
    perakende_kdv: 4,
    doviz_sembol: 'TL',
    doviz_cinsi: 1,
    doviz_kuru: 1,
    depozito_barkod: '77',
  } as Depozito['depozit'],
  miktar,
});

/** Each piece of S1 goes out in a crate with a bottle, those of S2 in what the user chooses. */
const depozitolar_getir: DocumentSources['depozitolar_getir'] = async (query) => {
  // A returned line asks with a negative quantity. The answer has to be positive all the same,
  // because a negative count means a free choice; the document puts the sign back itself.
  const quantity = Math.abs(query.miktar);
  if (query.stok_kodu === 'S1' || query.barkod === '869001') {
    return [container('CRATE', quantity), container('BOTTLE', quantity)];
  }
  // Counts below 0 prescribe nothing, so the document asks howManyDeposits about these two. The
  // order matters: the answer's first number is for CAN, the second for KEG.
  return query.stok_kodu === 'S2' ? [container('CAN', -1), container('KEG', -1)] : [];
};

let howManyDeposits: SaleRules['howManyDeposits'];

const open = (given: Partial<DocumentSources> = {}, stored?: EvrakGirdisi) =>
  new SaleDocument(
    stored ?? header(),
    rules({
      options: { depozito_islem_yap: true },
      // Looks the variable up at each call, so a test can change the answer after the document was
      // opened.
      howManyDeposits: (...question) => howManyDeposits(...question),
    }),
    {
      cari: { cari_kodu: 'C1', fiyat_liste_no: 1, cari_iskonto_oran1: 10 },
      isStored: stored !== undefined,
    },
    sources({ depozitolar_getir, ...given }),
  );
/**
 * The round trip through JSON makes new line objects, so the links from containers to items are
 * lost and must be rebuilt from each item's depozito_miktar.
 */
const reopen = (document: SaleDocument) =>
  open({}, JSON.parse(JSON.stringify(document.evrak)) as EvrakGirdisi);
const linesOf = ({ stok_listesi }: { stok_listesi: readonly StokItem[] }) =>
  stok_listesi.map(({ stok_kodu, miktar }) => `${miktar} ${stok_kodu}`);
/**
 * The look-up names the crate first, but each container goes right above the item and over those
 * before it, so the bottle ends on top.
 */
const withCrates = (n: number) => [`${n} BOTTLE`, `${n} CRATE`, `${n} S1`];

beforeEach(() => {
  setUpUser();
  howManyDeposits = () => Promise.resolve([0, 2]);
});

test('containers follow their item: added, changed, removed, also after it was stored', async () => {
  const first = open();
  await first.satirEkle(stock({ stok_kodu: 'S3' }), 1);
  await first.satirEkle(stock(), 24);
  expect(linesOf(first)).toEqual(['1 S3', ...withCrates(24)]);
  // Each S1 costs 100 and brings two containers at 10, so 24 of them come to 24 * 120; S3 adds its
  // own 100 and no container.
  expect(first.dip_toplam.ara_toplam).toBeCloseTo(100 + 24 * 120, 8);

  const document = reopen(first);
  const item = document.stok_listesi[3] as StokItem;
  await document.satirMiktarDegistir(item, 30);
  expect(linesOf(document)).toEqual(['1 S3', ...withCrates(30)]);

  // One container less: the next change must not take the neighbour with it.
  document.satirSil(document.stok_listesi[1] as StokItem);
  // Removing the bottle lowers the item's count from 2 to 1. Removing the item then takes only the
  // crate along, and S3 above it stays.
  expect(item.depozito_miktar).toBe(1);
  document.satirSil(item);
  expect(linesOf(document)).toEqual(['1 S3']);
});

test('containers that a stored sale has taken out of the warehouse count as there for its edit', async () => {
  const first = open();
  await first.satirEkle(stock(), 24);
  const document = reopen(first);
  await document.depozitoIadeCagir('869001');
  // The look-up says that the warehouse holds 0 bottles; the 24 that this stored sale took out are
  // added to that.
  expect(document.stok_listesi.at(-1)).toMatchObject({ miktar: -1, depodaki_miktar: 24 });
});

test('an interrupted sale goes on with fewer items and their containers, though nobody counts those', async () => {
  const document = open({
    // Only 5 of the 7 S1 are left, and none of any container. The item is cut to 5 and its
    // containers are looked up again for 5, without being held to their own stock of 0.
    stok_miktari_getir: async (code) => ({ miktar: code === 'S1' ? 5 : 0, rezerve: 0 }) as never,
  });
  document.options.depo_miktar_kontrol_tip = 2;
  await document.satirEkle(stock(), 7);
  expect((await document.checkStockAgain()).split('\n')).toHaveLength(2);
  expect(linesOf(document)).toEqual(withCrates(5));
});

test('what the user chooses, and only where nothing is prescribed', async () => {
  const document = open();
  await document.satirEkle(stock({ stok_kodu: 'S2' }), 5);
  // The answer [0, 2] leaves CAN out, as a count of 0 makes no line.
  expect(linesOf(document)).toEqual(['2 KEG', '5 S2']);
  howManyDeposits = () => Promise.resolve(undefined);
  await document.satirMiktarDegistir(document.stok_listesi[1] as StokItem, 6);
  expect(linesOf(document)).toEqual(['6 S2']);
});

test('what is scanned while a question waits is asked about once, when that is answered', async () => {
  const answers: ((counts: number[]) => void)[] = [];
  howManyDeposits = () => new Promise((resolve) => answers.push(resolve));
  const document = open();
  const scan = () => document.satirEkle(stock({ stok_kodu: 'S2' }), 1);
  const first = scan();
  await vi.waitFor(() => expect(answers).toHaveLength(1));
  const others = [scan(), scan(), scan()];
  // This answer was for a quantity of 1, but the line stands at 4 by now, so it is dropped. Of the
  // three look-ups queued behind it only the last is still current when its turn comes, which
  // leaves one more question.
  answers[0]?.([1, 0]);
  await vi.waitFor(() => expect(answers).toHaveLength(2));
  answers[1]?.([4, 0]);
  await Promise.all([first, ...others]);
  expect(linesOf(document)).toEqual(['4 CAN', '4 S2']);
});

test('goods taken back stay apart from those sold, and bring their containers back', async () => {
  const document = open();
  const back = stock({ satir_tip: SATIR_TIP.IADE });
  await document.satirEkle(stock(), 3);
  await document.satirEkle(back, -1);
  await document.satirEkle(back, -1);
  // Both returns merge into one line of -2, but not into the sold line, since lines of different
  // kinds are never merged. The subtotal is then 3 * 120 - 2 * 120 = 120.
  expect(linesOf(document)).toEqual([...withCrates(3), ...withCrates(-2)]);
  expect(document.stok_listesi[3]?.satir_tip).toBe(SATIR_TIP.DEPOZITO_IADE);
  expect(document.dip_toplam.ara_toplam).toBeCloseTo(120, 8);
  // The editor hands over what was typed, without its sign.
  await document.satirMiktarDegistir(document.stok_listesi[5] as StokItem, 4);
  expect(linesOf(document).slice(3)).toEqual(withCrates(-4));
});

// In a sale the minus sign marks what comes back. A return document is one as a whole, so there
// the quantity stays positive.
test.each([
  [0, -1],
  [1, 1],
])('empty containers by barcode, return document %i', async (normal_iade, miktar) => {
  const document = open({}, header({ normal_iade }));
  expect(await document.depozitoIadeCagir('869001')).toMatchObject({ status: true });
  // Without an item to stand above, the lines are put at the end in the order of the look-up,
  // crate first.
  expect(linesOf(document)).toEqual([`${miktar} CRATE`, `${miktar} BOTTLE`]);
  expect(await document.depozitoIadeCagir('1')).toEqual({
    status: false,
    message: 'Girilen barkoda ait depozito stoku bulunamadı!',
  });
});

test('fast scans: an older answer is dropped, and completing waits for the newest', async () => {
  const waiting: (() => void)[] = [];
  const document = open({
    depozitolar_getir: async (query) => {
      await new Promise<void>((resolve) => waiting.push(resolve));
      return depozitolar_getir(query);
    },
  });

  const scans = [document.satirEkle(stock(), 1), document.satirEkle(stock(), 1)];
  const completed = document.finish().then(() => linesOf(document));
  expect(linesOf(document)).toEqual(['2 S1']);
  // Reversed, so that the second scan is answered before the first. If the late answer counted, it
  // would put containers for 1 beside an item of 2.
  for (const answer of waiting.reverse()) answer();
  await Promise.all(scans);
  expect(await completed).toEqual(withCrates(2));
});

test('a failed look-up is told, and leaves no containers of another quantity', async () => {
  let fails = false;
  const document = open({
    depozitolar_getir: (query) =>
      fails ? Promise.reject(new Error('disk')) : depozitolar_getir(query),
  });
  const item = await document.satirEkle(stock(), 1);
  fails = true;
  await expect(document.satirMiktarDegistir(item, 2)).rejects.toThrow('disk');
  // The item keeps its new quantity, while the crate and bottle that were looked up for 1 are
  // removed even though nothing can replace them.
  expect(linesOf(document)).toEqual(['2 S1']);
});

test('a subtotal discount is known again, though the first line is a container', async () => {
  const document = open();
  document.araToplamIskontoUygula(10);
  await document.satirEkle(stock(), 1);
  expect(reopen(document).dip_toplam.iskonto_oran).toBe(10);
});

test('another price list prices what came from a list, like a new line of its unit', async () => {
  const document = open({
    // Knows a price for L only, whatever list is asked, so the containers find none in the default
    // list either.
    liste_fiyatlari_getir: async ({ stok_kodlari }) =>
      stok_kodlari
        .filter((stok_kodu) => stok_kodu === 'L')
        .map((stok_kodu) => ({
          stok_kodu,
          fiyat: 14.75,
          kdv_dahil: 'true',
          toptan_kdv: 4,
          perakende_kdv: 4,
          sembol: 'TL',
          doviz_cinsi: 1,
          doviz_kuru: 1,
        })),
  });
  await document.satirEkle(stock({ stok_kodu: 'L', tmp_katsayi: 12 }), 1);
  await document.satirEkle(stock({ stok_kodu: 'L', tmp_katsayi: 0.001, tmp_birim_pntr: 2 }), 1000);
  await document.satirEkle(stock({ stok_kodu: 'TYPED', fiyat_liste_no: 0 }), 1);
  await document.satirEkle(stock(), 1);
  await document.fiyatTanimDegistir('4');
  expect(document.stok_listesi.map((line) => [line.fiyat, line.fiyat_liste_no])).toEqual([
    // 12.50 without VAT, less what the customer always gets and this user may not see.
    [135, 4],
    [0.01125, 4],
    [100, 0],
    // Its containers keep the price that nobody could type.
    [10, 1],
    [10, 1],
    [0, -1],
  ]);
  // The 14.75 is 12.50 without VAT and 11.25 after the customer's 10 percent: times 12 it makes
  // 135, times 0.001 it makes 0.01125, of which there are 1000. S1 has lost its price and adds
  // nothing.
  expect(document.dip_toplam.ara_toplam).toBeCloseTo(135 + 11.25 + 100 + 20, 8);
  expect(document.context.cari?.fiyat_liste_no).toBe('4');
});

test('a container costs the same whether the price list was chosen before it was added or after', async () => {
  const lists: Record<string, Record<string, number>> = {
    3: { CRATE: 9, BOTTLE: 9 },
    4: { CRATE: 8 },
  };
  const crates = async (...taps: (number | 'add')[]) => {
    const document = open({
      // What a list lacks is in the default one.
      liste_fiyatlari_getir: async ({ sira_no }) =>
        Object.entries(lists[sira_no] ?? { BOTTLE: 10 }).map(([stok_kodu, fiyat]) => ({
          stok_kodu,
          fiyat,
          kdv_dahil: 'false',
          toptan_kdv: 4,
          perakende_kdv: 4,
          sembol: 'TL',
          doviz_cinsi: 1,
          doviz_kuru: 1,
        })),
    });
    for (const tap of taps) {
      // List number 0 marks the item's price as typed or agreed, so it stays 100 through each
      // switch and only the containers change.
      if (tap === 'add') await document.satirEkle(stock({ fiyat_liste_no: 0 }), 1);
      else await document.fiyatTanimDegistir(tap);
    }
    await document.depozitoIadeCagir('869001');
    return document.stok_listesi.map((line) => [line.stok_kodu, line.miktar, line.fiyat]);
  };
  const expected = [
    ['BOTTLE', 1, 10],
    ['CRATE', 1, 8],
    ['S1', 1, 100],
    ['CRATE', -1, 8],
    ['BOTTLE', -1, 10],
  ];
  expect(await crates(4, 'add')).toEqual(expected);
  // List 3 sets both containers to 9 on the way. List 4 has no bottle, so its price must come from
  // the default list, 10, and not stay at 9.
  expect(await crates('add', 3, 4)).toEqual(expected);
});

test.each<[Partial<Depozito['depozit']>, string]>([
  [{ toptan_kdv: null }, 'KDV oranı'],
  [{ toptan_kdv: 77 }, 'KDV oranı'],
  [{ fiyat: null }, 'fiyatı okunamadı'],
])('a container with %j goes to nobody', async (lacking, reason) => {
  const { depozit } = container('CRATE', 1);
  const document = open({
    depozitolar_getir: async () => [{ depozit: { ...depozit, ...lacking }, miktar: 1 }],
  });
  // With zero prices allowed, the refusal can't come from a price of 0; it has to come from what
  // the container lacks.
  document.options.sifir_fiyat_girebilir = true;
  await document.satirEkle(stock(), 1);
  expect(await document.finish()).toMatchObject({
    status: false,
    message: expect.stringMatching(`CRATE: .*${reason}`),
  });
});
