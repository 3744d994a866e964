import { fromField, isAmbiguous, toField } from '../base/numbers';
import { ceviriGetir } from '../languages';
import { texts } from './texts';
import './readAs.less';

/** Says above a number field how it will be read, while its point may be meant for thousands. */
export function watchAmbiguousNumbers(): void {
  const note = document.createElement('div');
  note.className = 'read-as';
  note.role = 'alert';
  const follow = () => {
    const target = document.activeElement;
    note.remove();
    if (!(target instanceof HTMLInputElement)) return;
    if (target.inputMode !== 'decimal' || !isAmbiguous(target.value)) return;
    const { decimals } = target.dataset;
    const read = Number(fromField(target.value, decimals ? Number(decimals) : undefined));
    note.textContent = `${ceviriGetir(texts.readAs)} ${toField(read)}`;
    document.body.append(note);
    const { top, left } = target.getBoundingClientRect();
    note.style.top = `${Math.max(0, top - note.offsetHeight - 4)}px`;
    note.style.left = `${Math.min(left, innerWidth - note.offsetWidth - 8)}px`;
  };
  document.addEventListener('input', follow);
  // The soft keyboard moves the field.
  addEventListener('resize', follow);
  // A field that goes with its dialog need not report that it has lost the focus.
  for (const type of ['focusout', 'modal:closed', 'page:beforeremove']) {
    document.addEventListener(type, () => note.remove());
  }
}
