import * as v from 'valibot';
import { expect, test } from 'vitest';
import { readEscPos } from '../../../peers/printer/escPos';
import { setUpUser } from '../../document/fixture';
import { outputText, RAW, TEXT } from '../job';
import type { PrintRecord } from '../record/values';
import { TemplateDesign } from './design';
import { testprint } from './escPos';
import { testprinthtml } from './html';

setUpUser();

const design = (alanlar: object[], more = {}) => v.parse(TemplateDesign, { alanlar, ...more });
const text = (words: string, row = 0, more = {}) => ({ type: 'text', text: words, row, ...more });

/** What stands between the initialise command and the closing feed. */
const paper = (alanlar: object[], record: PrintRecord = {}, more = {}): string =>
  outputText(testprint(record, design(alanlar, more)))
    .replaceAll('\x1b@', '')
    .slice(0, -5);

test('a design starts each segment afresh, and cuts when it says so', () => {
  const cutting = design([text('AÇ', 2, { alignment: 0 })], { sayfa: { sayfasonuislemi: '1' } });
  expect(testprint({}, cutting)).toEqual([
    { type: TEXT, data: '\x1b@\n\n' },
    { type: TEXT, data: '\x1b@\x1ba\x00AC\n\n\n\n\n\x1dV\x00' },
  ]);
});

const prods = [
  { prodname: 'Su', prodprice: '5', prodtax: 18 },
  { prodname: 'Tuzlu', prodprice: '7', prodtax: 1 },
];
const block = [
  { type: 'prodname', row: 0, field_length: 3 },
  { type: 'prodprice', row: 1 },
  { type: 'prodtax', row: 1, col: 3 },
  text('son', 3),
];
const balance = [{ type: 'eskicaribakiye' }];
const sums = { cari_bakiye: '1.400,00', invoicetotal: '100.00 TL' };

test.each<[string, object[], PrintRecord, string]>([
  [
    'alignment and font are sent when they change',
    [text('a', 0, { alignment: 1, is_bold: true }), text('b', 0, { alignment: 1, col: 2 })],
    {},
    '\x1ba\x01\x1b!\x08a \x1b!\x00b',
  ],
  ['nothing is overwritten', [text('abcd'), text('e', 0, { col: 2 })], {}, 'abcde'],
  [
    'a value goes to the right of its length',
    [text('ab', 0, { col: 1, field_length: 4, word_alignment: 1 }), text('c', 0, { col: 6 })],
    {},
    '   ab c',
  ],
  ['a long value is cut', [text('abcd', 0, { field_length: 2 })], {}, 'ab'],
  [
    'a sign that printers lack is laid out as it prints',
    [text('“1…” – ₺'), text('|', 0, { col: 12 })],
    {},
    '"1..." - TL |',
  ],
  ['or runs on', [text('abcd', 0, { field_length: 2, is_word_wrap: true })], {}, 'abcd'],
  ['an empty row takes no line', [text('a'), { type: 'tax8', row: 1 }, text('c', 2)], {}, 'a\nc'],
  ['a block repeats and pushes the rest down', block, { prods }, 'Su\n*5 %18\nTuz\n*7 %1\n\nson'],
  ['an empty block keeps its rows', block, {}, '\n\n\nson'],
  [
    'values are data',
    [{ type: 'ozelalan', text: '$a $$a $$$b $constructor.' }],
    { a: '$& $b', b: '\x1bi' },
    '$& $b $$a $$ i .',
  ],
  [
    'payments are named and tagged',
    [{ type: 'odemetipi' }, { type: 'tutar', with_price_tag: 1 }],
    { prods: [{ evrak_cinsi: '1', meblag: 5, doviz_sembol: 'USD' }] },
    'CEK*5 USD',
  ],
  [
    'date and time are padded',
    [{ type: 'invoicedate' }, { type: 'invoicetime', col: 11 }],
    { invoicedate: '2024-05-01 9:5:3', invoicetime: ' 9:5:3' },
    '01.05.2024 09:05',
  ],
  ['a short date too', [{ type: 'invoicedate' }], { invoicedate: '2024-3-5 9:7:2' }, '05.03.2024'],
  ['before a sale', balance, { ...sums, normal_iade: 0, dovizcarpan: 2 }, '*1200.00'],
  ['before a collection', balance, sums, '*1500.00'],
  ['before a payment out', balance, { ...sums, evrak_tipi: 22 }, '*1300.00'],
  ['no balance without a customer', balance, { invoicetotal: '1 TL' }, ''],
  [
    'no logo or code on a plain invoice',
    [{ type: 'gibimg', row: 3 }, { type: 'eevrakqr' }],
    {},
    '',
  ],
])('%s', (_, alanlar, record, expected) => {
  expect(paper(alanlar, record)).toBe(expected);
});

