/*
 * Turns the preview lines of a print design into HTML and shows them in a popup. The user picks a
 * design by name, the design is parsed and laid out for its own `hedef_yazici`, and each resulting
 * line is drawn as one element. The lines are worked out before the popup opens, so a design that
 * cannot be parsed ends in the failure message and not in an open page.
 */
import { html } from 'lit-html';
import { unsafeHTML } from 'lit-html/directives/unsafe-html.js';
import { documentDesigns, parseDesign } from '../../print/designs';
import { type PreviewLine, previewLines } from '../../print/preview';
import { PrintRefused } from '../../print/refused';
import { askChoices } from '../../ui/askChoices';
import { navbar } from '../../ui/navbar';
import { openPopup } from '../../ui/popup';
import { showPrintFailure } from './evrakPrint';
import './preview.less';

const TITLE = 'Tasarım Ön İzleme';

// The emitter has escaped every value.
const drawLine = ({ markup, alignment }: PreviewLine) =>
  html`<div data-align=${alignment}>${unsafeHTML(markup)}</div>`;

export const paperPreview = (lines: readonly PreviewLine[]) =>
  html`<div class="design-preview" tabindex="0">${lines.map(drawLine)}</div>`;

/** Asks for one of the user's document designs, and shows it filled with a sample. */
export async function previewDesign(): Promise<void> {
  try {
    const designs = await documentDesigns();
    // Thrown rather than shown here, so that it takes the same way through `showPrintFailure` as a
    // failed load.
    if (designs.length === 0) throw new PrintRefused('Tasarım bulunamadı!');
    const options = designs.map(({ adi }) => adi);
    const [chosen = -1] = (await askChoices([{ label: 'Tasarım', options }], TITLE)) ?? [];
    const design = designs[chosen];
    // A cancelled dialog leaves `chosen` at -1, which matches no design.
    if (!design) return;
    const lines = previewLines(parseDesign(design), design.hedef_yazici);
    await openPopup(
      () => () =>
        html`
        <div class="page">
          ${navbar({ title: TITLE, subtitle: design.adi })}
          <div class="page-content">${paperPreview(lines)}</div>
        </div>
      `,
    );
  } catch (error) {
    await showPrintFailure(error);
  }
}
