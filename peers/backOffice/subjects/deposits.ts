/*
 * Answers how many returnable containers a customer received and gave back. Two sources feed it:
 * invented deliveries from before the terminals, and the sales documents in the journal. Both are
 * brought to the same shape and then summed by barcode, and by date if the terminal asks for that.
 * Nothing is stored between calls, so a sale counts as soon as the journal has it.
 */
import { isRecord } from '../../../src/base/payload';
import { O_EVRAK_TIPI } from '../../../src/domain/enums';
import { type Books, timeText } from '../books';
import { createChance } from '../data/numbers';
import type { Received } from '../journal';
import { listMethod, type Office, type Subject } from '../subject';
import type { Json } from '../values';

/**
 * The stok_cins_id that marks a container, both on stock cards and on document lines.
 */
const CONTAINER = -5;
const SALES: readonly string[] = [O_EVRAK_TIPI.SATIS, O_EVRAK_TIPI.PLANLI_SATIS];
const DAY = 86_400_000;
/** How many days ago each delivery was. */
const DELIVERIES = [45, 31, 17, 3];

/**
 * One movement or a sum of several. Both amounts are kept positive: depozito_giden went out to the
 * customer, depozito_gelen came back.
 */
interface Move {
  stok_barkod: string;
  evrak_tarihi: string;
  stok_adi: string;
  stok_kodu: string;
  depozito_giden: number;
  depozito_gelen: number;
}

/** Deliveries of before the terminals: each takes most of the empties of the one before. */
function earlier(books: Books, cari_kodu: string): Move[] {
  const cari = books.find('CARI_HESAPLAR', cari_kodu);
  if (!cari) return [];
  // The customer's id feeds the chance, so the figures hang on the customer and not on the moment
  // of asking. Only the dates move along with today.
  const chance = createChance(Number(cari.id));
  // If an item has several barcodes, the last one wins, as later entries overwrite earlier ones in
  // a Map.
  const barcodes = new Map(
    books.since('BARKOD_TANIMLARI', '').map((row) => [row.stok_kodu, String(row.bar_kodu)]),
  );
  return books
    .since('STOKLAR', '')
    .filter(({ stok_cins_id }) => stok_cins_id === CONTAINER)
    .filter((_, i) => chance(0, i) < 0.6)
    .flatMap(({ stok_kodu, stok_adi }, i) => {
      let held = 0;
      return DELIVERIES.map((days, visit) => {
        // Between 60 and 100 per cent of what is held comes back, rounded down. At the first visit
        // nothing is held, so 0 return. If chance were 0.5 throughout, 7 would go out, and at the
        // next visit floor(7 × 0.8) = 5 would come back.
        const depozito_gelen = Math.floor(held * (0.6 + 0.4 * chance(visit + 1, i)));
        const depozito_giden = 2 + Math.floor(10 * chance(visit + 10, i));
        // Must follow both amounts, since the next visit's returns are reckoned from this balance.
        held += depozito_giden - depozito_gelen;
        return {
          stok_barkod: barcodes.get(stok_kodu) ?? '',
          evrak_tarihi: timeText(new Date(Date.now() - days * DAY)).slice(0, 10),
          stok_adi: String(stok_adi),
          stok_kodu: String(stok_kodu),
          depozito_giden,
          depozito_gelen,
        };
      });
    });
}

/** What the sales that terminals have sent did. */
function sold(received: readonly Received[], cari_kodu: string): Move[] {
  return received
    .filter(({ tip }) => SALES.includes(tip))
    .map(({ evrak }) => evrak)
    .filter((evrak) => evrak.cari_kodu === cari_kodu && Array.isArray(evrak.stok_listesi))
    .flatMap((evrak) =>
      (evrak.stok_listesi as unknown[])
        .filter(isRecord)
        .filter((line) => Number(line.stok_cins_id) === CONTAINER)
        .map((line) => {
          const miktar = Number(line.miktar);
          // Goods come back on a line with a negative amount or in a document marked as a return.
          // An amount of -3 gives 3 back and 0 out; 5 in a plain sale gives 5 out and 0 back.
          const comesBack = miktar < 0 || Number(evrak.normal_iade) !== 0;
          return {
            stok_barkod: String(line.barkod),
            evrak_tarihi: String(evrak.evrak_tarihi).slice(0, 10),
            stok_adi: String(line.stok_adi),
            stok_kodu: String(line.stok_kodu),
            depozito_giden: comesBack ? 0 : miktar,
            depozito_gelen: comesBack ? Math.abs(miktar) : 0,
          };
        }),
    );
}

/** The containers that a customer got and gave back: one row each, or one for each date. */
function history(books: Books, received: readonly Received[], body: Json): Move[] {
  const sums = new Map<string, Move>();
  const cari_kodu = String(body.cari_kodu);
  for (const move of [...earlier(books, cari_kodu), ...sold(received, cari_kodu)]) {
    // An empty date puts all dates under one key and also goes into the row that is sent.
    const evrak_tarihi = body.is_tarih_bazli === true ? move.evrak_tarihi : '';
    const key = `${move.stok_barkod}|${evrak_tarihi}`;
    const sum = sums.get(key);
    if (!sum) {
      // Copied, as the sum is added to in place. Name and stock code stay those of the first move
      // under this key.
      sums.set(key, { ...move, evrak_tarihi });
      continue;
    }
    sum.depozito_giden += move.depozito_giden;
    sum.depozito_gelen += move.depozito_gelen;
  }
  return [...sums.values()];
}

export function deposits({ books, journal }: Office) {
  return {
    methods: {
      cari_stok_bakiyesi_indir: listMethod(({ body }) => history(books, journal.received(), body)),
    },
  } satisfies Subject;
}
