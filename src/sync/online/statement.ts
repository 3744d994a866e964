import * as v from 'valibot';
import { formatTurkishDateString } from '../../base/dates';
import { anyList, asNumber, asText, json } from '../../base/schemas';
import { exact, rounded } from '../../document/totals';
import { ODEME_CINSI } from '../../domain/enums';
import { FIRMA_CEKI } from '../../domain/payments';
import { type Side, type StoredKind, storedKinds } from '../../domain/storedKinds';
import { db } from '../../store/databases';
import { EVRAK_AKTARIM_DURUM } from '../../store/documents/row';
import { identity, postToBackOffice } from '../request';
import { readable } from './readable';
import { QUERY_TIMEOUT } from './rows';

/** Both days are included: YYYY-MM-DD. */
export interface DateRange {
  baslangic_tarihi: string;
  bitis_tarihi: string;
}

const BookedRow = v.object({
  __type: asText,
  tarih: asText,
  evrak_tipi: asText,
  evrak_cinsi: asText,
  evrak_seri: asText,
  evrak_sira: asText,
  aciklama: asText,
  /** Whatever is not "Borç" is a credit. */
  islem_tipi: asText,
  borc: asNumber,
  alacak: asNumber,
  /** After this row, credit minus debit: negative while the customer owes. */
  bakiye: asNumber,
});
export type StatementRow = v.InferOutput<typeof BookedRow>;

/** The back office's statement, continued with the documents that wait here. Fails when either can't be read. */
export async function cari_hesap_ekstresi_indir(
  cari_kodu: string,
  range: DateRange,
): Promise<StatementRow[]> {
  const { kullanici_adi, parola, cloudUri } = identity();
  const reply = await postToBackOffice(
    'cari_hesap_ekstresi_indir',
    { kullanici_adi, parola, cari_kodu, ...range, cloudUri },
    { timeout: QUERY_TIMEOUT },
  );
  const given = v.parse(anyList, reply === '' ? [] : reply);
  const rows = readable(given, (row) => v.parse(BookedRow, row));
  for (const move of await unsentMoves(cari_kodu, range)) {
    rows.push({ ...move, bakiye: exact((rows.at(-1)?.bakiye ?? 0) + move.alacak - move.borc) });
  }
  return rows;
}

const Stored = json(
  v.object({
    evrak_tarihi: asText,
    seri_no: asText,
    sira_no: asText,
    aciklama: asText,
    normal_iade: asNumber,
    ticaret_turu: asNumber,
    doviz_kuru: asNumber,
    islem_listesi: v.optional(
      v.array(v.object({ cinsi: asNumber, meblag: asNumber, kur_carpani: asNumber })),
      [],
    ),
  }),
);

type Move = Omit<StatementRow, 'bakiye'>;
type MovesOf = (
  evrak: v.InferOutput<typeof Stored>,
  yekun: number,
  shown: { name: string; side: Side },
) => Omit<Move, '__type' | 'tarih' | 'evrak_seri' | 'evrak_sira'>[];

const OTHER_SIDE = { Borç: 'Alacak', Alacak: 'Borç' } as const;

/** An amount on its side, in the main currency. */
function booked(islem_tipi: Side, amount: number, rate: number) {
  const tutar = rounded(amount * (rate || 1), 2);
  return { islem_tipi, borc: 0, alacak: 0, [islem_tipi === 'Borç' ? 'borc' : 'alacak']: tutar };
}

const PAYMENT_NAMES: Readonly<Record<number, string>> = {
  [ODEME_CINSI.Nakit]: 'Nakit',
  [ODEME_CINSI.Çek]: 'Müşteri Çeki',
  [ODEME_CINSI.Senet]: 'Senet',
  [FIRMA_CEKI]: 'Firma Çeki',
  [ODEME_CINSI['Havale Sözü']]: 'Havale',
  [ODEME_CINSI['Kredi Kartı']]: 'Kredi Kartı',
};

const movesOf: Record<NonNullable<StoredKind['statement']>['rows'], MovesOf> = {
  invoice: ({ normal_iade, ticaret_turu, aciklama, doviz_kuru }, yekun, { name, side }) => [
    {
      evrak_tipi: `*${name} ${normal_iade ? 'İade' : ''} Faturasi`,
      evrak_cinsi: `${ticaret_turu === 1 ? 'Perakende' : 'Toptan'} Fatura`,
      aciklama,
      ...booked(normal_iade ? OTHER_SIDE[side] : side, yekun, doviz_kuru),
    },
  ],
  payments: ({ islem_listesi }, _yekun, { name, side }) =>
    islem_listesi.map(({ cinsi, meblag, kur_carpani }) => ({
      evrak_tipi: `*${name} Makbuzu`,
      evrak_cinsi: PAYMENT_NAMES[cinsi] ?? '',
      aciklama: '',
      ...booked(side, meblag, kur_carpani),
    })),
};

async function unsentMoves(cari_kodu: string, range: DateRange): Promise<Move[]> {
  const rows = await db.rows<{ evrakTipi: string; evrakDetay: string; yekun: number }>(
    `SELECT evrakTipi, evrakDetay, IFNULL(CAST(ozelAlan1 AS REAL), 0) AS yekun FROM doc2
     WHERE evrakAktarimDurum = ? AND IFNULL(evrakCariKodu, evrakDetay ->> 'cari_kodu') = ?
       AND substr(evrakTarih, 1, 10) BETWEEN ? AND ? ORDER BY id`,
    [EVRAK_AKTARIM_DURUM.AKTARILMADI, cari_kodu, range.baslangic_tarihi, range.bitis_tarihi],
  );
  // They follow the server's rows kind by kind.
  return [...storedKinds.values()].flatMap(({ tip, statement }) => {
    if (!statement) return [];
    return rows
      .filter(({ evrakTipi }) => evrakTipi === tip)
      .flatMap(({ evrakDetay, yekun }) => {
        const evrak = v.parse(Stored, evrakDetay);
        return movesOf[statement.rows](evrak, yekun, statement).map((move) => ({
          __type: 'cihazdanGirilenEvrak',
          tarih: formatTurkishDateString(evrak.evrak_tarihi),
          evrak_seri: evrak.seri_no,
          evrak_sira: evrak.sira_no,
          ...move,
        }));
      });
  });
}
