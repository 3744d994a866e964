import type { Wholesaler } from '../../peers/backOffice/data/wholesaler';
import { formatYYYYMMDD } from '../../src/base/dates';
import { db } from '../../src/store/databases';
import { cashStatement } from '../../src/store/documents/cashStatement';
import { VERI_TIPI } from '../../src/store/documents/dailySummary';
import { endOfDay } from '../../src/store/reports/day';
import { cari_hesap_ekstresi_indir } from '../../src/sync/online/statement';
import type { Deed, Payment } from './deeds';
import { KINDS } from './kinds';

/* The ledger of the money: one way to count, and all that must agree with it. No code of the terminal. */

/** To the kuruş, halves away from zero. Totals are kept finely enough to tell a half to a millionth. */
export const kurus = (amount: number): number =>
  (Math.sign(amount) * Math.round(Math.abs(amount) * 100 + 5e-5)) / 100 + 0;
export const sum = <T>(list: readonly T[], value: (it: T) => number): number =>
  kurus(list.reduce((total, it) => total + value(it), 0));

/** A container costs this in lira. It bears no VAT. */
export const CONTAINER_PRICE = 120;

/** What goods of one line, or the containers they go out in, add to a document, in its currency. */
interface Part {
  vat: number;
  /** Before its discounts. */
  goods: number;
  base: number;
  tax: number;
  withheld: number;
}

export function partsOf(deed: Deed): Part[] {
  const { kind, trade, lines, discount, currency } = deed;
  return lines.flatMap(({ item, pieces, price, currency: own, rates, comesBack }) => {
    const count = comesBack ? -pieces : pieces;
    const gross = (count * price * own.rate) / currency.rate;
    // What is paid for a container is given back with it.
    const discounts = item.isContainer ? [] : [...rates, discount];
    const net = discounts.reduce((left, rate) => left * (1 - rate / 100), gross);
    const vat = item.vat / 100;
    const tax = { wholesale: net * vat, retail: net - net / (1 + vat), taxFree: 0 }[trade];
    const base = trade === 'retail' ? net - tax : net;
    const goods = {
      vat: item.vat,
      goods: trade === 'retail' ? gross / (1 + vat) : gross,
      base,
      tax,
      withheld: (tax * item.withheld) / 100,
    };
    const containers = (count * CONTAINER_PRICE) / currency.rate;
    return item.hasContainer && KINDS[kind].hasContainers
      ? [goods, { vat: 0, goods: containers, base: containers, tax: 0, withheld: 0 }]
      : [goods];
  });
}

export const totalOf = (deed: Deed): number =>
  partsOf(deed).reduce((all, { base, tax, withheld }) => all + base + tax - withheld, 0);

/** What the customer pays for a document, in lira. */
export const payableOf = (deed: Deed): number => kurus(totalOf(deed) * deed.currency.rate);

export const inLira = ({ amount, currency }: Payment): number => kurus(amount * currency.rate);

/** What it adds to what its account owes. */
export function owedBy(deed: Deed, payable = payableOf(deed)): number {
  const { owed = 0, paid = 0 } = KINDS[deed.kind];
  const sign = deed.isReturn ? -owed : owed;
  const invoiced = deed.isDispatchNote ? 0 : sign * payable;
  return kurus(invoiced - paid * sum(deed.payments, inLira));
}

/** The same, as the terminal has counted it when it was stored. */
export const movedBy = (deed: Deed): number => deed.moved ?? owedBy(deed);

/** How it was counted before: a hundred dollars as a hundred lira. */
export const bareMoveOf = (deed: Deed): number => owedBy(deed, kurus(totalOf(deed)));

const HEADINGS = {
  gunluk_satis_tutar: VERI_TIPI.SATIS,
  gunluk_satis_iade_tutar: VERI_TIPI.SATIS_IADE,
  gunluk_siparis_tutar: VERI_TIPI.SIPARIS,
  gunluk_satinalma_tutar: VERI_TIPI.SATINALMA,
  gunluk_satinalma_iade_tutar: VERI_TIPI.SATINALMA_IADE,
} as const;

