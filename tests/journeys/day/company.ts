import { birimId, DOLAR } from '../../../peers/backOffice/data/company';
import { withCheckDigit } from '../../../peers/backOffice/data/numbers';
import { createWholesaler } from '../../../peers/backOffice/data/wholesaler';
import { createServer } from '../../../peers/server';
import { root } from '../terminal';

/* What the day is about, beside all that the demo has. The prices come out to whole kuruş. */

export const [MAIN, BRANCH, SHOP, VAN, TRANSIT] = ['1', '2', '3', '4', '9'];
export const DOLLAR = 41.85;

const VAT_IDS = { 1: 2, 10: 3, 20: 4 };

const item = (
  no: number,
  name: string,
  price: number,
  vat: keyof typeof VAT_IDS,
  inCase: number,
  withheld = 0,
) => ({
  code: `GUN.${no}`,
  name,
  /** Of a piece, without VAT. */
  price,
  cost: price * 0.75,
  /** What the marketplace takes for a piece, with VAT. */
  online: price * 1.2,
  vat,
  /** Share of the VAT that the buyer pays to the tax office himself, in percent. */
  withheld,
  inCase,
  barcode: withCheckDigit(`86800000000${no}`),
  caseBarcode: withCheckDigit(`86800000010${no}`),
});
export type Item = ReturnType<typeof item>;

export const BULGUR = item(1, 'GUN BULGUR', 40, 1, 12);
export const OLIVES = item(2, 'GUN ZEYTIN', 160, 10, 6);
export const SOAP = item(3, 'GUN SABUN', 20, 20, 24);
export const SCRAP = item(4, 'GUN HURDA', 250, 20, 10, 20);
export const ITEMS = [BULGUR, OLIVES, SOAP, SCRAP];

export interface Account {
  code: string;
  name: string;
  /** In the morning, in lira. */
  owes: number;
  /** In which its documents are written. */
  currency?: 'USD';
}

export const GROCER: Account = { code: '120.G.1', name: 'GUN BAKKAL', owes: 1500 };
export const DINER: Account = { code: '120.G.2', name: 'GUN LOKANTA', owes: 320.5 };
export const SHOPPER: Account = { code: '120.G.3', name: 'GUN INTERNET', owes: 0 };
export const EXPORTER: Account = {
  code: '120.G.4',
  name: 'GUN IHRACAT',
  owes: 0,
  currency: 'USD',
};
export const FOUNDRY: Account = { code: '120.G.5', name: 'GUN DOKUM', owes: 0 };
export const MILL: Account = { code: '320.G.1', name: 'GUN DEGIRMEN', owes: -8000 };
export const ACCOUNTS = [GROCER, DINER, SHOPPER, EXPORTER, FOUNDRY, MILL];

/** Each has series of his own, as in any company. */
const STAFF = {
  rep: {
    kod_eki: 'R',
    arac_km_sor: 1,
    varsayilan_kaynak_depo_kodu: VAN,
    kasa_kodu_nakit: '',
  },
  keeper: {
    kod_eki: 'K',
    varsayilan_kaynak_depo_kodu: MAIN,
    varsayilan_hedef_depo_kodu: MAIN,
    seri_earsiv: 'KAR',
  },
  picker: {
    kod_eki: 'P',
    varsayilan_kaynak_depo_kodu: SHOP,
    seri_earsiv: 'PAR',
    seri_iade: 'PIA',
  },
};
export type Name = keyof typeof STAFF;

export type Company = Awaited<ReturnType<typeof createServer>>;

/** One that systems give to nobody by themselves, and no other run of the tests takes. */
const PORT = 20_000 + (process.pid % 10_000);
/** Another address of the same back office. The relay knows both, as a company would list them. */
export const SECOND_ADDRESS = `127.0.0.1:${PORT}`;

/** The back office in the morning. */
export async function openCompany(
  entegrasyon_tipi: number,
  hasSecondAddress: boolean,
): Promise<Company> {
  const wholesaler = createWholesaler({ items: 30 });
  const company = await createServer({
    root,
    wholesaler,
    port: hasSecondAddress ? PORT : 0,
    relay: hasSecondAddress ? [{ origin: `http://${SECOND_ADDRESS}` }] : [],
  });
  const { change } = company.backOffice;
  for (const [kullanici_adi, settings] of Object.entries(STAFF)) {
    wholesaler.addUser('Works today', { kullanici_adi, entegrasyon_tipi, ...settings });
  }
  type Change = Extract<Parameters<typeof change>[0], { change: 'row' }>;
  const put = (table: Change['table'], row: Change['row']) => change({ change: 'row', table, row });

  for (const { code, name, price, cost, vat, withheld, inCase, barcode, caseBarcode } of ITEMS) {
    const stok_kodu = code;
    const bar = (bar_kodu: string, unit: string) =>
      put('BARKOD_TANIMLARI', { bar_kodu, stok_kodu, barkod_tipi: 0, birim: birimId(unit) });
    change({ change: 'item', stok_kodu, stok_adi: name, fiyat: price, bar_kodu: barcode });
    put('STOKLAR', {
      stok_kodu,
      toptan_kdv: VAT_IDS[vat],
      perakende_kdv: VAT_IDS[vat],
      birim2_katsayi: -inCase,
      tevkifat: withheld ? 1 : 0,
    });
    bar(caseBarcode, 'KOLİ');
    const prices = { stok_kodu, depo_kodu: MAIN, doviz_kur_no: 1, kdv_dahil: 'false' };
    put('STOK_SATIS_FIYAT_LISTELERI', { ...prices, sira_no: 1, fiyat: price });
    put('STOK_SON_MALIYET_FIYATLARI', { ...prices, kaynak_depo_kodu: MAIN, fiyat: cost });
    for (const depo_kodu of [MAIN, SHOP]) {
      put('stok_miktar', { stokkodu: code, depo_kodu, miktar: 1000 });
    }
  }

  for (const { code: cari_kodu, name, owes, currency } of ACCOUNTS) {
    change({ change: 'newCustomer', cari_kodu, cari_adi: name });
    put('CARI_HESAPLAR', { cari_kodu, bakiye: owes, doviz_id: currency ? DOLAR : 1 });
    for (const adres_no of [1, 2]) {
      put('CARI_HESAP_ADRESLERI', {
        cari_kodu,
        adres_no,
        adres: `CARSI ${adres_no}`,
        is_delete: 0,
      });
    }
  }
  return company;
}
