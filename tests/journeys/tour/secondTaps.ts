import type { Page } from 'playwright-core';
import { touch } from '../steps';

interface Tap {
  x: number;
  y: number;
  on: string;
  /** When something else came into view, in seconds; 0 as long as nothing has. */
  seen: number;
}

declare global {
  /** The last tap, unless something was typed since. */
  var lastTap: Tap | undefined;
  /** What the second taps have pressed. */
  var pressed: string[];
}

/** What completes, sends, pays, deletes or confirms. */
const FINAL = /Tamam|Kaydet|Gönder|Öde|Sil|İptal|Onay|Evet|Ekle/;

/** Runs in each page: follows what comes into view after a tap. */
export function followTaps(): void {
  const nameOf = ({ target }: Event) =>
    (target as Element).closest('button, a, label')?.textContent?.trim() ?? '';
  const inView = () =>
    [
      ...document.querySelectorAll('.page-current, .modal-in, .panel-in, .full-wait:not([hidden])'),
    ].at(-1);
  globalThis.pressed = [];
  addEventListener(
    'click',
    (event) => {
      if (!event.isTrusted || (event as PointerEvent).pointerType === 'touch') return;
      const tap: Tap = { x: event.clientX, y: event.clientY, on: nameOf(event), seen: 0 };
      globalThis.lastTap = tap;
      let shown = inView();
      const follow = () => {
        if (globalThis.lastTap !== tap) return;
        if (inView() !== shown) tap.seen = (performance.timeOrigin + performance.now()) / 1000;
        shown = inView();
        requestAnimationFrame(follow);
      };
      follow();
    },
    { capture: true },
  );
  addEventListener('click', (event) => {
    if ((event as PointerEvent).pointerType === 'touch') pressed.push(nameOf(event));
  });
  addEventListener('keydown', () => {
    globalThis.lastTap = undefined;
  });
}

/** What the finger that has led here would press without meaning to, if it tapped once more at the same place. */
export async function secondTap(page: Page): Promise<string[]> {
  const found = await page.evaluate(() => {
    const tap = globalThis.lastTap;
    const below = tap && document.elementFromPoint(tap.x, tap.y)?.closest('button, a');
    return below && !below.matches(':disabled') && { ...tap, below: below.textContent.trim() };
  });
  if (!found || !FINAL.test(found.below) || found.below === found.on) return [];
  const overlap = `${found.on} → ${found.below}`;
  // In the page that was tapped, nothing holds the second tap up.
  if (!found.seen) return [overlap];
  await touch(page, found.x, found.y, found.seen + 0.2);
  return (await page.evaluate(() => pressed.splice(0))).length > 0 ? [overlap] : [];
}
