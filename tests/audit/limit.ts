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
  /** What a dispatch note came to when it was last let pass: only what came on top counts. */
  passed: number;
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
    const { no: suspended, passed = 0 } = this.suspended ?? {};
    const note = deeds.find(({ no, isDispatchNote }) => isDispatchNote && no === suspended);
    return kurus(sum(deeds, movedBy) + (note ? payableOf(note) - passed : 0) - this.amount);
  }

  /** Of a correction only what it adds counts, but a dispatch note stands in no balance. */
  private passedOf(before: Deed | undefined): number {
    if (!before?.isDispatchNote) return 0;
    return before.no === this.suspended?.no
      ? this.suspended.passed
      : Math.max(payableOf(before), 0);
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
    const above = others + worthOf(deed) - this.passedOf(before) - this.amount;
    return kurus(above) > 0 ? aboveLimit : 'passes';
  }

  /** A collection can't be deleted while it is needed. */
  keeps({ kind }: Deed): boolean {
    return kind === 'collection' && this.suspended?.isCollected === false;
  }

  /** After a deed was made or changed, or one was deleted. */
  follow(before: readonly Deed[], after: readonly Deed[], deed?: Deed, isSuspended = false): void {
    if (isSuspended && deed) {
      const passed = this.passedOf(before.find(({ no }) => no === deed.no));
      this.suspended = { no: deed.no, isCollected: false, passed };
    }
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
    if (!suspended) return undefined;
    const { no, isCollected } = suspended;
    return { no, isCollected, open: this.open(deeds) };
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
