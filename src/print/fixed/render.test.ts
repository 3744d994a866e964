/*
 * Pins what `Sheet` and `renderFixed` send to a printer: starts and ends of a sheet, overlapping
 * columns, replaced signs, page breaks with a carried sum, captions, balances and QR codes. The
 * tests of whole documents build a small design from `entry` and pass it to `paper`, which parses
 * it with `FixedDesign` as stored designs are, so numbers given as text are covered too.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { outputText } from '../job';
import { eDocumentQr } from '../qr';
import type { PrintRecord } from '../record/values';
import { type FixedLayout, printinvoice, printinvoice2, printtransfer } from './catalogues';
import { FixedDesign, renderFixed } from './render';
import { RIGHT, Sheet } from './sheet';

const entry = (adi: string, satir: number, kolon: number, uzunluk: number | string) => ({
  adi,
  satir,
  kolon,
  uzunluk,
});

/**
 * `FixedDesign` requires `sayfa`, so a design without one gets an empty object here. One that has
 * it replaces the empty object as a whole.
 */
const paper = (layout: FixedLayout, design: object, record: PrintRecord) =>
  outputText(renderFixed(layout, v.parse(FixedDesign, { sayfa: {}, ...design }), record));

test.each([
  [{ sayfasonuislemi: 0 }, '\x1b@\f'],
  [{ sayfasonuislemi: 1, yazicitip: 2 }, '\x1b@\x1bc\x00\x04\n\n\n\n\n\x1bi'],
  [{ sayfasonuislemi: 2, yazicitip: 1 }, '\b\r\x1bc\x00\x02\x1bf\r'],
  [{}, '\x1b@\n\n\n\n\n'],
])('a sheet of %j starts and ends as its printer wants', (settings, bytes) => {
  expect(outputText(new Sheet(settings).finish())).toBe(bytes);
});

test('behind an overlap the column lags', () => {
  const sheet = new Sheet({ sayfasonuislemi: 0 });
  sheet.printtext(' abcdef', 0, 4, RIGHT);
  // The line already holds `abcd`, so this goes behind it as ` 5`, yet the column then counts as 2
  // + 2 = 4. Column 5 is therefore one blank away, and the x ends up as the eighth character.
  sheet.printtext(5, 2, 2, RIGHT);
  sheet.printtext('x', 5, 2);
  expect(outputText(sheet.finish())).toBe('\x1b@abcd 5 x\f');
});

test('a sign that printers lack is written in those that they have, and columns stay', () => {
  const sheet = new Sheet({ sayfasonuislemi: 0 });
  // The last letters are marks of their own, as some devices store them.
  sheet.printtext('Aydın’ın “Köy” – №5… 3\u2009₺ s\u0327I\u0307', 0, 40);
  // Three dots and `TL` are longer than the signs they replace. The x still stands at column 40,
  // so the width has to be applied after the replacement.
  sheet.printtext('x', 40);
  const text = `Aydin'in "Koy" - No5... 3 TL sI`;
  expect(outputText(sheet.finish())).toBe(`\x1b@${text.padEnd(40)}x\f`);
});

const carryLine = (text: string) => `     ${text}`;

test.each([
  ['an invoice', printinvoice, 'Bakkal\n'],
  ['a transfer', printtransfer, '\n'],
])('%s carries its sum to the next page', (_, layout, nextHeader) => {
  // Row 9 of the line entries has no effect, as a line goes onto the current row. Without a start
  // row for the footer, its row 30 becomes the row after the last line, and 32 the second one
  // below that.
  const design = {
    sayfa: { sayfasonuislemi: 0, hareketbaslangicsatiri: '2', hareketsatirsayisi: 2 },
    ustalanlar: [entry('cariadi1', 0, 0, 3), entry('cariadi2', 0, 3, '3')],
    hareketsatiri: [entry('stokadi', 9, 0, 1), entry('unknown', 9, 5, 5)],
    altalanlar: [entry('TOPLAM', 30, 0, 6), entry('geneltoplam', 32, 0, 5)],
  };
  // Two lines fill a page, so the break follows b with 2 * 1000.25 = 2000.50 carried; c comes
  // after it.
  const prods = [...'abc'].map((prodname) => ({ prodname, prodtotal_fiyat: '1.000,25' }));
  expect(paper(layout, design, { customername: 'Bakkalım', invoicetotal: '3 TL', prods })).toBe(
    `\x1b@Bakkal\n\na\nb\n\n\n${carryLine('YENI SAYFAYA DEVIR :2000.50, SAYFA NO:1')}\f` +
      `${nextHeader}${carryLine('1NOLU SAYFADAN DEVIR:2000.50')}\nc\nTOPLAM\n\n 3 TL\f`,
  );
});

test.each([printinvoice, printinvoice2(true), printtransfer])(
  'a column of notes keeps its caption',
  (layout) => {
    const design = {
      ustalanlar: [entry('aciklama', 0, 0, 9)],
      altalanlar: [entry('aciklama', 0, 9, 5)],
    };
    expect(paper(layout, design, { aciklama: 'ACELE' })).toContain('aciklama ACELE');
  },
);

test.each([
  [true, '500.00'],
  [false, '300.00'],
])('a receipt has one page, and knows the balance before it', (tahsilat_mi, before) => {
  // The record's balance already includes the document. A collection lowered it by 100, so it was
  // 500 before; a payment out raised it, so it was 300. One line a page breaks nothing, as
  // receipts have no `nextPage`.
  const design = {
    sayfa: { sayfasonuislemi: 0, hareketsatirsayisi: 1, altalanbaslangicsatiri: 2 },
    hareketsatiri: [entry('odemetipi', 0, 0, 4), entry('aciklama', 0, 4, 9)],
    altalanlar: [entry('eskicaribakiye', 3, 0, 6)],
  };
  const prods = [{ evrak_cinsi: 1, cekno: '7', aciklama: 'ab' }];
  const record = { cari_bakiye: '400.00', invoicetotal: '100 TL', prods };
  expect(paper(printinvoice2(tahsilat_mi), design, record)).toBe(
    `\x1b@CEK C.NO:7 ab\n\n\n${before}\f`,
  );
});

test('a QR code passes unfolded, also where its length byte is a Turkish letter', () => {
  const base = { eevrak_tipi: 'E-İrsaliye', invoicedate: '2024-05-01', documentno: '' };
  const lengthByte = (record: PrintRecord) => eDocumentQr(record)?.charCodeAt(33) ?? 0;
  // A longer document number raises the length byte one by one, starting over after 255. Adding
  // 256 keeps the count from being negative: from 254 it takes 254 characters to reach 0xfc. Were
  // the command folded like text, the ü would become a u and the length would be wrong.
  const record = { ...base, documentno: 'x'.repeat((0xfc - lengthByte(base) + 256) % 256) };
  expect(lengthByte(record)).toBe('ü'.charCodeAt(0));
  const design = { sayfa: { sayfasonuislemi: 0 }, altalanlar: [entry('eevrakqr', 0, 9, 1)] };
  expect(paper(printinvoice, design, record)).toBe(
    `\x1b@${eDocumentQr(record)?.slice(0, -3)}   \f`,
  );
  // Both entries are in row 0. The command opens with an initialisation, which clears what the
  // printer has buffered, so the text needs its line feed first.
  const beside = { altalanlar: [entry('son', 0, 0, 3), ...design.altalanlar] };
  expect(paper(printinvoice, beside, record)).toContain('son\n\x1b@');
});
