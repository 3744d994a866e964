import * as v from 'valibot';
import { formatTurkishDateString } from '../../base/dates';
import { asNumber, asText, json } from '../../base/schemas';
import { exact, rounded } from '../../document/totals';
import { O_EVRAK_TIPI } from '../../domain/enums';
import { db } from '../../store/databases';
import { EVRAK_AKTARIM_DURUM } from '../../store/documents/documents';
import { identity, postToBackOffice } from '../request';

// The user waits in front of a dialog.
const TIMEOUT = 60_000;

/** Both days are included: YYYY-MM-DD. */
export interface DateRange {
  baslangic_tarihi: string;
  bitis_tarihi: string;
}

/** A row of a statement, as it is shown and printed. */
export interface StatementRow {
  tarih: string;
  evrak_tipi: string;
  /** Debit or credit. */
  tip: 'B' | 'A';
  tutar: number;
  /** What the customer owes after it. */
  bakiye: number;
}

const BookedRow = v.pipe(
  v.object({
    tarih: asText,
    evrak_tipi: asText,
    islem_tipi: asText,
    borc: asNumber,
    alacak: asNumber,
    bakiye: asNumber,
  }),
  v.transform(({ tarih, evrak_tipi, islem_tipi, borc, alacak, bakiye }): StatementRow => {
    const isDebit = islem_tipi === 'Borç';
    // The server counts credit minus debit.
    const owed = 0 - bakiye;
    return {
      tarih,
      evrak_tipi,
      tip: isDebit ? 'B' : 'A',
      tutar: isDebit ? borc : alacak,
      bakiye: owed,
    };
  }),
);

/** The back office's statement, continued with the documents that wait here. Fails when either can't be read. */
export async function cari_hesap_ekstresi_indir(
  cari_kodu: string,
  range: DateRange,
): Promise<StatementRow[]> {
  const { kullanici_adi, parola, cloudUri } = identity();
  const reply = await postToBackOffice(
    'cari_hesap_ekstresi_indir',
    { kullanici_adi, parola, cari_kodu, ...range, cloudUri },
    { timeout: TIMEOUT },
  );
  const rows = v.parse(v.array(BookedRow), reply === '' ? [] : reply);
  for (const move of await unsentMoves(cari_kodu, range)) {
    const change = move.tip === 'B' ? move.tutar : -move.tutar;
    rows.push({ ...move, bakiye: exact((rows.at(-1)?.bakiye ?? 0) + change) });
  }
  return rows;
}

const Stored = json(
  v.object({
    evrak_tarihi: asText,
    normal_iade: asNumber,
    doviz_kuru: asNumber,
    islem_listesi: v.optional(v.array(v.object({ meblag: asNumber, kur_carpani: asNumber })), []),
  }),
);

type Move = Omit<StatementRow, 'bakiye'>;
type MovesOf = (evrak: v.InferOutput<typeof Stored>, yekun: number) => Omit<Move, 'tarih'>[];

const inMainCurrency = (amount: number, rate: number): number => rounded(amount * (rate || 1), 2);

const invoice =
  (name: string, normal: Move['tip'], returned: Move['tip']): MovesOf =>
  ({ normal_iade, doviz_kuru }, yekun) => [
    {
      evrak_tipi: `*${name} ${normal_iade ? 'İade' : ''} Faturasi`,
      tip: normal_iade ? returned : normal,
      tutar: inMainCurrency(yekun, doviz_kuru),
    },
  ];

const receipt =
  (name: string, tip: Move['tip']): MovesOf =>
  ({ islem_listesi }) =>
    islem_listesi.map(({ meblag, kur_carpani }) => ({
      evrak_tipi: `*${name} Makbuzu`,
      tip,
      tutar: inMainCurrency(meblag, kur_carpani),
    }));

/** In the order in which they follow the server's rows. */
const KINDS: readonly [O_EVRAK_TIPI, MovesOf][] = [
  [O_EVRAK_TIPI.SATIS, invoice('Satış', 'B', 'A')],
  [O_EVRAK_TIPI.PLANLI_SATIS, invoice('Satış', 'B', 'A')],
  [O_EVRAK_TIPI.TAHSILAT, receipt('Tahsilat', 'A')],
  [O_EVRAK_TIPI.TEDIYE, receipt('Tediye', 'B')],
  [O_EVRAK_TIPI.PLANSIZ_MALKABUL, invoice('Alış', 'A', 'B')],
  [O_EVRAK_TIPI.PLANLI_MALKABUL, invoice('Alış', 'A', 'B')],
];

async function unsentMoves(cari_kodu: string, range: DateRange): Promise<Move[]> {
  const rows = await db.rows<{ evrakTipi: string; evrakDetay: string; yekun: number }>(
    `SELECT evrakTipi, evrakDetay, IFNULL(CAST(ozelAlan1 AS REAL), 0) AS yekun FROM doc2
     WHERE evrakAktarimDurum = ? AND IFNULL(evrakCariKodu, evrakDetay ->> 'cari_kodu') = ?
       AND substr(evrakTarih, 1, 10) BETWEEN ? AND ? ORDER BY id`,
    [EVRAK_AKTARIM_DURUM.AKTARILMADI, cari_kodu, range.baslangic_tarihi, range.bitis_tarihi],
  );
  return KINDS.flatMap(([tip, movesOf]) =>
    rows
      .filter(({ evrakTipi }) => evrakTipi === tip)
      .flatMap(({ evrakDetay, yekun }) => {
        const evrak = v.parse(Stored, evrakDetay);
        const tarih = formatTurkishDateString(evrak.evrak_tarihi);
        return movesOf(evrak, yekun).map((move) => ({ tarih, ...move }));
      }),
  );
}
