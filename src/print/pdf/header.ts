/*
 * Lays out the head of a printed sale as a `Block`: seller and buyer on the left, the marks and
 * identifying lines of the document on the right. A block is synchronous: given a pen and a width
 * it returns its height and a `draw` function, so `getHeader` has to await the pictures and the QR
 * code while it assembles the blocks. Texts about the seller come from the user's settings, the
 * rest from the record. `edoc_type` steers the layout through `E_DOCUMENTS`: without an entry
 * there, the emblem, stamp, QR code, scenario and ETTN are left out.
 */
import { drawingSVG, qrcode } from 'bwip-js/browser';
import { formatTimeString, formatTurkishDateString } from '../../base/dates';
import { EVRAK_TURU, isReturn } from '../../document/types';
import { type UserKey, userText } from '../../domain/user';
import { loadPicture } from '../../platform/pdf';
import { sirket_images_get } from '../../store/companyImages';
import { prepareQrData } from '../qr';
import type { getTmpTax } from '../record/builders';
import {
  ALIGN,
  type Block,
  beside,
  type Cell,
  picture,
  rule,
  space,
  stack,
  table,
  text,
} from './blocks';

export type SaleRecord = Awaited<ReturnType<typeof getTmpTax>>;

const SALE = 'Satış Faturası';

/** By `edoc_type`. */
export const E_DOCUMENTS: Readonly<Record<number, { name: string; type: string; note: UserKey }>> =
  {
    1: { name: 'E-Arşiv', type: SALE, note: 'sirket_notlar_earsiv' },
    2: { name: 'E-Fatura', type: SALE, note: 'sirket_notlar_efatura' },
    3: { name: 'E-İrsaliye', type: 'Sevk', note: 'sirket_notlar_eirsaliye' },
  };

const COMPANY: readonly [string, UserKey][] = [
  ['Adres', 'sirket_adres'],
  ['Telefon', 'sirket_tel'],
  ['Mail', 'sirket_mail'],
  ['Vergi Dairesi', 'sirket_vergi_dairesi'],
  ['VKN', 'sirket_vkn'],
  ['Mersis No', 'sirket_mersis_no'],
  ['Ticaret Sicil No', 'sirket_ticaret_sicil_no'],
];

/**
 * Gives undefined when `prepareQrData` returns nothing for the record. The SVG is percent-encoded
 * because a raw # in it would cut the data URL short. A failed load rejects, and `getHeader` with
 * it, whereas a failed logo or stamp is only logged.
 */
async function generatePdfQrImage(record: SaleRecord) {
  const data = prepareQrData(record);
  if (!data) return undefined;
  const svg = qrcode({ bcid: 'qrcode', text: JSON.stringify(data), scale: 4 }, drawingSVG());
  return loadPicture(`data:image/svg+xml,${encodeURIComponent(svg)}`);
}

/** A damaged logo or stamp is left out. */
const companyPicture = async (source?: string | null) =>
  source ? loadPicture(source).catch((error) => void console.error(error)) : undefined;

/** Stands for the revenue administration's emblem. */
const authority =
  (name: string): Block =>
  (pen, width) => {
    const style = { color: '#b3261e', align: ALIGN.middle };
    const words = stack(
      text('GİB', { ...style, size: 26, bold: true }),
      text(name, { ...style, size: 12 }),
    )(pen, width);
    return {
      height: 96,
      draw(x, y) {
        // Both rings are centred in the 96 units of height, so the outer one, of radius 47, stays
        // 1 unit inside the top and bottom.
        for (const radius of [47, 44]) pen.ring(x + width / 2, y + 48, radius, style.color);
        words.draw(x, y + 48 - words.height / 2);
      },
    };
  };

/** Which document it is. */
export function dataLines(record: SaleRecord): [string, string][] {
  const eDocument = E_DOCUMENTS[record.edoc_type];
  // Converted because the field may hold a number or a text such as '0', and the comparisons below
  // are strict.
  const turu = Number(record.evrak_turu);
  const word = turu === EVRAK_TURU.FATURA ? 'Fatura' : 'İrsaliye';
  // The type of an electronic document wins; `evrak_turu` decides only when `edoc_type` has no
  // entry. The word in the labels follows `evrak_turu` regardless, so `edoc_type` 3 on an invoice
  // gives 'Fatura Tipi' with 'Sevk'.
  const type = eDocument?.type ?? (turu === EVRAK_TURU.IRSALIYE ? 'Sevk' : SALE);
  const lines: [string, string][] = [
    [`${word} Tipi`, isReturn(record) && type === SALE ? 'İade Faturası' : type],
    [`${word} No`, record.documentno || `${record.evrakseri} ${record.evraksira}`],
    [`${word} Tarihi`, formatTurkishDateString(record.invoicedate)],
    [`${word} Saati`, formatTimeString(record.invoicetime || new Date().toTimeString())],
  ];
  return eDocument ? [['Senaryo', eDocument.name], ...lines] : lines;
}

const PLAIN = { size: 14 };
const BOLD = { size: 14, bold: true };

/** Who sells to whom, and which document it is: the top of every page with lines. */
export async function getHeader(record: SaleRecord): Promise<Block> {
  const images = await sirket_images_get();
  const logo = await companyPicture(images?.sirket_logo);
  const eDocument = E_DOCUMENTS[record.edoc_type];
  const parties = stack(
    space(6),
    picture(logo, 180, 108),
    logo ? rule : space(8),
    text(userText('sirket_adi'), PLAIN),
    ...COMPANY.map(([label, key]) => text(`${label}: ${userText(key)}`, PLAIN)),
    rule,
    text(`SAYIN, ${record.customername}`, BOLD),
    text(record.address, PLAIN),
    text(`V.D.:${record.taxoffice} ${record.taxnumber}`, PLAIN),
    rule,
  );
  // The left column adds up to 96 + 8 + 72 = 176 units, which is what `space(176)` holds open when
  // there are no marks, so the data table keeps its place.
  const marks =
    eDocument &&
    beside(
      [
        0.6,
        stack(
          authority(eDocument.name),
          space(8),
          picture(await companyPicture(images?.sirket_kase), 130, 72),
        ),
      ],
      [0.4, picture(await generatePdfQrImage(record), 150, 150, ALIGN.end)],
    );
  const data = dataLines(record).map(([label, value]): Cell[] => [
    [label, { size: 12, bold: true }],
    [`: ${value}`, { size: 12 }],
  ]);
  return stack(
    beside(
      [0.45, parties],
      [0.55, stack(space(16), marks ?? space(176), space(24), table(data, { column: 80 }))],
    ),
    eDocument &&
      beside([0.08, text('ETTN :', BOLD)], [0.92, text(String(record.ettn ?? ''), PLAIN)]),
  );
}
