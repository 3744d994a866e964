/*
 * Builds the master data and open orders of a made-up food wholesaler. createWholesaler holds a
 * function for each table it fills; rows() runs it at the first request, keeps the copied rows and
 * hands out that same list from then on. The articles are made once and shared, so stock, prices,
 * barcodes and conditions speak of the same codes. Variety comes from row numbers and a seeded
 * chance, dates from one fixed day. Accounts must be added before the tables with rows for each
 * user are first read, since rows already made stay as they are.
 */
import { formatYYYYMMDD } from '../../../src/base/dates';
import type { MasterTable } from '../../../src/store/schema/masterSchema';
import { pictureOf } from '../../pictures';
import {
  ANA_DEPO,
  ARAC_DEPO,
  BIRIMLER,
  birimId,
  DEPOLAR,
  DOLAR,
  DOVIZLER,
  FIYAT_TANIMLARI,
  KASALAR,
  NAKLIYE_DEPO,
  PLAKALAR,
  PROJE_ALANLARI,
  SORUMLULUK_MERKEZLERI,
  SUBE_DEPO,
  TERAZI_BARKODLARI,
} from './company';
import { cariKodu, createAddresses, createCustomer, isSupplier } from './customers';
import { YAZICI_HEDEFLERI, YAZICI_SABLONLARI } from './designs';
import { BEDENLER, barcodesOf, createItem, type Item, RENKLER } from './items';
import { at, createChance, ean13, round } from './numbers';
import type { AnyRow, Row } from './rows';
import { type BackOfficeUser, createDemoUser } from './users';
import { ANA_GRUPLAR, GRUPLAR } from './words';

/** An open order or quotation that waits at the back office. */
export interface OpenOrder {
  /** 0 customer order, 1 purchase order, 2 marketplace order, 'teklif' quotation. */
  tip: 0 | 1 | 2 | 'teklif';
  /**
   * Each kind of order has its own series while the numbers repeat between kinds, so an order is
   * found by series and number together.
   */
  seri_no: string;
  sira_no: number;
  tarih: Date;
  cari_kodu: string;
  depo_no: string;
  toptan: boolean;
  sorumluluk_merkezi: string;
  doviz_id: number;
}

export interface Wholesaler {
  readonly users: BackOfficeUser[];
  /** Adds an account that is the demo user's but for the differences. Call it before rows are read. */
  addUser(role: string, differences: Partial<BackOfficeUser> & { kullanici_adi: string }): void;
  /** What an account is there to show. */
  roleOf(user: BackOfficeUser): string;
  /**
   * Filled while the wholesaler is created, unlike the tables, which wait until they are asked
   * for.
   */
  readonly orders: OpenOrder[];
  /** Made when first asked for. The list is the back office's own, to change as business goes on. */
  rows<T extends MasterTable>(table: T): Row<T>[];
  /**
   * Takes the place of the list that rows() would make or has made. The array is stored as it is,
   * not copied, so later changes to it show in rows() too.
   */
  replace<T extends MasterTable>(table: T, rows: Row<T>[]): void;
  /** Back to the first day. */
  reset(): void;
}

export interface WholesalerOptions {
  items: number;
  seed?: number;
  /** One customer for five items, at least 60, when not given. */
  customers?: number;
  /** Conditions, routes and orders are dated around this day. */
  today?: Date;
}

const DAY = 86_400_000;
/** Shops and vehicles carry a part of the range, and reps visit a part of the customers. */
const RANGE = 2000;
/**
 * Counted before suppliers are taken out, so the route has fewer stops than this when some of the
 * first 300 are suppliers.
 */
const VISITED = 300;

