/*
 * Turns a header form into the record of a quantity document, and opens such a record as a
 * document with its rules and its backup. A kind calls opener once with its rights and price rule,
 * and uses the function it gets back for each document. The two list lines show these documents in
 * a list.
 */
import { html } from 'lit-html';
import { formatNumeric } from '../../../base/numbers';
import { DepoSayimDocument, type SayimEvrak } from '../../../document/count';
import { documentOptions, type KindRights } from '../../../document/options';
import type { PriceRule } from '../../../document/prices';
import type { DocumentContext, EvrakGirdisi } from '../../../document/types';
import {
  entered,
  type HeaderForm,
  headerRecord,
  notesRecord,
  warehouseRecord,
} from '../../../entry/header';
import { keepBackup } from '../../../flow/draftBackup';
import { listLine, withTime } from '../../../flow/listLines';

/* What counts and consumption documents have in common. */

/** Makes the `open` of a kind. `yedek_id` is the backup that a document is resumed from. */
export const opener =
  (rights: KindRights, prices: PriceRule) =>
  (
    evrak: EvrakGirdisi<SayimEvrak>,
    context?: DocumentContext,
    yedek_id?: number,
  ): DepoSayimDocument => {
    // altIskonto and sifirFiyat stand after the spread, so the rights of a kind cannot change
    // them.
    const options = documentOptions({ ...rights, altIskonto: false, sifirFiyat: true });
    const rules = {
      options,
      prices,
      isUnpaid: true,
      countsScans: true,
    };
    return keepBackup(new DepoSayimDocument(evrak, rules, context), yedek_id);
  };

/** These documents have their warehouse under two names. */
export function countedWarehouse(form: HeaderForm) {
  const { depoid, depoadi } = warehouseRecord(form);
  // Both pairs are filled from one source and so agree: a depoid of 7 gives a depo_kodu of 7. Code
  // that changes the warehouse should go through here, or one pair goes stale.
  return { depoid, depoadi, depo_kodu: depoid, depo_adi: depoadi };
}

/**
 * What comes later wins over the fields copied by `entered`. The date from headerRecord is used
 * for both evrak_tarihi and belge_tarihi, so the two start out equal.
 */
export function quantityRecord(form: HeaderForm) {
  const { evrak_tarihi, temsilci_kodu } = headerRecord(form);
  return {
    ...entered(form, form.layout.fields),
    evrak_tarihi,
    belge_tarihi: evrak_tarihi,
    ...countedWarehouse(form),
    ...notesRecord(form),
    temsilci_kodu,
  };
}

export const tarihDepo = listLine(
  ['depo_adi'],
  ({ tarih, evrak }) => html`<strong>${withTime(tarih ?? '')} ${evrak.depo_adi}</strong>`,
);

export const kalemSatir = listLine(
  [],
  ({ yekun, satir_sayisi }) => html`
    <span>Kalem Sayısı: ${formatNumeric(yekun ?? 0)}</span>
    <span>Satır Sayısı: ${satir_sayisi}</span>
  `,
);
