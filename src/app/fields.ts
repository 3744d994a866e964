import { fromField } from '../base/numbers';
import { watchInput } from '../ui/leave';
import { watchAmbiguousNumbers } from './readAs';

/** A field's content is replaced more often than edited, so it is selected as soon as the field has the focus. */
function selectContents(): void {
  let field: HTMLInputElement | undefined;
  /** What the field's user has typed, or pressed once. */
  let edited: string | undefined;
  let isMouse = false;
  document.addEventListener('focusin', ({ target }) => {
    if (!(target instanceof HTMLInputElement) || target.type === 'checkbox') return;
    target.select();
    [field, edited] = [target, undefined];
  });
  document.addEventListener('input', ({ target }) => {
    if (target === field) edited = field?.value;
  });
  document.addEventListener('pointerdown', ({ pointerType }) => {
    isMouse = pointerType === 'mouse';
  });
  // A number stays selected when it is pressed: beside its 0, a 10 would become 100. Only a second press places the
  // caret, and none in a 0.
  document.addEventListener('mouseup', (event) => {
    if (!field || event.target !== field || field.value === edited) return;
    if (!['decimal', 'numeric'].includes(field.inputMode)) return;
    const isZero = Number(fromField(field.value)) === 0;
    if (isMouse) event.preventDefault();
    // Selected anew, it would take a finger one more press.
    if (isZero || field.selectionStart === field.selectionEnd) field.select();
    if (!isZero) edited = field.value;
  });
}

/** How fields behave on every screen. */
export function watchFields(): void {
  watchAmbiguousNumbers();
  watchInput();
  selectContents();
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