/** A small, believable food wholesaler; the same options on the same day give the same one. */
export function createWholesaler(options: WholesalerOptions): Wholesaler {
  // today is read once here, so that all dates of one wholesaler keep their distance to each other
  // even when a table is first asked for much later.
  const { items: size, seed = 1, today = new Date() } = options;
  const chance = createChance(seed);
  // 420 articles give 84 customers, 100 articles give the minimum of 60. A number given by the
  // caller has to be 20 or more, because supplier() divides by the count of full twenties.
  const customers = options.customers ?? Math.max(60, Math.floor(size / 5));
  // Midnight of the day that lies offset days from today; negative offsets are in the past.
  const day = (offset: number) =>
    `${formatYYYYMMDD(new Date(today.getTime() + offset * DAY))} 00:00:00`;
  const list = <R>(length: number, row: (no: number) => R) =>
    Array.from({ length }, (_, i) => row(i));
  // Ids start at 1 and follow the order of the rows. The row is spread last, so a row with an id
  // of its own would keep it.
  const numbered = <R extends object>(rows: R[]) => rows.map((row, i) => ({ id: i + 1, ...row }));

  let articles: Item[] | undefined;
  // Made at the first call and then kept, also over a reset. Each table that reads articles
  // therefore sees the same codes and prices.
  const items = () => {
    articles ??= list(size, (no) => createItem(no, chance));
    return articles;
  };
  const range = () => items().slice(0, RANGE);
  // Wraps any number into the customers there are and puts customer 0 in the place of a supplier,
  // so that nothing is sold to one. With 84 customers, number 90 becomes customer 6.
  const buyer = (no: number) => cariKodu(isSupplier(no % customers) ? 0 : no % customers);
  // Picks from customers 19, 39, 59 and so on. With 84 customers there are four full twenties, so
  // article 6 gets 19 + 20 * 2 = 59, and the highest number, 79, is still a customer.
  const supplier = (no: number) => cariKodu(19 + 20 * (no % Math.floor(customers / 20)));
  const deposits = depositItems();

  // Functions and not rows, because some of them read the users, which are declared further down
  // and may still grow. A table without an entry here is given out as an empty list.
  const tables: { [T in MasterTable]?: () => Row<T>[] } = {
    YAZICI_SABLONLARI: () => YAZICI_SABLONLARI,
    KULLANICI_YAZICISABLONLARI: () => YAZICI_HEDEFLERI,
    // Article ids run from 1 to size and the deposits go on from there: with 420 articles they get
    // 421 to 424.
    STOKLAR: () => [
      ...items().map((item) => stockCard(item, supplier(item.no))),
      ...deposits.map((deposit, i) => ({ ...deposit.card, id: size + 1 + i })),
    ],
    BARKOD_TANIMLARI: () => {
      const rows: Row<'BARKOD_TANIMLARI'>[] = [];
      // The length alone decides the type: 13 characters are stored as type 0, any other length as
      // type 2. The id is taken before the row is pushed, so the first one is 1.
      const add = (stok_kodu: string, kod: string, birim: string, beden: number, renk: number) =>
        rows.push({
          id: rows.length + 1,
          bar_kodu: kod,
          stok_kodu,
          barkod_tipi: kod.length === 13 ? 0 : 2,
          birim: birimId(birim),
          firma_no: 1,
          beden,
          renk,
        });
      for (const item of items()) {
        for (const code of barcodesOf(item))
          add(item.kod, code.kod, code.birim, code.beden, code.renk);
      }
      for (const deposit of deposits) add(deposit.kod, deposit.barkod, 'ADET', 0, 0);
      return rows;
    },
    STOK_ANA_GRUPLARI: () =>
      numbered(
        Object.entries(ANA_GRUPLAR).map(([ana_grup_kodu, ana_grup_adi]) => ({
          ana_grup_kodu,
          ana_grup_adi,
          firma_no: 1,
        })),
      ),
    STOK_ALT_GRUPLARI: () =>
      numbered(
        GRUPLAR.map((grup) => ({
          stok_alt_grup_kodu: grup.kod,
          stok_alt_grup_adi: grup.ad,
          stok_ana_grup_kodu: grup.ana,
          firma_no: 1,
        })),
      ),
    // Departments take over the codes of the sub groups. stockCard writes the same code into both
    // columns, so the two tables have to stay in step.
    STOK_REYONLARI: () =>
      numbered(GRUPLAR.map((grup) => ({ reyon_kodu: grup.kod, reyon_adi: grup.ad, firma_no: 1 }))),
    STOK_BIRIMLERI: () => BIRIMLER,
    // One breakdown serves all articles in sizes. Its code BEDEN is what stockCard writes on their
    // cards, and RENK below does the same for colours.
    STOK_BEDEN_TANIMLARI: () => [breakdown('beden', 'BEDEN', BEDENLER)],
    STOK_RENK_TANIMLARI: () => [breakdown('renk', 'RENK', RENKLER)],
    DEPOLAR: () => DEPOLAR,
    SORUMLULUK_MERKEZLERI: () => SORUMLULUK_MERKEZLERI,
    PROJE_ALANLARI: () => PROJE_ALANLARI,
    PLAKALAR: () => PLAKALAR,
    KASA_TANIMLARI: () => KASALAR,
    DOVIZ: () => DOVIZLER,
    FIYAT_TANIMLARI: () => FIYAT_TANIMLARI,
    terazi_barkod: () => TERAZI_BARKODLARI,
    FIYATGOR_MEDIA: () => [{ id: 1, Name: 'Korvend', Path: '/icon.svg', Type: 'image' }],

    // What each user may use: here, everything.
    KULLANICI_DEPO: () =>
      ofEachUser((kullanici_adi) =>
        DEPOLAR.flatMap(({ depo_kodu, tipi }) =>
          tipi === 15
            ? []
            : [0, 1].map((tip) => ({
                kullanici_adi,
                depo_kodu: Number(depo_kodu),
                tip,
                firma_no: 1,
              })),
        ),
      ),
    KULLANICI_KASA_TANIMLARI: () =>
      ofEachUser((kullanici_adi) => KASALAR.map(({ kasa_kodu }) => ({ kullanici_adi, kasa_kodu }))),
    // The first centre of the list becomes the default of each user, so the order of the constant
    // matters.
    KULLANICI_SORUMLULUKMERKEZI: () =>
      ofEachUser((kullanici_adi) =>
        SORUMLULUK_MERKEZLERI.map(({ sm_kodu }, i) => ({
          kullanici_adi,
          sorumluluk_merkezi: sm_kodu,
          is_varsayilan: i === 0 ? 1 : 0,
          firma_no: 1,
        })),
      ),
    KULLANICI_PROJEALANI: () =>
      ofEachUser((kullanici_adi) =>
        PROJE_ALANLARI.map(({ pro_kodu }, i) => ({
          kullanici_adi,
          proje_alani: pro_kodu,
          firma_no: 1,
          is_varsayilan: i === 0 ? 1 : 0,
        })),
      ),
    // Numbered after the users are joined, so the ids run on from one user to the next instead of
    // starting again at 1.
    KULLANICI_PLAKALAR: () =>
      numbered(
        ofEachUser((kullanici_adi) => PLAKALAR.map(({ id }) => ({ kullanici_adi, plaka_id: id }))),
      ),
    // Holds no user name, so the rows are not repeated for each user; the definition with id 1 is
    // the default.
    KULLANICI_FIYAT_TANIMLARI: () =>
      FIYAT_TANIMLARI.map(({ id }) => ({
        fiyat_tanim_id: id,
        is_varsayilan_fiyat_tanim: id === 1 ? 1 : 0,
      })),

    CARI_HESAPLAR: () => list(customers, (no) => createCustomer(no, chance)),
    // A customer may have several addresses, so the lists are flattened into one.
    CARI_HESAP_ADRESLERI: () => list(customers, (no) => createAddresses(no, chance)).flat(),
    // Creates the customers anew from the same numbers instead of reading CARI_HESAPLAR. Names and
    // tax numbers agree as long as createCustomer answers alike for the same number. Only the
    // first 2000 are looked at, and of these the ones marked for e-invoices.
    EFATURA_EMUKELLEFCARI: () =>
      list(Math.min(customers, RANGE), (no) => createCustomer(no, chance))
        .filter((cari) => cari.is_efatura === 1)
        .map((cari) => ({
          id: cari.id,
          Title: cari.cari_adi,
          VergiKimlikNo: cari.vergi_numarasi,
          PostBoxAlias: `urn:mail:pk${cari.id}@ornek.example`,
          SenderBoxAlias: `urn:mail:gb${cari.id}@ornek.example`,
          Tipi: 'Özel',
          OlusturmaTarihi: '2020-01-01 00:00:00',
          recorddate: '2020-01-01 00:00:00',
          firma_no: 1,
        })),
    // Every customer has its weekday, three are visited daily.
    ROTA_TANIMLARI: () =>
      list(Math.min(customers, VISITED), (no) => no)
        .filter((no) => !isSupplier(no))
        .map((no, sira) => ({
          id: no + 1,
          cari_kodu: cariKodu(no),
          adres_no: no * 2 + 1,
          ziyaretperyodu: sira < 3 ? 1 : 2,
          ziyaretgunu: 1 + (sira % 6),
          sira: sira + 1,
          firma_no: 1,
        })),
    // This customer buys from an agreed range only.
    CARI_STOK_TEMIN: () =>
      numbered(
        items()
          .filter((item) => item.no < 240 && item.no % 6 === 0)
          .map((item) => ({
            stok_kodu: item.kod,
            cari_kodu: buyer(7),
            temin_tip: 1 + (item.no % 2),
          })),
      ),

    STOK_SATIS_FIYAT_LISTELERI: () => {
      const rows: Row<'STOK_SATIS_FIYAT_LISTELERI'>[] = [];
      // Adds one price. The list number counts from 1 and its definition is found at the place
      // before it, which also tells whether the price includes VAT. The date of change goes back
      // one day with each row and starts again at today after 90 rows.
      const add = (
        stok_kodu: string,
        sira_no: number,
        depo_kodu: string,
        fiyat: number,
        kur = 1,
      ) => {
        const tanim = at(FIYAT_TANIMLARI, sira_no - 1);
        rows.push({
          id: rows.length + 1,
          stok_kodu,
          sira_no,
          depo_kodu,
          fiyat: round(fiyat),
          doviz_kur_no: kur,
          iskonto_kodu: '',
          aciklama: tanim.adi,
          kdv_dahil: tanim.kdv_dahil,
          firma_no: 1,
          fiyat_degisiklik_tarihi: day(-(rows.length % 90)).slice(0, 10),
        });
      };
      for (const { no, kod, fiyat, grup } of items()) {
        // The group holds a VAT id, not a rate: id 2 gives 1 percent, id 3 gives 10. Place 0 only
        // fills the gap, as ids start at 1. The rates have to match VERGILER.
        const kdv = [0, 0, 1, 10, 20][grup.kdv] ?? 0;
        // The lists of a company that is long in business stand in no order.
        add(kod, 2, ANA_DEPO, fiyat * 1.18 * (1 + kdv / 100));
        // List 1 carries the plain price. For a price of 100 and VAT id 2, list 2 above gets 100 *
        // 1.18 * 1.01 = 119.18 and list 3 below gets 95.
        add(kod, 1, ANA_DEPO, fiyat);
        add(kod, 3, ANA_DEPO, fiyat * 0.95);
        // The fourth price of an article depends on its number: 0 gets list 1 on the vehicle, 1
        // gets list 3 there, and 2 gets list 4 in the main warehouse, in currency 2. For the last,
        // a price of 418.50 becomes 418.50 * 0.9 / 41.85 = 9.
        if (no % 3 === 0) add(kod, 1, ARAC_DEPO, fiyat * 1.03);
        else if (no % 3 === 1) add(kod, 3, ARAC_DEPO, fiyat * 0.97);
        else add(kod, 4, ANA_DEPO, (fiyat * 0.9) / 41.85, 2);
      }
      // A deposit has a price in list 1 only, in the main warehouse.
      for (const deposit of deposits) add(deposit.kod, 1, ANA_DEPO, deposit.fiyat);
      return rows;
    },
    // A condition for the year, for some articles a cheaper one for these days, and one that is over.
    SATIS_SARTLARI: () =>
      numbered(
        items()
          .filter((item) => item.no % 4 === 0)
          .flatMap((item) => {
            const sart = (from: number, to: number, rate: number, isk1: number) => ({
              evrak_seri: 'SRT',
              evrak_sira: 1 + Math.floor(item.no / 40),
              satirno: item.no % 40,
              stok_kodu: item.kod,
              cari_kodu: buyer(Math.floor(item.no / 8)),
              depo_kodu: ANA_DEPO,
              basla_tarih: day(from),
              bitis_tarih: day(to),
              fiyat: round(item.fiyat * rate),
              isk1,
              ...Object.fromEntries(list(9, (n) => [`isk${n + 2}`, 0])),
              doviz_kur_no: 1,
              kdv_dahil: 'false',
              firma_no: 1,
            });
            // Runs half a year to both sides of today at 93 percent of the price, with 5 percent
            // off on top for every second article that has a condition.
            const year = sart(-180, 180, 0.93, item.no % 8 === 0 ? 5 : 0);
            // Tested before the rule for 20, so article 60, which fits both, gets the cheaper
            // condition of these days and not the one that is over. Both lines name the same buyer
            // and warehouse, which makes them overlap on purpose of the dates alone.
            if (item.no % 12 === 0) return [year, sart(-5, 10, 0.85, 0)];
            return item.no % 20 === 0 ? [year, sart(-60, -30, 0.5, 0)] : [year];
          }),
      ),
    satinalma_sartlari: () =>
      numbered(
        items()
          .filter((item) => item.no % 4 === 1)
          .map((item) => ({
            evrak_seri: 'ALS',
            evrak_sira: 1 + Math.floor(item.no / 40),
            satirno: item.no % 40,
            stok_kodu: item.kod,
            cari_kodu: supplier(item.no),
            depo_kodu: ANA_DEPO,
            basla_tarih: day(-90),
            bitis_tarih: day(270),
            fiyat: round(item.fiyat * 0.78),
            isk1: 5,
            isk2: item.no % 3 === 0 ? 2 : 0,
            isk3: 0,
            doviz_kur_no: 1,
            kdv_dahil: 'false',
            firma_no: 1,
          })),
      ),
    // What it cost: in the main warehouse, and on the vehicle coming from there.
    STOK_SON_MALIYET_FIYATLARI: () => {
      const cost = (item: Item, depo_kodu: string, rate: number) => ({
        stok_kodu: item.kod,
        depo_kodu,
        kaynak_depo_kodu: ANA_DEPO,
        fiyat: round(item.fiyat * rate),
        doviz_kur_no: 1,
        isk1: 0,
        isk2: 0,
        isk3: 0,
        kdv_dahil: 'false',
        firma_no: 1,
      });
      // All articles have a cost in the main warehouse, only the first 2000 on the vehicle, where
      // it is slightly higher.
      return numbered([
        ...items().map((item) => cost(item, ANA_DEPO, 0.8)),
        ...range().map((item) => cost(item, ARAC_DEPO, 0.82)),
      ]);
    },
    // Customers with code A get 2 percent on articles with code S1, those with code B get 3.
    stok_cari_iskonto_tanimlari: () =>
      numbered(
        ['A', 'B'].map((kod, i) => ({
          stok_iskonto_kodu: 'S1',
          cari_iskonto_kodu: kod,
          odeme_plani: 0,
          isk1: 2 + i,
          isk2: 0,
          isk3: 0,
          isk4: 0,
          isk5: 0,
          firma_no: 1,
        })),
      ),

    stok_miktar: () => {
      const vehicle = Number(ARAC_DEPO);
      // Draws the stock of one article in one warehouse. The series 50, 60 and 70 plus the
      // warehouse number keep three questions apart: sold out, how many, and kept there at all.
      // Warehouse numbers from 10 on would run into the next series.
      const stock = (stokkodu: string, no: number, depo: number, most: number) => {
        // The demo user starts on this vehicle: whatever a newcomer picks first can be sold.
        const soldOut = depo !== vehicle && chance(50 + depo, no) < 0.06;
        // With a chance of 0.5 and at most 900, a warehouse gets 450 and the vehicle 450 + 48 =
        // 498. The vehicle thus never holds less than 48.
        const miktar = soldOut
          ? 0
          : Math.ceil(chance(60 + depo, no) * most) + (depo === vehicle ? 48 : 0);
        // Only warehouse 1 has reservations, 5 percent rounded down: 2000 pieces give 100, 19 give
        // none.
        return {
          stokkodu,
          depo_kodu: String(depo),
          miktar,
          rezerve_miktar: depo === 1 ? Math.floor(miktar * 0.05) : 0,
          firma_no: 1,
        };
      };
      // Warehouse 1 has a row for every article, even a sold out one with 0. Deposits are numbered
      // on from the last article, so they draw chances of their own.
      return [
        ...items().map((item) => stock(item.kod, item.no, 1, 4000)),
        ...deposits.flatMap(({ kod }, i) =>
          [1, vehicle].map((depo) => stock(kod, size + i, depo, 900)),
        ),
        ...range().flatMap((item) =>
          [2, 3, 4, 5]
            .filter((depo) => depo === vehicle || chance(70 + depo, item.no) < 0.6)
            .map((depo) => stock(item.kod, item.no, depo, depo < 4 ? 300 : 120)),
        ),
      ];
    },
    // The three stops fall on different articles at first: sales on number 96, orders on 88, goods
    // receipt on 82, each again after 97, 89 and 83 more. Article 2 lies at C-3-3.
    STOK_DEPO_DETAYLARI: () =>
      numbered(
        range().map((item) => ({
          stok_kodu: item.kod,
          depo_no: 1,
          yerkodu: `${at(['A', 'B', 'C', 'D'], item.no)}-${1 + (item.no % 30)}-${1 + (item.no % 5)}`,
          satisdursun: item.no % 97 === 96 ? 1 : 0,
          sipdursun: item.no % 89 === 88 ? 1 : 0,
          malkabuldursun: item.no % 83 === 82 ? 1 : 0,
          stok_aktif: 1,
          firma_no: 1,
        })),
      ),
    // Six articles on their way from the main warehouse, 12 to 72 pieces: the first four go to
    // warehouse 2, the other two to 3. With ten articles or fewer the table is empty.
    NAKLIYE_STOKLAR: () =>
      numbered(
        items()
          .slice(10, 16)
          .map((item, i) => ({
            stok_kodu: item.kod,
            birim_pntr: 1,
            miktar: 12 * (i + 1),
            giris_depo_no: i < 4 ? 2 : 3,
            cikis_depo_no: Number(ANA_DEPO),
            nakliye_depo_no: Number(NAKLIYE_DEPO),
            nakliye_durumu: 0,
            nakliye_durum_cihaz: 0,
            firma_no: 1,
          })),
      ),
    // Joins articles and containers by the kind of deposit. An article without one matches
    // nothing, and one that comes in a case gets two rows, for the half and the full case.
    STOK_DEPOZITO: () =>
      numbered(
        items().flatMap((item) =>
          deposits
            .filter((deposit) => deposit.icin === item.urun.depozito)
            .map((deposit) => ({
              ana_stok_kodu: item.kod,
              depozito_barkod: Number(deposit.barkod),
              ...deposit.kural,
            })),
        ),
      ),
  };

  // A new object at each call, so that neither an added account nor a reset shares it with an
  // earlier demo user.
  const demoUser = () => createDemoUser(today.getFullYear());
  let users = [demoUser()];
  const roles = new Map([['demo', 'Sells from a vehicle and may do everything']]);
  function ofEachUser<R>(rowsOf: (kullanici_adi: string) => R[]): R[] {
    return users.flatMap((user) => rowsOf(user.kullanici_adi));
  }

  // Rows by table once they are made or replaced; an entry here keeps the function in tables from
  // running again.
  const made = new Map<MasterTable, AnyRow[]>();
  return {
    // A getter, because addUser and reset put a new array in place of the old one; a plain
    // property would go on showing the first.
    get users() {
      return users;
    },
    // An account of the same name is replaced and moves to the end. The differences are spread
    // last and so win over is_demo and kod_eki as well. Next to the demo user alone, a new account
    // gets the suffix D2.
    addUser(role, differences) {
      const name = differences.kullanici_adi;
      const others = users.filter((user) => user.kullanici_adi !== name);
      users = [
        ...others,
        { ...demoUser(), is_demo: 0, kod_eki: `D${others.length + 1}`, ...differences },
      ];
      roles.set(name, role);
    },
    roleOf: (user) => roles.get(user.kullanici_adi) ?? '',
    orders: openOrders(),
    // The list itself is handed out, so changes made by the caller stay until replace or reset.
    rows<T extends MasterTable>(table: T) {
      let rows = made.get(table) as Row<T>[] | undefined;
      if (!rows) {
        // Copies: the small tables are constants that several back offices share.
        rows = (tables[table]?.() ?? []).map((row) => ({ ...row })) as Row<T>[];
        made.set(table, rows as AnyRow[]);
      }
      return rows;
    },
    replace: (table, rows) => void made.set(table, rows as AnyRow[]),
    // Forgets made and replaced rows as well as added accounts. The next request builds each table
    // again from the kept articles.
    reset() {
      made.clear();
      users = [demoUser()];
    },
  };

  function openOrders(): OpenOrder[] {
    const kinds = [
      { tip: 0, seri_no: 'SIP' },
      { tip: 1, seri_no: 'SASP' },
      { tip: 2, seri_no: 'PZR' },
      { tip: 'teklif', seri_no: 'TEK' },
    ] as const;
    // Eight orders of each kind, numbered 40 to 47 and each a day older than the one before.
    // Numbers 43 and 47 leave the main warehouse: purchase orders go to the branch, the others to
    // the vehicle. Number 45 is in dollars.
    return kinds.flatMap((kind) =>
      list(8, (i) => ({
        ...kind,
        sira_no: 40 + i,
        tarih: new Date(today.getTime() - i * DAY),
        cari_kodu: kind.tip === 1 ? supplier(i) : buyer(i * 3),
        depo_no: i % 4 !== 3 ? ANA_DEPO : kind.tip === 1 ? SUBE_DEPO : ARAC_DEPO,
        toptan: i % 3 !== 2,
        sorumluluk_merkezi: 'ANADOLU',
        doviz_id: i === 5 ? DOLAR : 1,
      })),
    );
  }
}

