/*
 * Turns a sale into functions that each draw one A4 page. `createPages` builds the record first,
 * since the header, the last tables and the footer all read from it, while the line tables come
 * from `linePages`. One header block is shared by all pages with lines and is laid out anew for
 * each, because every page finds its own zoom. Nothing is measured until a page function receives
 * its pen. Tax and total tables close the last page with lines; the footer follows there or on a
 * page of its own.
 */
import type { Evrak } from '../../document/types';
import { userText } from '../../domain/user';
import { PAGE, type PdfPage } from '../../platform/pdf';
import { type Account, getTmpTax } from '../record/builders';
import { readPrinted } from '../record/stored';
import { readAmount } from '../record/values';
import {
  ALIGN,
  type Block,
  beside,
  type Cell,
  framed,
  rule,
  space,
  stack,
  table,
  text,
} from './blocks';
import { E_DOCUMENTS, getHeader, type SaleRecord } from './header';
import { currencyOf, footerNextPage, type LinePage, linePages, money, shortNote } from './rows';

const TITLES = ['S.NO', 'STOK ADI', 'MİKTAR', 'BİRİM', 'BİRİM FİYAT', 'İSK.%', 'KDV', 'TOPLAM'];

const PLAIN = { size: 12 };
const AMOUNT = { size: 12, align: ALIGN.end };
const SUM = { size: 13, bold: true };

/**
 * Money cells hold two rows of text, the amount above its rate. `trim` drops the line break after
 * the total when `kur` is empty, as it is for a line whose rate is not above 1.
 */
const getTable = ({ rows }: LinePage): Block =>
  table(
    [
      TITLES.map((title) => [title, { size: 14, bold: true }]),
      ...rows.map((row): Cell[] => [
        [String(row.no), PLAIN],
        [row.stok_adi ?? '', PLAIN],
        [String(row.miktar), PLAIN],
        [row.birimadi ?? '', PLAIN],
        [row.fiyat, AMOUNT],
        [`${row.iskonto}\n${row.iskonto_oran}`, AMOUNT],
        [`${row.kdv}\n${row.kdv_oran}`, AMOUNT],
        [`${row.toplam}\n${row.kur}`.trim(), AMOUNT],
      ]),
    ],
    { wide: 1, column: 44, row: 24, grid: true },
  );

const carried = (words: string): Block =>
  stack(space(4), text(words, { ...AMOUNT, bold: true }), space(4));

/**
 * Rates are object keys and thus texts, so they are sorted as numbers: as texts, '10' would come
 * before '8.5'. A record without `kdv_bilgileri` gets the headings alone, and a missing amount
 * counts as 0.
 */
function getKdvTable({ kdv_bilgileri = {} }: SaleRecord, symbol: string): Block {
  const line = (bold: boolean, rate: string, vat: string, base: string) =>
    beside(
      [0.28, text(rate, { size: 13, bold })],
      [0.34, text(vat, { size: 13, bold, align: ALIGN.end })],
      [0.38, text(base, { size: 13, bold, align: ALIGN.end })],
    );
  return stack(
    line(true, 'KDV Oranı', 'KDV Tutarı', 'KDV Matrahı'),
    rule,
    ...Object.entries(kdv_bilgileri)
      .sort(([a], [b]) => Number(a) - Number(b))
      .map(([rate, { kdv = 0, matrah = 0 }]) =>
        line(false, `Kdv %${rate}`, money(kdv, symbol), money(matrah, symbol)),
      ),
  );
}

function getLastTables(record: SaleRecord, symbol: string): Block {
  const sums: [string, string | number][] = [
    ['Toplam:', record.invoicetotal],
    ['İskonto Toplamı', record.totaldiscount],
    ['Ara Toplam', record.subtotal],
    ['Kdv Toplam', record.taxtotal],
    ...(readAmount(record.taxdiscount) === 0
      ? []
      : [['Tevkifat', record.taxdiscount] satisfies [string, string]]),
    ['Genel', record.invoicetotal],
  ];
  const cells = sums.map(([label, sum]): Cell[] => [
    [label, SUM],
    [String(sum), { ...SUM, align: ALIGN.end }],
  ]);
  return stack(
    space(8),
    beside(
      [0.45, getKdvTable(record, symbol)],
      [0.55, table(cells, { column: 110, row: 22, grid: true })],
    ),
  );
}

function getFooter({ edoc_type, invoicetotaltext }: SaleRecord): Block {
  // Only an electronic document has a note key; for others the NOT line stays, with nothing after
  // it.
  const noteKey = E_DOCUMENTS[edoc_type]?.note;
  const note = noteKey ? shortNote(userText(noteKey)) : '';
  const accounts = userText('sirket_hesap_bilgileri');
  const heading = text('Banka Bilgilerimiz', { size: 16, bold: true, align: ALIGN.middle });
  return stack(
    space(4),
    framed(text(`YAZIYLA : ${invoicetotaltext}\nNOT : ${note}`, PLAIN)),
    accounts !== '' && stack(space(4), framed(stack(heading, text(accounts, PLAIN)))),
  );
}

const MARGIN = { side: 40, top: 16, footer: 6 };

/** Long names and addresses must not push lines or totals off the page: it is drawn smaller until all fits. */
const page =
  (body: Block, bottom: Block = space(0), top = MARGIN.top): PdfPage =>
  (pen) => {
    // Each try shrinks by 3% and lays everything out again, because a smaller zoom gives a wider
    // page in the pen's units, which can change line breaks and heights. At 0.97 the width grows
    // by 1 / 0.97, about 1.03. The pen is zoomed and drawn on only once the body ends above the
    // bottom block, so failed tries leave no ink.
    for (let zoom = 1; ; zoom *= 0.97) {
      const width = (PAGE.width - 2 * MARGIN.side) / zoom;
      const [above, below] = [body(pen, width), bottom(pen, width)];
      const end = (PAGE.height - MARGIN.footer) / zoom - below.height;
      if (top + above.height > end) continue;
      pen.zoom(zoom);
      above.draw(MARGIN.side / zoom, top);
      below.draw(MARGIN.side / zoom, end);
      return;
    }
  };

/** A sale on A4 pages. Fails with `PrintRefused` when its customer is not on the device. */
export async function createPages(evrak: Evrak, account?: Account): Promise<PdfPage[]> {
  const record = await getTmpTax(readPrinted(evrak), account);
  const header = await getHeader(record);
  const footer = getFooter(record);
  // The carried sum opens every page but the first, and the running sum closes each page when
  // there are several, the last included.
  const pages = linePages(evrak).map((lines, n, { length }) => {
    const isLast = n === length - 1;
    const body = stack(
      header,
      n > 0 ? carried(`Devreden Yekün: ${lines.devreden}`) : space(12),
      getTable(lines),
      length > 1 && carried(`Nakli Yekün: ${lines.nakli}`),
      isLast && getLastTables(record, currencyOf(evrak)),
    );
    return page(body, isLast && !footerNextPage(evrak) ? footer : undefined);
  });
  // With 24 lines the last page holds 4 and keeps the footer; with 25 it holds 5, so the footer
  // becomes a fourth page. With 20 the last page is full and still keeps it, drawn smaller if need
  // be.
  return footerNextPage(evrak) ? [...pages, page(footer, undefined, MARGIN.footer)] : pages;
}
