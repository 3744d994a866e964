import { exact } from '../base/rounding';
import { type PaymentEntry, paymentsTotal } from '../domain/payments';
import { BaseDocument } from './document';
import type { Effects } from './movements';
import type { CheckResult, Evrak } from './types';
import { isInvoice } from './types';

export interface CollectedEvrak extends Evrak {
  /** In the order in which they were added. */
  islem_listesi: PaymentEntry[];
}

/** Payments may differ from the total by this much. */
const TOLERANCE = 0.1;

/**
 * What it adds to the customer's balance, all in TL. Money counts even where the goods go by dispatch
 * note.
 */
export const owedMore = (evrak: Parameters<typeof isInvoice>[0], payable: number, paid: number) =>
  exact((isInvoice(evrak) ? payable : 0) - paid);

/** A sale that is paid in the same act: plain lines, no containers or returns, and payment entries. */
export class CollectedSaleDocument<
  E extends CollectedEvrak = CollectedEvrak,
> extends BaseDocument<E> {
  /** The completion that is under way has the payment terminal take the whole total. */
  isOnTerminal = false;

  get islem_listesi(): PaymentEntry[] {
    return this.evrak.islem_listesi;
  }

  get paid(): number {
    return paymentsTotal(this.islem_listesi);
  }

  /** In TL. Below 0 when more was paid. */
  get unpaid(): number {
    return exact(this.payable - this.paid);
  }

  tahsilatliSatisUyumluMu(): boolean {
    return Math.abs(this.unpaid) <= TOLERANCE;
  }

  /** Why nothing can be collected yet. */
  tahsilat_yapilabilir_mi(): string | undefined {
    if (this.stok_listesi.length === 0) {
      return 'Hiçbir ürün eklemediniz! Tahsilat yapabilmek için ürün eklemeniz gerekmektedir';
    }
    return this.stok_listesi.some(({ fiyat }) => Number(fiyat) === 0)
      ? 'Fiyatı girilmemiş olan ürünler var! Tahsilat yapabilmek için bu ürünlere fiyat tanımı yapmalısınız'
      : undefined;
  }

  protected override tamamlamaKontrol(): CheckResult {
    const message = this.tahsilat_yapilabilir_mi();
    return message ? { status: false, message } : super.tamamlamaKontrol();
  }

  protected override stampTime(): void {
    if (!this.isOnTerminal) super.stampTime();
  }

  override effects(): Effects {
    const owed = owedMore(this.evrak, this.payable, this.paid);
    return { ...super.effects(), balance: new Map([[this.evrak.cari_kodu ?? '', owed]]) };
  }
}