/**
 * The table has 40 fixed columns for the parts. Names fill them from the first, the rest stay
 * empty, and names after the fortieth would be dropped.
 */
function breakdown(kind: 'beden' | 'renk', kod: string, names: string[]) {
  const parts = Array.from({ length: 40 }, (_, i) => [`${kind}_kirilim_${i + 1}`, names[i] ?? '']);
  return {
    id: 1,
    [`${kind}_isim`]: `STANDART ${kod}`,
    [`${kind}_kodu`]: kod,
    ...Object.fromEntries(parts),
  };
}

const WEEK = Object.fromEntries(
  [1, 2, 3, 4, 5, 6, 7].flatMap((n) => [
    [`malkabul_gun${n}`, 0],
    [`siparis_gun${n}`, 0],
  ]),
);

/** What the cards of articles and of deposits have alike. */
function card(kod: string, ad: string, kdv: number) {
  // Describes an article sold by the piece. Units 2 to 4 are unused, with no name and a factor of
  // 0; callers spread this first and write their own values over it.
  return {
    stok_kodu: kod,
    stok_adi: ad,
    yabanci_adi: '',
    kisa_adi: ad.slice(0, 50),
    etiket_adi: ad.slice(0, 50),
    perakende_kdv: kdv,
    toptan_kdv: kdv,
    tevkifat: 0,
    doviz_kur_no: 1,
    stok_beden_kodu: '',
    stok_renk_kodu: '',
    birim1_adi: 'ADET',
    birim1_katsayi: 1,
    birim1_agirlik: 0,
    birim2_adi: '',
    birim2_katsayi: 0,
    birim2_agirlik: 0,
    birim3_adi: '',
    birim3_katsayi: 0,
    birim3_agirlik: 0,
    birim4_adi: '',
    birim4_katsayi: 0,
    birim4_agirlik: 0,
    stok_cins_id: 0,
    iskonto_yapilamaz: 'false',
    ...WEEK,
    iskd: 0,
    sto_pasif_fl: 'false',
    is_update: 0,
    firma_no: 1,
    resim_yolu: '',
    aciklama: '',
  };
}

