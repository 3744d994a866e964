import { watchInput } from '../ui/leave';
import { watchAmbiguousNumbers } from './readAs';

/** How fields behave on every screen. */
export function watchFields(): void {
  watchAmbiguousNumbers();
  watchInput();
  document.addEventListener('focusin', ({ target }) => {
    // A field's content is replaced more often than edited.
    if (target instanceof HTMLInputElement && target.type !== 'checkbox') target.select();
  });
  document.addEventListener(
    'input',
    ({ target }) => {
      if (!(target instanceof HTMLInputElement) || target.id !== 'sira_no') return;
      const cleaned = target.value.replace(/[^\d.,-]/g, '');
      if (cleaned !== target.value) target.value = cleaned;
    },
    { capture: true },
  );
}
