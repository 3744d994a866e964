import * as v from 'valibot';
import type { Draft } from '../../document/draft';
import { type Effects, NO_EFFECTS } from '../../document/movements';
import type { CheckResult } from '../../document/types';
import type { Header } from '../../domain/evrak';
import { PaymentEntry, paymentsTotal } from '../../domain/payments';
import { ceviriGetir } from '../../languages';
import { texts } from './texts';

/** The header of a collection or a payment out. */
export interface ReceiptEvrak extends Header {
  /** In the order in which they were added. */
  islem_listesi: PaymentEntry[];
}

/** What money does to the customer's balance. */
export const MONEY_IN = -1;
export const MONEY_OUT = 1;
export type Direction = typeof MONEY_IN | typeof MONEY_OUT;

/** A document of payment entries. */
export class Receipt<H extends ReceiptEvrak = ReceiptEvrak> implements Draft<H> {
  readonly evrak: H;
  isClosed = false;

  constructor(
    evrak: H,
    private readonly direction: Direction,
  ) {
    this.evrak = { ...evrak, islem_listesi: v.parse(v.array(PaymentEntry), evrak.islem_listesi) };
  }

  get cari_kodu(): string {
    return this.evrak.cari_kodu ?? '';
  }

  /** In TL. */
  get total(): number {
    return paymentsTotal(this.evrak.islem_listesi);
  }

  async finish(): Promise<CheckResult> {
    const status = this.evrak.islem_listesi.length > 0;
    return { status, message: status ? '' : ceviriGetir(texts.noEntries) };
  }

  effects(): Effects {
    return { ...NO_EFFECTS, balance: new Map([[this.cari_kodu, this.direction * this.total]]) };
  }
}
