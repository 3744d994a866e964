/*
 * Measures how long the memory store needs to take in two large tables page by page and to
 * complete each set. It logs its times and checks nothing, so only an error or the time limit can
 * fail it.
 */
import { test } from 'vitest';
import { openMemoryStore } from './store/memoryStore';
import { createWholesaler } from '../peers/data/wholesaler';
test('b', async () => {
  const db = await openMemoryStore();
  const w = createWholesaler({ items: 100000 });
  for (const [veri_tipi, table] of [[14,'STOK_SATIS_FIYAT_LISTELERI'],[4,'STOKLAR']] as const) {
  const rows = w.rows(table) as any[]; console.log(rows.length);
  // The second round stores the same rows over a set that is already complete.
  for (const round of [1,2]) {
  let worst=0, all=0;
  for (let p = 0; p * 5000 < rows.length; p++) {
    // Built before the clock starts. The rows travel as JSON within JSON, with the column names
    // once and each row as values in that order.
    const text = JSON.stringify({ d: JSON.stringify({ status: 1, template: Object.keys(rows[0]), data: rows.slice(p*5000,(p+1)*5000).map(r=>Object.keys(rows[0]).map(k=>r[k])) }) });
    const t = performance.now();
    await db.job('storePage', { text, veri_tipi, table, stage: 'incoming', first: p===0, twins: false, keepBalances: true });
    const d = performance.now()-t; worst=Math.max(worst,d); all+=d;
  }
  const t = performance.now();
  await db.job('completeSet', { veri_tipi, table, stage: 'incoming', statements: [] });
  console.log({ worst, all, swap: performance.now()-t });
  }}
}, 300000);
