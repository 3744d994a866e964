import { getlocalstorage, setlocalstorage } from '../../base/storage';
import { ceviriGetir } from '../../languages';
import { db } from '../../store/databases';
import { DB_TABLES } from '../../store/import/dataSets';
import { table, tablo_adi_getir, veri_tablo_adi_nwo } from '../../store/tables';
import { texts } from './texts';

/** The sets whose rows decide a price. */
const PRICES = [
  DB_TABLES.STOK_SATIS_FIYAT_LISTELERI,
  DB_TABLES.SATIS_SARTLARI,
  DB_TABLES.SATINALMA_SARTLARI,
  DB_TABLES.STOK_SON_MALIYET_FIYATLARI,
];

/** Prices in a currency that nobody knows. Its row may come later than they, so nothing is noted of them. */
const withoutCurrency = (veri_tipi: number): string => `
  SELECT * FROM (SELECT ${veri_tipi}, stok_kodu, 'doviz_kur_no', IFNULL(doviz_kur_no, '')
    FROM ${tablo_adi_getir(veri_tipi)} f
    WHERE NOT EXISTS (SELECT 1 FROM ${table('DOVIZ')} WHERE kur_no = f.doviz_kur_no) LIMIT 100)`;

/** The downloaded values that can't be used, a line each: the company has to mend them. */
export async function unreadValues(): Promise<string[]> {
  const rows = await db.rows<Record<'kayit' | 'alan' | 'deger', string> & { veri_tipi: number }>(
    `SELECT * FROM (SELECT veri_tipi, kayit, alan, deger FROM OKUNAMAYAN_KAYITLAR ORDER BY veri_tipi, rowid)
     UNION ALL ${PRICES.map(withoutCurrency).join(' UNION ALL ')}`,
  );
  return rows.map(
    ({ veri_tipi, kayit, alan, deger }) =>
      `${veri_tablo_adi_nwo(veri_tipi)} ${kayit}, ${alan}: ${deger || '-'}`,
  );
}

const TOLD = 'okunamayan_bildirilen';

/** Those that the user has not been told of yet. From now on he has. */
export async function newlyUnread(): Promise<string[]> {
  const lines = await unreadValues();
  const told = getlocalstorage(TOLD).split('\n');
  setlocalstorage(TOLD, lines.join('\n'));
  return lines.filter((line) => !told.includes(line));
}

const SHOWN = 8;

/** What the user reads of them; the empty text when there are none. */
export function unreadText(lines: readonly string[]): string {
  if (lines.length === 0) return '';
  const shown = lines.slice(0, SHOWN).map((line) => `• ${line}`);
  if (lines.length > SHOWN) shown.push(`+ ${lines.length - SHOWN}`);
  return [ceviriGetir(texts.unread), ...shown].join('\n');
}
