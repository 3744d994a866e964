/*
 * Collects the header fields, record, rules and steps that the purchasing kinds build on, so that
 * a change here reaches more than one of them.
 */
import type { BaseDocument } from '../../document/document';
import { PURCHASE_PRICES } from '../../document/prices';
import type { DocumentRules } from '../../document/rules';
import { isReturn } from '../../document/types';
import { OUT_RETURNS_IN } from '../../domain/stockMoves';
import { storedAs } from '../../domain/storedKinds';
import { type HeaderForm, tradeRecord } from '../../entry/header';
import type { Kind } from '../../flow/kind';
import { summaryEntry } from '../../flow/summary';
import { getTmpTax } from '../../print/record/builders';
import { PRINT_KIND } from '../../print/targets';
import { VERI_TIPI } from '../../store/documents/dailySummary';
import { CUSTOMER_HEADER } from '../sales/fields';

/* What the documents for a supplier share. Their pages ask for no address. */

export const SUPPLIER_HEADER = CUSTOMER_HEADER.filter((field) => field !== 'cariadressecim');

/**
 * Drops the address number and the address from the trade record, in line with the field left out
 * of SUPPLIER_HEADER.
 */
export function supplierRecord(form: HeaderForm) {
  const { cari_adres_no: _number, cari_adres: _address, ...header } = tradeRecord(form);
  return header;
}

/**
 * The stock rule is read from the unplanned receipt's stored kind, so both receipts move stock
 * alike.
 */
export const RECEIPT_RULES: Omit<DocumentRules, 'options'> = {
  prices: PURCHASE_PRICES,
  stock: storedAs.PLANSIZ_MALKABUL.stock,
  balance: OUT_RETURNS_IN,
  stoppedBy: 'malkabuldursun',
};

/**
 * The total is booked as a purchase, or as a purchase return when the document is one.
 */
export const RECEIPT_STEPS = {
  summary: ({ total }, evrak) => [
    summaryEntry(isReturn(evrak) ? VERI_TIPI.SATINALMA_IADE : VERI_TIPI.SATINALMA, evrak, total),
  ],
  print: { record: getTmpTax, code: PRINT_KIND.MALKABUL, isOffered: () => false },
} satisfies Partial<Kind<BaseDocument>>;
