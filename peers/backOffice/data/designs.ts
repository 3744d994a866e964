/* The wholesaler's print designs, for a roll of 80 mm: 48 characters a line. */

import { LABEL_DESIGNS } from './labelDesigns';

/**
 * One printed element as a plain object: a type, a column and whatever settings that type takes.
 * Its row number is missing until template adds it.
 */
type Field = Record<string, unknown>;
/** The fields of one row. */
type Row = Field[];

/**
 * Columns count from 0, so the last one is 47. Amounts are placed to end there: column 28 with
 * length 20, or 32 with 16.
 */
const COLUMNS = 48;

/**
 * Because more is spread last, it overrides the default alignment; CENTRED relies on that.
 */
const at = (type: string, col = 0, more: Field = {}): Field => ({
  type,
  col,
  alignment: 0,
  ...more,
});
const text = (words: string, col = 0, more: Field = {}) =>
  at('text', col, { text: words, ...more });
/**
 * Sets the words against the right end of a box that starts at col, so figures of different length
 * line up below each other.
 */
const right = (type: string, col: number, field_length: number, more: Field = {}) =>
  at(type, col, { field_length, word_alignment: 1, ...more });

const BOLD = { is_bold: true };
const CENTRED = { alignment: 1 };
/**
 * The same row object stands in many designs. That works because template copies each field before
 * it adds a row number.
 */
const RULE: Row = [text('-'.repeat(COLUMNS))];

/**
 * Fields refer to these rules by their place in the list, counted from 0. A new rule belongs at
 * the end: put in earlier, it would shift every bounded_rule_id after it, both in the constants
 * below and in head and prices, which write 0 and 1 directly.
 */
const kurallar = [
  { target_field: 'documentno', op: '!=', check_field: '', result: 'print' },
  { target_field: 'proddiscountrate', op: '==', check_field: '%0', result: 'dont_print' },
  // A rule hides its field where the record lacks the member, as a collection lacks this one.
  { target_field: 'evrak_tipi', op: '==', check_field: 22, result: 'print' },
  { target_field: 'normal_iade', op: '==', check_field: 1, result: 'print' },
  // The airport desk's receipt comes by the dispatch notes' design: it has a payment, and no number.
  { target_field: 'odemetipi', op: '!=', check_field: '', result: 'print' },
  { target_field: 'evrakseri', op: '!=', check_field: '', result: 'print' },
];
const ONLY_PAYMENT_OUT = { bounded_rule_id: 2 };
const ONLY_RETURN = { bounded_rule_id: 3 };
const ONLY_PAID = { bounded_rule_id: 4 };
const ONLY_NUMBERED = { bounded_rule_id: 5 };
const oruntuler = ['Belge No: *', 'ETTN: *', '  İskonto *', 'x *', 'KDV %*'].map((decorator) => ({
  decorator,
}));
/**
 * Finds the place by the exact text, leading blanks included: 'x *' gives 3. A text that is not in
 * oruntuler gives -1, so add it there first.
 */
const pattern = (decorator: string): Field => ({
  bounded_decorator_id: oruntuler.findIndex((it) => it.decorator === decorator),
});

/** A raster image from a drawing, each of whose characters becomes a square of dots. */
function raster(drawing: string[], dots: number) {
  // The first line sets the width for all, so the lines must be equally long. Rows of dots are
  // packed without padding, so the width in dots must also divide by 8.
  const imgW = (drawing[0]?.length ?? 0) * dots;
  const imgH = drawing.length * dots;
  const img = Array<number>((imgW / 8) * imgH).fill(0);
  for (let n = 0; n < imgW * imgH; n++) {
    const mark = drawing[Math.floor(n / imgW / dots)]?.[Math.floor((n % imgW) / dots)];
    // The leftmost dot is the highest bit of its byte: dot 24 sets 0x80 in byte 3, and dot 29 sets
    // 0x04 in the same byte.
    if (mark === '#') img[n >> 3] = (img[n >> 3] ?? 0) | (0x80 >> (n % 8));
  }
  return { img, imgW, imgH };
}

/**
 * Sixteen characters by eight at 6 dots make 96 by 48 dots, which is 576 bytes.
 */
const LOGO = raster(
  [
    '....########....',
    '..##........##..',
    '.#...##..##...#.',
    '#....####......#',
    '#....####......#',
    '.#...##..##...#.',
    '..##........##..',
    '....########....',
  ],
  6,
);

/**
 * Takes more so that a part of a title can be bound to a rule while it stays bold and centred.
 */
const heading = (words: string, more: Field = {}) =>
  text(words, 0, { ...BOLD, ...CENTRED, ...more });

/** `title` is a text, or fields of which rules show some. */
const head = (title: string | Row): Row[] => [
  [at('img', 0, { ...LOGO, ...CENTRED })],
  // The logo takes two rows.
  [],
  [text('KORVEND GIDA TOPTAN', 0, { ...BOLD, ...CENTRED, is_dbl_height: true })],
  typeof title === 'string' ? [heading(title)] : title,
  [at('eevrak_tipi', 0, CENTRED)],
  RULE,
  [
    at('ozelalan', 0, { text: 'No: $evrakseri-$evraksira', ...ONLY_NUMBERED }),
    at('invoicedate', 32),
    at('invoicetime', 43),
  ],
  [at('documentno', 0, { bounded_rule_id: 0, ...pattern('Belge No: *') })],
  [at('ettn', 0, pattern('ETTN: *'))],
];

