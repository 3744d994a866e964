/*
 * Turns a document into the flat record of texts and numbers that a print design is filled from.
 * Builders for trade and payments first look up the customer and his balance; those between
 * warehouses look up the target's address and the second units instead. Line and total fields come
 * from linesAndTotals, written in the forms of the kind, while receipts sum their own entries.
 * Records are put together by spreading parts over each other, so a later part wins and the order
 * of the spreads matters.
 */
import { formatTurkishDateString } from '../../base/dates';
import { fixed, short } from '../../base/numbers';
import { roundToKurus } from '../../base/rounding';
import { EVRAK_TURU, isReturn } from '../../document/types';
import { HEADER_FIELDS, NO_DATE, NO_PAPER_DATE } from '../../domain/evrak';
import { paymentInLira, tahsilatliSatisOdemeToplamGetir } from '../../domain/payments';
import { E_DOCUMENT_NAMES } from '../../domain/storedKinds';
import { userNumber, userText } from '../../domain/user';
import { db } from '../../store/databases';
import type { StoredDocument } from '../../store/documents/row';
import type { MasterRow } from '../../store/schema/masterSchema';
import { type Birim, birimlerGetir } from '../../store/stock/units';
import { table } from '../../store/tables';
import { PrintRefused } from '../refused';
import { PRINT_KIND } from '../targets';
import { FORMS, type Forms } from './forms';
import { inWords, linesAndTotals, pricePlaces } from './lines';
import type { Printed } from './stored';
import { dayOf, type PrintRecord, readAmount } from './values';

/** What the row of a document knows of its customer and his balance. */
export type Account = Pick<StoredDocument, 'cariHareket' | 'oncekiBakiye'> &
  Partial<Pick<StoredDocument, 'cariKodu'>>;

/**
 * Rejects with PrintRefused where the customer can't be found. Without an account, the customer
 * comes from the evrak and the balance before it equals the current one. The builders between
 * warehouses ignore the account.
 */
export type RecordBuilder = (evrak: Printed, account?: Account) => Promise<PrintRecord>;

/**
 * Texts are '' and never null, because the query in customerOf replaces nulls.
 */
interface Customer {
  cari_kodu: string;
  cari_adi: string;
  vergi_dairesi: string;
  vergi_numarasi: string;
  /**
   * The balance at the time of printing, not at that of the document.
   */
  bakiye: number;
  /** The balance before the document. */
  onceki_bakiye: number;
  is_efatura: number;
  /** Its first address. */
  adres: string;
}

/**
 * An example for the earlier balance: with 2600 now and a movement of 600 by this document, it is
 * 2000. A stored oncekiBakiye takes precedence, even when it is 0.
 */
async function customerOf(evrak: Printed, account?: Account): Promise<Customer> {
  // The code in the row wins over the one inside the document, since a customer may have been
  // given another code after saving. An empty code counts as none.
  const cari_kodu = account?.cariKodu || evrak.cari_kodu;
  // Adding 0 makes SQLite return a number even where the balance is stored as text. The subquery
  // reuses ?1, so one parameter serves both places.
  const customer = await db.row<Omit<Customer, 'onceki_bakiye'>>(
    `SELECT cari_kodu, IFNULL(cari_adi, '') AS cari_adi, IFNULL(vergi_dairesi, '') AS vergi_dairesi,
       IFNULL(vergi_numarasi, '') AS vergi_numarasi, IFNULL(bakiye, 0) + 0 AS bakiye, is_efatura,
       IFNULL((SELECT adres FROM ${table('CARI_HESAP_ADRESLERI')}
               WHERE cari_kodu = ?1 ORDER BY rowid LIMIT 1), '') AS adres
     FROM CARI_HESAPLAR WHERE cari_kodu = ?1`,
    [cari_kodu],
  );
  if (!customer) throw new PrintRefused(`Evrakın carisi (${cari_kodu}) bu cihazda bulunamadı!`);
  // Others may have moved the balance since.
  const before = account?.oncekiBakiye ?? customer.bakiye - (account?.cariHareket ?? 0);
  // Subtracting decimals can leave a tail, as 0.3 - 0.1 does, so the result is brought to whole
  // kuruş.
  return { ...customer, onceki_bakiye: roundToKurus(before) };
}

