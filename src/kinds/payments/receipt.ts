/*
 * Holds the header fields, checks and document steps from which both receipt kinds are built. The
 * start pages turn a form into a record with receiptRecord, and receiptSteps supplies opening,
 * summary and lists. The direction is bound there, since it is no part of the stored record.
 */
import { html } from 'lit-html';
import type { HeaderCheck, HeaderEdit, HeaderField, HeaderForm } from '../../entry/header';
import { customerRecord, headerRecord, notesRecord } from '../../entry/header/form';
import type { Kind } from '../../flow/kind';
import { edit, editHeader, print, remove } from '../../flow/listActions';
import { firmaAdi, listLine, tarih } from '../../flow/listLines';
import { summaryEntry } from '../../flow/summary';
import type { VERI_TIPI } from '../../store/documents/dailySummary';
import { CUSTOMER_HEADER } from '../sales/fields';
import { type Direction, Receipt, type ReceiptEvrak } from './draft';

/* What a collection and a payment out have in common. */

export const RECEIPT_HEADER: readonly HeaderField[] = CUSTOMER_HEADER.filter(
  (field) => field !== 'dovizlistesecim' && field !== 'depoid',
);

export const RECEIPT_CHECKS: readonly HeaderCheck[] = [
  'seri',
  'sira',
  'cari',
  'adres',
  'belge_no',
  'evrak_tarihi',
];

/**
 * The list starts empty; entries are added on the editor page.
 */
export const receiptRecord = (form: HeaderForm): ReceiptEvrak => ({
  ...headerRecord(form),
  ...customerRecord(form),
  ...notesRecord(form),
  islem_listesi: [],
});

/** The header popup of a start page with these fields. The project stays as it is. */
export const receiptHeaderEdit = (
  fields: readonly HeaderField[],
): Pick<HeaderEdit, 'fields' | 'checks'> => ({
  fields: fields.filter((field) => field !== 'proje_alani'),
  checks: ['seri', 'sira', 'evrak_tarihi'],
});

const cariKodu = listLine([], ({ cari_kodu }) => html`<span class="quiet">C:${cari_kodu}</span>`);
/**
 * One array serves both lists of both kinds, so extend it by copying, as the collection does.
 */
const LINES = [firmaAdi, tarih, cariKodu];

/**
 * With satisfies, list keeps its exact type, so a kind can spread steps.list without testing
 * whether it is there.
 */
export const receiptSteps = (direction: Direction, veriTipi: VERI_TIPI) =>
  ({
    stampsVisit: true,
    // The empty list comes before the spread: a record without entries still gets an array to
    // parse, and one with entries keeps its own.
    open: (evrak) => new Receipt({ islem_listesi: [], ...evrak }, direction),
    // The rate is set after the spread to override what summaryEntry gives. An entry of 10 at rate
    // 30 is already 300 in the total, and must not be multiplied again.
    summary: ({ total }, evrak) => [
      // Its total is in TL already.
      {
        ...summaryEntry(veriTipi, evrak, total),
        doviz_kuru: 1,
        islem_listesi: evrak.islem_listesi,
      },
    ],
    list: { unsent: LINES, sent: LINES, actions: [edit, editHeader, remove, print] },
  }) satisfies Partial<Kind<Receipt>>;
