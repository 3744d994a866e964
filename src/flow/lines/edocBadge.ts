import { html, nothing, type TemplateResult } from 'lit-html';
import { EDOC_TYPE } from '../../domain/enums';

const BADGES: Readonly<Record<number, { text: string; look: string }>> = {
  [EDOC_TYPE.EARSIV]: { text: 'E-Arşiv', look: 'green' },
  [EDOC_TYPE.EFATURA]: { text: 'E-Fatura', look: 'red' },
  [EDOC_TYPE.EIRSALIYE]: { text: 'E-İrsaliye', look: 'yellow' },
};

/** The badge of an electronic document's kind; a paper document has none. */
export function edocBadge(edoc_type: unknown): TemplateResult | typeof nothing {
  const badge = BADGES[Number(edoc_type)];
  return badge ? html`<span class=${`mark ${badge.look}`}>${badge.text}</span> ` : nothing;
}
