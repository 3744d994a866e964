import { fromField } from '../base/numbers';
import { watchInput } from '../ui/leave';
import { watchAmbiguousNumbers } from './readAs';

/** A field's content is replaced more often than edited, so it is selected as soon as the field has the focus. */
function selectContents(): void {
  let field: HTMLInputElement | undefined;
  let text = '';
  let isClicked = false;
  let isMouse = false;
  document.addEventListener('focusin', ({ target }) => {
    if (!(target instanceof HTMLInputElement) || target.type === 'checkbox') return;
    target.select();
    [field, text, isClicked] = [target, target.value, false];
  });
  document.addEventListener('pointerdown', ({ pointerType }) => {
    isMouse = pointerType === 'mouse';
  });
  // A number stays selected when it is clicked: beside its 0, a 10 would become 100. Only a second click places the
  // caret, as a second tap does, and none in a 0.
  document.addEventListener('mouseup', (event) => {
    if (!field || event.target !== field || field.value !== text) return;
    if (!['decimal', 'numeric'].includes(field.inputMode)) return;
    const isZero = Number(fromField(text)) === 0;
    if (isMouse && (isZero || !isClicked)) event.preventDefault();
    if (isZero) field.select();
    isClicked = true;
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