const customer: Row[] = [
  [at('customername', 0, { ...BOLD, field_length: COLUMNS })],
  [at('address', 0, { field_length: COLUMNS })],
  [at('ozelalan', 0, { text: 'V.D.: $taxoffice  V.No: $taxnumber', field_length: COLUMNS })],
  RULE,
];

/**
 * Name, count and unit take columns 0 to 31, 33 to 41 and 43 to 47, with one blank column between
 * them.
 */
const quantities: Row[] = [
  [
    at('prodname', 0, { field_length: 32 }),
    right('prodcount', 33, 9),
    at('birim', 43, { field_length: 5 }),
  ],
  RULE,
];

/**
 * An article takes two rows and a third for its discount. Rule 1 drops that third one when the
 * rate reads %0.
 */
const prices: Row[] = [
  [at('prodname', 0, { field_length: 39 }), right('prodtax', 40, 8, pattern('KDV %*'))],
  [
    right('prodcount', 0, 8),
    at('birim', 9, { field_length: 5 }),
    at('prodprice', 15, pattern('x *')),
    right('prodtotal', 32, 16),
  ],
  [at('proddiscountrate', 0, { bounded_rule_id: 1, ...pattern('  İskonto *') })],
  RULE,
];

/**
 * Label and amount get the same settings, so a bold or a rule applies to the whole line and not to
 * half of it.
 */
const sum = (label: string, type: string, more: Field = {}): Row => [
  text(label, 0, more),
  right(type, 28, 20, more),
];

const total: Row[] = [
  sum('GENEL TOPLAM', 'invoicetotal', BOLD),
  [at('ozelalan', 0, { text: '$invoicetotaltext', is_small_font_size: true })],
];
const totals: Row[] = [
  sum('İskonto', 'totaldiscount'),
  sum('Ara Toplam', 'subtotal'),
  sum('KDV', 'taxtotal'),
  ...total,
];
/**
 * Brings its own rule line, so a design without balances, such as an offer, leaves no stray line
 * when it omits this block.
 */
const balance: Row[] = [RULE, sum('Önceki Bakiye', 'eskicaribakiye'), sum('Bakiye', 'cari_bakiye')];
const foot: Row[] = [
  [at('docdesc')],
  [at('plasiyer_adi', 0, CENTRED)],
  // A QR code is written where the output stands: the blank ends the line before it.
  [text(' '), at('eevrakqr', 0, { field_length: 5 })],
];

/**
 * Numbers the rows through all parts in order, so a block can be moved or left out without
 * renumbering. An empty row adds no field but still uses up a number: the logo is row 0, the empty
 * one row 1, and the firm's name lands on row 2.
 */
const template = (...parts: Row[][]) => ({
  sayfa: { sayfasonuislemi: 1 },
  alanlar: parts.flat().flatMap((fields, row) => fields.map((field) => ({ ...field, row }))),
  kurallar,
  oruntuler,
});

const invoice = (title: string) => template(head(title), customer, prices, totals, balance, foot);
const offer = (title: string | Row) => template(head(title), customer, prices, totals, foot);
/**
 * Both fields are bound to the same rule, so the amount cannot appear without its means of
 * payment.
 */
const paid: Row[] = [
  [
    at('ozelalan', 0, { text: 'Ücret ($odemetipi)', ...ONLY_PAID }),
    right('invoicetotal', 28, 20, ONLY_PAID),
  ],
];
const dispatch = (title: string) => template(head(title), customer, quantities, paid, foot);

/**
 * The sum of quantities uses columns 33 and 43 again, so it stands right below the counts and
 * units of the articles.
 */
const transfer = (title: string) =>
  template(
    head(title),
    [
      [text('Kaynak:'), at('sourcestoragename', 8)],
      [text('Hedef:'), at('targetstoragename', 8)],
      RULE,
    ],
    quantities,
    [[right('unitinfo_miktar', 33, 9, BOLD), at('unitinfo_birimadi', 43, BOLD)]],
    foot,
  );

/** One design serves collections and payments out; the latter are headed TEDİYE MAKBUZU. */
const receipt = template(
  head([heading('TEDİYE ', ONLY_PAYMENT_OUT), heading('MAKBUZ'), heading('U', ONLY_PAYMENT_OUT)]),
  customer,
  [[at('odemetipi'), at('aciklama', 9, { field_length: 18 }), right('tutar', 28, 20)], RULE],
  total,
  balance,
  foot,
);

/**
 * The second part carries the blank before it, so a receipt that is no return is headed MAL KABUL
 * without a trailing one.
 */
const goodsReceipt = offer([heading('MAL KABUL'), heading(' İADESİ', ONLY_RETURN)]);

