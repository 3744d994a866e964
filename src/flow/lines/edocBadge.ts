import { html, nothing, type TemplateResult } from 'lit-html';
import type { BaseDocument } from '../../document/document';
import { type Evrak, isReturn } from '../../document/types';
import { EDOC_TYPE } from '../../domain/enums';
import { E_DOCUMENT_NAMES } from '../../domain/storedKinds';
import { texts } from '../../entry/header/texts';
import { ceviriGetir } from '../../languages';

const BADGES: Readonly<Record<number, { text: string; look: string }>> = {
  [EDOC_TYPE.EARSIV]: { text: E_DOCUMENT_NAMES.seri_earsiv, look: 'green' },
  [EDOC_TYPE.EFATURA]: { text: E_DOCUMENT_NAMES.seri_efatura, look: 'red' },
  [EDOC_TYPE.EIRSALIYE]: { text: E_DOCUMENT_NAMES.seri_eirsaliye, look: 'yellow' },
};

/** What sets a document apart, beside its customer's name. */
export const documentMarks = (evrak: Evrak): unknown => [
  edocBadge(evrak.edoc_type),
  isReturn(evrak)
    ? html`<span class="mark orange">${ceviriGetir(texts.returnDocument)}</span> `
    : nothing,
];

/** Whom it is for, under the title of its editor. Between warehouses a header only carries a customer along. */
export const documentCustomer = ({ evrak, rules }: BaseDocument): TemplateResult | '' =>
  evrak.cari_adi && !rules.prices.withoutCari ? html`${documentMarks(evrak)}${evrak.cari_adi}` : '';

/** The badge of an electronic document's kind; a paper document has none. */
export function edocBadge(edoc_type: unknown): TemplateResult | typeof nothing {
  const badge = BADGES[Number(edoc_type)];
  return badge ? html`<span class=${`mark ${badge.look}`}>${badge.text}</span> ` : nothing;
}
