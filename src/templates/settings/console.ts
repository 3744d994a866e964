import { consoleRefusal } from '../../sync/maintenance/console';
import { askPassword, showAlert } from '../../ui/dialogs';
import { navigate } from '../../ui/screen';
import { covered } from '../../ui/waiting';

let isAdmitted = false;

/** True once for each accepted password: the console's address alone must not open it. */
export function takeAdmission(): boolean {
  const admitted = isAdmitted;
  isAdmitted = false;
  return admitted;
}

/** Asks for the password until the back office accepts one, or the user gives up. */
export async function navigate_to_dev_console(): Promise<void> {
  for (;;) {
    const pass = await askPassword('Şifre', true);
    if (pass === undefined) return;
    const refusal = await covered(() => consoleRefusal(pass));
    if (refusal === undefined) break;
    await showAlert(refusal);
  }
  isAdmitted = true;
  navigate('/zpages/ayarlar/dev_console');
}
