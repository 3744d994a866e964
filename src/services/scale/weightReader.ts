import { TERAZI_MODEL } from '../../domain/enums';

/** Group 1 is the weight. Every pattern takes a minus too, or the weight before it would stay. */
const PATTERNS = new Map<number, RegExp>([
  [TERAZI_MODEL.CAS_ER_JR, /[US]+(?:\s*-)?([\d.\s]+?)kg/gm],
  [TERAZI_MODEL.CAS_SW_II, /[ -]([\d.\s]+?)kg/gm],
  [TERAZI_MODEL.DENSI_PSW, /[UST]{2},GS,[+-]([\d.]+),T=000\.000,kg$/gm],
  [TERAZI_MODEL.BERTER_80X90, /[UGN][+\-\s]*([\d.,]+)kg$/gm],
  [TERAZI_MODEL.CI_200A, /[UST]{2},GS.*?(\d+,\d+|[\d.]+)\s*kg$/gm],
  [TERAZI_MODEL.SERBEST, /.*?(\d+,\d+|[\d.]+)\s*kg$/gm],
]);

/** Characters kept for a frame that is still arriving; far more than any frame has. */
const LONGEST_FRAME = 256;

/** Finds the newest weight in what a scale sends, and keeps only what may become the next. */
export class WeightReader {
  private readonly decoder = new TextDecoder();
  private text = '';

  constructor(private readonly model: number) {}

  append(bytes: Uint8Array): void {
    this.text += this.decoder.decode(bytes, { stream: true });
  }

  /** Kilograms, a negative weight being 0. Undefined when no frame has been completed since the last call. */
  take(): number | undefined {
    const pattern = PATTERNS.get(this.model);
    const last = pattern && [...this.text.matchAll(pattern)].at(-1);
    this.text = this.text.slice(last ? last.index + last[0].length : 0).slice(-LONGEST_FRAME);
    if (!last) return undefined;
    const [frame, number = ''] = last;
    const minus = this.model === TERAZI_MODEL.SERBEST ? /-/ : /-\s*[\d.,]/;
    if (minus.test(frame)) return 0;
    const weight = Number.parseFloat(number.replace(',', '.'));
    return Number.isNaN(weight) ? undefined : weight;
  }
}