/** As headers store a date: with a time, unlike one that somebody has typed into a note. */
const DATE = /^\d{4}-\d\d-\d\d [\d:]+$/;

/**
 * '2026-03-04 9:5:3' becomes '04.03.2026', while '2026-03-04' stays as it is. The two days that
 * stand for no date become blank. Other values, undefined among them, pass unchanged.
 */
function shown(value: unknown): unknown {
  if (!DATE.test(String(value))) return value;
  const day = dayOf(value);
  return day === NO_DATE || day === NO_PAPER_DATE ? '' : formatTurkishDateString(day);
}

/** The fields of its header as paper shows them. */
const entered = (evrak: Printed): object =>
  Object.fromEntries(HEADER_FIELDS.map((field) => [field, shown(evrak[field])]));

/**
 * invoicedate keeps the stored order of year, month and day, unlike the same date among the
 * entered fields, because prepareQrData takes its part before the space. Only a time of midnight
 * is cut off.
 */
const header = (evrak: Printed) => ({
  ...entered(evrak),
  docdesc: evrak.aciklama,
  documentno: evrak.belge_no,
  evrakseri: evrak.seri_no,
  evraksira: evrak.sira_no,
  invoicedate: evrak.evrak_tarihi.replace(' 00:00:00', ''),
  invoicetime: evrak.evrak_saat,
});

const carrier = () => ({ tckn: userText('tckn'), plaka: userText('plaka').toUpperCase() });

const warehouses = (evrak: Printed) => ({
  targetstoragecode: evrak.depoid_hedef,
  sourcestoragecode: evrak.depoid_kaynak,
  targetstoragename: evrak.depoadi_hedef,
  sourcestoragename: evrak.depoadi_kaynak,
});

/**
 * The earlier balance is left a number, whereas the current one is text in the given form. The
 * address is that of the document; builders that want the customer's own must set it after this
 * spread.
 */
const forCustomer = (evrak: Printed, customer: Customer, balanceForm = fixed) => ({
  ...header(evrak),
  customercode: customer.cari_kodu,
  customername: customer.cari_adi,
  address: evrak.cari_adres,
  taxoffice: customer.vergi_dairesi,
  taxnumber: customer.vergi_numarasi,
  cari_bakiye: balanceForm(customer.bakiye, pricePlaces()),
  eski_cari_bakiye: customer.onceki_bakiye,
});

/**
 * Keyed by unknown so that any seri_kaynak can be looked up, a missing one included; trade turns a
 * miss into ''.
 */
const E_DOCUMENTS = new Map<unknown, string>(Object.entries(E_DOCUMENT_NAMES));

/** Which logo of the revenue administration an invoice bears: 2 e-invoice, 1 e-archive, -1 none. */
function faturaTip(evrak: Printed, customer: Customer): number {
  // Returns and everything that isn't an invoice bear no logo.
  if (readAmount(evrak.evrak_turu) !== EVRAK_TURU.FATURA || isReturn(evrak)) return -1;
  // Both sides have to be registered for an e-invoice. If either is not, the user's is_earsiv
  // decides.
  if (userNumber('is_efatura') === 1 && Number(customer.is_efatura) === 1) return 2;
  return userNumber('is_earsiv') === 1 ? 1 : -1;
}

/** What all documents with a customer and lines have. */
const trade = (evrak: Printed, customer: Customer, forms: Forms) => ({
  ...forCustomer(evrak, customer, forms.line),
  ...carrier(),
  ...linesAndTotals(evrak, forms),
  depoadi: evrak.depoadi,
  normal_iade: evrak.normal_iade,
  ettn: evrak.ettn,
  eevrak_tipi: E_DOCUMENTS.get(evrak.seri_kaynak) ?? '',
  fatura_tip: faturaTip(evrak, customer),
});

