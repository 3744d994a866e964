/** The bits of the print mode. */
export const MODE = { small: 0x01, bold: 0x08, tall: 0x10, wide: 0x20, underline: 0x80 } as const;

export const ALIGNMENTS = ['left', 'centre', 'right'] as const;
export type Alignment = (typeof ALIGNMENTS)[number];

export interface Run {
  text: string;
  mode: number;
}

/** Rows of dots, top to bottom. */
export type Dots = boolean[][];

/** What comes out, top to bottom. A dot of a picture is `scale` dots of the print head wide. */
export type Mark =
  | { kind: 'line'; align: Alignment; runs: Run[] }
  | { kind: 'picture'; align: Alignment; dots: Dots; scale: number; qr?: string }
  | { kind: 'cut' | 'page' };

/** One print, as it came out. */
export interface Paper {
  /** What the printer was sent. */
  bytes: Buffer;
  marks: Mark[];
  /** The printed lines, without their looks. */
  text: string;
  /** What its QR codes hold. */
  qrCodes: string[];
  /** Text that never came out, because no line feed followed it. */
  lost: string[];
  /** Why the printer stopped, if it did. */
  refused?: string;
}
