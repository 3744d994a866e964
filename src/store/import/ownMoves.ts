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
  /** The device's own figure, where nobody can say whether the server's has the change already. */
  known: number | null;
}

/** Call before the server's figures replace those of the device: all of them, or those named. */
export function ownMoves(engine: Engine, named?: ReadonlySet<string>): OwnMove[] {
  const changes = new Map<string, { change: number; isDoubtful: boolean }>();
  for (const row of engine.rows<DocumentRow>(`SELECT ${DOCUMENT} FROM ${UNSENT_STOCK}`)) {
    // An upload has taken it, and no answer has come.
    const isTaken = row.evrakAktarimDurum === EVRAK_AKTARIM_DURUM.BEKLIYOR;
    for (const [key, change] of movesOf(row)) {
      // An order line that is delivered with 0 moves nothing.
      if (change === 0 || named?.has(key) === false) continue;
      const sum = changes.get(key) ?? { change: 0, isDoubtful: false };
      changes.set(key, {
        change: sum.change + change,
        isDoubtful: sum.isDoubtful || isTaken,
      });
    }
  }
  const figure = `SELECT miktar FROM stok_miktar
    WHERE stokkodu = ?1 AND depo_kodu = ?2 AND (?3 OR ${unsent('stok_miktar')})`;
  return [...changes].map(([key, { change, isDoubtful }]) => {
    const [depo_kodu, stokkodu] = fromStockKey(key);
    const [own] = engine.rows<{ miktar: number }>(figure, [
      stokkodu,
      depo_kodu,
      Number(isDoubtful),
    ]);
    return { stokkodu, depo_kodu, change, known: own?.miktar ?? null };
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

/** Lays them over the server's figures, of which `into` has just got new ones. */
export function layOver(engine: Engine, into: string, moves: readonly OwnMove[]): void {
  for (const { stokkodu, depo_kodu, change, known } of moves) {
    engine.run(
      `INSERT INTO ${into} (stokkodu, depo_kodu, miktar, rezerve_miktar)
       VALUES (?1, ?2, coalesce(?4, ?3), 0)
       ON CONFLICT (stokkodu, depo_kodu) DO UPDATE SET miktar = coalesce(?4, ROUND(miktar + ?3, 8))`,
      [stokkodu, depo_kodu, change, known],
    );
  }
}
