import { userNumber } from '../../domain/user';
import { isRefusal, type Kind, type OpenDocument } from '../../flow/kind';
import { collectedSale, TWO_TABS } from '../sales/collectedSale';
import { sale } from '../sales/sale';
import { branchOrder } from '../warehouse/branchOrder';
import { count } from '../warehouse/count/count';

/*
 * The older screens edit the usual drafts: a kind gets another editor here, and its start and completion stay its
 * own. Only the two-tab page switches prices by payment kind. As it edits a sale with collection, it has no
 * containers.
 */

const CARDS = '/zpages/pelmor_satis/satisv2/satisv2/';

/** A kind as it is, but begun on a start page of its own and edited on another screen. */
function editedOn(page: string, name: string, kind: Kind): [string, Kind] {
  const { catalogue: _, ...editor } = kind.editor;
  const pages = { ...kind.pages, start: `/zpages/older_start/${name}` };
  // Cards can't be scanned.
  const needsList = () => page === CARDS && userNumber('yetki_sadece_barkodla_stok') === 1;
  const pageOf = (document: OpenDocument) => (needsList() ? editor.page(document) : page);
  return [name, { ...kind, pages, editor: { ...editor, page: pageOf } }];
}

const onTwoTabs: typeof collectedSale = {
  ...collectedSale,
  start: {
    ...collectedSale.start,
    async create(form) {
      const draft = await collectedSale.start.create(form);
      return isRefusal(draft)
        ? draft
        : collectedSale.open({ ...draft.evrak, iki_sekmede: true }, draft.context);
    },
  },
};

export const olderKinds: ReadonlyMap<string, Kind> = new Map([
  editedOn(TWO_TABS, 'tabs', onTwoTabs),
  editedOn(CARDS, 'saleCards', sale),
  editedOn(CARDS, 'collectedCards', collectedSale),
  editedOn(CARDS, 'orderCards', branchOrder),
  editedOn('/zpages/deposayim/deposayimstokliste/', 'countList', count),
]);
