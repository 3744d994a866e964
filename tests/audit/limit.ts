import { askida_fatura_getir } from '../../src/domain/suspendedInvoice';
import type { Deed } from './deeds';
import { KINDS } from './kinds';
import { inLira, kurus, movedBy, payableOf, sum } from './money';

/*
 * The ledger of what an account may owe. A sale above its limit is suspended: its user agrees, and nothing
 * else is sold before the account has paid what it is above.
 */

export interface Suspended {
  no: number;
  isCollected: boolean;
}

/** What a deed would make its account owe if a dispatch note were an invoice. */
const worthOf = (deed: Deed): number =>
  KINDS[deed.kind].opens === 'payments'
    ? movedBy(deed)
    : kurus(payableOf(deed) - sum(deed.payments, inLira));

export class Limit {
  suspended: Suspended | undefined;

  /** 0: none. */
  constructor(readonly amount: number) {}

  /** By how much the account is above it, with the suspended dispatch note. */
  private above(deeds: readonly Deed[]): number {
    const note = deeds.find(
      ({ no, isDispatchNote }) => isDispatchNote && no === this.suspended?.no,
    );
    return kurus(sum(deeds, movedBy) + (note ? payableOf(note) : 0) - this.amount);
  }

  /** What the suspended invoice still owes. */
  open(deeds: readonly Deed[]): number {
    return this.suspended?.isCollected === false ? this.above(deeds) : 0;
  }

  /** What becomes of a deed that is made, or takes the place of another. */
  verdict(deeds: readonly Deed[], deed: Deed, before?: Deed): 'passes' | 'suspended' | 'refused' {
    const { aboveLimit } = KINDS[deed.kind];
    if (this.amount === 0 || !aboveLimit) return 'passes';
    if (this.open(deeds) > 0 && aboveLimit === 'suspended') return 'refused';
    if (deed.isReturn) return 'passes';
    const others = sum(
      deeds.filter((it) => it !== before),
      movedBy,
    );
    return kurus(others + worthOf(deed) - this.amount) > 0 ? aboveLimit : 'passes';
  }

  /** A collection can't be deleted while it is needed. */
  keeps({ kind }: Deed): boolean {
    return kind === 'collection' && this.suspended?.isCollected === false;
  }

  /** After a deed was made or changed, or one was deleted. */
  follow(before: readonly Deed[], after: readonly Deed[], deed?: Deed, isSuspended = false): void {
    if (isSuspended && deed) this.suspended = { no: deed.no, isCollected: false };
    const { suspended } = this;
    if (!suspended) return;
    if (!after.some(({ no }) => no === suspended.no)) {
      this.suspended = undefined;
      return;
    }
    // A sale has passed the limit by itself.
    const isSale = deed && !deed.isReturn && KINDS[deed.kind].owed === 1;
    const rises = !isSale && sum(after, movedBy) > sum(before, movedBy);
    suspended.isCollected = this.above(after) <= 0 || (suspended.isCollected && !rises);
  }

  /** What the terminal has to remember of it. */
  remembered(deeds: readonly Deed[]) {
    const { suspended } = this;
    return suspended && { ...suspended, open: this.open(deeds) };
  }
}

/** The same, as the terminal has it. */
export function rememberedInvoice() {
  const fatura = askida_fatura_getir();
  return (
    fatura && {
      no: Number(fatura.sira_no),
      isCollected: fatura.tahsil_edildi,
      open: fatura.acikta_kalan_meblag,
    }
  );
}
