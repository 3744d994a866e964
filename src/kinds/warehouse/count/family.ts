import { html } from 'lit-html';
import { formatNumeric } from '../../../base/numbers';
import { DepoSayimDocument, type SayimEvrak } from '../../../document/count';
import { documentOptions, type KindRights } from '../../../document/options';
import type { PriceRule } from '../../../document/prices';
import type { DocumentContext, EvrakGirdisi } from '../../../document/types';
import { type HeaderForm, headerRecord, notesRecord, warehouseRecord } from '../../../entry/header';
import type { OpenDocument, StepResult } from '../../../flow/kind';
import { listLine, withTime } from '../../../flow/listLines';
import type { Statement } from '../../../platform/database';
import { backupOf, keepBackup } from './backup';

/* What counts and consumption documents have in common. */

/** Makes the `open` of a kind. `yedek_id` is the backup that a document is resumed from. */
export const opener =
  (rights: KindRights, prices: PriceRule, { withoutPriceAnalysis = false } = {}) =>
  (
    evrak: EvrakGirdisi<SayimEvrak>,
    context?: DocumentContext,
    yedek_id?: number,
  ): DepoSayimDocument => {
    const options = documentOptions({ ...rights, altIskonto: false, sifirFiyat: true });
    const rules = { options, prices, countsScans: true, withoutPriceAnalysis };
    return keepBackup(new DepoSayimDocument(evrak, rules, context), yedek_id);
  };

export function quantityRecord(form: HeaderForm) {
  const { evrak_tarihi, temsilci_kodu } = headerRecord(form);
  const { depoid, depoadi } = warehouseRecord(form);
  return {
    evrak_tarihi,
    belge_tarihi: evrak_tarihi,
    depoid,
    depoadi,
    depo_kodu: depoid,
    depo_adi: depoadi,
    ...notesRecord(form),
    temsilci_kodu,
  };
}

/** A check step that changes the document's backup in the transaction that stores it. */
export const withBackup =
  (change: (id: number) => Statement[]) =>
  async ({ draft }: OpenDocument<DepoSayimDocument>): Promise<StepResult> => {
    const id = await backupOf(draft)?.settledId();
    return () => ({ statements: id === undefined ? [] : change(id) });
  };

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