/** All that tells of an account's money. */
interface Money {
  owes: number;
  statement: number;
  backOffice: number;
  documents: Record<string, number>;
  reports: Record<string, number>;
  boxes: Record<string, number>;
}

const filled = (figures: Record<string, number>) =>
  Object.fromEntries(Object.entries(figures).filter(([, value]) => value !== 0));

export function moneyAfter(deeds: readonly Deed[]): Money {
  const isBooked = ({ id, inDoubt }: Deed) => id === undefined || inDoubt?.isBooked === true;
  const waiting = deeds.filter(({ id }) => id !== undefined);
  const backOffice = sum(deeds.filter(isBooked), (deed) => owedBy(deed));
  const unbooked = deeds.filter((deed) => !isBooked(deed));
  const under = (heading: VERI_TIPI) =>
    sum(deeds, (deed) => {
      const { heading: own, returnHeading } = KINDS[deed.kind];
      return (deed.isReturn ? returnHeading : own) === heading ? payableOf(deed) : 0;
    });
  const paid = (sign: 1 | -1, box?: string) =>
    sum(
      deeds.filter(({ kind }) => KINDS[kind].paid === sign).flatMap(({ payments }) => payments),
      (payment) => (payment.box === (box ?? payment.box) ? inLira(payment) : 0),
    );
  return {
    owes: sum(deeds, movedBy),
    statement: kurus(backOffice + sum(unbooked, movedBy)),
    backOffice,
    documents: filled(Object.fromEntries(waiting.map((it) => [it.no, movedBy(it)]))),
    reports: filled({
      ...Object.fromEntries(Object.entries(HEADINGS).map(([name, it]) => [name, under(it)])),
      gunluk_tahsilat_tutar: paid(1),
      gunluk_tediye_tutar: paid(-1),
    }),
    boxes: filled({
      'into NK01': paid(1, 'NK01'),
      'into KK01': paid(1, 'KK01'),
      'out of NK01': paid(-1, 'NK01'),
      'out of KK01': paid(-1, 'KK01'),
    }),
  };
}

/** The same, as the terminal and the back office have it. */
export async function moneyOf(account: string, wholesaler: Wholesaler): Promise<Money> {
  const today = formatYYYYMMDD(new Date());
  const range = { baslangic_tarihi: today, bitis_tarihi: today };
  const card = await db.row<{ bakiye: number }>(
    'SELECT bakiye FROM CARI_HESAPLAR WHERE cari_kodu = ?',
    [account],
  );
  const rows = await db.rows<{ no: string; moved: number }>(
    'SELECT evrakSira1 AS no, cariHareket AS moved FROM doc2 WHERE evrakCariKodu = ?',
    [account],
  );
  const day = endOfDay().gunluk_ozet_detay_list.find(({ cari_adi }) => cari_adi === account);
  const boxes: Record<string, number> = {};
  for (const isIn of [true, false]) {
    for (const { kasa_kodu, islemler } of await cashStatement(isIn)) {
      const own = islemler.find(({ cari_adi }) => cari_adi === account);
      boxes[`${isIn ? 'into' : 'out of'} ${kasa_kodu}`] = own?.meblag ?? 0;
    }
  }
  const booked = wholesaler.rows('CARI_HESAPLAR').find(({ cari_kodu }) => cari_kodu === account);
  return {
    owes: Number(card?.bakiye),
    statement: 0 - ((await cari_hesap_ekstresi_indir(account, range)).at(-1)?.bakiye ?? 0),
    backOffice: Number(booked?.bakiye),
    documents: filled(Object.fromEntries(rows.map(({ no, moved }) => [no, moved]))),
    reports: filled(
      Object.fromEntries(
        [...Object.keys(HEADINGS), 'gunluk_tahsilat_tutar', 'gunluk_tediye_tutar'].map((name) => [
          name,
          Number(day?.[name as keyof typeof day] ?? 0),
        ]),
      ),
    ),
    boxes: filled(boxes),
  };
}
