import { glb_document } from '../document/open';
import { oneAtATime } from '../ui/guard';
import { press } from '../ui/screen';

/**
 * What can change the document on its screens; a label gives its field the focus. Bars lead away from it, and scans ask
 * by themselves.
 */
const CONTROLS =
  '.page-content :is(button, a, select, label, input):not(.barcode-field, :has(.barcode-field))';

/** While a payment of the open document has no outcome, a tap that may change it asks for that first. */
export function watchHeldDocument(): void {
  const ask = oneAtATime(async (control: HTMLElement) => {
    if (await glb_document?.outcomeFirst?.(false)) press(control);
  });
  const listener = (event: Event) => {
    const control = (event.target as Element).closest<HTMLElement>(CONTROLS);
    if (!glb_document?.outcomeFirst || !control || !event.isTrusted) return;
    event.preventDefault();
    event.stopPropagation();
    if (event.type === 'click') void ask(control);
  };
  // A list of choices opens, and a field gets the focus, before the click.
  for (const type of ['mousedown', 'click']) {
    document.addEventListener(type, listener, { capture: true });
  }
}
