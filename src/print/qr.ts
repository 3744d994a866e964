import { fixed } from '../base/numbers';
import { isRecord } from '../base/payload';
import { payableInLira } from '../domain/money';
import { glbPelmorUser, userText } from '../domain/user';
import type { PrintRecord } from './record/values';

/** What the revenue administration wants in the code, in its order. */
type QrData = Record<string, unknown>;

/** H:M or H:M:S as HH:MM:SS. */
function clockTime(time: unknown): string {
  const [hours = '', minutes = '', seconds = ''] = String(time).trim().split(':');
  return [hours, minutes, seconds].map((part) => part.padStart(2, '0')).join(':');
}

/** In TL, as on the paper. */
function amounts(record: PrintRecord): QrData | null {
  const { kdv_bilgileri, dovizcarpan } = record;
  if (!isRecord(kdv_bilgileri)) return null;
  const data: QrData = {};
  let [bases, vat, discounts] = [0, 0, 0];
  for (const [rate, sums] of Object.entries(kdv_bilgileri)) {
    if (!isRecord(sums)) return null;
    const inLira = (member: string) =>
      payableInLira(Number(sums[member]) || 0, Number(dovizcarpan) || 1);
    // A print that an older version has remembered lacks these, and the sums below.
    const { matrah = inLira('kdv_matrah'), kdv = inLira('kdv_toplam') } = isRecord(sums.lira)
      ? sums.lira
      : {};
    data[`kdvmatrah(${rate})`] = fixed(Number(matrah), 2);
    data[`hesaplanankdv(${rate})`] = fixed(Number(kdv), 2);
    bases += Number(matrah);
    vat += Number(kdv);
    discounts += inLira('iskonto');
  }
  const {
    vergidahil = bases + vat,
    odenecek = vergidahil,
    malhizmettoplam = bases + discounts,
  } = record;
  return {
    ...data,
    vergidahil: fixed(Number(vergidahil), 2),
    odenecek: fixed(Number(odenecek), 2),
    malhizmettoplam: fixed(Number(malhizmettoplam), 2),
  };
}

/** The content of an e-document's QR code; null for other documents, and where a part is missing. */
export function prepareQrData(record: PrintRecord): QrData | null {
  const { eevrak_tipi, invoicedate, satinalma_iade } = record;
  if (typeof invoicedate !== 'string') return null;
  const [tarih] = invoicedate.split(' ');
  const no = record.documentno;
  const parties = {
    ettn: record.ettn ?? undefined,
    vkntckn: userText('sirket_vkn'),
    avkntckn: record.taxnumber,
  };

  if (eevrak_tipi === 'E-İrsaliye' && glbPelmorUser.plaka != null) {
    return {
      senaryo: 'TEMELIRSALIYE',
      tip: 'SEVK',
      no,
      ...parties,
      tarih,
      sevktarih: tarih,
      sevkzamani: clockTime(record.invoicetime ?? ''),
      tasiyicivkn: userText('tckn'),
      plaka: userText('plaka').toUpperCase(),
    };
  }
  if (eevrak_tipi !== 'E-Arşiv' && eevrak_tipi !== 'E-Fatura') return null;
  const sums = amounts(record);
  const scenario = satinalma_iade ? 'TEMELFATURA' : userText('efatura_senaryo');
  return (
    sums && {
      senaryo: eevrak_tipi === 'E-Arşiv' ? 'EARSIVFATURA' : scenario,
      ...parties,
      tip: satinalma_iade ? 'IADE' : 'SATIS',
      no,
      parabirimi: 'TRY',
      tarih,
      ...sums,
    }
  );
}

/** Prints a text of one byte a character as a centred QR code, with modules of `field_length` dots. */
export function getPrintQrCommand(str: string, field_length = 0): string {
  const symbol = (body: string) =>
    `\x1d(k${String.fromCharCode(body.length % 256, body.length >> 8)}${body}`;
  return [
    '\x1b@\x1ba\x01',
    symbol('1A2\x00'), // model 2
    symbol(`1C${String.fromCharCode(field_length || 2)}`),
    symbol('1E0'), // error correction L
    symbol(`1P0${str}`),
    symbol('1Q0'),
    '\x1ba\x00\n\n\n',
  ].join('');
}

/** The command for a record's code, if it has one. Letters beyond ASCII go in as JSON escapes. */
export function eDocumentQr(record: PrintRecord, moduleSize?: number): string | undefined {
  const data = prepareQrData(record);
  if (!data) return undefined;
  const text = JSON.stringify(data).replace(
    /[^ -~]/g,
    (letter) => `\\u${letter.charCodeAt(0).toString(16).padStart(4, '0')}`,
  );
  return getPrintQrCommand(text, moduleSize);
}
