import { fixed, grouped } from '../../base/numbers';
import { lineVat, netFiyat, vatRateOf } from '../../document/totals';
import { type Evrak, ISKONTO_NUMBERS, type StokItem } from '../../document/types';

const lineCount = 10;

/** With more lines than this on the last page, short of a full one, the footer gets a page of its own. */
const LINES_ABOVE_FOOTER = 4;

export const money = (value: number, symbol: string): string => `${grouped(value, 2)} ${symbol}`;

export const currencyOf = (evrak: Evrak): string => evrak.doviz_sembol || 'TL';

/** What its own discounts leave of a line, in its currency. */
export const dovizliSatirFiyat = (line: StokItem): number =>
  netFiyat(
    line.fiyat * line.miktar,
    ISKONTO_NUMBERS.map((n) => line[`iskonto_oran${n}`]),
  );

/** A line in its own currency, as its cells read. */
function rowOf(line: StokItem, no: number, evrak: Evrak) {
  const own = (value: number) => money(value, line.doviz_sembol);
  const given = ISKONTO_NUMBERS.filter((n) => line[`iskonto_oran${n}`] > 0);
  const rates = given.map((n) => line[`iskonto_oran${n}`]);
  // Discounts are stored in the document's currency, and all rates lead to TL.
  const discount = given.reduce((sum, n) => sum + (line[`iskonto${n}`] ?? 0), 0);
  return {
    no,
    stok_adi: line.stok_adi,
    miktar: line.miktar,
    birimadi: line.birimadi,
    fiyat: own(line.fiyat),
    iskonto: own((discount * (Number(evrak.doviz_kuru) || 1)) / (line.doviz_kuru || 1)),
    iskonto_oran: `(%${fixed(100 - netFiyat(100, rates), 2)})`,
    kdv: own(lineVat(evrak.ticaret_turu, line.fiyat, line)),
    kdv_oran: `(%${vatRateOf(line) ?? 0})`,
    toplam: own(dovizliSatirFiyat(line)),
    kur: line.doviz_kuru > 1 ? `(Kur: ${money(line.doviz_kuru, 'TL')})` : '',
  };
}

export interface LinePage {
  rows: ReturnType<typeof rowOf>[];
  /** The sums of the lines before this page, and up to its end. */
  devreden: string;
  nakli: string;
}

export function linePages(evrak: Evrak): LinePage[] {
  const pages: LinePage[] = [];
  let sum = 0;
  for (let first = 0; first < evrak.stok_listesi.length; first += lineCount) {
    const lines = evrak.stok_listesi.slice(first, first + lineCount);
    const devreden = money(sum, currencyOf(evrak));
    for (const line of lines) sum += line.satir_fiyati ?? 0;
    pages.push({
      rows: lines.map((line, n) => rowOf(line, first + n + 1, evrak)),
      devreden,
      nakli: money(sum, currencyOf(evrak)),
    });
  }
  return pages;
}

export const footerNextPage = ({ stok_listesi }: Evrak): boolean =>
  stok_listesi.length % lineCount > LINES_ABOVE_FOOTER;

/** The first 200 characters of a note, of which a line break takes five. */
export function shortNote(note: string): string {
  let room = 200;
  return [...note.replaceAll('\r', '')]
    .filter((sign) => {
      room -= sign === '\n' ? 5 : 1;
      return room >= 0;
    })
    .join('');
}
