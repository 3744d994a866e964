import { formatYYYYMMDDTIME } from '../../base/dates';
import type { Numeral } from '../../base/numbers';
import { userText } from '../../domain/user';
import type { Runner } from '../../platform/database';
import { db } from '../databases';
import { insertDeviceRow } from '../deviceRow';
import { nextNumber, usedNumber } from '../documents/counters';
import { recode } from '../documents/recode';
import { isAnothers, isDisputed, NEW_ITEMS, unsentCardOf } from '../queues/newCards';
import { dequeue, enqueue, type QueueRecord, queued } from '../queues/queue';
import { queues } from '../queues/queues';
import { cachedData } from '../referenceCache';
import type { MasterRow } from '../schema/masterSchema';
import { reindex } from '../search/searchIndex';
import { table } from '../tables';
import { type BarcodeRefusal, insertBarcode } from './barcodes';

export const SLOTS = [1, 2, 3, 4] as const;
export type Slot = (typeof SLOTS)[number];

/** A stock card as the queues carry it. Unit factors are positive here. */
export type CardRecord = Record<`birim${Slot}_adi`, string> &
  Record<`birim${Slot}_katsayi`, Numeral> & {
    stok_kodu: string;
    stok_adi: string;
    stok_ana_grup_kodu?: string;
    stok_alt_grup_kodu?: string;
    doviz_kur_no: string;
    fiyat: Numeral;
    perakende_kdv: string;
    toptan_kdv: string;
    iskonto_yapilamaz?: string;
    iskd: Numeral;
    barkod?: string;
    sube_miktar?: number;
    sube_maliyet_fiyat?: number;
  };

const QUICK_KEY = 'seri_yeni_stok';

export const stockCardOf = (
  stok_kodu: string,
  from: Runner = db,
): Promise<MasterRow<'STOKLAR'> | undefined> =>
  from.row(`SELECT * FROM ${table('STOKLAR')} WHERE stok_kodu = ?`, [stok_kodu]);

/** The price row that the edit form shows and changes. */
export const shownPriceOf = (
  stok_kodu: string,
  from: Runner = db,
): Promise<{ place: number; fiyat: number | null; doviz_kur_no: number | null } | undefined> =>
  from.row(
    `SELECT rowid AS place, fiyat, doviz_kur_no FROM ${table('STOK_SATIS_FIYAT_LISTELERI')}
     WHERE stok_kodu = ? ORDER BY IFNULL(fiyat, 0) > 0 DESC, rowid LIMIT 1`,
    [stok_kodu],
  );

export async function unitNames(): Promise<string[]> {
  const rows = await db.rows<{ birim_adi: string }>(
    `SELECT birim_adi FROM ${table('STOK_BIRIMLERI')} WHERE birim_adi <> '' ORDER BY rowid`,
  );
  return rows.map(({ birim_adi }) => birim_adi);
}

const cardColumns = (card: CardRecord) => ({
  stok_adi: card.stok_adi,
  stok_ana_grup_kodu: card.stok_ana_grup_kodu ?? '',
  stok_alt_grup_kodu: card.stok_alt_grup_kodu ?? '',
  perakende_kdv: card.perakende_kdv,
  toptan_kdv: card.toptan_kdv,
  doviz_kur_no: card.doviz_kur_no,
  iskonto_yapilamaz: String(card.iskonto_yapilamaz === '1'),
  iskd: Number(card.iskd) || 0,
  ...Object.fromEntries(
    SLOTS.flatMap((n) => [
      [`birim${n}_adi`, card[`birim${n}_adi`]],
      [`birim${n}_katsayi`, (n === 1 ? 1 : -1) * Number(card[`birim${n}_katsayi`]) || 0],
    ]),
  ),
});

const priceColumns = (card: CardRecord) => ({
  fiyat: Number(card.fiyat),
  doviz_kur_no: card.doviz_kur_no,
  kdv_dahil: 'true',
  iskonto_kodu: '',
  aciklama: '',
  fiyat_degisiklik_tarihi: formatYYYYMMDDTIME(new Date()),
});

export type CardRefusal = 'codeTaken' | BarcodeRefusal;

async function insertCard(tx: Runner, card: CardRecord): Promise<CardRefusal | undefined> {
  const { stok_kodu, barkod, sube_miktar = 0, sube_maliyet_fiyat = 0 } = card;
  if (await stockCardOf(stok_kodu, tx)) return 'codeTaken';
  // First, because it may be refused.
  const refusal =
    barkod && (await insertBarcode(tx, { barkod, stok_kodu, birim_adi: card.birim1_adi, tip: 0 }));
  if (refusal) return refusal;

  await insertDeviceRow(tx, 'STOKLAR', { stok_kodu, ...cardColumns(card), sto_pasif_fl: 'false' });
  await reindex(tx, table('STOKLAR'), stok_kodu);
  const price = { stok_kodu, sira_no: 1, depo_kodu: '1', ...priceColumns(card) };
  await insertDeviceRow(tx, 'STOK_SATIS_FIYAT_LISTELERI', price);
  const depo_kodu = userText('varsayilan_kaynak_depo_kodu');
  if (sube_miktar > 0) {
    await tx.run(
      'INSERT OR REPLACE INTO stok_miktar (stokkodu, depo_kodu, miktar) VALUES (?, ?, ?)',
      [stok_kodu, depo_kodu, sube_miktar],
    );
  }
  if (sube_maliyet_fiyat > 0) {
    const doviz_kur_no = cachedData.ANA_DOVIZ?.kur_no ?? null;
    const cost = { stok_kodu, depo_kodu, fiyat: sube_maliyet_fiyat, doviz_kur_no };
    await insertDeviceRow(tx, 'STOK_SON_MALIYET_FIYATLARI', cost);
  }
  await enqueue(tx, queues.newItems, card);
  return undefined;
}

