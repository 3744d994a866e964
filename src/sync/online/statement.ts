import * as v from 'valibot';
import { formatTurkishDateString } from '../../base/dates';
import { exact } from '../../base/rounding';
import { anyList, asNumber, asText, json } from '../../base/schemas';
import { ODEME_CINSI } from '../../domain/enums';
import { FIRMA_CEKI, PaymentEntry, paymentInLira } from '../../domain/payments';
import { type StoredKind, storedKinds } from '../../domain/storedKinds';
import { db } from '../../store/databases';
import { EVRAK_AKTARIM_DURUM, READABLE_DETAIL } from '../../store/documents/row';
import { postToBackOffice, signed } from '../request';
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

async function bookedRows(
  cari_kodu: string,
  { baslangic_tarihi, bitis_tarihi }: DateRange,
): Promise<StatementRow[]> {
  const reply = await postToBackOffice(
    'cari_hesap_ekstresi_indir',
    signed({ cari_kodu, baslangic_tarihi, bitis_tarihi }),
    { timeout: QUERY_TIMEOUT },
  );
  const given = v.parse(anyList, reply === '' ? [] : reply);
  return readable(given, (row) => v.parse(BookedRow, row));
}

/** The back office's statement, continued with the documents that wait here. Fails when either can't be read. */
export async function cari_hesap_ekstresi_indir(
  cari_kodu: string,
  range: DateRange,
): Promise<StatementRow[]> {
  const given = await bookedRows(cari_kodu, range);
  const carried = await unsentBefore(cari_kodu, range.baslangic_tarihi);
  const rows = given.map((row) => ({ ...row, bakiye: exact(row.bakiye - carried) }));
  if (carried !== 0) {
    rows.unshift({
      ...sidesOf(carried),
      tarih: formatTurkishDateString(range.baslangic_tarihi),
      evrak_tipi: '*Devir',
      evrak_cinsi: '',
      evrak_seri: '',
      evrak_sira: '',
      aciklama: '',
      bakiye: -carried,
    });
  }
  for (const move of await unsentMoves(cari_kodu, range, rows)) {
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
    islem_listesi: v.optional(v.array(PaymentEntry), []),
  }),
);

type Move = Omit<StatementRow, 'bakiye'>;
const PAYMENT_NAMES: Readonly<Record<number, string>> = {
  [ODEME_CINSI.Nakit]: 'Nakit',
  [ODEME_CINSI.Çek]: 'Müşteri Çeki',
  [ODEME_CINSI.Senet]: 'Senet',
  [FIRMA_CEKI]: 'Firma Çeki',
  [ODEME_CINSI['Havale Sözü']]: 'Havale',
  [ODEME_CINSI['Kredi Kartı']]: 'Kredi Kartı',
};

/** The rows of a document that has added `moved` to what its customer owes. */
function movesOf(
  evrak: v.InferOutput<typeof Stored>,
  moved: number,
  { invoice, payments }: NonNullable<StoredKind['statement']>,
) {
  const { normal_iade, ticaret_turu, aciklama, islem_listesi } = evrak;
  // What is paid with an invoice comes in.
  const sign = invoice ? -1 : Math.sign(moved);
  const rows = !payments
    ? []
    : islem_listesi.map((entry) => ({
        evrak_tipi: `*${payments} Makbuzu`,
        evrak_cinsi: PAYMENT_NAMES[entry.cinsi] ?? '',
        aciklama: '',
        change: sign * paymentInLira(entry),
      }));
  // A dispatch note is on no account yet.
  const invoiced = exact(rows.reduce((rest, { change }) => rest - change, moved));
  if (invoice && invoiced !== 0) {
    rows.unshift({
      evrak_tipi: `*${invoice} ${normal_iade ? 'İade' : ''} Faturasi`,
      evrak_cinsi: `${ticaret_turu === 1 ? 'Perakende' : 'Toptan'} Fatura`,
      aciklama,
      change: invoiced,
    });
  }
  return rows;
}

/** Two kinds may have the same number, but hardly on the same side of the account. */
const entryOf = ({ evrak_seri, evrak_sira, islem_tipi }: Move): string =>
  JSON.stringify([evrak_seri, Number(evrak_sira), islem_tipi === 'Borç']);

/** What the device tells of a change in what the customer owes. */
const sidesOf = (change: number) => ({
  __type: 'cihazdanGirilenEvrak',
  islem_tipi: change > 0 ? 'Borç' : 'Alacak',
  borc: Math.max(change, 0),
  alacak: Math.max(-change, 0),
});

/** Takes the customer first, then what his documents' days are held against. */
const HIS_DOCUMENTS = `FROM doc2
  WHERE IFNULL(evrakCariKodu, ${READABLE_DETAIL} ->> 'cari_kodu') = ? AND substr(evrakTarih, 1, 10)`;

/** By how much the documents from before a day that wait here have raised what the customer owes. */
async function unsentBefore(cari_kodu: string, day: string): Promise<number> {
  const { AKTARILDI, BEKLIYOR } = EVRAK_AKTARIM_DURUM;
  const earlier = await db.row<DateRange & { durum: number | null }>(
    `SELECT MIN(substr(evrakTarih, 1, 10)) AS baslangic_tarihi,
       MAX(substr(evrakTarih, 1, 10)) AS bitis_tarihi, MAX(evrakAktarimDurum) AS durum
     ${HIS_DOCUMENTS} < ? AND evrakAktarimDurum <> ?`,
    [cari_kodu, day, AKTARILDI],
  );
  if (!earlier || earlier.durum === null) return 0;
  // The balance that the server carries over doesn't tell which documents it has.
  const booked = earlier.durum === BEKLIYOR ? await bookedRows(cari_kodu, earlier) : [];
  const moves = await unsentMoves(cari_kodu, earlier, booked);
  return exact(moves.reduce((sum, { borc, alacak }) => sum + borc - alacak, 0));
}

async function unsentMoves(
  cari_kodu: string,
  range: DateRange,
  given: readonly StatementRow[],
): Promise<Move[]> {
  // What went up without an answer may be booked.
  const booked = new Set(given.filter(({ evrak_sira }) => evrak_sira !== '').map(entryOf));
  const rows = await db.rows<{ evrakTipi: string; detay: string; cariHareket: number }>(
    `SELECT evrakTipi, IFNULL(evrakDetay -> 'satis', evrakDetay) AS detay, cariHareket
     ${HIS_DOCUMENTS} BETWEEN ? AND ? AND evrakAktarimDurum <> ? ORDER BY id`,
    [cari_kodu, range.baslangic_tarihi, range.bitis_tarihi, EVRAK_AKTARIM_DURUM.AKTARILDI],
  );
  // They follow the server's rows kind by kind.
  return [...storedKinds.values()].flatMap(({ tip, statement }) => {
    if (!statement) return [];
    return rows
      .filter(({ evrakTipi }) => evrakTipi === tip)
      .flatMap(({ detay, cariHareket }) => {
        const evrak = v.parse(Stored, detay);
        const moves = movesOf(evrak, cariHareket, statement).map(({ change, ...move }) => ({
          ...sidesOf(change),
          tarih: formatTurkishDateString(evrak.evrak_tarihi),
          evrak_seri: evrak.seri_no,
          evrak_sira: evrak.sira_no,
          ...move,
        }));
        return moves[0] && booked.has(entryOf(moves[0])) ? [] : moves;
      });
  });
}
