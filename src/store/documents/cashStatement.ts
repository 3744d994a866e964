import { formatYYYYMMDD } from '../../base/dates';
import { paymentsTotal } from '../../domain/payments';
import { db } from '../databases';
import { entriesOfDay, VERI_TIPI } from './dailySummary';

/** What went through one cash box today, in TL. */
export interface BoxStatement {
  kasa_kodu: string;
  /** Empty for a box that the company does not have (any more). */
  kasa_adi: string;
  toplam_meblag: number;
  islemler: { cari_adi: string; meblag: number }[];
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
  const veriTipi = tahsilat_mi ? VERI_TIPI.TAHSILAT : VERI_TIPI.TEDIYE;
  // The documents may have been sent and deleted by now.
  const entries = entriesOfDay(formatYYYYMMDD(new Date()))
    .filter((entry) => entry.veriTipi === veriTipi)
    .flatMap(({ cari_adi, islem_listesi = [] }) =>
      islem_listesi.map((payment) => ({ payment, cari_adi })),
    );
  const names = await db.rows<{ kasa_kodu: string; kasa_adi: string | null }>(
    'SELECT kasa_kodu, kasa_adi FROM KASA_TANIMLARI',
  );
  const total = (list: typeof entries) => paymentsTotal(list.map(({ payment }) => payment));
  return grouped(entries, ({ payment }) => payment.kasa).map(([kasa_kodu, ofBox]) => ({
    kasa_kodu,
    kasa_adi: names.find((box) => box.kasa_kodu === kasa_kodu)?.kasa_adi ?? '',
    toplam_meblag: total(ofBox),
    islemler: grouped(ofBox, ({ cari_adi }) => cari_adi).map(([cari_adi, ofCustomer]) => ({
      cari_adi,
      meblag: total(ofCustomer),
    })),
  }));
}
