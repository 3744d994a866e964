import * as v from 'valibot';
import { exact } from '../../base/rounding';
import { anyList, asNumber, asText, json } from '../../base/schemas';
import { containerKey, depozitoHareketleri } from '../../document/sale';
import { typesWhere } from '../../domain/storedKinds';
import { db } from '../../store/databases';
import { EVRAK_AKTARIM_DURUM, marks } from '../../store/documents/row';
import { postToBackOffice, signed } from '../request';
import { readable } from './readable';

// The user waits in front of a dialog, or for a sale to be completed.
const TIMEOUT = 60_000;

/** Returnable containers of one kind: how many a customer has got, and how many have come back. */
export interface DepozitoHareket {
  stok_barkod: string;
  stok_adi: string;
  stok_kodu: string;
  depozito_giden: number;
  depozito_gelen: number;
}

/** The same for one date, with what the customer holds after it. */
export interface TarihliDepozitoHareket extends DepozitoHareket {
  evrak_tarihi: string;
  depozito_degisim: number;
  depozito_bakiye: number;
}

type Move = DepozitoHareket & { evrak_tarihi: string };

/**
 * What a customer holds of the company's containers: the history at the back office, and the sales that it
 * does not have yet. Fails when either can't be read.
 */
export function cari_stok_bakiyesi_indir(
  cari_kodu: string,
  is_tarih_bazli: true,
): Promise<TarihliDepozitoHareket[]>;
export function cari_stok_bakiyesi_indir(
  cari_kodu: string,
  is_tarih_bazli: false,
): Promise<DepozitoHareket[]>;
export async function cari_stok_bakiyesi_indir(
  cari_kodu: string,
  is_tarih_bazli: boolean,
): Promise<DepozitoHareket[]> {
  const moves = [
    ...(await unsentMoves(cari_kodu)),
    ...(await bookedMoves(cari_kodu, is_tarih_bazli)),
  ];
  // By barcode, then by date. Object keys that are small integers come first, in ascending order.
  const sums: Record<string, Record<string, Move>> = Object.create(null);
  const barcodes = new Map<string, string>();
  for (const move of moves) {
    const { depozito_giden, depozito_gelen } = move;
    const key = containerKey(move.stok_barkod);
    const stok_barkod = barcodes.get(key) ?? move.stok_barkod;
    barcodes.set(key, stok_barkod);
    const date = is_tarih_bazli ? move.evrak_tarihi : '';
    sums[stok_barkod] ??= Object.create(null) as Record<string, Move>;
    const dates = sums[stok_barkod];
    const sum = dates[date] ?? { ...move, stok_barkod, depozito_giden: 0, depozito_gelen: 0 };
    dates[date] = {
      ...sum,
      depozito_giden: exact(sum.depozito_giden + depozito_giden),
      depozito_gelen: exact(sum.depozito_gelen + depozito_gelen),
    };
  }
  return Object.values(sums).flatMap((dates) => {
    let depozito_bakiye = 0;
    return Object.keys(dates)
      .sort()
      .map((date) => {
        const { evrak_tarihi, ...sum } = dates[date] as Move;
        if (!is_tarih_bazli) return sum;
        const depozito_degisim = exact(sum.depozito_giden - sum.depozito_gelen);
        depozito_bakiye = exact(depozito_bakiye + depozito_degisim);
        return { ...sum, evrak_tarihi, depozito_degisim, depozito_bakiye };
      });
  });
}

const StoredSale = json(
  v.object({
    evrak_tarihi: asText,
    normal_iade: asNumber,
    stok_listesi: v.array(
      v.object({
        stok_cins_id: asNumber,
        miktar: asNumber,
        barkod: asText,
        stok_adi: asText,
        stok_kodu: asText,
      }),
    ),
  }),
);

async function unsentMoves(cari_kodu: string): Promise<Move[]> {
  const types = typesWhere(({ movesContainers }) => movesContainers);
  const rows = await db.rows<{ evrakDetay: string }>(
    `SELECT evrakDetay FROM doc2
     WHERE evrakCariKodu = ? AND evrakTipi IN (${marks(types)}) AND evrakAktarimDurum <> ? ORDER BY id`,
    [cari_kodu, ...types, EVRAK_AKTARIM_DURUM.AKTARILDI],
  );
  return rows.flatMap(({ evrakDetay }) => {
    const evrak = v.parse(StoredSale, evrakDetay);
    return depozitoHareketleri(evrak).map(({ line, giden, gelen }) => ({
      stok_barkod: line.barkod,
      evrak_tarihi: evrak.evrak_tarihi.replace(' 00:00:00', ''),
      stok_adi: line.stok_adi,
      stok_kodu: line.stok_kodu,
      depozito_giden: giden,
      depozito_gelen: gelen,
    }));
  });
}

const BookedMove = v.object({
  stok_barkod: asText,
  evrak_tarihi: asText,
  stok_adi: asText,
  stok_kodu: asText,
  depozito_giden: asNumber,
  depozito_gelen: asNumber,
});

async function bookedMoves(cari_kodu: string, is_tarih_bazli: boolean): Promise<Move[]> {
  const reply = await postToBackOffice(
    'cari_stok_bakiyesi_indir',
    signed({ cari_kodu, is_tarih_bazli }),
    { timeout: TIMEOUT },
  );
  return readable(v.parse(anyList, reply), (row) => v.parse(BookedMove, row));
}