const collectedSale = template(
  head('TAHSİLATLI SATIŞ'),
  customer,
  prices,
  totals,
  [RULE, [at('tsatis_payments_type'), right('tsatis_payments_sum', 28, 20)]],
  balance,
  foot,
);

/**
 * Row, column and length in characters. The name is either fixed words, such as GENEL TOPLAM, or a
 * field, such as geneltoplam; nothing in the entry tells which.
 */
type Entry = [adi: string, satir: number, kolon: number, uzunluk: number];

const entries = (...list: Entry[]) =>
  list.map(([adi, satir, kolon, uzunluk]) => ({ adi, satir, kolon, uzunluk }));

/** A form with twelve lines a page, and the sum carried from one to the next. */
const form = (title: string, header: Entry[], footer: Entry[]) => ({
  sayfa: {
    sayfasonuislemi: 0,
    yazicitip: 0,
    hareketbaslangicsatiri: 6,
    hareketsatirsayisi: 12,
    altalanbaslangicsatiri: 0,
  },
  ustalanlar: entries(
    [title, 0, 0, 36],
    ['evraktarih', 0, 38, 10],
    ['belgeno', 1, 0, 20],
    ...header,
  ),
  hareketsatiri: entries(
    ['stokadi', 0, 0, 20],
    ['miktar', 0, 21, 7],
    ['birim', 0, 29, 4],
    ['uruntoplam', 0, 34, 14],
  ),
  altalanlar: entries(
    ['-'.repeat(COLUMNS), 20, 0, COLUMNS],
    ['GENEL TOPLAM', 21, 0, 20],
    ['geneltoplam', 21, 28, 20],
    ['yaziylageneltoplam', 22, 0, COLUMNS],
    ...footer,
  ),
});

/**
 * The header rows 2 to 4 fit between the document number in row 1 and the first article line in
 * row 6. The footer entry goes to row 23, below the rows 20 to 22 that form fills itself.
 */
const dispatchForm = form(
  'İADE İRSALİYESİ',
  [
    ['cariadi1', 2, 0, COLUMNS],
    ['adres1', 3, 0, COLUMNS],
    ['adres2', 4, 0, COLUMNS],
  ],
  [['eevrakqr', 23, 0, 0]],
);

const transferForm = form(
  'DEPO SEVK FİŞİ',
  [
    ['Kaynak:', 3, 0, 7],
    ['depoadikaynak', 3, 8, 40],
    ['Hedef:', 4, 0, 7],
    ['depoadihedef', 4, 8, 40],
  ],
  [],
);

/** `tip` is the design's family, plus 500 for a template. `hedef` is what it is bound to. */
const DESIGNS = [
  { adi: 'FATURA 80 MM', tip: 500, hedef: 0, tasarim: invoice('FATURA') },
  { adi: 'İADE FATURASI 80 MM', tip: 500, hedef: 1, tasarim: invoice('İADE FATURASI') },
  { adi: 'İRSALİYE 80 MM', tip: 501, hedef: 2, tasarim: dispatch('İRSALİYE') },
  { adi: 'İADE İRSALİYESİ MATBU', tip: 1, hedef: 3, tasarim: dispatchForm },
  { adi: 'MAL KABUL 80 MM', tip: 501, hedef: 4, tasarim: goodsReceipt },
  { adi: 'SİPARİŞ 80 MM', tip: 501, hedef: 5, tasarim: offer('SİPARİŞ') },
  { adi: 'MAKBUZ 80 MM', tip: 502, hedef: 6, tasarim: receipt },
  {
    adi: 'DEPO SEVK 80 MM',
    tip: 504,
    hedef: 7,
    grup: 'MERKEZ',
    tasarim: transfer('DEPO SEVK FİŞİ'),
  },
  { adi: 'DEPO SEVK MATBU', tip: 4, hedef: 7, grup: 'MATBU', tasarim: transferForm },
  { adi: 'ŞUBE SİPARİŞİ 80 MM', tip: 504, hedef: 15, tasarim: transfer('ŞUBE SİPARİŞİ') },
  { adi: 'TEKLİF 80 MM', tip: 501, hedef: 17, tasarim: offer('TEKLİF') },
  { adi: 'TAHSİLATLI SATIŞ 80 MM', tip: 500, hedef: 18, tasarim: collectedSale },
  ...LABEL_DESIGNS,
];

/**
 * Ids follow the place in DESIGNS, and YAZICI_HEDEFLERI counts the same way, so both must map the
 * same list in the same order. Labels are already text and go out as they are; the other designs
 * become JSON.
 */
export const YAZICI_SABLONLARI = DESIGNS.map(({ adi, tip, tasarim }, n) => ({
  id: n + 1,
  adi,
  tip,
  tasarim: typeof tasarim === 'string' ? tasarim : JSON.stringify(tasarim),
  barkod_tipi: 0,
  base64_prn: 0,
}));

/**
 * A target may occur twice when the groups differ: 7 is bound to design 8 under MERKEZ and to
 * design 9 under MATBU.
 */
export const YAZICI_HEDEFLERI = DESIGNS.map(({ hedef, grup = '' }, n) => ({
  yazicisablon_id: n + 1,
  hedef_yazici: hedef,
  grup_adi: grup,
}));
