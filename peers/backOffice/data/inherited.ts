import type { MasterTable } from '../../../src/store/schema/masterSchema';
import { withComma } from '../values';
import type { AnyRow } from './rows';

/*
 * What twenty years and three programs have left in the wholesaler's data: the same values in other
 * spellings, and a few that nobody can use. The books have them in order; only terminals get them so.
 */

type Value = AnyRow[string];
const thousands = (value: Value) =>
  Number(value).toLocaleString('tr-TR', { minimumFractionDigits: 2, maximumFractionDigits: 2 });
const capitalised = (value: Value) => (String(value) === 'true' ? 'True' : 'False');
const asNumber = (value: Value) => Number(String(value) === 'true');
const dayFirst = (value: Value) => String(value).slice(0, 10).split('-').reverse().join('.');
const blankBehind = (value: Value) => `${value} `;
const small = (value: Value) => String(value).toLowerCase();

type Spelling = Record<string, (value: Value) => Value>;

/** By the id of a row, or where it has none by its place in the table. */
const SPELLINGS: { [T in MasterTable]?: Record<number, Spelling> } = {
  DOVIZ: { 2: { carpan: withComma } },
  FIYAT_TANIMLARI: { 1: { default_fiyat: asNumber }, 2: { default_fiyat: capitalised } },
  STOKLAR: {
    2: {
      birim2_adi: (value) => `${small(value)} `,
      birim2_katsayi: (value) => `${value},0`,
      iskonto_yapilamaz: asNumber,
    },
    // No pallet of the one can be sold, and nothing of the other.
    302: { birim3_katsayi: () => null },
    303: { toptan_kdv: () => 77, perakende_kdv: () => 77 },
  },
  BARKOD_TANIMLARI: { 2: { bar_kodu: blankBehind }, 3: { stok_kodu: blankBehind } },
  STOK_SATIS_FIYAT_LISTELERI: {
    1: { fiyat: withComma, kdv_dahil: (value) => (String(value) === 'true' ? 'Evet' : 'Hayır') },
    2: { stok_kodu: blankBehind },
    // Whoever sells 010200305 is told that it has no price.
    1218: { fiyat: () => 'sorunuz' },
  },
  SATIS_SARTLARI: {
    1: { basla_tarih: dayFirst, bitis_tarih: dayFirst, isk1: (value) => `${value},0` },
    2: { cari_kodu: small, fiyat: withComma },
  },
  CARI_HESAPLAR: { 2: { risklimiti: thousands, cari_cari_kilitli_flg: asNumber } },
  CARI_HESAP_ADRESLERI: { 1: { cari_kodu: blankBehind } },
  stok_miktar: { 1: { miktar: thousands, stokkodu: blankBehind } },
};

/** Rows that are of no use to anybody. The customer of the agreement gets no price for its item either. */
const USELESS: { [T in MasterTable]?: AnyRow } = {
  DOVIZ: {
    id: 4,
    kur_no: 4,
    sembol: 'GBP',
    kur_adi: 'İngiliz Sterlini',
    ana_doviz: 0,
    carpan: null,
  },
  STOK_SATIS_FIYAT_LISTELERI: { id: 'yok', sira_no: 1, depo_kodu: '1', fiyat: -5, doviz_kur_no: 1 },
  SATIS_SARTLARI: {
    id: 1_000_000,
    stok_kodu: '010200306',
    depo_kodu: '1',
    fiyat: 1,
    bitis_tarih: 'süresiz',
  },
};

/** What the first customer's statement begins with. */
export const UNREADABLE_MOVE = {
  evrak_tipi: 'Açılış Fişi',
  islem_tipi: 'Borç',
  borc: '1.2O5,00',
  alacak: 0,
  bakiye: 0,
};

/** The rows of a table as they are sent; with the whole table come the useless ones. */
export function asInherited(table: MasterTable, rows: AnyRow[], isWhole: boolean): AnyRow[] {
  const sent = rows.map((row, place) => {
    const id = Number(row.id ?? (isWhole ? place + 1 : 0));
    const spelling = SPELLINGS[table]?.[id] ?? {};
    const written = Object.entries(spelling).map(([it, write]) => [it, write(row[it] ?? null)]);
    return written.length > 0 ? { ...row, ...Object.fromEntries(written) } : row;
  });
  const useless = USELESS[table];
  if (useless && isWhole && rows.length > 0) sent.push({ ...rows[0], ...useless });
  return sent;
}
