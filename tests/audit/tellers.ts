/*
 * Gathers the sums of one stored sale from several places that tell them, under a name for each,
 * so that a caller can hold them against one another. `tellers` loads the row once and turns it
 * into a print record, from which the paper and QR figures come. `onScreen` works on an open
 * document instead and reads the figures out of its templates.
 */
import type { TemplateResult } from 'lit-html';
import { paidIn, totalOf } from '../../peers/backOffice/booking';
import type { BaseDocument } from '../../src/document/document';
import { grandTotal, totals } from '../../src/flow/editor/figures';
import type { BaseKind } from '../../src/flow/kind';
import { prepareQrData } from '../../src/print/qr';
import { getTmpTax } from '../../src/print/record/builders';
import { readPrinted } from '../../src/print/record/stored';
import { type PrintRecord, readAmount } from '../../src/print/record/values';
import { evrak_getir } from '../../src/store/documents/documents';
import { kurus, sum } from './money';

/* Whoever tells the sums of a sale. */

/** Not everybody tells them all. */
export interface Sums {
  total: number;
  subtotal?: number;
  vat?: number;
  withheld?: number;
}

const isTemplate = (it: unknown): it is TemplateResult =>
  typeof it === 'object' && it !== null && 'strings' in it;
/**
 * `strings` has one entry more than `values`, so the last round asks for an undefined value, which
 * adds nothing. Booleans, null and other objects add nothing either.
 */
function textOf(it: unknown): string {
  if (Array.isArray(it)) return it.map(textOf).join('');
  if (!isTemplate(it)) return ['string', 'number'].includes(typeof it) ? String(it) : '';
  return it.strings.map((text, n) => text + textOf(it.values[n])).join('');
}

/** What the editor shows below the lines. */
export function onScreen(document: BaseDocument): Sums {
  const shown = textOf([totals(document), grandTotal(document)]);
  const figures = [...shown.matchAll(/<dd[^>]*>([^<]+)<\/dd>/g)].map(([, it]) => readAmount(it));
  // The grand total is rendered last and has to be popped before the others are named by position.
  // A third figure is there only when something is withheld.
  const total = Number(figures.pop());
  const [subtotal, vat, withheld] = figures;
  return { subtotal: Number(subtotal), vat: Number(vat), total, withheld: withheld ?? 0 };
}

const inRecord = (record: PrintRecord): Sums => ({
  total: readAmount(record.invoicetotal),
  subtotal: readAmount(record.subtotal),
  vat: readAmount(record.taxtotal),
  withheld: readAmount(record.taxdiscount),
});

/** Its figures of each VAT rate, added up. */
function byRate(total: number, figures: readonly { matrah: unknown; kdv: unknown }[]): Sums {
  const sumOf = (name: 'matrah' | 'kdv') => sum(figures, (rate) => Number(rate[name]));
  return { total, subtotal: sumOf('matrah'), vat: sumOf('kdv') };
}

/** Whoever tells a stored sale's sums. A new one gets its line here. */
export async function tellers({ print }: BaseKind, id: number): Promise<Record<string, Sums>> {
  const stored = await evrak_getir(id);
  if (!stored) throw new Error(`Sale ${id} is not stored`);
  const evrak = { ...stored.evrak };
  const printed = readPrinted(evrak);
  const paper = (await print?.record(printed, stored)) ?? {};
  const qr = prepareQrData({ ...paper, eevrak_tipi: 'E-Arşiv' });
  // `balance` adds the payments back to the stored movement: a sale of 120 with 50 paid moves 70,
  // and 70 + 50 is 120 again.
  return {
    row: { total: totalOf(evrak) },
    balance: { total: stored.cariHareket + paidIn(evrak) },
    paper: inRecord(paper),
    pdf: inRecord(await getTmpTax(printed)),
    'paper by rate': byRate(
      readAmount(paper.invoicetotal),
      Object.values(paper.kdv_bilgileri ?? {}),
    ),
    'qr by rate': byRate(
      Number(qr?.odenecek),
      Object.keys(qr ?? {}).flatMap((key) => {
        // The rate inside one key leads to its partner: `kdvmatrah(20)` is paired with
        // `hesaplanankdv(20)`. Other keys yield no rate and drop out.
        const [, rate] = /^kdvmatrah\((.+)\)$/.exec(key) ?? [];
        return rate ? [{ matrah: qr?.[key], kdv: qr?.[`hesaplanankdv(${rate})`] }] : [];
      }),
    ),
    qr: { total: Number(qr?.odenecek) },
    'qr with VAT': { total: kurus(Number(qr?.vergidahil) - readAmount(paper.taxdiscount)) },
  };
}
