import { fromStockKey, stockMoves } from '../../domain/stockMoves';
import { storedKinds } from '../../domain/storedKinds';
import type { Engine } from '../../platform/database';
import { DOCUMENT, type DocumentRow, decode, EVRAK_AKTARIM_DURUM } from '../documents/row';
import { UNSENT_STOCK } from './dataSets';
import { unsent } from './unsentRows';

/** What this device has done to a stock in a warehouse, and the server may not know yet. */
interface OwnMove {
  stokkodu: string;
  depo_kodu: string;
  /** To be added to the server's figure. */
  change: number;
  /** The same, as the server may have some of what got no answer: the least and the most that it can be. */
  least: number;
  most: number;
  /** The device's own figure. */
  own: number | null;
}

/** Call before the server's figures replace those of the device: all of them, or those named. */
export function ownMoves(engine: Engine, named?: ReadonlySet<string>): OwnMove[] {
  const changes = new Map<string, Pick<OwnMove, 'change' | 'least' | 'most'>>();
  for (const row of engine.rows<DocumentRow>(`SELECT ${DOCUMENT} FROM ${UNSENT_STOCK}`)) {
    // An upload has taken it, and no answer has come.
    const isTaken = row.evrakAktarimDurum === EVRAK_AKTARIM_DURUM.BEKLIYOR;
    for (const [key, change] of movesOf(row)) {
      // An order line that is delivered with 0 moves nothing.
      if (change === 0 || named?.has(key) === false) continue;
      const sum = changes.get(key) ?? { change: 0, least: 0, most: 0 };
      changes.set(key, {
        change: sum.change + change,
        least: sum.least + (isTaken ? Math.min(change, 0) : change),
        most: sum.most + (isTaken ? Math.max(change, 0) : change),
      });
    }
  }
  const figure = `SELECT miktar, ${unsent('stok_miktar')} AS isNew FROM stok_miktar
    WHERE stokkodu = ?1 AND depo_kodu = ?2`;
  return [...changes].map(([key, sum]) => {
    const [depo_kodu, stokkodu] = fromStockKey(key);
    const [own] = engine.rows<{ miktar: number; isNew: number }>(figure, [stokkodu, depo_kodu]);
    // Of a new item the server has no figure.
    const range = own?.isNew ? { least: -Infinity, most: Infinity } : {};
    return { stokkodu, depo_kodu, ...sum, ...range, own: own?.miktar ?? null };
  });
}

/** What a document has done to the stocks, by their keys. */
export function movesOf(row: DocumentRow): ReadonlyMap<string, number> {
  try {
    const evrak = decode(row).evrak as Parameters<typeof stockMoves>[0];
    return stockMoves(evrak, storedKinds.get(row.evrakTipi)?.stock);
  } catch (error) {
    console.error(`Document ${row.id} can't be read`, error);
    return new Map();
  }
}

/**
 * Lays them over the server's figures, of which `into` has just got new ones. The device's own figure stays as long as
 * it can be right: what the server fails on may wait for days, while others load the vehicle.
 */
export function layOver(engine: Engine, into: string, moves: readonly OwnMove[]): void {
  const nearest = (figure: string) =>
    `ROUND(max(${figure} + ?4, min(${figure} + ?5, coalesce(?6, ${figure} + ?3))), 8)`;
  for (const { stokkodu, depo_kodu, change, least, most, own } of moves) {
    engine.run(
      `INSERT INTO ${into} (stokkodu, depo_kodu, miktar, rezerve_miktar)
       VALUES (?1, ?2, ${nearest('0')}, 0)
       ON CONFLICT (stokkodu, depo_kodu) DO UPDATE SET miktar = ${nearest('miktar')}`,
      [stokkodu, depo_kodu, change, least, most, own],
    );
  }
}
