import { BaseDocument } from '../../document/document';
import { generate_evrak_uuid } from '../../domain/evrak';
import type { BaseKind, ListAction } from '../../flow/kind';
import { draftOf } from '../../flow/store';
import { fileForViewer } from '../../platform/publicFiles';
import { PrintRefused } from '../../print/refused';
import { evrak_getir } from '../../store/documents/documents';
import { showAlert } from '../../ui/dialogs';
import { covered } from '../../ui/waiting';

/** Writes the file from a draft of its own, and answers with what shows it. */
async function exportAsPdf(kind: BaseKind, id: number) {
  const [stored, { createPages }, { drawPdf }] = await Promise.all([
    evrak_getir(id),
    import('../../print/pdf/pages'),
    import('../../platform/pdf'),
  ]);
  const sale = stored && draftOf(kind, stored.evrak);
  if (!(sale instanceof BaseDocument)) throw new Error(`Sale ${id} is not stored any more`);
  const file = await drawPdf(await createPages(sale.evrak, stored));
  return fileForViewer(`${generate_evrak_uuid()}.pdf`, file);
}

async function exportIt(kind: BaseKind, id: number): Promise<void> {
  try {
    const show = await covered(() => exportAsPdf(kind, id));
    // A viewer may answer only when it is closed.
    show().catch((error: unknown) => showAlert(`Tanımlanamayan Bir Hata Oluştu: ${error}`));
  } catch (error) {
    console.error(error);
    await showAlert(error instanceof PrintRefused ? error.message : 'PDF hazırlanamadı!');
  }
}

/** Whatever has locked a sale, its PDF can be had. */
export const pdf: ListAction = {
  icon: 'file-pdf',
  text: 'PDF HAZIRLA',
  isOffered: () => true,
  run: exportIt,
};

export const pdfOfSent: ListAction = { ...pdf, text: 'PDF Hazırla' };
