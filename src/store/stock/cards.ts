import { userText } from '../../domain/user';
import type { Runner } from '../../platform/database';
import { isCodeTaken, mayRecode, recode } from '../cards/following';
import { db } from '../databases';
import { insertDeviceRow, isMadeHere } from '../deviceRow';
import { nextNumber, usedNumber } from '../documents/counters';
import type { RowEdit } from '../queues/edits';
import {
  dequeue,
  enqueue,
  enqueueEdits,
  forgetRefusal,
  isAmong,
  queued,
  refusedOf,
  wasSent,
  writeRow,
} from '../queues/queue';
import { queues } from '../queues/queues';
import { cachedData } from '../referenceCache';
import { reindex } from '../search/searchIndex';
import { table } from '../tables';
import { type BarcodeRefusal, insertBarcode } from './barcodes';
import { type CardRecord, cardColumns, cardPriceOf, priceColumns, stockCardOf } from './cardRecord';

const QUICK_KEY = 'seri_yeni_stok';

export async function unitNames(): Promise<string[]> {
  const rows = await db.rows<{ birim_adi: string }>(
    `SELECT birim_adi FROM ${table('STOK_BIRIMLERI')} WHERE birim_adi <> '' ORDER BY rowid`,
  );
  return rows.map(({ birim_adi }) => birim_adi);
}

export type CardRefusal = 'codeTaken' | BarcodeRefusal;

async function insertCard(tx: Runner, card: CardRecord): Promise<CardRefusal | undefined> {
  const { stok_kodu, barkod, sube_miktar = 0, sube_maliyet_fiyat = 0 } = card;
  if (await isCodeTaken('items', stok_kodu, tx)) return 'codeTaken';
  // First, because it may be refused.
  const refusal =
    barkod && (await insertBarcode(tx, { barkod, stok_kodu, birim_adi: card.birim1_adi, tip: 0 }));
  if (refusal) return refusal;

  await insertDeviceRow(tx, 'STOKLAR', { stok_kodu, ...cardColumns(card), sto_pasif_fl: 'false' });
  await reindex(tx, table('STOKLAR'), stok_kodu);
  // Documents look for it under the code that the main warehouse has at this company.
  const mainWarehouse = String(cachedData.ANA_DEPO_KODU || 1);
  const price = { stok_kodu, sira_no: 1, depo_kodu: mainWarehouse, ...priceColumns(card) };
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
    // Receipts look for what a warehouse has bought by itself.
    const bought = { stok_kodu, depo_kodu, kaynak_depo_kodu: depo_kodu };
    const cost = { ...bought, fiyat: sube_maliyet_fiyat, doviz_kur_no };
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

type ChangeRefusal = 'gone' | 'codeTaken';

/** Gives a new card another code. All that names it goes with it. */
export async function recodeStockCard(
  stok_kodu: string,
  card: CardRecord,
): Promise<ChangeRefusal | undefined> {
  if (!(await mayRecode('items', stok_kodu))) return 'gone';
  if (await isCodeTaken('items', card.stok_kodu)) return 'codeTaken';
  await recode('items', { from: stok_kodu, to: card.stok_kodu }, async (tx) => {
    await forgetRefusal(tx, queues.newItems, card);
    await changeWithin(tx, card, new Set(Object.keys(card)));
  });
  return undefined;
}

/** Stores and queues a card's changed members, unless a download has removed it. */
export const changeStockCard = (
  card: CardRecord,
  changed: ReadonlySet<string>,
): Promise<ChangeRefusal | undefined> => db.transaction((tx) => changeWithin(tx, card, changed));

async function changeWithin(
  tx: Runner,
  card: CardRecord,
  changed: ReadonlySet<string>,
): Promise<ChangeRefusal | undefined> {
  const { stok_kodu } = card;
  const stored = await stockCardOf(stok_kodu, tx);
  if (!stored) return 'gone';
  const { newItems, changedItems } = queues;
  // Its correction may wait behind the card as it was sent.
  const isBack = isAmong(newItems, await refusedOf(tx, newItems))(card);
  if (changed.size === 0 && !isBack) return undefined;

  const edits: RowEdit[] = [];
  const columns = Object.entries(cardColumns(card)).filter(([column]) => changed.has(column));
  if (columns.length > 0) {
    edits.push({ table: 'STOKLAR', where: { stok_kodu }, set: Object.fromEntries(columns) });
  }
  const hasPrice = changed.has('fiyat') || changed.has('doviz_kur_no');
  const price = hasPrice && (await cardPriceOf(stok_kodu, tx));
  if (price) {
    const { fiyat: _, kdv_dahil: __, ...where } = price;
    const set = priceColumns(card);
    // In another currency it takes the place of the price that the item may have there.
    const taken = changed.has('doviz_kur_no') ? [card.doviz_kur_no] : [];
    for (const doviz_kur_no of [where.doviz_kur_no, ...taken]) {
      const row = { ...where, doviz_kur_no };
      edits.push({ table: 'STOK_SATIS_FIYAT_LISTELERI', where: row, set });
    }
  }
  for (const edit of edits) await writeRow(tx, edit);
  await reindex(tx, table('STOKLAR'), stok_kodu);

  const isAccepted = !isMadeHere(stored) || stored.dl_pending === 1;
  if (isAccepted || (await wasSent(tx, newItems, card))) {
    // A price that was not typed is the one that the row holds, or none.
    const { fiyat } = changed.has('fiyat') ? card : {};
    await enqueueEdits(tx, changedItems, { ...card, fiyat }, edits, 'merge');
  } else {
    const record = (await queued(tx, newItems)).find(isAmong(newItems, [card]));
    const { sube_miktar, sube_maliyet_fiyat } = record ?? {};
    await enqueue(tx, newItems, { ...card, sube_miktar, sube_maliyet_fiyat }, 'rewrite');
    // What was changed while it got no answer would lie over this.
    await dequeue(tx, changedItems, card);
  }
  return undefined;
}