/**
 * Has to be spread after trade, whose header sets evraksira as it is stored; here it becomes text,
 * 4 turning into '4'.
 */
const numbered = ({ sira_no, edoc_type }: Printed) => ({
  evraksira: String(sira_no),
  edoc_type,
  deposit_prods: [],
});

/** The record of any document with a customer, unless its kind has one of its own. */
export async function getTmpTax(evrak: Printed, account?: Account) {
  const customer = await customerOf(evrak, account);
  // The address is repeated at the end to fall back on the customer's first one when the document
  // has none.
  return {
    ...trade(evrak, customer, FORMS.general),
    ...numbered(evrak),
    ...warehouses(evrak),
    address: evrak.cari_adres || customer.adres,
    evrak_turu: evrak.evrak_turu,
    evrak_tipi: evrak.evrak_turu,
  };
}

/** Also of the sample that designs are shown with. */
export const recordOfSale = (evrak: Printed, customer: Customer) => ({
  ...trade(evrak, customer, FORMS.sale),
  ...numbered(evrak),
});

export const saleRecord: RecordBuilder = async (evrak, account) =>
  recordOfSale(evrak, await customerOf(evrak, account));

/** Of a marketplace sale: what was not picked is left out. Its returns have no paper. */
export const marketplaceRecord: RecordBuilder = async (evrak, account) => {
  // Checked before the customer is read, so a return is refused for this reason even if its
  // customer is gone too.
  if (isReturn(evrak)) {
    throw new PrintRefused('Tanımlanamayan bir hata oluştu ve evrak yazdırılamadı!');
  }
  // A copy, so the caller's document keeps its lines. Filtering comes before trade because totals,
  // unit sums and line fields are all computed from this one list.
  const picked = { ...evrak, stok_listesi: evrak.stok_listesi.filter(({ miktar }) => miktar > 0) };
  return {
    ...trade(picked, await customerOf(evrak, account), FORMS.marketplace),
    ...numbered(evrak),
    marketplace_ordernumber: evrak.sip_no,
  };
};

/**
 * Without a tahsilat the list of payments is empty. The total is computed from the payments
 * themselves and not from the rounded texts above it.
 */
export const collectedSaleRecord: RecordBuilder = async (evrak, account) => {
  const payments = evrak.tahsilat?.islem_listesi ?? [];
  return {
    ...trade(evrak, await customerOf(evrak, account), FORMS.collectedSale),
    tsatis: payments.map(({ cinsi, meblag }) => ({
      tsatis_payments_type: cinsi,
      tsatis_payments_sum: fixed(Number(meblag), 2),
    })),
    tsatis_payments_totalsum: fixed(tahsilatliSatisOdemeToplamGetir(evrak.tahsilat), 2),
  };
};

/**
 * Entries may be in different currencies, each shown in its own, while the total is in TL: 100 USD
 * at 30 and 1.25 TL make '3001.25 TL'. As the total is in TL already, dovizcarpan is 1.
 */
function receipt(evrak: Printed, customer: Customer) {
  const entries = evrak.islem_listesi;
  const total = entries.reduce((sum, entry) => sum + paymentInLira(entry), 0);
  const invoicetotal = `${short(total, 2)} TL`;
  return {
    ...forCustomer(evrak, customer),
    dovizkodu: 'TL',
    dovizcarpan: 1,
    subtotal: '',
    tax1: '',
    tax8: '',
    tax18: '18',
    taxdiscount: '',
    prods: entries.map(({ cinsi, meblag, ...entry }) => ({
      ...entry,
      evrak_cinsi: cinsi,
      meblag: `${short(Number(meblag), 2)} ${entry.doviz_sembol || 'TL'}`,
    })),
    invoicetotal,
    invoicetotaltext: inWords(invoicetotal, 'TL'),
  };
}

