import { jsPDF } from 'jspdf';
import { render, type TemplateResult } from 'lit-html';
import type { Bytes } from './publicFiles';

/** Inches. */
const A4: [width: number, height: number] = [8.27, 11.69];

/** In CSS pixels. */
const [WIDTH, HEIGHT] = [Math.round(A4[0] * 96), Math.round(A4[1] * 96)];

/** About 200 dots an inch: small print and a QR code stay readable. */
const SCALE = 2;

/** Pages with their style sheet. They are drawn apart from the screen, so images must be data URLs. */
export interface Pages {
  pages: readonly TemplateResult[];
  styles: string;
}

/**
 * The page inside an SVG image, which a canvas can draw. It brings its own style sheet: a copy of each
 * element's computed styles would take seconds and 17 MB a page.
 */
async function imageOf(page: TemplateResult, styles: string): Promise<HTMLImageElement> {
  const content = document.createElement('div');
  render(page, content);
  const image = new Image();
  image.src = `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${WIDTH}" height="${HEIGHT}">
      <style><![CDATA[${styles}]]></style>
      <foreignObject width="100%" height="100%">${asXml(content)}</foreignObject>
    </svg>`,
  )}`;
  await image.decode();
  return image;
}

/** One control character in an item's name would make the whole page unreadable as XML. */
const asXml = (element: Element): string =>
  new XMLSerializer().serializeToString(element).replace(/[^\P{Cc}\n]|[\p{Cs}\ufffe\uffff]/gu, ' ');

/** A PDF with a picture of each page. They are drawn one at a time, on one canvas. */
export async function drawPdf({ pages, styles }: Pages): Promise<Bytes> {
  const pdf = new jsPDF({ unit: 'in', format: A4 });
  const canvas = document.createElement('canvas');
  [canvas.width, canvas.height] = [WIDTH * SCALE, HEIGHT * SCALE];
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('There is no canvas to draw on');
  context.fillStyle = '#fff';
  for (const [n, page] of pages.entries()) {
    context.fillRect(0, 0, canvas.width, canvas.height);
    context.drawImage(await imageOf(page, styles), 0, 0, canvas.width, canvas.height);
    if (n > 0) pdf.addPage();
    pdf.addImage(canvas.toDataURL('image/jpeg'), 'JPEG', 0, 0, ...A4, `page${n}`, 'FAST');
  }
  return new Uint8Array(pdf.output('arraybuffer'));
}
