import type { Page } from 'playwright-core';
import { ARAC_DEPO, birimId } from '../../peers/backOffice/data/company';
import { createWholesaler, type Wholesaler } from '../../peers/backOffice/data/wholesaler';

/** Their VAT, price or agreement can't be read: a sale refuses them or asks, where a measurement goes on. */
const ASKED = ['010100303', '010200305', '010200306'];

/** All items, but one barcode and the prices of one list are enough of most: they take minutes to load. */
export function createRange(): Wholesaler {
  const wholesaler = createWholesaler({
    items: 100_000,
    customers: 100,
  });
  const isAsked = (code: unknown) => ASKED.includes(String(code));
  const isSold = new Set(
    wholesaler
      .rows('stok_miktar')
      .flatMap(({ stokkodu, depo_kodu }) => (depo_kodu === ARAC_DEPO ? [stokkodu] : [])),
  );
  for (const table of ['BARKOD_TANIMLARI', 'STOK_SATIS_FIYAT_LISTELERI'] as const) {
    const seen = new Set<unknown>();
    const rows = wholesaler
      .rows(table)
      .filter(
        ({ stok_kodu }) =>
          !isAsked(stok_kodu) &&
          (isSold.has(stok_kodu) || (!seen.has(stok_kodu) && seen.add(stok_kodu))),
      );
    wholesaler.replace(table, rows);
  }
  wholesaler.replace('STOK_SON_MALIYET_FIYATLARI', []);
  const cards = wholesaler.rows('STOKLAR').filter(({ stok_kodu }) => !isAsked(stok_kodu));
  const stock = wholesaler.rows('stok_miktar').filter(({ stokkodu }) => !isAsked(stokkodu));
  wholesaler.replace('STOKLAR', cards);
  wholesaler.replace('stok_miktar', stock);
  return wholesaler;
}

/** Barcodes of single pieces that the vehicle carries, each of another item. */
export function barcodesOf(wholesaler: Wholesaler): string[] {
  const carried = new Set(
    wholesaler
      .rows('stok_miktar')
      .filter(({ depo_kodu, miktar }) => depo_kodu === ARAC_DEPO && Number(miktar) > 1)
      .map(({ stokkodu }) => stokkodu),
  );
  for (const { ana_stok_kodu } of wholesaler.rows('STOK_DEPOZITO')) carried.delete(ana_stok_kodu);
  const found: string[] = [];
  for (const { bar_kodu, stok_kodu, birim } of wholesaler.rows('BARKOD_TANIMLARI')) {
    if (birim === birimId('ADET') && carried.delete(stok_kodu)) found.push(String(bar_kodu));
  }
  return found;
}

export const press = (page: Page, button: string) =>
  page.locator('.page-current').getByRole('button', { name: button }).click();

export async function openSale(page: Page, customer: string): Promise<void> {
  await page.locator('#carisecim').click();
  await page.locator('.popup.modal-in input').fill(customer);
  await page.keyboard.press('Enter');
  await page.locator('.popup.modal-in .pick-row', { hasText: customer }).first().click();
  await page.locator('.popup').waitFor({ state: 'detached' });
  await press(page, 'Başla');
  await page.locator('.page-current .scan-mode').first().click();
}

/** Notes, inside the page, when each Enter was pressed, when its line was painted, and long frames. */
export function watch(): void {
  globalThis.watched = { times: [], frames: [] };
  let pressed = 0;
  addEventListener(
    'keydown',
    ({ key, timeStamp }) => {
      if (key === 'Enter') pressed = timeStamp;
    },
    { capture: true },
  );
  const painted = new MessageChannel();
  painted.port1.onmessage = () => {
    if (pressed > 0) watched.times.push(performance.now() - pressed);
    pressed = 0;
  };
  new MutationObserver((changes) => {
    const isLine = ({ target }: MutationRecord) => target.parentElement?.closest('.editor-lines');
    // A task that a frame posts runs when that frame has been painted.
    if (changes.some(isLine)) requestAnimationFrame(() => painted.port2.postMessage(0));
  }).observe(document, { childList: true, characterData: true, subtree: true });
  new PerformanceObserver((list) => {
    for (const { duration } of list.getEntries()) watched.frames.push(duration);
  }).observe({ type: 'long-animation-frame' });
}

interface Watched {
  times: number[];
  frames: number[];
}
declare global {
  var watched: Watched;
}

/** Types as a scanner does, each when the line of the last one is on the screen. */
export async function scan(page: Page, barcodes: readonly string[]): Promise<Watched> {
  await page.evaluate(() => Object.assign(watched, { times: [], frames: [] }));
  for (const [n, barcode] of barcodes.entries()) {
    await page.keyboard.type(barcode);
    await page.keyboard.press('Enter');
    await page.waitForFunction((lines) => watched.times.length > lines, n);
  }
  return page.evaluate(() => watched);
}

/** Sends scans one every `pace` milliseconds, whatever the terminal makes of them. */
export async function sendScans(
  page: Page,
  barcodes: readonly string[],
  pace: number,
): Promise<void> {
  const start = performance.now();
  for (const [n, barcode] of barcodes.entries()) {
    await page.waitForTimeout(Math.max(0, start + n * pace - performance.now()));
    await page.keyboard.type(barcode);
    await page.keyboard.press('Enter');
  }
  await page.waitForTimeout(1000);
}