/** The factors of units 2 to 4 are kept negative. */
function stockCard(item: Item, stok_anasaglayici_kodu: string): Row<'STOKLAR'> {
  const { no, urun, grup } = item;
  // Goods from the scale weigh 1 for each unit. The others go through 0.5, 0.75, 1 and 1.25 by
  // their number.
  const weight = urun.terazi ? 1 : 0.5 + (no % 4) / 4;
  // The card comes right after the id, so that all later fields win over its defaults. With 12 in
  // a case and a weight of 0.5, the case gets factor -12 and weight 6, the pallet of 40 cases -480
  // and 240. A product with one in a case adds nothing there and keeps the piece as its only unit.
  return {
    id: no + 1,
    ...card(item.kod, item.ad, grup.kdv),
    stok_ana_grup_kodu: grup.ana,
    stok_alt_grup_kodu: grup.kod,
    stok_reyon_kodu: grup.kod,
    resim_yolu: pictureOf(no),
    stok_yer_kodu: '',
    stok_beden_kodu: urun.renkli ? 'BEDEN' : '',
    stok_renk_kodu: urun.renkli ? 'RENK' : '',
    stok_marka_kodu: item.marka,
    stok_model_kodu: '',
    stok_sezon_kodu: '',
    stok_anasaglayici_kodu,
    birim1_adi: item.birim,
    birim1_agirlik: weight,
    ...(urun.koli > 1 && {
      birim2_adi: 'KOLİ',
      birim2_katsayi: -urun.koli,
      birim2_agirlik: round(weight * urun.koli),
      birim3_adi: 'PALET',
      birim3_katsayi: -urun.koli * 40,
      birim3_agirlik: round(weight * urun.koli * 40),
    }),
    iskonto_yapilamaz: String(no % 41 === 40),
    sto_pasif_fl: String(no % 151 === 150),
    skt: urun.terazi ? 90 : 12,
    skt_tarih_tipi: urun.terazi ? 1 : 2,
  };
}