export const collectionRecord: RecordBuilder = async (evrak, account) =>
  receipt(evrak, await customerOf(evrak, account));

/**
 * The customer's address replaces the one that receipt took from the document.
 */
export const paymentOutRecord: RecordBuilder = async (evrak, account) => {
  const customer = await customerOf(evrak, account);
  return {
    ...receipt(evrak, customer),
    ...carrier(),
    address: customer.adres,
    evrak_tipi: PRINT_KIND.TEDIYE,
  };
};

/** Name and size of the second unit by stock, which the lines don't tell. */
async function secondUnits({ stok_listesi }: Printed): Promise<Map<string | null, Birim>> {
  // The codes travel as one JSON parameter, so the number of lines can't run into SQLite's limit
  // on parameters. A code that occurs twice does no harm within IN.
  const cards = await db.rows<MasterRow<'STOKLAR'>>(
    `SELECT * FROM ${table('STOKLAR')} WHERE stok_kodu IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(stok_listesi.map(({ stok_kodu }) => stok_kodu))],
  );
  return new Map(
    cards.flatMap((card) => {
      // A card without a second unit gets no entry, and its lines then show blanks.
      const unit = birimlerGetir(card).find(({ pntr }) => pntr === 2);
      return unit ? [[card.stok_kodu, unit]] : [];
    }),
  );
}

/** What all documents between two warehouses have. */
async function betweenWarehouses(evrak: Printed, forms: Forms) {
  // An address that can't be read must not stop the print.
  const target = await db
    .row<{ depo_adres: string | null }>(
      `SELECT depo_adres FROM ${table('DEPOLAR')} WHERE depo_kodu = ?`,
      [evrak.depoid_hedef ?? null],
    )
    .catch(console.error);
  const totals = linesAndTotals(evrak, forms);
  const units = await secondUnits(evrak);
  // A target that is unknown or couldn't be read leaves the address blank.
  return {
    ...header(evrak),
    ...carrier(),
    ...warehouses(evrak),
    ...totals,
    address: target?.depo_adres ?? '',
    depoadi: evrak.depoadi_kaynak ?? '',
    kalemsayisi: evrak.stok_listesi.length,
    prods: evrak.stok_listesi.map(({ stok_kodu, birimadi, birim_katsayi, miktar }, n) => {
      // The quantity goes to the base unit and from there to the second: 100 pieces with a factor
      // of 1, at 20 to a box, are 5. Without a second unit this stays undefined and is printed as
      // ''.
      const second = units.get(stok_kodu);
      const inSecond = second && (miktar * birim_katsayi) / second.katsayi;
      // Index n fits because linesAndTotals maps the same list in the same order. Filtering just
      // one of the two would mix up the lines.
      return {
        ...totals.prods[n],
        prodbirim: birimadi,
        prodbirim2: second?.adi ?? '',
        prodbirim2_hesaplimiktar:
          inSecond === undefined ? '' : fixed(inSecond, userNumber('ondalik_basamak_miktar')),
      };
    }),
  };
}

export const transferRecord: RecordBuilder = (evrak) => betweenWarehouses(evrak, FORMS.transfer);

/**
 * Overrides what the shared part has set: no address, and the warehouse name of the document
 * instead of the source's.
 */
export const plannedTransferRecord: RecordBuilder = async (evrak) => ({
  ...(await betweenWarehouses(evrak, FORMS.branch)),
  address: '',
  depoadi: evrak.depoadi,
});

/**
 * The subtotal is replaced by the goods in TL before discounts, each line at its own rate, whereas
 * linesAndTotals gives it after them.
 */
export const branchOrderRecord: RecordBuilder = async (evrak) => {
  const gross = evrak.stok_listesi.reduce(
    (sum, { fiyat, miktar, doviz_kuru }) => sum + fiyat * miktar * doviz_kuru,
    0,
  );
  return {
    ...(await betweenWarehouses(evrak, FORMS.branch)),
    subtotal: `${short(gross, 2)} TL`,
  };
};
