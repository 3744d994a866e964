/*
 * Writes a document's record onto a sheet by a parsed design and returns the print job. The header
 * comes first, then one row for each of `prods`, then the footer. They share one `Sheet`, whose
 * current row moves on as they write, so the order of the calls matters. The layout's catalogues
 * turn the names in a design into values, and the layout and the page-end setting together decide
 * whether pages break with a carried sum.
 */
import * as v from 'valibot';
import { fixed } from '../../base/numbers';
import { asText } from '../../base/schemas';
import { listOfEntries, place, wholeNumber } from '../designSchemas';
import type { PrintJob } from '../job';
import { eDocumentQr } from '../qr';
import { listOf, type PrintRecord, textOf } from '../record/values';
import { amount, type Catalogue, type FixedLayout } from './catalogues';
import { LEFT, PAGE_END, Sheet } from './sheet';

/**
 * A missing row or column counts as 0, but a missing `uzunluk` stays undefined, so that `slice`
 * then keeps the whole text.
 */
const Entry = v.object({ adi: asText, satir: place, kolon: place, uzunluk: wholeNumber });
type Entry = v.InferOutput<typeof Entry>;

/** A header, a row that is repeated for each line, and a footer, as on a pre-printed form. */
export const FixedDesign = v.object({
  sayfa: v.object({
    sayfasonuislemi: wholeNumber,
    yazicitip: wholeNumber,
    hareketbaslangicsatiri: place,
    /** Lines on a page. */
    hareketsatirsayisi: wholeNumber,
    /** 0: the footer follows the last line. */
    altalanbaslangicsatiri: place,
  }),
  ustalanlar: listOfEntries(Entry),
  hareketsatiri: listOfEntries(Entry),
  altalanlar: listOfEntries(Entry),
});
export type FixedDesign = v.InferOutput<typeof FixedDesign>;

/** Name and address run over two fields: the second goes on where the first was cut. */
const SPLIT = new Map([
  ['cariadi', 'customername'],
  ['adres', 'address'],
]);

/** False: the catalogue has no such name. */
function writeEntry(sheet: Sheet, entry: Entry, catalogue: Catalogue, from: PrintRecord): boolean {
  // Own members only: a design's caption such as `constructor` would otherwise find what every
  // object inherits.
  const known = Object.hasOwn(catalogue, entry.adi) ? catalogue[entry.adi] : undefined;
  if (known === undefined) return false;
  // Only a pair with a direction is an object here; a plain source is a string or a function.
  const [source, direction] = typeof known === 'object' ? known : ([known, LEFT] as const);
  const value = typeof source === 'string' ? from[source] : source(from);
  sheet.printtext(value, entry.kolon, entry.uzunluk, direction);
  return true;
}

export function renderFixed(
  layout: FixedLayout,
  { sayfa, ustalanlar, hareketsatiri, altalanlar }: FixedDesign,
  record: PrintRecord,
): PrintJob {
  const sheet = new Sheet(sayfa);
  // A name that the catalogue lacks is a caption.
  const writeOrCaption = (entry: Entry, catalogue: Catalogue) => {
    if (writeEntry(sheet, entry, catalogue, record)) return;
    sheet.printtext(entry.adi, entry.kolon, entry.uzunluk);
  };

  // Field 1 stores its width and field 2 starts there, so 1 has to come first in the design: with
  // a width of 3, `Bakkal` is split into `Bak` and `kal`. Without a stored width field 2 gets the
  // whole text.
  const cutAt = new Map<string, number | undefined>();
  const header = () => {
    for (const entry of ustalanlar) {
      sheet.printaddverticalposition(entry.satir);
      const member = SPLIT.get(entry.adi.slice(0, -1));
      if (member && entry.adi.endsWith('1')) {
        cutAt.set(member, entry.uzunluk);
        sheet.printtext(textOf(record[member]).slice(0, entry.uzunluk), entry.kolon, entry.uzunluk);
      } else if (member && entry.adi.endsWith('2')) {
        sheet.printtext(
          textOf(record[member]).slice(cutAt.get(member)),
          entry.kolon,
          entry.uzunluk,
        );
      } else {
        writeOrCaption(entry, layout.header);
      }
    }
  };

  const breakPage = (page: number, carried: string) => {
    sheet.printaddverticalposition(sheet.row + 2);
    sheet.printtext(`YENI SAYFAYA DEVIR :${carried}, SAYFA NO:${page}`, 5, 50);
    sheet.endPage();
    if (layout.nextPage === 'header') header();
    sheet.printaddverticalrow();
    sheet.printtext(`${page}NOLU SAYFADAN DEVIR:${carried}`, 5, 50);
    sheet.printaddverticalrow();
  };
  const mode = sayfa.sayfasonuislemi;
  const paged = layout.nextPage && (mode === PAGE_END.NEW_PAGE || mode === PAGE_END.CITIZEN);
  // A remainder by Infinity is the line number itself and not 0, so no page breaks. The minimum of
  // 1 turns a count of 0 into a break after each line.
  const perPage = paged ? Math.max(sayfa.hareketsatirsayisi ?? Infinity, 1) : Infinity;

  header();
  sheet.printaddverticalposition(sayfa.hareketbaslangicsatiri);
  let carried = 0;
  for (const [n, line] of listOf(record.prods).entries()) {
    // The result is ignored: a name that the catalogue lacks leaves its place empty here, where
    // header and footer would print it as a caption.
    for (const entry of hareketsatiri) writeEntry(sheet, entry, layout.line, line);
    sheet.printaddverticalrow();
    carried += amount(line.prodtotal_fiyat);
    // With 2 lines a page, n = 1 ends page 1 and n = 3 ends page 2. A last line that fills its
    // page breaks it too, and the footer then stands on the next one.
    if ((n + 1) % perPage === 0) breakPage((n + 1) / perPage, fixed(carried, 2));
  }

  // Moves the footer up or down as a block, keeping the distances within it. If its first entry
  // has row 30 and the sheet is at row 5, the shift is 25, and an entry of row 32 lands on 7.
  const shift = sayfa.altalanbaslangicsatiri === 0 ? (altalanlar[0]?.satir ?? 0) - sheet.row : 0;
  sheet.printaddverticalposition(sayfa.altalanbaslangicsatiri);
  for (const entry of altalanlar) {
    sheet.printaddverticalposition(entry.satir - shift);
    if (layout.qr && entry.adi === 'eevrakqr') {
      const command = eDocumentQr(record);
      // Goes out as a command because text is folded and cut to a width, which would spoil the
      // bytes. Without a code nothing is printed, not even the name.
      if (command) sheet.printcommand(command);
    } else {
      writeOrCaption(entry, layout.footer);
    }
  }
  return sheet.finish();
}
