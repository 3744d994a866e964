import { jsPDF } from 'jspdf';
import { render, type TemplateResult } from 'lit-html';
import { domToCanvas } from 'modern-screenshot';
import type { Bytes } from './publicFiles';

/** Inches. */
const A4: [width: number, height: number] = [8.27, 11.69];

/** About 200 dots an inch: small print and a QR code stay readable. */
const SCALE = 2;

async function pictureOf(page: HTMLElement): Promise<Bytes> {
  const canvas = await domToCanvas(page, { scale: SCALE, font: false, backgroundColor: '#fff' });
  const jpeg = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg'));
  // Gives its memory back now, not at some later collection.
  canvas.width = 0;
  if (!jpeg) throw new Error('The page could not be drawn');
  return new Uint8Array(await jpeg.arrayBuffer());
}

/** A PDF with a picture of each page. They are drawn out of sight, one at a time. */
export async function drawPdf(pages: readonly TemplateResult[]): Promise<Bytes> {
  const pdf = new jsPDF({ unit: 'in', format: A4 });
  const holder = document.body.appendChild(document.createElement('div'));
  Object.assign(holder.style, { position: 'fixed', top: '0', left: '-9999px' });
  const stage = holder.appendChild(document.createElement('div'));
  try {
    for (const [n, page] of pages.entries()) {
      render(page, stage);
      if (n > 0) pdf.addPage();
      pdf.addImage(await pictureOf(stage), 'JPEG', 0, 0, ...A4, `page${n}`, 'FAST');
    }
  } finally {
    holder.remove();
  }
  return new Uint8Array(pdf.output('arraybuffer'));
}
