import { type PrintJob, printable, RAW, type Segment, TEXT } from '../job';
import { textOf } from '../record/values';

export const LEFT = 0;
export const RIGHT = 1;

export const PAGE_END = { NEW_PAGE: 0, CUT: 1, CITIZEN: 2 } as const;

export const INITIALISE = '\x1b@';
export const FEED = '\n\n\n\n\n';
const PAGE_ENDS: Readonly<Record<number, string>> = {
  [PAGE_END.NEW_PAGE]: '\f',
  [PAGE_END.CUT]: `${FEED}\x1bi`,
  [PAGE_END.CITIZEN]: '\x1bf\r',
};
/** The thermal and the dot-matrix head of an IBM 4610. */
const HEADS: Readonly<Record<number, string>> = { 1: '\x1bc\x00\x02', 2: '\x1bc\x00\x04' };

export interface SheetSettings {
  /** PAGE_END; anything else only feeds the paper. */
  sayfasonuislemi?: number;
  yazicitip?: number;
}

/** Text in rows and columns for one print, written from top to bottom. */
export class Sheet {
  private readonly segments: Segment[] = [];
  private text: string;
  private readonly pageEnd: string;
  private col = 0;
  /** Owed in front of what follows in the row. At its end they would wrap on narrow paper. */
  private blanks = 0;
  /** Counted from the top of the page. */
  row = 0;

  constructor({ sayfasonuislemi = -1, yazicitip = 0 }: SheetSettings) {
    const start = sayfasonuislemi === PAGE_END.CITIZEN ? '\b\r' : INITIALISE;
    this.text = start + (HEADS[yazicitip] ?? '');
    this.pageEnd = PAGE_ENDS[sayfasonuislemi] ?? FEED;
  }

  /** Moves down to a row, never up. */
  printaddverticalposition(position: number): void {
    if (position <= this.row) return;
    this.text += '\n'.repeat(position - this.row);
    this.row = position;
    this.col = 0;
    this.blanks = 0;
  }

  printaddverticalrow(): void {
    this.printaddverticalposition(this.row + 1);
  }

  /** Writes a value cut or filled to its width; without a width, whole. */
  printtext(pdata: unknown, startcol: number, textwidth?: number, direction = LEFT): void {
    const value = printable(textOf(pdata)).trim();
    const width = Math.max(textwidth ?? value.length, 0);
    const cut = value.slice(0, width);
    const rest = width - cut.length;
    this.blanks += Math.max(startcol - this.col, 0) + (direction === RIGHT ? rest : 0);
    if (cut) {
      this.text += ' '.repeat(this.blanks) + cut;
      this.blanks = 0;
    }
    if (direction === LEFT) this.blanks += rest;
    // Behind an overlap this lags the real column. Forms in use are laid out around that.
    this.col = startcol + width;
  }

  /** Writes a printer command as a field in column 0, with blanks for its closing line feeds. */
  printcommand(command: string): void {
    const data = command.trimEnd();
    // It begins by clearing the line that waits for its feed.
    if (this.col > 0) this.printaddverticalrow();
    this.segments.push({ type: TEXT, data: this.text }, { type: RAW, data });
    this.text = ' '.repeat(command.length - data.length);
    this.col = command.length;
  }

  endPage(end = this.pageEnd): void {
    this.text += end;
    this.row = 0;
    this.col = 0;
    this.blanks = 0;
  }

  /** Ends the last page. */
  finish(end?: string): PrintJob {
    this.endPage(end);
    return [...this.segments, { type: TEXT, data: this.text }];
  }
}
