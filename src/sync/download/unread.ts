import { ceviriGetir } from '../../languages';
import { db } from '../../store/databases';
import { veri_tablo_adi_nwo } from '../../store/tables';
import { texts } from './texts';

/** The downloaded values that can't be used, a line each: the company has to mend them. */
export async function unreadValues(): Promise<string[]> {
  const rows = await db.rows<Record<'kayit' | 'alan' | 'deger', string> & { veri_tipi: number }>(
    'SELECT veri_tipi, kayit, alan, deger FROM OKUNAMAYAN_KAYITLAR ORDER BY veri_tipi, id',
  );
  return rows.map(
    ({ veri_tipi, kayit, alan, deger }) =>
      `${veri_tablo_adi_nwo(veri_tipi)} ${kayit}, ${alan}: ${deger || '-'}`,
  );
}

const SHOWN = 8;

/** What the user reads of them; the empty text when there are none. */
export function unreadText(lines: readonly string[]): string {
  if (lines.length === 0) return '';
  const shown = lines.slice(0, SHOWN).map((line) => `• ${line}`);
  if (lines.length > SHOWN) shown.push(`+ ${lines.length - SHOWN}`);
  return [ceviriGetir(texts.unread), ...shown].join('\n');
}