/** Returnable containers: one that always goes along, two that go by quantity, one that is asked for. */
function depositItems() {
  const kinds = [
    { ad: 'Boş Damacana 19 L', icin: 'damacana', fiyat: 120, ana: 1, from: 0, to: 0 },
    { ad: "Boş Kasa 24'lü", icin: 'kasa', fiyat: 85, ana: 0, from: 24, to: 48 },
    { ad: "Boş Yarım Kasa 12'li", icin: 'kasa', fiyat: 50, ana: 0, from: 12, to: 24 },
    { ad: 'Boş Cam Şişe 250 ml', icin: 'sise', fiyat: 4, ana: 0, from: 0, to: 0 },
  ] as const;
  // The place in the list gives the code, DEP1 to DEP4, and the barcode, so a new kind belongs at
  // the end. icin has to be a value of depozito in Product, as STOK_DEPOZITO compares the two.
  return kinds.map((kind, i) => {
    const kod = `DEP${i + 1}`;
    return {
      kod,
      icin: kind.icin,
      fiyat: kind.fiyat,
      // Apart from all barcodes of articles.
      barkod: ean13(20_000_000 + i),
      kural: { basla_deger: kind.from, bitis_deger: kind.to, ana_depozito: kind.ana },
      card: {
        ...card(kod, kind.ad, 1),
        stok_ana_grup_kodu: '03',
        stok_alt_grup_kodu: '0302',
        stok_cins_id: -5,
      } satisfies Row<'STOKLAR'>,
    };
  });
}
