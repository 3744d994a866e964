/*
 * Interprets ESC/POS bytes and returns what a printer would put on paper. A loop calls step, which
 * treats a byte as a letter, a control or the start of a command looked up in a table; the
 * handlers take their own arguments, moving the shared position `at`. Letters collect in the
 * state's waiting line until a feed, a wrap, a cut or a page end turns it into a mark. A Refusal
 * ends the loop, and the marks made so far are still returned.
 */
import {
  ALIGNMENTS,
  type Alignment,
  type Dots,
  type Mark,
  MODE,
  type Paper,
  type Run,
} from './paper';

const ESC = 0x1b;
const FS = 0x1c;
const GS = 0x1d;
const QR_LEVELS = 'LMQH';

/**
 * The main loop turns this into the paper's `refused` text and rethrows other errors, so a bug
 * doesn't pass for a printer's refusal.
 */
class Refusal extends Error {}

const hex = (bytes: Buffer) => bytes.toString('hex').replace(/..(?=.)/g, '$& ');
const dotsOfLetter = (mode: number) => (mode & MODE.small ? 9 : 12) * (mode & MODE.wide ? 2 : 1);
const textOf = (runs: readonly Run[]) => runs.map(({ text }) => text).join('');

/**
 * A function, so that each reset gets its own runs and forgets the stored QR code.
 */
const initialised = () => ({
  mode: 0,
  align: 'left' as Alignment,
  /** The line that waits for its feed, and the dots that it takes. */
  runs: [] as Run[],
  used: 0,
  qr: { size: 3, level: 'L', text: '' },
});

/**
 * Reads bytes as a receipt printer does whose head is `width` dots wide. It stops at the first command
 * that it doesn't know, that has an impossible argument, or that breaks off.
 */