/** Stores and queues a new card with all that belongs to it, or nothing. */
export const addStockCard = (card: CardRecord): Promise<CardRefusal | undefined> =>
  db.transaction((tx) => insertCard(tx, card));

/** The same for a card that gets the next free code of the user's series; answers with that code. */
export async function addNumberedCard(
  card: Omit<CardRecord, 'stok_kodu'>,
): Promise<CardRefusal | { stok_kodu: string }> {
  const next = await nextNumber(QUICK_KEY);
  return db.transaction(async (tx) => {
    for (let sira = Number(next.sira) || 1; ; sira++) {
      const stok_kodu = next.seri + String(sira).padStart(4, '0');
      const refusal = await insertCard(tx, { stok_kodu, ...card });
      if (refusal === 'codeTaken') continue;
      if (refusal) return refusal;
      for (const { sql, args } of usedNumber(QUICK_KEY, { ...next, sira }).statements ?? []) {
        await tx.run(sql, args);
      }
      return { stok_kodu };
    }
  });
}

function update(tx: Runner, name: string, key: string, values: object, at: Numeral) {
  const columns = Object.keys(values).map((column) => `${column} = ?`);
  const sql = `UPDATE ${name} SET ${columns.join(', ')} WHERE ${key} = ?`;
  return tx.run(sql, [...Object.values(values), at]);
}

/** The record of the new card of this code, if it may need another. */
export async function disputedCardOf(stok_kodu: string): Promise<QueueRecord | undefined> {
  const unsent = await unsentCardOf(db, NEW_ITEMS, stok_kodu);
  return unsent && (await isDisputed(db, unsent)) ? unsent.record : undefined;
}

type ChangeRefusal = 'gone' | 'codeTaken';

/** Gives a new card another code. Its unsent barcodes, its quantities and its lines go with it. */
export async function recodeStockCard(
  stok_kodu: string,
  card: CardRecord,
): Promise<ChangeRefusal | undefined> {
  const { newItems, newBarcodes } = queues;
  const unsent = await unsentCardOf(db, NEW_ITEMS, stok_kodu);
  if (!unsent) return 'gone';
  if (await stockCardOf(card.stok_kodu)) return 'codeTaken';
  await recode(unsent, card.stok_kodu, async (tx) => {
    const refusal = await insertCard(tx, {
      ...card,
      sube_miktar: Number(unsent.record.sube_miktar ?? 0),
      sube_maliyet_fiyat: Number(unsent.record.sube_maliyet_fiyat ?? 0),
    });
    if (refusal) throw new Error(`${card.stok_kodu} was taken meanwhile`);

    await dequeue(tx, newItems, { stok_kodu });
    if (unsent.serverName === undefined) {
      await tx.run('UPDATE OR REPLACE stok_miktar SET stokkodu = ? WHERE stokkodu = ?', [
        card.stok_kodu,
        stok_kodu,
      ]);
    }
    for (const name of [
      'STOKLAR',
      'STOK_SATIS_FIYAT_LISTELERI',
      'STOK_SON_MALIYET_FIYATLARI',
    ] as const) {
      await tx.run(`DELETE FROM ${table(name)} WHERE stok_kodu = ? AND id < 0`, [stok_kodu]);
    }
    await reindex(tx, table('STOKLAR'), stok_kodu);
    for (const barcode of await queued(tx, newBarcodes)) {
      if (barcode.bar_stok_kodu !== stok_kodu) continue;
      await dequeue(tx, newBarcodes, barcode);
      await enqueue(tx, newBarcodes, { ...barcode, bar_stok_kodu: card.stok_kodu });
      await tx.run(
        `UPDATE ${table('BARKOD_TANIMLARI')} SET stok_kodu = ? WHERE bar_kodu = ? AND id < 0`,
        [card.stok_kodu, String(barcode.bar_barkod)],
      );
    }
  });
  return undefined;
}

/** Stores and queues a changed card, unless a download has removed it or given its code to another. */
export const changeStockCard = (card: CardRecord): Promise<ChangeRefusal | undefined> =>
  db.transaction(async (tx) => {
    const { stok_kodu } = card;
    const stored = await stockCardOf(stok_kodu, tx);
    if (!stored) return 'gone';
    const unsent = await unsentCardOf(tx, NEW_ITEMS, stok_kodu);
    if (unsent && isAnothers(unsent)) return 'codeTaken';
    await update(tx, table('STOKLAR'), 'stok_kodu', cardColumns(card), stok_kodu);
    await reindex(tx, table('STOKLAR'), stok_kodu);

    // An untouched price keeps its date, and whether it includes VAT.
    const price = await shownPriceOf(stok_kodu, tx);
    const isSame =
      price?.fiyat === Number(card.fiyat) && String(price.doviz_kur_no) === card.doviz_kur_no;
    if (price && !isSame) {
      const prices = table('STOK_SATIS_FIYAT_LISTELERI');
      await update(tx, prices, 'rowid', priceColumns(card), price.place);
    }

    const { newItems, changedItems } = queues;
    if (Number(stored.id) < 0 && stored.dl_pending !== 1) {
      const { sube_miktar, sube_maliyet_fiyat } = unsent?.record ?? {};
      await enqueue(tx, newItems, { ...card, sube_miktar, sube_maliyet_fiyat }, 'rewrite');
    } else {
      // A download may have brought the server's card of a code that still waits as new.
      await dequeue(tx, newItems, card);
      await enqueue(tx, changedItems, card, 'replace');
    }
    return undefined;
  });
