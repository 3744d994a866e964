import { expect } from 'vitest';
import { BaseDocument } from '../../src/document/document';
import { draftOf } from '../../src/flow/store';
import { prepareQrData } from '../../src/print/qr';
import { getTmpTax } from '../../src/print/record/builders';
import { readPrinted } from '../../src/print/record/stored';
import { type PrintRecord, readAmount } from '../../src/print/record/values';
import type { CustomerParty } from '../../src/services/terminal/buyer';
import { createPavopayDocument } from '../../src/services/terminal/requests';
import { evrak_getir } from '../../src/store/documents/documents';
import type { Deed } from './deeds';
import { KINDS } from './kinds';
import { inLira, kurus, movedBy, partsOf, payableOf, sum, totalOf } from './money';
import { onScreen } from './tellers';

/* What customers get to read, and what the payment terminal is told to take. */

interface Paper {
  /** In the document's currency; a sale with collection and receipts are in lira. */
  total: number;
  /** What its account owed before it. */
  before: number;
  /** Paper, screen and PDF tell the same. */
  subtotal?: number;
  vat?: number;
  withheld?: number;
  /** In lira, as its QR code has it. */
  withVat?: number;
  toPay?: number;
  goods?: number;
  /** At the payment terminal, which takes lira and no returns. */
  charged?: number;
}

const isCharged = ({ kind, currency, isReturn, lines }: Deed): boolean =>
  KINDS[kind].takesBack === true &&
  currency.symbol === 'TL' &&
  !isReturn &&
  lines.some((line) => !line.comesBack);

/** `before`: what its account owed then, by what has become of the earlier ones since. */
function paperOf(deed: Deed, before: number): Paper {
  const { opens } = KINDS[deed.kind];
  if (opens === 'payments') return { total: sum(deed.payments, inLira), before };

  const { rate } = deed.currency;
  const toPaper = opens === 'lines' ? 1 : rate;
  const parts = partsOf(deed);
  const all = (value: (part: (typeof parts)[number]) => number, to: number) =>
    kurus(parts.reduce((sum, part) => sum + value(part), 0) * to);
  const withVat = (to: number) => all(({ base, tax }) => base + tax, to);
  const total = kurus(totalOf(deed) * toPaper);
  const subtotal = all(({ base }) => base, toPaper);
  return {
    total,
    before,
    subtotal,
    vat: kurus(withVat(toPaper) - subtotal),
    withheld: kurus(withVat(toPaper) - total),
    withVat: withVat(rate),
    toPay: payableOf(deed),
    goods: all(({ goods }) => goods, rate),
    ...(isCharged(deed) && {
      charged: payableOf({ ...deed, lines: deed.lines.filter((line) => !line.comesBack) }),
    }),
  };
}

const waiting = (deeds: readonly Deed[]) => deeds.filter(({ id }) => id !== undefined);

/** By the numbers of the documents that wait on the terminal. */
export function papersAfter(deeds: readonly Deed[]): Record<string, Paper> {
  return Object.fromEntries(
    waiting(deeds).map((deed) => {
      const earlier = deeds.slice(0, deeds.indexOf(deed));
      return [deed.no, paperOf(deed, sum(earlier, movedBy))];
    }),
  );
}

async function printed(deed: Deed): Promise<Paper> {
  const { kind, opens } = KINDS[deed.kind];
  const stored = await evrak_getir(deed.id ?? 0);
  if (!stored || !kind.print) throw new Error(`Nothing to print of ${deed.kind} ${deed.no}`);
  const evrak = readPrinted(stored.evrak);
  const record = await kind.print.record(evrak, stored);
  const total = readAmount(record.invoicetotal);
  const paper = { total, before: readAmount(record.eski_cari_bakiye) };
  if (opens === 'payments') return paper;

  const qr = prepareQrData({ ...record, eevrak_tipi: 'E-Arşiv' });
  const draft = draftOf(kind, stored.evrak);
  if (!(draft instanceof BaseDocument)) throw new Error(`${deed.kind} ${deed.no} has no lines`);
  const sumsOf = ({ subtotal, taxtotal, taxdiscount }: PrintRecord) => ({
    subtotal: readAmount(subtotal),
    vat: readAmount(taxtotal),
    withheld: readAmount(taxdiscount),
  });
  const sums = sumsOf(record);
  // The paper of a sale with collection is in lira.
  if (opens === 'lines' || deed.currency.rate === 1) {
    expect(onScreen(draft), 'on the screen').toEqual({ ...sums, total });
    expect(sumsOf(await getTmpTax(evrak)), 'in the PDF').toEqual(sums);
  }
  return {
    ...paper,
    ...sums,
    withVat: Number(qr?.vergidahil),
    toPay: Number(qr?.odenecek),
    goods: Number(qr?.malhizmettoplam),
    ...(isCharged(deed) && {
      charged: Number(createPavopayDocument(draft, {} as CustomerParty).Sale.TotalPrice),
    }),
  };
}

export async function papersOf(deeds: readonly Deed[]): Promise<Record<string, Paper>> {
  const papers: Record<string, Paper> = {};
  for (const deed of waiting(deeds)) papers[deed.no] = await printed(deed);
  return papers;
}
