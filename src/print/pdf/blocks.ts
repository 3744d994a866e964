import type { Font, Pen, Picture } from '../../platform/pdf';

/* What a page is put together from. */

interface LaidOut {
  height: number;
  draw(x: number, y: number): void;
}

/** Given a width, it tells its height and can be drawn. */
export type Block = (pen: Pen, width: number) => LaidOut;

/** The share of the spare room that stands before a text or a picture. */
export const ALIGN = { start: 0, middle: 0.5, end: 1 };

interface Style extends Font {
  align?: number;
}

const LINE_HEIGHT = 1.2;

const sum = (values: readonly number[]): number => values.reduce((a, b) => a + b, 0);

/** Breaks between words, and inside one that is longer than a line. */
function wrapped(paragraph: string, fits: (line: string) => boolean): string[] {
  const lines: string[] = [];
  let rest = paragraph;
  while (rest.length > 1 && !fits(rest)) {
    let end = 1;
    while (fits(rest.slice(0, end + 1))) end++;
    const blank = rest.lastIndexOf(' ', end);
    if (blank > 0) end = blank;
    lines.push(rest.slice(0, end));
    rest = rest.slice(end).trimStart();
  }
  return [...lines, rest];
}

export const text =
  (words: string, { align = ALIGN.start, ...font }: Style): Block =>
  (pen, width) => {
    // Half a pixel: a column is as wide as its longest text, up to rounding.
    const fits = (line: string) => pen.widthOf(line, font) <= width + 0.5;
    const lines = words
      .split(/\r?\n/)
      .flatMap((line) => wrapped(line.replace(/\p{Cc}/gu, ' '), fits));
    return {
      height: lines.length * font.size * LINE_HEIGHT,
      draw(x, y) {
        for (const [n, line] of lines.entries()) {
          const spare = width - pen.widthOf(line, font);
          pen.write(line, font, x + spare * align, y + (n * LINE_HEIGHT + 0.95) * font.size);
        }
      },
    };
  };

export const space =
  (height: number): Block =>
  () => ({ height, draw() {} });

export const rule: Block = (pen, width) => ({
  height: 8,
  draw: (x, y) => pen.frame({ x, y: y + 4, width, height: 0 }),
});

/** Keeps its room also without a picture. */
export const picture =
  (image: Picture | undefined, limit: number, height: number, align = ALIGN.middle): Block =>
  (pen, width) => ({
    height,
    draw: (x, y) =>
      image && pen.picture(image, { x: x + (width - limit) * align, y, width: limit, height }),
  });

export const framed =
  (block: Block): Block =>
  (pen, width) => {
    const inner = block(pen, width - 16);
    const height = inner.height + 8;
    return {
      height,
      draw(x, y) {
        pen.frame({ x, y, width, height });
        inner.draw(x + 8, y + 4);
      },
    };
  };

/** One below the other. */
export const stack =
  (...blocks: (Block | false | undefined)[]): Block =>
  (pen, width) => {
    const parts = blocks.flatMap((block) => (block ? block(pen, width) : []));
    return {
      height: sum(parts.map(({ height }) => height)),
      draw(x, y) {
        let top = y;
        for (const part of parts) {
          part.draw(x, top);
          top += part.height;
        }
      },
    };
  };

/** Side by side, each with its share of the width. */
export const beside =
  (...columns: [share: number, block: Block][]): Block =>
  (pen, width) => {
    const parts = columns.map(([share, block]) => ({
      ...block(pen, width * share),
      share,
    }));
    const height = Math.max(...parts.map((part) => part.height));
    return {
      height,
      draw(x, y) {
        let left = x;
        for (const part of parts) {
          part.draw(left, y);
          left += width * part.share;
        }
      },
    };
  };

export type Cell = readonly [words: string, style: Style];

interface TableLook {
  /** This column takes the room that the others leave. Without one the table stands at the right. */
  wide?: number;
  /** The least width of a column, and the least height of a row. */
  column?: number;
  row?: number;
  grid?: boolean;
}

const CELL_PADDING = 5;
/** Room for any amount. A longer text, such as a unit's odd name, breaks and leaves the others theirs. */
const WIDEST_COLUMN = 220;

export const table =
  (rows: readonly (readonly Cell[])[], { wide, column = 0, row = 0, grid }: TableLook): Block =>
  (pen, width) => {
    const widths: number[] = [];
    for (const cells of rows) {
      for (const [n, [words, style]] of cells.entries()) {
        const lines = n === wide ? [] : words.split('\n');
        const needed = lines.map((line) => pen.widthOf(line, style) + 2 * CELL_PADDING);
        widths[n] = Math.min(Math.max(widths[n] ?? column, ...needed), WIDEST_COLUMN);
      }
    }
    if (wide !== undefined) widths[wide] = column + Math.max(width - sum(widths), 0);
    const tableRow =
      (cells: readonly Cell[]): Block =>
      () => {
        const parts = cells.map((cell, n) =>
          text(...cell)(pen, (widths[n] ?? 0) - 2 * CELL_PADDING),
        );
        const height = Math.max(row, ...parts.map((part) => part.height + 3));
        return {
          height,
          draw(x, y) {
            let left = x + width - sum(widths);
            for (const [n, part] of parts.entries()) {
              if (grid) pen.frame({ x: left, y, width: widths[n] ?? 0, height });
              part.draw(left + CELL_PADDING, y + (height - part.height) / 2);
              left += widths[n] ?? 0;
            }
          },
        };
      };
    return stack(...rows.map(tableRow))(pen, width);
  };
