/** Text, which is folded to ASCII on its way to the printer. */
export const TEXT = 0;
/** The bytes of an image or a QR code, which nothing may change. */
export const RAW = 1;

export interface Segment {
  type: typeof TEXT | typeof RAW;
  /** One character a byte. */
  data: string;
}

/** What one print sends, in order. A value, so that a second print can't overwrite it. */
export type PrintJob = readonly Segment[];

const TURKISH = 'ÂâûÇçĞğİıŞşÖöÜü';
const PLAIN = 'AauCcGgIiSsOoUu';
const TURKISH_LETTER = new RegExp(`[${TURKISH}]`, 'g');

/** Printers are never switched to a Turkish code page. One letter for one, so columns stay. */
export const clearTurkishChar = (metin: string): string =>
  metin.replace(TURKISH_LETTER, (letter) => PLAIN.charAt(TURKISH.indexOf(letter)));

/** The job as it goes to the printer, one character a byte. */
export const outputText = (job: PrintJob): string =>
  job.map(({ type, data }) => (type === RAW ? data : clearTurkishChar(data))).join('');
