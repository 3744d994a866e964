import { makePubSubContext } from '../base/channel';
import { anyRecord, json, read } from '../base/schemas';
import { getlocalstorage, setlocalstorage } from '../base/storage';
import { balanceMove } from '../document/movements';
import { userText } from '../domain/user';
import { ceviriGetir } from '../languages';
import { words } from '../languages/words';
import { hasPrinter } from '../print/dispatch';
import type { Account } from '../print/record/builders';
import { type Printed, readPrinted } from '../print/record/stored';
import type { PrintRecord } from '../print/record/values';
import { whileHeld } from '../store/cards/following';
import { evrak_getir, markPrinted } from '../store/documents/documents';
import { evrak_print, showPrintFailure } from '../templates/printers/evrakPrint';
import type { SendOptions } from '../templates/printers/sending';
import { askConfirm, askPassword, showAlert } from '../ui/dialogs';
import { navigate } from '../ui/screen';
import type { BaseKind, Printing, SavedDocument } from './kind';
import { texts } from './texts';

/** A stored document was marked as printed, which may lock it. */
export const onDocumentPrinted = makePubSubContext();

const LAST_RECORD = 'son_evragi_yazdir_tmptaxobject';
const LAST_CODE = 'son_evragi_yazdir_evrak_tipi';

const codeOf = (code: Printing['code'], evrak: Printed): number =>
  typeof code === 'function' ? code(evrak) : code;

/** Keeps a record as the last printed document. */
export function rememberPrint(record: PrintRecord, code: number): void {
  setlocalstorage(LAST_RECORD, JSON.stringify(record));
  setlocalstorage(LAST_CODE, code);
}

export const hasRememberedPrint = (): boolean => getlocalstorage(LAST_RECORD) !== '';

async function printDocument(
  printing: Printing,
  id: number,
  evrak: Printed,
  account: Account,
  options?: SendOptions,
): Promise<boolean> {
  const code = codeOf(printing.code, evrak);
  const record = await printing.record(evrak, account);
  if (printing.remembered) rememberPrint(record, code);
  return evrak_print(record, code, {
    ...options,
    text: printing.printedText,
    // Not before: the mark may lock the document, and a failed print must stay correctable.
    async delivered() {
      await markPrinted(id).catch(console.error);
      onDocumentPrinted.publish();
    },
  });
}

/** After a completion, where there is a printer. It prints the draft: an upload may remove the row. */
export async function offerPrint({ kind: { print }, draft, id }: SavedDocument): Promise<void> {
  if (!print) return;
  try {
    const evrak = readPrinted(draft.evrak);
    if (print.isOffered?.(evrak) === false) return;
    if (!hasPrinter(codeOf(print.offeredWith ?? print.code, evrak))) return;
    // An upload may give its customer another code meanwhile, and somebody else his.
    if (await whileHeld(evrak, () => askConfirm(ceviriGetir(texts.askToPrint)))) {
      const cariHareket = balanceMove(draft.effects());
      const account = { oncekiBakiye: null, ...(await evrak_getir(id)), cariHareket };
      await printDocument(print, id, evrak, account);
    }
  } catch (error) {
    await showPrintFailure(error);
  }
}

/** Prints a stored document, sent or not. True when delivered, as far as is known by then. */
export async function printStored(
  { print }: BaseKind,
  id: number,
  options?: SendOptions,
): Promise<boolean> {
  if (!print) return false;
  try {
    const stored = await evrak_getir(id);
    if (!stored) throw new Error(`Document ${id} is not stored any more`);
    const evrak = readPrinted(stored.evrak);
    const page = print.shownAt?.(evrak, id);
    if (!page) return await printDocument(print, id, evrak, stored, options);
    navigate(page);
  } catch (error) {
    await showPrintFailure(error);
  }
  return false;
}

/** Prints the last printed sale again as it was then, for whoever knows the settings' password. */
export async function son_evrak_yazdir(): Promise<void> {
  const typed = await askPassword(`${ceviriGetir(texts.enterPassword)}:`);
  if (typed === undefined) return;
  if (typed !== userText('ayarlar_sifre')) return showAlert(ceviriGetir(words.wrongPassword));
  const record = read(json(anyRecord), getlocalstorage(LAST_RECORD));
  if (!record) return showAlert(ceviriGetir(texts.nothingPrinted));
  await evrak_print(record, getlocalstorage(LAST_CODE));
}
