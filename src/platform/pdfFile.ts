/** A JPEG, with its size in pixels. */
export interface PagePicture {
  jpeg: Blob;
  width: number;
  height: number;
}

const POINTS_AN_INCH = 72;

const stream = (entries: string, content: Blob): BlobPart[] => [
  `<< ${entries} /Length ${content.size} >>\nstream\n`,
  content,
  '\nendstream',
];

/**
 * A PDF in which each picture fills a page of this size in inches. The pictures go in as they are: a
 * general PDF writer held every one of them several times over.
 */
export function pdfFile(pictures: readonly PagePicture[], inches: readonly [number, number]): Blob {
  const [w, h] = inches.map((length) => (length * POINTS_AN_INCH).toFixed(2));
  // Objects count from 1: the catalogue, the list of pages, what draws a page, then two for each.
  const pageNumber = (n: number) => 4 + 2 * n;
  const kids = pictures.map((_, n) => `${pageNumber(n)} 0 R`).join(' ');
  const objects: BlobPart[][] = [
    ['<< /Type /Catalog /Pages 2 0 R >>'],
    [`<< /Type /Pages /Count ${pictures.length} /Kids [${kids}] >>`],
    stream('', new Blob([`${w} 0 0 ${h} 0 0 cm /Picture Do`])),
    ...pictures.flatMap(({ jpeg, width, height }, n) => [
      [
        `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${w} ${h}] /Contents 3 0 R
/Resources << /XObject << /Picture ${pageNumber(n) + 1} 0 R >> >> >>`,
      ],
      stream(
        `/Type /XObject /Subtype /Image /Width ${width} /Height ${height}
/ColorSpace /DeviceRGB /BitsPerComponent 8 /Filter /DCTDecode`,
        jpeg,
      ),
    ]),
  ];

  // The comment's letters beyond ASCII tell mail programs that the file is binary.
  const head = new Blob(['%PDF-1.4\n%ÇĞŞÜ\n']);
  const body = objects.map((parts, n) => new Blob([`${n + 1} 0 obj\n`, ...parts, '\nendobj\n']));
  let offset = head.size;
  let xref = `xref\n0 ${body.length + 1}\n0000000000 65535 f \n`;
  for (const { size } of body) {
    xref += `${String(offset).padStart(10, '0')} 00000 n \n`;
    offset += size;
  }
  const trailer = `trailer\n<< /Size ${body.length + 1} /Root 1 0 R >>\nstartxref\n${offset}\n%%EOF\n`;
  return new Blob([head, ...body, xref, trailer], { type: 'application/pdf' });
}
