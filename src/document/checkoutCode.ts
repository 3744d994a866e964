import { exact } from '../base/rounding';
import { userNumber, userText } from '../domain/user';
import type { StokItem } from './types';
import { withWeight } from './weighedBarcodes';

/* The picked lines as one code, from which a till rings them up. */

export type Line = Pick<StokItem, 'barkod' | 'miktar' | 'fiyat'>;

interface Group extends Line {
  /** Its barcode carries its quantity. */
  isWeighed?: true;
}

const QR_TIP = { STANDART: 0, TOSHIBA: 2 } as const;

function groupsOf(lines: readonly Line[]): Group[] {
  // Keys that are small whole numbers come first and ascend, the others keep their order.
  const byBarcode: Record<string, Line> = Object.create(null);
  for (const { barkod, miktar, fiyat } of lines.filter((line) => line.miktar > 0)) {
    const first = byBarcode[barkod] ?? { barkod, miktar: 0, fiyat: exact(fiyat) };
    byBarcode[barkod] = { ...first, miktar: exact(first.miktar + miktar) };
  }
  const plain: Group[] = [];
  const weighed: Group[] = [];
  for (const group of Object.values(byBarcode)) {
    const barkod = withWeight(group.barkod, group.miktar);
    if (barkod) weighed.push({ ...group, barkod, isWeighed: true });
    else plain.push(group);
  }
  return [...plain, ...weighed];
}

function forEnpos(groups: readonly Group[]): string {
  const written = (value: number) => String(value).replace('.', 'K');
  const items = groups.map(
    ({ barkod, miktar, fiyat }) => `U${barkod}A${written(miktar)}F${written(fiyat)}`,
  );
  const paymentKey = userText('qr_enpos_odemetus_pazaryeri_satis');
  return `321Q${items.join('')}${paymentKey && `P0T${paymentKey}`}`;
}

/** The text of the code, in the layout of the user's tills. */
export function generateOrderString(stok_listesi: readonly Line[]): string {
  const groups = groupsOf(stok_listesi);
  const layout = userNumber('qr_tip_pazaryeri_satis');
  if (layout !== QR_TIP.STANDART && layout !== QR_TIP.TOSHIBA) return forEnpos(groups);

  const withQuantities =
    layout === QR_TIP.STANDART && userNumber('qr_miktar_toplu_pazaryeri_satis') === 1;
  const symbol = userText('qr_barmik_sembol_pazaryeri_satis');
  return groups
    .flatMap(({ barkod, miktar, isWeighed }) => {
      const count = isWeighed ? 1 : miktar;
      return withQuantities
        ? `${barkod}${symbol}${count}`
        : Array.from({ length: Math.ceil(count) }, () => barkod);
    })
    .join('\r\n');
}
