/*
 * Prepares a record for its printer and sends it, turning every failure in the preparation into a
 * message and false. The waiting cover lies over the preparation only; `sendToPrinter` answers for
 * the rest.
 */
import { type GroupChoice, preparePrint } from '../../print/dispatch';
import type { PrintRecord } from '../../print/record/values';
import { PrintRefused } from '../../print/refused';
import { askChoices } from '../../ui/askChoices';
import { showAlert } from '../../ui/dialogs';
import { covered } from '../../ui/waiting';
import { type SendOptions, sendToPrinter } from './sending';

/**
 * Cancelling gives no index, so -1 is looked up and the answer is undefined.
 */
const chooseGroup: GroupChoice = async (groups) => {
  const options = groups.map(({ grup_adi }) => grup_adi);
  const [chosen = -1] = (await askChoices([{ label: 'Grup Seçiniz', options }])) ?? [];
  return groups[chosen];
};

export async function showPrintFailure(error: unknown): Promise<void> {
  const refused = error instanceof PrintRefused;
  // A refusal is expected and goes unlogged, unless another error caused it.
  if (!refused || error.cause) console.error(error);
  await showAlert(refused ? error.message : 'Tanımlanamayan Bir Hata Oluştu!');
}

/** Prints a record on the printer of its print kind, and tells how it went. True when delivered. */
export async function evrak_print(
  record: PrintRecord,
  evrak_tipi: number | string,
  options?: SendOptions,
): Promise<boolean> {
  // The error is wrapped in an object, so that it can't be mistaken for an empty result.
  const prepared = await covered(() => preparePrint(record, Number(evrak_tipi), chooseGroup)).catch(
    (failure: unknown) => ({ failure }),
  );
  // Nothing was prepared and nothing failed, so there is nothing to tell.
  if (!prepared) return false;
  if ('job' in prepared) return sendToPrinter(prepared.printer, prepared.job, options);
  await showPrintFailure(prepared.failure);
  return false;
}