export async function readEscPos(bytes: Buffer, width: number): Promise<Paper> {
  // Large, and most runs never print.
  const { default: bwip } = await import('bwip-js/node');
  const marks: Mark[] = [];
  const lost: string[] = [];
  let state = initialised();
  let at = 0;

  function take(count: number): Buffer {
    if (at + count > bytes.length) throw new Refusal('it breaks off');
    at += count;
    return bytes.subarray(at - count, at);
  }
  const byte = () => take(1).readUInt8();
  const word = () => take(2).readUInt16LE();

  /** A choice out of `count`, which may also be sent as a digit. */
  function choice(count: number): number {
    // The digit '1' (0x31) and the byte 1 both give 1; with a count of 3, the byte 3 is refused.
    const n = byte();
    const value = n >= 0x30 ? n - 0x30 : n;
    if (value >= count) throw new Refusal('no such choice');
    return value;
  }

  function expect(...expected: number[]): void {
    if (!take(expected.length).equals(Buffer.from(expected))) throw new Refusal('wrong argument');
  }

  function feed(): void {
    marks.push({ kind: 'line', align: state.align, runs: state.runs });
    // The mark now owns the old array, so a new one is needed: emptying it would wipe the printed
    // line. Mode and alignment carry over.
    state.runs = [];
    state.used = 0;
  }

  function end(kind: 'cut' | 'page'): void {
    if (state.used > 0) feed();
    marks.push({ kind });
  }

  function dropLine(): void {
    if (textOf(state.runs).trim()) lost.push(textOf(state.runs));
  }

  function letter(code: number): void {
    // With a head of 576 dots, 48 plain letters fit exactly and the 49th feeds first.
    if (state.used + dotsOfLetter(state.mode) > width) feed();
    state.used += dotsOfLetter(state.mode);
    // Beyond ASCII each printer has signs of its own.
    const text = code < 0x7f ? String.fromCharCode(code) : '▒';
    const last = state.runs.at(-1);
    if (last?.mode === state.mode) last.text += text;
    else state.runs.push({ text, mode: state.mode });
  }

  function picture(dots: Dots, scale: number, qr?: string): void {
    if (state.used > 0) throw new Refusal('a picture must begin a line');
    if ((dots[0]?.length ?? 0) * scale > width) throw new Refusal('wider than the paper');
    marks.push({ kind: 'picture', align: state.align, dots, scale, qr });
  }

  function raster(): void {
    expect(0x30, 0);
    // The width counts bytes, the height dots, both low byte first.
    const [columns, rows] = [word(), word()];
    if (columns === 0 || rows === 0) throw new Refusal('an empty picture');
    // The highest bit is the leftmost dot: 0x80 gives one black dot and seven white.
    const row = () =>
      [...take(columns)].flatMap((eight) =>
        [7, 6, 5, 4, 3, 2, 1, 0].map((n) => (eight >> n) % 2 === 1),
      );
    picture(Array.from({ length: rows }, row), 1);
  }

  function printQr(): void {
    const { text, level, size } = state.qr;
    if (!text) throw new Refusal('no QR code is stored');
    // The text holds one character a byte, and binarytext encodes it so. Without fixedeclevel the
    // library may raise the error correction above what was asked.
    const options = { bcid: 'qrcode', text, binarytext: true, eclevel: level, fixedeclevel: true };
    const [symbol] = bwip.raw(options);
    if (!symbol || !('pixs' in symbol)) throw new Refusal('the text fits no QR code');
    const { pixs, pixx } = symbol;
    // `pixs` is one flat list, and the symbol is square, so `pixx` serves as row length and row
    // count.
    const row = (y: number) => pixs.slice(y * pixx, (y + 1) * pixx).map(Boolean);
    picture(
      Array.from({ length: pixx }, (_, y) => row(y)),
      size,
      text,
    );
  }

  function qrFunction(): void {
    expect(0x6b);
    const body = take(word());
    const [symbol, name, value = 0] = body;
    const level = QR_LEVELS[value - 0x30];
    const is = (wanted: number, length: number) => name === wanted && body.length === length;
    if (symbol !== 0x31) throw new Refusal('not a QR code');
    if (is(0x41, 4) && value === 0x32) return;
    // Storing and printing are separate functions: size, level and text stay in the state for 0x51
    // to print, and remain there afterwards until they are replaced or reset.
    if (is(0x43, 3) && value >= 1 && value <= 16) state.qr.size = value;
    else if (is(0x45, 3) && level) state.qr.level = level;
    else if (name === 0x50 && value === 0x30) state.qr.text = body.toString('latin1', 3);
    else if (is(0x51, 3) && value === 0x30) printQr();
    else throw new Refusal('no such QR function');
  }

  const setMode = (bit: number, on: number) => {
    state.mode = on ? state.mode | bit : state.mode & ~bit;
  };

  const commands: Record<number, Record<string, () => unknown>> = {
    [ESC]: {
      '@'() {
        // Must come before the new state, which would discard the waiting text unrecorded.
        dropLine();
        state = initialised();
      },
      '!'() {
        // Replaces the whole mode, so bold set by ESC E goes off unless this byte has that bit
        // too.
        state.mode = byte();
      },
      a() {
        const align = ALIGNMENTS[choice(3)];
        // Within a line it has no effect.
        if (align && state.used === 0) state.align = align;
      },
      E: () => setMode(MODE.bold, choice(2)),
      M: () => setMode(MODE.small, choice(2)),
      '-': () => setMode(MODE.underline, choice(3)),
      // Code page.
      t: byte,
      // Print head.
      c: () => [choice(1), byte()],
      i: () => end('cut'),
      f() {
        expect(0x0d);
        end('page');
      },
    },
    [FS]: { '.': () => {} },
    [GS]: {
      '(': qrFunction,
      v: raster,
      V() {
        choice(2);
        end('cut');
      },
    },
  };

  function step(): void {
    const code = byte();
    if (code >= 0x20) letter(code);
    else if (code === 0x0a) feed();
    else if (code === 0x0c) end('page');
    else if (code !== 0x08 && code !== 0x0d) {
      const command = commands[code]?.[String.fromCharCode(byte())];
      if (!command) throw new Refusal('no such command');
      command();
    }
  }

  let refused: string | undefined;
  while (at < bytes.length && !refused) {
    // `at` may have moved on by the time of a refusal. After seven good bytes, ESC Z reports `Byte
    // 7, 1b 5a: no such command`.
    const start = at;
    try {
      step();
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      refused = `Byte ${start}, ${hex(bytes.subarray(start, start + 3))}: ${error.message}`;
    }
  }
  // Also runs after a refusal, so text waiting at that moment counts as lost.
  dropLine();
  const text = marks.flatMap((it) => (it.kind === 'line' ? textOf(it.runs) : [])).join('\n');
  const qrCodes = marks.flatMap((it) => (it.kind === 'picture' && it.qr) || []);
  return { bytes, marks, text, qrCodes, lost, refused };
}
