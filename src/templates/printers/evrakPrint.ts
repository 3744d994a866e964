import { type GroupChoice, preparePrint } from '../../print/dispatch';
import type { PrintRecord } from '../../print/record/values';
import { PrintRefused } from '../../print/refused';
import { askChoices } from '../../ui/askChoices';
import { showAlert } from '../../ui/dialogs';
import { covered } from '../../ui/waiting';
import { sendToPrinter } from './sending';

const chooseGroup: GroupChoice = async (groups) => {
  const options = groups.map(({ grup_adi }) => grup_adi);
  const [chosen = -1] = (await askChoices([{ label: 'Grup Seçiniz', options }])) ?? [];
  return groups[chosen];
};

export async function showPrintFailure(error: unknown): Promise<void> {
  const refused = error instanceof PrintRefused;
  if (!refused || error.cause) console.error(error);
  await showAlert(refused ? error.message : 'Tanımlanamayan Bir Hata Oluştu!');
}

interface PrintOptions {
  /** Runs before anything is sent or refused, but not when the user cancels. */
  starting?(willSend: boolean): Promise<void>;
  /** Tells only of a failure. */
  quiet?: boolean;
}

/** Prints a record on the printer of its print kind, and tells how it went. True when delivered. */
export async function evrak_print(
  record: PrintRecord,
  evrak_tipi: number | string,
  { starting, quiet = false }: PrintOptions = {},
): Promise<boolean> {
  const prepared = await covered(() => preparePrint(record, Number(evrak_tipi), chooseGroup)).catch(
    (failure: unknown) => ({ failure }),
  );
  if (!prepared) return false;
  await starting?.('job' in prepared);
  if ('job' in prepared) return sendToPrinter(prepared.printer, prepared.job, { quiet });
  await showPrintFailure(prepared.failure);
  return false;
}
