import { formatTurkishDateString } from '../../base/dates';
import { fixed } from '../../base/numbers';
import { HEADER_FIELDS } from '../../domain/evrak';
import {
  dayOf,
  odemeTipiGetir,
  type PrintRecord,
  readAmount,
  salesRep,
  textOf,
} from '../record/values';
import { RIGHT } from './sheet';

/** A member's name, or how the value is worked out; with RIGHT where it is not aligned left. */
type Source = string | ((record: PrintRecord) => unknown);
export type Catalogue = Readonly<Record<string, Source | readonly [Source, typeof RIGHT]>>;

/** The names that the fields of a fixed-layout design can have, and how it breaks pages. */
export interface FixedLayout {
  header: Catalogue;
  line: Catalogue;
  footer: Catalogue;
  /** What a following page starts with; without it there is one page. */
  nextPage?: 'header' | 'bare';
  /** Its footer knows the QR code of an e-document. */
  qr?: true;
}

export const amount = (member: unknown): number => readAmount(member) || 0;
const right = (source: Source) => [source, RIGHT] as const;

const balance = right((record) => fixed(amount(record.cari_bakiye), 2));

/** `booked`: by how much the document has raised the balance, given its total. */
const oldBalance = (booked: (total: number, record: PrintRecord) => number) =>
  right((record) => {
    const before =
      record.eski_cari_bakiye ??
      amount(record.cari_bakiye) - booked(amount(record.invoicetotal), record);
    return fixed(amount(before), 2);
  });

const HEADER: Catalogue = {
  // The note stands in the footer. Up here its name is a caption, as of the column with the notes of the lines.
  ...Object.fromEntries(
    HEADER_FIELDS.filter((field) => field !== 'aciklama').map((field) => [field, field]),
  ),
  carikodu: 'customercode',
  vergidairesi: 'taxoffice',
  verginumarasi: 'taxnumber',
  evraktarih: ({ invoicedate }) => formatTurkishDateString(dayOf(invoicedate)),
  evraksaat: 'invoicetime',
  belgeno: 'documentno',
};
const CARRIER: Catalogue = { tckn: 'tckn', plaka: 'plaka' };

const LINE: Catalogue = {
  stokadi: 'prodname',
  stokkodu: right('prodcode'),
  birimfiyat: right('prodprice'),
  miktar: 'prodcount',
  birim: ({ prodbirim, birim }) => prodbirim ?? birim,
  uruntoplam: right('prodtotal'),
  urunkdv: right('prodtax'),
  aciklama: 'aciklama',
};

const TOTAL: Catalogue = {
  geneltoplam: right('invoicetotal'),
  yaziylageneltoplam: 'invoicetotaltext',
  aciklama: 'aciklama',
};
const TOTALS: Catalogue = {
  ...TOTAL,
  aratoplam: right('subtotal'),
  toplamkdv1: right('tax1'),
  toplamkdv8: right('tax8'),
  toplamkdv18: right('tax18'),
  tevkifat: right('taxdiscount'),
  toplamiskonto: right('totaldiscount'),
};

export const printinvoice: FixedLayout = {
  header: {
    ...HEADER,
    ...CARRIER,
    ettn: 'ettn',
    depoadi: 'depoadi',
    evrakseri: 'evrakseri',
    evraksira: 'evraksira',
    plasiyeradi: salesRep,
    plasiyer_adi: salesRep,
    eevrak_tipi: 'eevrak_tipi',
    ozel_alan_1: 'ozel_alan_1',
  },
  line: {
    ...LINE,
    iskonto: 'proddiscount',
    iskontooran: 'proddiscountrate',
    dovizkodu: 'dovizkodu',
    dovizlitutar: 'dovizlitutar',
    dovizkuru: 'dovizkuru',
    barkod: 'prodbarkod',
  },
  footer: {
    ...TOTALS,
    toplamkdv: right('taxtotal'),
    eskicaribakiye: oldBalance(
      (total, { normal_iade, dovizcarpan }) =>
        total * (amount(dovizcarpan) || 1) * (readAmount(normal_iade) === 0 ? 1 : -1),
    ),
    caribakiye: balance,
    odemetipi: 'odemetipi',
    kalemsayisi: 'kalemsayisi',
  },
  nextPage: 'header',
  qr: true,
};

/** A customer's cheque, or the firm's own. */
const isCheque = ({ evrak_cinsi }: PrintRecord): boolean => [1, 3].includes(Number(evrak_cinsi));

/** Receipts: of a collection, or else of a payment out. */
export const printinvoice2 = (tahsilat_mi: boolean): FixedLayout => ({
  header: HEADER,
  line: {
    odemetipi: (entry) => (isCheque(entry) ? 'CEK' : odemeTipiGetir(entry.evrak_cinsi)),
    aciklama: (entry) =>
      (isCheque(entry) ? `C.NO:${textOf(entry.cekno)} ` : '') + textOf(entry.aciklama),
    tutar: right('meblag'),
  },
  footer: {
    ...TOTAL,
    eskicaribakiye: oldBalance((total) => (tahsilat_mi ? -total : total)),
    yenicaribakiye: balance,
    kalemsayisi: 'kalemsayisi',
  },
});

export const printtransfer: FixedLayout = {
  header: {
    ...HEADER,
    ...CARRIER,
    depokoduhedef: 'targetstoragecode',
    depokodukaynak: 'sourcestoragecode',
    depoadihedef: 'targetstoragename',
    depoadikaynak: 'sourcestoragename',
  },
  line: { ...LINE, birim2_adi: right('prodbirim2'), birim2_katsayisi: 'prodbirim2_hesaplimiktar' },
  footer: {
    ...TOTALS,
    eskicaribakiye: oldBalance((total) => total),
    caribakiye: right('cari_bakiye'),
  },
  nextPage: 'bare',
};
