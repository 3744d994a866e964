import * as v from 'valibot';
import { formatYYYYMMDD } from '../../base/dates';
import { toDecimal } from '../../base/numbers';
import { asText, json, read } from '../../base/schemas';
import { O_EVRAK_TIPI, ODEME_CINSI } from '../../domain/enums';
import { PaymentEntry, paymentsTotal } from '../../domain/payments';
import { userNumber } from '../../domain/user';
import { db } from '../databases';

/** What went through one cash box today, in TL. */
export interface BoxStatement {
  kasa_kodu: string;
  /** Empty for a box that the company does not have (any more). */
  kasa_adi: string;
  toplam_meblag: number;
  islemler: { cari_adi: string; meblag: number }[];
}

const Receipt = json(v.object({ cari_adi: asText, islem_listesi: v.array(PaymentEntry) }));

/** Of a sale with collection only these count. */
const COLLECTED_WITH_SALE: readonly number[] = [
  ODEME_CINSI.Nakit,
  ODEME_CINSI.Senet,
  ODEME_CINSI['Havale Sözü'],
  ODEME_CINSI['Kredi Kartı'],
];

/** The entries of today's documents of a type; `path` leads to the receipt in a stored document. */
async function todaysEntries(tip: O_EVRAK_TIPI, path = '$') {
  const rows = await db.rows<{ receipt: unknown }>(
    `SELECT json_extract(evrakDetay, ?) AS receipt FROM doc2
     WHERE evrakTipi = ? AND substr(evrakTarih, 1, 10) = ? AND json_valid(evrakDetay) ORDER BY id`,
    [path, tip, formatYYYYMMDD(new Date())],
  );
  return rows.flatMap((row) => {
    const receipt = read(Receipt, row.receipt);
    return receipt?.islem_listesi.map((entry) => ({ entry, cari_adi: receipt.cari_adi })) ?? [];
  });
}

async function todaysCollections() {
  const withSales = await todaysEntries(O_EVRAK_TIPI.TAHSILATLI_SATIS, '$.tahsilat');
  return [
    ...withSales.filter(({ entry }) => COLLECTED_WITH_SALE.includes(entry.cinsi)),
    ...(await todaysEntries(O_EVRAK_TIPI.TAHSILAT)),
  ];
}

/** Groups in the order of an object's keys: whole numbers rising, then the others as they were met. */
function grouped<Item>(items: readonly Item[], key: (item: Item) => string): [string, Item[]][] {
  const groups: Record<string, Item[]> = Object.create(null);
  for (const item of items) {
    const group = groups[key(item)] ?? [];
    group.push(item);
    groups[key(item)] = group;
  }
  return Object.entries(groups);
}

/** Today's collections, or payments out, by cash box and customer. */
export async function cashStatement(tahsilat_mi: boolean): Promise<BoxStatement[]> {
  const entries = await (tahsilat_mi ? todaysCollections() : todaysEntries(O_EVRAK_TIPI.TEDIYE));
  const names = await db.rows<{ kasa_kodu: string; kasa_adi: string | null }>(
    'SELECT kasa_kodu, kasa_adi FROM KASA_TANIMLARI',
  );
  const rounded = (amount: number) => toDecimal(amount, userNumber('ondalik_basamak_fiyat'));
  return grouped(entries, ({ entry }) => entry.kasa).map(([kasa_kodu, ofBox]) => {
    const islemler = grouped(ofBox, ({ cari_adi }) => cari_adi).map(([cari_adi, ofCustomer]) => ({
      cari_adi,
      meblag: rounded(paymentsTotal(ofCustomer.map(({ entry }) => entry))),
    }));
    return {
      kasa_kodu,
      kasa_adi: names.find((box) => box.kasa_kodu === kasa_kodu)?.kasa_adi ?? '',
      // Of the rounded amounts, so that the lines on the screen add up.
      toplam_meblag: rounded(islemler.reduce((sum, { meblag }) => sum + meblag, 0)),
      islemler,
    };
  });
}
