import { BaseDocument } from '../../src/document/document';
import { draftOf } from '../../src/flow/store';
import { prepareQrData } from '../../src/print/qr';
import { readPrinted } from '../../src/print/record/stored';
import { readAmount } from '../../src/print/record/values';
import type { CustomerParty } from '../../src/services/terminal/buyer';
import { createPavopayDocument } from '../../src/services/terminal/requests';
import { evrak_getir } from '../../src/store/documents/documents';
import type { Deed } from './deeds';
import { KINDS } from './kinds';
import { inLira, kurus, movedBy, partsOf, payableOf, sum, totalOf } from './money';

/* What customers get to read, and what the payment terminal is told to take. */

interface Paper {
  /** In the document's currency; a sale with collection and receipts are in lira. */
  total: number;
  /** What its account owed before it. */
  before: number;
  /** Subtotal and VAT, less what is withheld of it. */
  sums?: number;
  /** In lira, as its QR code has it. */
  withVat?: number;
  toPay?: number;
  /** At the payment terminal, which takes lira and no returns. */
  charged?: number;
}

const isCharged = ({ kind, currency, isReturn, lines }: Deed): boolean =>
  KINDS[kind].takesBack === true &&
  currency.symbol === 'TL' &&
  !isReturn &&
  lines.some((line) => !line.comesBack);

function paperOf(deed: Deed, owes: number): Paper {
  const { opens } = KINDS[deed.kind];
  const before = kurus(owes - movedBy(deed));
  if (opens === 'payments') return { total: sum(deed.payments, inLira), before };

  const { rate } = deed.currency;
  const toPaper = opens === 'lines' ? 1 : rate;
  const total = kurus(totalOf(deed) * toPaper);
  const parts = partsOf(deed);
  const withVat = sum([...new Set(parts.map(({ vat }) => vat))], (vat) => {
    const own = parts.filter((part) => part.vat === vat);
    const lira = (member: 'base' | 'tax') =>
      kurus(own.reduce((all, part) => all + part[member], 0) * rate);
    return lira('base') + lira('tax');
  });
  const isWithheld = sum(parts, ({ withheld }) => withheld * toPaper) !== 0;
  return {
    total,
    before,
    sums: total,
    withVat,
    toPay: isWithheld ? payableOf(deed) : withVat,
    ...(isCharged(deed) && {
      charged: payableOf({ ...deed, lines: deed.lines.filter((line) => !line.comesBack) }),
    }),
  };
}

const waiting = (deeds: readonly Deed[]) => deeds.filter(({ id }) => id !== undefined);

/** By the numbers of the documents that wait on the terminal. */
export function papersAfter(deeds: readonly Deed[]): Record<string, Paper> {
  const owes = sum(deeds, movedBy);
  return Object.fromEntries(waiting(deeds).map((deed) => [deed.no, paperOf(deed, owes)]));
}

async function printed(deed: Deed): Promise<Paper> {
  const { kind, opens } = KINDS[deed.kind];
  const stored = await evrak_getir(deed.id ?? 0);
  if (!stored || !kind.print) throw new Error(`Nothing to print of ${deed.kind} ${deed.no}`);
  const record = await kind.print.record(readPrinted(stored.evrak), stored.cariHareket);
  const read = (member: string) => readAmount(record[member]);
  const paper = { total: read('invoicetotal'), before: read('eski_cari_bakiye') };
  if (opens === 'payments') return paper;

  const qr = prepareQrData({ ...record, eevrak_tipi: 'E-Arşiv' });
  const draft = draftOf(kind, stored.evrak);
  return {
    ...paper,
    sums: kurus(read('subtotal') + read('taxtotal') - read('taxdiscount')),
    withVat: Number(qr?.vergidahil),
    toPay: Number(qr?.odenecek),
    ...(isCharged(deed) &&
      draft instanceof BaseDocument && {
        charged: Number(createPavopayDocument(draft, {} as CustomerParty).Sale.TotalPrice),
      }),
  };
}

export async function papersOf(deeds: readonly Deed[]): Promise<Record<string, Paper>> {
  const papers: Record<string, Paper> = {};
  for (const deed of waiting(deeds)) papers[deed.no] = await printed(deed);
  return papers;
}
