import { type UserKey, userNumber } from '../../domain/user';
import type { Text } from '../../languages';
import { words } from '../../languages/words';
import { evrak_duzenle, evrak_duzenle_ust_bilgi } from './edit';
import type { Kind } from './kind';
import type { ListRow } from './listLines';
import { askAndDelete } from './remove';
import { texts } from './texts';

/** A button under a row that is not sent yet. */
export interface ListAction {
  icon: string;
  text: Text;
  color?: 'red';
  /** The header fields that `isOffered` reads. */
  fields?: readonly string[];
  isOffered(row: ListRow): boolean;
  /** True: the list has changed. */
  run(kind: Kind, id: number): Promise<unknown>;
}

/** For an action that changes the document, and needs this right. */
const changing = (right: UserKey): Pick<ListAction, 'fields' | 'isOffered'> => ({
  fields: ['pavopay_sale_number'],
  isOffered({ evrak, yazdir, isEditable }) {
    const locked = yazdir && userNumber('yetki_yazdirilan_evrak_kilitle') === 1;
    // A sale that the payment terminal has completed would have to be voided there first.
    return userNumber(right) === 1 && isEditable && !locked && !evrak.pavopay_sale_number;
  },
});

export const edit: ListAction = {
  icon: 'pen',
  text: texts.editDocument,
  ...changing('yetki_evrak_duzenleme'),
  run: evrak_duzenle,
};

export const editHeader: ListAction = {
  icon: 'file-lines',
  text: texts.editHeader,
  ...changing('yetki_evrak_duzenleme'),
  run: evrak_duzenle_ust_bilgi,
};

export const remove: ListAction = {
  icon: 'trash',
  text: words.remove,
  color: 'red',
  ...changing('yetki_evrak_silme'),
  run: askAndDelete,
};
