import { isNumeric } from '../../base/numbers';
import { showAlert } from '../../ui/dialogs';

/** What is wrong with a typed number, as messages for the user; `key` names its field. */
function numericFaults(key: string, value: number | string): string[] {
  const faults: string[] = [];
  if (Number(value) === 0) faults.push(`${key} boş geçilemez!`);
  if (Number(value) < 0) faults.push(`${key} sıfırdan büyük olmalı!`);
  if (!isNumeric(value)) faults.push(`${key} numerik bir değer olmalı!`);
  return faults;
}

/** Shows an alert for each fault of a typed number, then focuses the field with the id `onfocus`. */
export async function valideteNumaricValue(
  key: string,
  value: number | string,
  onfocus: string,
): Promise<void> {
  for (const fault of numericFaults(key, value)) {
    await showAlert(fault);
    document.getElementById(onfocus)?.focus();
  }
}
