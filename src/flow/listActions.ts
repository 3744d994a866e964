import { type Header, isFromTerminal, isHearsay } from '../domain/evrak';
import { type UserKey, userNumber } from '../domain/user';
import { ceviriGetir } from '../languages';
import { words } from '../languages/words';
import { evrak_getir } from '../store/documents/documents';
import { wasRefused } from '../store/documents/row';
import { evrak_etiket_yazdir } from '../templates/labels/labelFlow';
import { choose } from '../ui/choose';
import { askConfirm } from '../ui/dialogs';
import { evrak_duzenle, evrak_duzenle_ust_bilgi } from './edit';
import type { BaseKind, ListAction } from './kind';
import { printStored, son_evrak_yazdir } from './print';
import { askAndDelete } from './remove';
import { texts } from './texts';

/** Whether the user has this right, and printing has not locked the document for him. */
export const mayChange = (right: UserKey, isPrinted: boolean): boolean =>
  userNumber(right) === 1 && !(isPrinted && userNumber('yetki_yazdirilan_evrak_kilitle') === 1);

/** For an action that changes the document, and needs this right. */
const changing = (
  right: UserKey,
  voids = (_: Header) => false,
): Pick<ListAction, 'fields' | 'isOffered'> => ({
  fields: ['pavopay_sale_number', 'uuid'],
  isOffered({ evrak, yazdir, isEditable }) {
    // What the payment terminal has completed can only be voided there.
    const isFinal = isFromTerminal(evrak) && !voids(evrak);
    return mayChange(right, yazdir) && isEditable && !isFinal;
  },
});

/** What the server has refused stays here until it is corrected, in one change or several, so whoever made it may do that. */
const correcting: typeof changing = (right) => {
  const { fields, isOffered } = changing(right);
  return {
    fields,
    isOffered: (row) =>
      wasRefused(row.reddedildi) ? row.isEditable && !isFromTerminal(row.evrak) : isOffered(row),
  };
};

export const edit: ListAction = {
  icon: 'pen',
  text: texts.editDocument,
  ...correcting('yetki_evrak_duzenleme'),
  run: evrak_duzenle,
};

export const editHeader: ListAction = {
  icon: 'file-lines',
  text: texts.editHeader,
  ...correcting('yetki_evrak_duzenleme'),
  run: evrak_duzenle_ust_bilgi,
};

export const remove: ListAction = {
  icon: 'trash',
  text: words.remove,
  color: 'red',
  ...changing('yetki_evrak_silme'),
  run: askAndDelete,
};

export const print: ListAction = {
  icon: 'print',
  text: words.print,
  isOffered: ({ isEditable }) => isEditable,
  // The list hears of it by `onDocumentPrinted`.
  async run(kind, id) {
    await printStored(kind, id);
  },
};

export const printLast = { icon: 'print', text: texts.printLast, run: son_evrak_yazdir };

/** What a tap on a sent or waiting row does. */
export async function reprint(kind: BaseKind, id: number): Promise<unknown> {
  const { sentActions, reprintsAtOnce } = kind.list;
  if (reprintsAtOnce) return print.run(kind, id);
  if (!sentActions) {
    return (await askConfirm('Evrakı yeniden yazdırmak istiyor musunuz?')) && print.run(kind, id);
  }
  const choices = sentActions.map((answer) => ({
    icon: answer.icon,
    text: ceviriGetir(answer.text),
    answer,
  }));
  return (await choose(choices, 'Evrak Seçenekleri'))?.run(kind, id);
}

/** For a kind whose `beforeDelete` voids a document on the payment terminal. */
export const voidAndRemove: ListAction = {
  ...remove,
  ...changing('yetki_evrak_silme', () => true),
};

/** For a kind whose sales are voided at the terminal alone, but may have been told by mistake. */
export const takeBackAndRemove: ListAction = {
  ...remove,
  ...changing('yetki_evrak_silme', isHearsay),
};

/** The label by which the document is found again when its goods are checked. */
export const controlLabel: ListAction = {
  icon: 'tag',
  text: texts.printControlLabel,
  isOffered: ({ isEditable }) => isEditable,
  async run(_, id) {
    const evrak = (await evrak_getir(id))?.evrak;
    if (evrak) await evrak_etiket_yazdir(String(evrak.seri_no), String(evrak.sira_no));
  },
};
