import type { Draft } from '../document/draft';
import { newHeader } from '../entry/header';
import type { HeaderField } from '../entry/header/types';
import { checkPayAndStore } from './complete';
import { isRefusal, type Kind, type OpenDocument } from './kind';
import type { BranchOrders, CustomerOrders } from './orders/selection';
import { newDocument } from './start';

/* The flow without its screens, for the tests of all kinds. A refusal is thrown. */

export type Fields = Partial<Record<HeaderField, string>>;

const NUMBERS = { siparis_seri_no: ['A', 'B'], siparis_sira_no: [1, 2] };

/** Ticked orders of a customer, for `selectOrders`. */
export const OF_CUSTOMER: CustomerOrders = {
  ...NUMBERS,
  depoid: '1',
  depoadi: 'Merkez',
  cari_kodu: 'C1',
  cari_adi: 'Bakkal',
  ticaret_turu: 0,
  doviz_id: 1,
  kur_carpani: 1,
};

/** The same of a branch. */
export const OF_BRANCH: BranchOrders = {
  ...NUMBERS,
  depoid_kaynak: '1',
  depoadi_kaynak: 'Merkez',
  depoid_hedef: 8,
  depoadi_hedef: 'Şube',
};

/** A new document, from the start page's presets and what is typed over them. */
export async function begin<D extends Draft>(
  kind: Kind<D>,
  fields: Fields = {},
  cari_kodu = 'C1',
): Promise<OpenDocument<D>> {
  const form = await newHeader(kind.start.layout, { cari_kodu });
  Object.assign(form.values, fields);
  const draft = await newDocument(kind, form);
  if (isRefusal(draft)) throw new Error(draft.refused);
  return { kind, draft };
}

/** Answers with the id of the row. */
export async function complete<D extends Draft>(document: OpenDocument<D>): Promise<number> {
  const saved = await checkPayAndStore(document);
  if (isRefusal(saved)) throw new Error(saved.refused || 'Cancelled');
  return saved.id;
}
