import { html } from 'lit-html';
import type { Numeral } from '../../base/numbers';
import type { BaseDocument } from '../../document/document';
import { transferPrices } from '../../document/prices';
import type { DocumentRules } from '../../document/rules';
import type { Evrak } from '../../document/types';
import type { SUBE_SIPARIS_ONAY_DURUM } from '../../domain/enums';
import { storedAs } from '../../domain/storedKinds';
import { chosenText, type HeaderCheck, type HeaderForm } from '../../entry/header';
import { listLine } from '../../flow/listLines';
import { texts } from './texts';

/** The header of every document that goes from one warehouse to another. `depoid` is the source. */
export interface SevkEvrak extends Evrak {
  depoid_kaynak?: Numeral;
  depoid_hedef?: Numeral;
  depoadi_kaynak?: string;
  depoadi_hedef?: string;
  /** Only of an unplanned transfer: a DEPO_SEVK_ISLEM_TIPI. */
  islem_tipi?: Numeral;
  /** A transit warehouse, or -1. */
  depoid_nakliye?: Numeral;
  /** Only of one that serves branch orders: what becomes of them. */
  dsevk_siparis_kontrol_flg?: SUBE_SIPARIS_ONAY_DURUM;
}

export type SevkDocument = BaseDocument<SevkEvrak>;

export const ORDER_LABELS = { depoid_kaynak: texts.supplying, depoid_hedef: texts.ordering };

export const TWO_WAREHOUSES: readonly HeaderCheck[] = ['kaynak_depo', 'hedef_depo', 'farkli_depo'];

export const warehousesRecord = (form: HeaderForm) => ({
  depoid: form.values.depoid_kaynak,
  depoid_kaynak: form.values.depoid_kaynak,
  depoid_hedef: form.values.depoid_hedef,
  depoadi_kaynak: chosenText(form, 'depoid_kaynak'),
  depoadi_hedef: chosenText(form, 'depoid_hedef'),
});

/** Stock moves from the source to the target, and is priced for the target. */
export const transferRules = ({
  depoid_kaynak = '',
  depoid_hedef = '',
}: Partial<SevkEvrak>): Pick<DocumentRules, 'prices' | 'isUnpaid' | 'stock'> => ({
  prices: transferPrices(depoid_kaynak, depoid_hedef),
  isUnpaid: true,
  stock: storedAs.DEPO_SEVK.stock,
});

export const kaynakHedef = listLine(
  ['depoadi_kaynak', 'depoadi_hedef'],
  ({ evrak }) =>
    html`<span class="quiet">K:${evrak.depoadi_kaynak} H:${evrak.depoadi_hedef}</span>`,
);
