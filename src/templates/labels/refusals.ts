/*
 * Turns a caught error into a message: refusals and device errors show their own text, others go
 * to `dbErrorHandler`. The result is false each time, so `.catch(showRefusal)` yields a plain "not
 * printed".
 */
import { DeviceError } from '../../platform/deviceError';
import { StockMissing } from '../../print/labels/lookup';
import { PrintRefused } from '../../print/refused';
import { createWarningVibration, dbErrorHandler, showAlert } from '../../ui/dialogs';

/** For `catch`: says why a label was not printed. */
export async function showRefusal(error: unknown): Promise<false> {
  if (error instanceof StockMissing || error instanceof DeviceError) createWarningVibration();
  if (error instanceof PrintRefused || error instanceof DeviceError) await showAlert(error.message);
  else await dbErrorHandler(error);
  return false;
}