test.each([
  ['9', '>', '10', 'print', 'own'],
  ['9', '>', 10, 'print', ''],
  ['x', '!=', 1, 'dont_print', ''],
  ['', '==', 0, 'print', 'own'],
  [undefined, '==', 1, 'dont_print', ''],
  [1, '==', 1, 'print_instead', 'other'],
  ['x', '==', 'y', 'print_instead', 'x'],
  [2, '==', 1, 'print_instead', 'own'],
])('rule: %j %s %j, %s gives %j', (tested, op, check_field, result, expected) => {
  const kurallar = [{ target_field: 't', op, check_field, result, result_text: 'other' }];
  expect(paper([text('own', 0, { bounded_rule_id: 0 })], { t: tested }, { kurallar })).toBe(
    expected,
  );
});

test('a pattern takes the place of the star before an amount', () => {
  const oruntuler = [{ decorator: '\\*(*|*) ₺' }];
  expect(paper([{ type: 'tax1', bounded_decorator_id: 0 }], { tax1: '$&' }, { oruntuler })).toBe(
    '*($&|$&) TL',
  );
});

test('an image is a raw segment that neither folding nor a length touches', () => {
  const image = { type: 'img', imgW: 8, imgH: 48, img: Array(48).fill(0xc7), field_length: 3 };
  expect(testprint({}, design([image, text('Ç', 2)]))).toEqual([
    { type: RAW, data: `\x1b@\x1dv0\x00\x01\x00\x30\x00${'\xc7'.repeat(48)}\n` },
    { type: TEXT, data: '\x1b@C\n\n\n\n\n' },
  ]);
});

test('no row is lost beside a code or an image, and no value leaves its row', async () => {
  const image = { type: 'img', imgW: 8, imgH: 24, img: Array(24).fill(1) };
  const fields = [
    text('above'),
    { type: 'eevrakqr', row: 1 },
    { type: 'docdesc', row: 2 },
    text('12.00', 2, { col: 12 }),
    { ...image, row: 2 },
    { type: 'prodname', row: 3 },
    { type: 'eevrakqr', row: 4 },
  ];
  const record = {
    eevrak_tipi: 'E-Arşiv',
    invoicedate: '2024-05-01',
    kdv_bilgileri: {},
    docdesc: 'two\r\nlines',
    prods: [{ prodname: 'Su' }],
  };
  const bytes = outputText(testprint(record, design(fields)));
  const {
    text: read,
    qrCodes,
    lost,
    refused,
  } = await readEscPos(Buffer.from(bytes, 'latin1'), 576);
  expect([read.split(/\n+/), qrCodes.length, lost, refused]).toEqual([
    ['above', 'two lines   12.00', 'Su', ''],
    2,
    [],
    undefined,
  ]);
});

test('the preview escapes values, and counts their columns unescaped', () => {
  const fields = [
    { type: 'customername', row: 1, is_bold: true, alignment: 0 },
    text('5', 1, { col: 7, alignment: 0, with_price_tag: true }),
  ];
  const preview = testprinthtml(
    { customername: '<b> Ş' },
    design(fields, { sayfa: { sayfasonuislemi: 1 } }),
  );
  expect(preview.map(({ data }) => data)).toEqual([
    '</br>',
    '<span style="text-align: left;font-weight: bold;">&#60;b&#62;&nbsp;S</span>' +
      `&nbsp;&nbsp;<span style="">5₺</span>${'</br>'.repeat(8)}`,
  ]);
});
