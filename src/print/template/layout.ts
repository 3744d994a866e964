import { clearTurkishChar, type PrintJob, printable, RAW, type Segment, TEXT } from '../job';
import { eDocumentQr } from '../qr';
import { listOf, type PrintRecord, textOf } from '../record/values';
import type { Field, TemplateDesign } from './design';
import { blockOf, fieldImage, fieldText } from './fields';
import { run_decorator, run_rule } from './rules';

/** What differs between paper and preview. An emitter serves one rendering. */
export interface Emitter {
  /** At the head of every segment. */
  opening: string;
  lineFeed: string;
  /** Behind the last field. */
  pageEnd: string;
  /** What follows a price. */
  priceTag(currency: string): string;
  /** The text of a repeated field for one element of its list. */
  blockText(field: Field, element: PrintRecord): string;
  /** A value behind its leading spaces. `alignment` is given when it changes. */
  write(field: Field, spaces: number, value: string, alignment?: number): string;
  /** A new segment has reset the printer. */
  reset?(): void;
}

const DOTS_PER_ROW = 24;

/** The output position only ever moves down and to the right. */
class Layout {
  private readonly segments: Segment[] = [];
  private lastWrite: Segment['type'] | undefined;
  private row = 0;
  private col = 0;
  /** Rows that repeated blocks have added so far. */
  private shift = 0;
  private lastFilledRow = -1;
  /** Text waits for its line feed. */
  private isLineOpen = false;
  private alignment: number | undefined;

  constructor(
    private readonly record: PrintRecord,
    private readonly design: TemplateDesign,
    private readonly emitter: Emitter,
  ) {}

  render(): PrintJob {
    const { alanlar } = this.design;
    let run: Field[] = [];
    for (const [index, field] of alanlar.entries()) {
      const next = alanlar[index + 1];
      const block = blockOf(field);
      if (block === undefined) {
        this.single(field, next);
        continue;
      }
      run.push(field);
      if (blockOf(next) === block) continue;
      this.repeat(run, listOf(this.record[block]), next);
      run = [];
    }
    this.append(this.emitter.pageEnd);
    return this.segments.map(({ type, data }) => ({
      type,
      data: type === TEXT ? clearTurkishChar(data) : data,
    }));
  }

  private single(field: Field, next: Field | undefined): void {
    if (field.type === 'eevrakqr') {
      const command = eDocumentQr(this.record, field.field_length);
      if (!command) return;
      this.endLine();
      this.raw(command, 1);
    } else if (field.type === 'img' || field.type === 'gibimg') {
      const image = fieldImage(field, this.record);
      if (image === undefined) return;
      this.alignment = undefined;
      if (field.row + this.shift <= this.row) this.endLine();
      // Only its rule touches an image: a pattern or a cut would break the command.
      const placed = this.place(field, this.ruled(field, image, this.record), next);
      this.raw(placed, Math.floor(field.imgH / DOTS_PER_ROW) - 1);
    } else {
      const text = fieldText(field, this.record);
      if (text !== undefined) this.text(field, text, next);
    }
  }

  private repeat(run: Field[], list: PrintRecord[], after: Field | undefined): void {
    const rows = run.map(({ row }) => row);
    const height = Math.max(...rows) - Math.min(...rows) + 1;
    for (const [n, element] of list.entries()) {
      if (n > 0) this.shift += height;
      for (const [index, field] of run.entries()) {
        const text = this.emitter.blockText(field, element);
        const cut = field.is_word_wrap ? text : text.slice(0, field.field_length);
        this.text(field, cut, run[index + 1] ?? after, element);
      }
      this.col = 0;
    }
  }

  private ruled(field: Field, value: string, context: PrintRecord): string {
    const rule = this.design.kurallar[field.bounded_rule_id ?? -1];
    return rule ? run_rule(rule, context, value) : value;
  }

  private text(field: Field, text: string, next: Field | undefined, element?: PrintRecord): void {
    let value = printable(this.ruled(field, text, element ?? this.record));
    if (value && field.with_price_tag) {
      value += this.emitter.priceTag(textOf(element?.doviz_sembol) || 'TL');
    }
    const pattern = this.design.oruntuler[field.bounded_decorator_id ?? -1];
    if (value && pattern) value = printable(run_decorator(pattern.decorator, value));
    if (field.field_length && !field.is_word_wrap) value = value.slice(0, field.field_length);
    this.write(TEXT, this.place(field, value, next));
  }

  /** Moves to the field's row, and gives what must be written there. */
  private place(field: Field, value: string, next: Field | undefined): string {
    const feeds = field.row + this.shift - this.row;
    if (feeds > 0) {
      this.append(this.emitter.lineFeed.repeat(feeds));
      this.down(feeds);
    }
    if (value === '') {
      // A row on which nothing stands takes no line on paper.
      const endsRow = next !== undefined && next.row + this.shift > this.row;
      if (endsRow && this.lastFilledRow < this.row) this.down(1);
      return '';
    }
    const toRight = field.word_alignment === 1 && field.field_length;
    const spaces = Math.max(field.col - this.col, 0) + (toRight ? toRight - value.length : 0);
    this.col += spaces + value.length;

    const { alignment = -1 } = field;
    const changes = alignment >= 0 && alignment <= 2 && alignment !== this.alignment;
    if (changes) this.alignment = alignment;
    return this.emitter.write(field, Math.max(spaces, 0), value, changes ? alignment : undefined);
  }

  /** A new segment resets the printer, which forgets the line that waits for its feed. */
  private endLine(): void {
    if (!this.isLineOpen) return;
    this.append(this.emitter.lineFeed);
    this.down(1);
  }

  private raw(bytes: string, rows: number): void {
    this.write(RAW, bytes);
    this.alignment = undefined;
    this.emitter.reset?.();
    this.down(rows);
  }

  private down(rows: number): void {
    this.row += rows;
    this.col = 0;
    this.isLineOpen = false;
  }

  private write(type: Segment['type'], data: string): void {
    if (type !== this.lastWrite) this.segments.push({ type, data: this.emitter.opening });
    this.lastWrite = type;
    this.append(data);
    if (!data) return;
    this.lastFilledRow = this.row;
    this.isLineOpen = type === TEXT;
  }

  /** Line feeds before the first write get a segment of their own. */
  private append(data: string): void {
    const last = this.segments.at(-1);
    if (last) last.data += data;
    else this.segments.push({ type: TEXT, data: this.emitter.opening + data });
  }
}

export const layOut = (record: PrintRecord, design: TemplateDesign, emitter: Emitter): PrintJob =>
  new Layout(record, design, emitter).render();
