import * as v from 'valibot';
import { openModal as openPreview } from '../kinds/warehouse/pickingPopup';
import * as designs from '../print/designs';
import * as job from '../print/job';
import { DOCUMENT_LABEL } from '../print/printers/bindings';
import type { PrintRecord } from '../print/record/values';
import { TemplateDesign } from '../print/template/design';
import * as escPos from '../print/template/escPos';
import * as html from '../print/template/html';

export { getPrintQrCommand, prepareQrData } from '../print/qr';
export { sayiyiYaziyaCevir } from '../print/record/words';

/** Of any value but a missing one, which stays. */
export const clearTurkishChar = (metin: unknown): unknown =>
  metin == null ? metin : job.clearTurkishChar(String(metin));

/** Scripts are told of a failure in its words. */
const inWords = (error: unknown): never => {
  throw (
    (error instanceof Error && error.message) || 'Tasarım Şablonunda Bir Hata İle Karşılaşıldı!'
  );
};

/** The design that is bound to a target. That of document labels is a text. */
export async function tasarim_getir(
  hedef_yazici: number | string,
): Promise<{ tip: number; tasarim: unknown }> {
  const target = Number(hedef_yazici);
  const read = async () => {
    const { tip, tasarim } = await designs.tasarim_getir(target);
    return { tip, tasarim: target === DOCUMENT_LABEL.hedef_yazici ? tasarim : JSON.parse(tasarim) };
  };
  return read().catch(inWords);
}

/** `testprint` for an invoice: a design may list what the customer holds of the company's containers. */
export const testprint_decorator = async (
  record: PrintRecord,
  tasarim: unknown,
): Promise<job.PrintJob> =>
  escPos.testprint_decorator(record, v.parse(TemplateDesign, tasarim)).catch(inWords);

/** The same design for the screen. */
export const testprinthtml = (record: PrintRecord, tasarim: unknown): job.PrintJob =>
  html.testprinthtml(record, v.parse(TemplateDesign, tasarim));

/** Shows a record as a design prints it, with a button that prints it for transfers. */
export const openModal = (record: PrintRecord, tasarim: unknown): Promise<void> =>
  openPreview(record, v.parse(TemplateDesign, tasarim));
