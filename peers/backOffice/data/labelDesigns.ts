/* The wholesaler's labels in ZPL, 60 × 40 mm at 8 dots a millimetre. A line has one placeholder at most. */

const SYMBOLS = { plain: '^BCN,70,Y,N,N', ean13: '^BEN,70,Y,N', ean8: '^B8N,70,Y,N' };

/**
 * One size serves as both height and width of the scalable font; x and y are dots from the top
 * left corner.
 */
const text = (x: number, y: number, size: number, words: string) =>
  `^FO${x},${y}^A0N,${size},${size}^FD${words}^FS`;
/**
 * The width 480 and length 320 are 60 and 40 mm at 8 dots each. Every label needs this opening and
 * the closing ^XZ to be printed as one format.
 */
const label = (...lines: string[]) => ['^XA^PW480^LL320', ...lines, '^XZ'].join('\n');

/**
 * The domestic mark goes at x 330 in the row of colour and size, a place that otherwise stays
 * empty, so both variants share all other positions.
 */
const shelf = (symbol: string, isDomestic: boolean) =>
  label(
    text(20, 14, 28, '$STOK ADI$32$'),
    text(20, 48, 22, '$RENKKIRILIM$14$'),
    text(190, 48, 22, '$BEDENKIRILIM$8$'),
    text(20, 80, 56, '$FIYAT$10$ TL'),
    text(330, 106, 24, '$BIRIM ADI$10$'),
    text(20, 146, 22, 'Eski: $ESKI FIYAT$10$ TL'),
    text(250, 146, 22, 'Miktar: $MIKTAR$8$'),
    ...(isDomestic ? [text(330, 48, 22, 'YERLI URETIM')] : []),
    `^FO40,190^BY2${symbol}^FD$BARKOD$16$^FS`,
  );

/**
 * Below 500, since these designs are no templates but ZPL text.
 */
const LABEL = 3;

export const LABEL_DESIGNS = [
  ...[
    { adi: 'RAF ETİKETİ', hedef: 8, tasarim: shelf(SYMBOLS.plain, false) },
    { adi: 'RAF ETİKETİ YERLİ', hedef: 9, tasarim: shelf(SYMBOLS.plain, true) },
    { adi: 'RAF EAN-13 YERLİ', hedef: 10, tasarim: shelf(SYMBOLS.ean13, true) },
    { adi: 'RAF EAN-13', hedef: 11, tasarim: shelf(SYMBOLS.ean13, false) },
    { adi: 'RAF EAN-8', hedef: 12, tasarim: shelf(SYMBOLS.ean8, false) },
    { adi: 'RAF EAN-8 YERLİ', hedef: 13, tasarim: shelf(SYMBOLS.ean8, true) },
  ].map((design) => ({ ...design, tip: LABEL, grup: 'RAF' })),
  {
    adi: 'EVRAK ETİKETİ',
    tip: LABEL,
    hedef: 14,
    grup: '',
    tasarim: label(
      text(20, 30, 36, 'EVRAK KONTROL'),
      `^FO40,110^BY2${SYMBOLS.plain}^FD$BARKOD$20$^FS`,
    ),
  },
];
