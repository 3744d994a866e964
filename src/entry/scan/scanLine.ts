import { Queue } from '../../base/queue';
import type { BaseDocument } from '../../document/document';
import { glb_document } from '../../document/open';
import { SaleDocument } from '../../document/sale';
import { ceviriGetir } from '../../languages';
import { cari_stok_temini_var } from '../../store/customers/lookups';
import type { ScanResult, SupplyTerms } from '../../store/stock/stockSearch';
import { lookUpBarcode } from '../../templates/stock/lookups';
import { createWarningVibration, dbErrorHandler, showAlert } from '../../ui/dialogs';
import { popupHandler } from '../line/addLine';
import { texts } from './texts';
import { opensPopup } from './typedScans';
import { offerUnknownBarcode } from './unknownBarcode';

/** How the scans of one document are taken. It outlives the pages that show it. */
export interface ScanModes {
  /** One unit of each scan is added without asking. */
  hizli_stok_ekle: boolean;
  /** Scans take back the containers of an item, not the item. */
  depozito_iade: boolean;
}

const modes = new WeakMap<BaseDocument, ScanModes>();

export function scanModesOf(document: BaseDocument): ScanModes {
  const known = modes.get(document) ?? { hizli_stok_ekle: false, depozito_iade: false };
  modes.set(document, known);
  return known;
}

const ranges = new WeakMap<BaseDocument, Promise<SupplyTerms | undefined>>();

/** The agreed product range that the document's customer is limited to, if any. */
export function rangeOf(document: BaseDocument): Promise<SupplyTerms | undefined> {
  const { cari_kodu } = document.evrak;
  if (!document.rules.keepsToRange || !cari_kodu) return Promise.resolve(undefined);
  const known =
    ranges.get(document) ??
    cari_stok_temini_var(cari_kodu, true).then((limited) =>
      limited ? { cari_kodu, temin_tipler: [1, 2] } : undefined,
    );
  ranges.set(document, known);
  return known;
}

function refuse(message: string, barkod: string): void {
  createWarningVibration();
  void showAlert(message, barkod);
}

async function take(
  document: BaseDocument | undefined,
  barkod: string,
  at: number,
  isBuiltIn: boolean,
): Promise<ScanResult | undefined> {
  if (!document || document.isClosed || document.isCollecting) {
    const isSaving = !document || document.isClosed;
    refuse(ceviriGetir(isSaving ? texts.documentIsClosed : texts.collecting), barkod);
    return undefined;
  }
  // The document was cancelled, so its pending scans are dropped.
  if (document !== glb_document) return undefined;
  const { hizli_stok_ekle, depozito_iade } = scanModesOf(document);
  if (document.outcomeFirst) {
    const free = await document.outcomeFirst(true);
    if (free) {
      scanModesOf(free).hizli_stok_ekle = hizli_stok_ekle;
      return take(free, barkod, at, isBuiltIn);
    }
    createWarningVibration();
    return undefined;
  }
  if (depozito_iade && document instanceof SaleDocument) {
    const { status, message } = await document.depozitoIadeCagir(barkod);
    if (!status) refuse(message, barkod);
    return undefined;
  }

  const found = await lookUpBarcode({
    barkod,
    cariTeminSartlari: await rangeOf(document),
    dovizi_olmayanlar_da_gelsin: !document.isTraded,
  });
  if (!found?.stok) {
    createWarningVibration();
    return found;
  }
  const { stok, miktar, is_terazi_barkod } = found;
  const isCounted = isBuiltIn && document.rules.countsScans;
  const entry = is_terazi_barkod || hizli_stok_ekle || isCounted ? { ...stok, miktar } : stok;
  const asks = Boolean(document.rules.asksPickedQuantity) && entry !== stok && !is_terazi_barkod;
  await popupHandler(entry, barkod, asks, at);
  return found;
}

/** Queues the scans, and any work that must not overlap with one. */
export const scans = new Queue();

/** Brings a barcode into the open document, whichever page it was read on. */
export async function barkod_okut(barkod: string, isBuiltIn = false): Promise<void> {
  const at = performance.now();
  const document = glb_document;
  try {
    const found = await opensPopup(() => scans.add(() => take(document, barkod, at, isBuiltIn)));
    if (found && !found.stok)
      await offerUnknownBarcode(found.barkod, document?.rules.knownBarcodesOnly);
  } catch (error) {
    createWarningVibration();
    await dbErrorHandler(error);
  }
}
