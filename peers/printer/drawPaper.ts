import { type Html, html } from '../demo/html';
import { note, warning } from '../demo/pieces';
import { type Dots, type Mark, MODE, type Paper, type Run } from './paper';

/** Pixels a dot: a letter of 12 dots is 8 wide in the page's style sheet. */
const PIXELS = 2 / 3;

function drawRun({ text, mode }: Run): Html {
  const looks = Object.entries(MODE).flatMap(([look, bit]) => (mode & bit ? look : []));
  // Stretching doesn't move what follows, so each wide letter has a box of its own.
  const parts = mode & MODE.wide ? [...text] : [text];
  return html`${parts.map((part) => html`<span class="${looks.join(' ')}">${part}</span>`)}`;
}

function drawDots(dots: Dots, scale: number, label: string): Html {
  const [width, height] = [dots[0]?.length ?? 0, dots.length];
  const strokes = dots.flatMap((row, y) =>
    [...row.map(Number).join('').matchAll(/1+/g)].map(
      ({ 0: { length }, index }) => `M${index} ${y}h${length}v1h-${length}z`,
    ),
  );
  return html`<svg role="img" aria-label="${label}" width="${width * scale * PIXELS}" viewBox="0 0 ${width} ${height}"><path d="${strokes.join('')}"/></svg>`;
}

function drawMark(mark: Mark): Html {
  switch (mark.kind) {
    case 'line':
      return html`<div class="${mark.align}">${mark.runs.map(drawRun)}</div>`;
    case 'picture':
      return html`<div class="${mark.align}">${drawDots(mark.dots, mark.scale, mark.qr ? 'QR code' : 'Picture')}</div>`;
    default:
      return html`<hr class="${mark.kind}">`;
  }
}

/** A print as it would lie on the table. */
export const drawPaper = ({ marks, lost, refused }: Paper, columns: number): Html => html`<div>
  <div class="paper"><div class="ruler">${' '.repeat(columns)}</div>${marks.map(drawMark)}</div>
  ${refused && note(warning(`The printer stopped. ${refused}`))}
  ${lost.map((text) => note(warning(`Not printed, for want of a line feed: ${text}`)))}
</div>`;
