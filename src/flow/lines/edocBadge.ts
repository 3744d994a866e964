import { html, nothing, type TemplateResult } from 'lit-html';
import { EDOC_TYPE } from '../../domain/enums';
import { E_DOCUMENT_NAMES } from '../../domain/storedKinds';

const BADGES: Readonly<Record<number, { text: string; look: string }>> = {
  [EDOC_TYPE.EARSIV]: { text: E_DOCUMENT_NAMES.seri_earsiv, look: 'green' },
  [EDOC_TYPE.EFATURA]: { text: E_DOCUMENT_NAMES.seri_efatura, look: 'red' },
  [EDOC_TYPE.EIRSALIYE]: { text: E_DOCUMENT_NAMES.seri_eirsaliye, look: 'yellow' },
};

/** The badge of an electronic document's kind; a paper document has none. */
export function edocBadge(edoc_type: unknown): TemplateResult | typeof nothing {
  const badge = BADGES[Number(edoc_type)];
  return badge ? html`<span class=${`mark ${badge.look}`}>${badge.text}</span> ` : nothing;
}
