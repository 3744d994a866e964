import { numericFaults } from '../../base/numbers';
import { showAlert } from '../../ui/dialogs';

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
