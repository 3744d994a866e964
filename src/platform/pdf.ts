import { type PagePicture, pdfFile } from './pdfFile';

/*
 * Pages are drawn straight onto one canvas. Pictures of HTML would leave a document behind for every
 * page, and the browser collects those late.
 */

/** Inches. */
const A4: [width: number, height: number] = [8.27, 11.69];

/** In CSS pixels, as is all that a pen draws. */
export const PAGE = { width: A4[0] * 96, height: A4[1] * 96 };

/** About 200 dots an inch: small print and a QR code stay readable. */
const SCALE = 2;
const JPEG_QUALITY = 0.8;

export interface Font {
  size: number;
  bold?: boolean;
  color?: string;
}

interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

export type Picture = HTMLImageElement;

export async function loadPicture(source: string): Promise<Picture> {
  // Without this a picture from another host would make the whole canvas unreadable.
  const image = Object.assign(new Image(), { crossOrigin: 'anonymous', src: source });
  await image.decode();
  return image;
}

export class Pen {
  /** A layout asks for each width several times, and every measurement leaves garbage. */
  private readonly widths = new Map<string, number>();

  constructor(private readonly context: CanvasRenderingContext2D) {}

  /** Of all that is drawn from now on. */
  zoom(factor: number): void {
    this.context.setTransform(SCALE * factor, 0, 0, SCALE * factor, 0, 0);
  }

  widthOf(text: string, font: Font): number {
    const key = `${font.size} ${font.bold} ${text}`;
    let width = this.widths.get(key);
    if (width === undefined) {
      this.take(font);
      width = this.context.measureText(text).width;
      this.widths.set(key, width);
    }
    return width;
  }

  write(text: string, font: Font, x: number, baseline: number): void {
    this.take(font);
    this.context.fillText(text, x, baseline);
  }

  /** Without a height it is a rule. */
  frame({ x, y, width, height }: Box): void {
    this.context.strokeStyle = '#000';
    this.context.strokeRect(x, y, width, height);
  }

  ring(x: number, y: number, radius: number, color: string): void {
    this.context.strokeStyle = color;
    this.context.beginPath();
    this.context.arc(x, y, radius, 0, 2 * Math.PI);
    this.context.stroke();
  }

  /** As large as it fits, in the middle of the box. */
  picture(picture: Picture, { x, y, width, height }: Box): void {
    const fit = Math.min(width / picture.width, height / picture.height);
    const [w, h] = [picture.width * fit, picture.height * fit];
    this.context.drawImage(picture, x + (width - w) / 2, y + (height - h) / 2, w, h);
  }

  private take({ size, bold, color = '#000' }: Font): void {
    this.context.font = `${bold ? 'bold ' : ''}${size}px Arial, Helvetica, sans-serif`;
    this.context.fillStyle = color;
  }
}

export type PdfPage = (pen: Pen) => void;

/** A PDF with a picture of each page. */
export async function drawPdf(pages: readonly PdfPage[]): Promise<Blob> {
  const pictures: PagePicture[] = [];
  const canvas = document.createElement('canvas');
  [canvas.width, canvas.height] = [PAGE.width * SCALE, PAGE.height * SCALE];
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('There is no canvas to draw on');
  for (const page of pages) {
    context.resetTransform();
    context.fillStyle = '#fff';
    context.fillRect(0, 0, canvas.width, canvas.height);
    page(new Pen(context));
    // Not a data URL: those strings, a megabyte a page, pile up until the next collection.
    const jpeg = await new Promise<Blob | null>((done) =>
      canvas.toBlob(done, 'image/jpeg', JPEG_QUALITY),
    );
    if (!jpeg) throw new Error('The page could not be drawn');
    pictures.push({ jpeg, width: canvas.width, height: canvas.height });
  }
  // Gives its memory back now, not at some later collection.
  canvas.width = 0;
  return pdfFile(pictures, A4);
}
