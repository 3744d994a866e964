import { exact } from '../../base/rounding';
import type { BaseDocument } from '../../document/document';
import { lineType } from '../../document/lines';
import type { PreparedStock, SorulanStok, StokItem } from '../../document/types';
import { SATIR_TIP } from '../../domain/enums';
import { listenForBarcodes } from '../../entry/scan/barcodes';
import { barkod_okut, scanModesOf, scans } from '../../entry/scan/scanLine';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { askConfirm, dbErrorHandler, showAlert } from '../../ui/dialogs';
import type { Page } from '../../ui/screen';
import { countTyped, type Step } from '../../ui/stepper';

/* What the steppers of cards, variants and basket do to the document. */

/** Changes wait for each other, like scans; completing waits for them all. */
export const inTurn = (change: () => Promise<unknown>): Promise<unknown> =>
  scans.add(change).catch(dbErrorHandler);

/** A scan adds one, as a card's plus does, also to a quantity that is still being typed. */
export function takeScans(document: BaseDocument, page: Page): void {
  scanModesOf(document).hizli_stok_ekle = true;
  listenForBarcodes(page.signal, (barkod, isBuiltIn) => {
    countTyped();
    void barkod_okut(barkod, isBuiltIn);
  });
}

/** Goods that come back, and containers that came along with an item, are not what a card counts. */
export const isSold = (document: BaseDocument, line: StokItem): boolean =>
  (lineType(line) === SATIR_TIP.NORMAL || lineType(line) === SATIR_TIP.DEPOZITO) &&
  !document.comesAlong(line);

/** The line that a card's stepper stands for. */
export const lineOf = (document: BaseDocument, stok: PreparedStock): StokItem | undefined =>
  document.stok_listesi.find(
    (line) =>
      line.stok_kodu === stok.stok_kodu &&
      line.birim_id === stok.tmp_birim_pntr &&
      // Only sales tell their lines apart by it.
      (line.satir_tip === undefined || line.satir_tip === lineType(stok)) &&
      isSold(document, line),
  );

/** What the stepper of a line shows: of an order line, all that match it together. */
export const quantityOf = (document: BaseDocument, line: StokItem | undefined): number =>
  line?.sip_id ? document.sipMiktarGetir(line, false) : (line?.miktar ?? 0);

/** Asks the document before a quantity grows, and shows what it says. */
async function depoUygunMu(
  document: BaseDocument,
  sorulan: SorulanStok,
  by: number,
  is_butun_siparisler = true,
): Promise<boolean> {
  if (by <= 0) return true;
  const { stok, satir } = sorulan;
  const katsayi = satir ? satir.birim_katsayi : stok.tmp_katsayi;
  const { status, message } = await document.stokDurumKontrol({
    ...sorulan,
    depodaki_miktar: (satir ?? stok).depodaki_miktar,
    eklenecek_ana_birim_miktar: exact(by * Math.abs(katsayi)),
    is_butun_siparisler,
  });
  if (message) void showAlert(message);
  return status;
}

/** Adds, changes or removes one line. Answers with the line that holds the stock afterwards. */
export async function changeLine(
  document: BaseDocument,
  stok: PreparedStock,
  line: StokItem | undefined,
  step: Step,
): Promise<StokItem | undefined> {
  const now = line?.miktar ?? 0;
  const miktar = step(now);
  const sorulan = line ? { satir: line } : { stok };
  if (miktar === now || !(await depoUygunMu(document, sorulan, miktar - now))) return line;
  if (!line) return document.satirEkle(stok, miktar);
  if (miktar === 0 && !line.sip_id) return void document.satirSil(line);
  await document.satirMiktarDegistir(line, miktar);
  return line;
}

/** A step on a card or on one of its units. On an order it is spread over the matching lines. */
export async function stokMiktarDegistir(
  document: BaseDocument,
  stok: PreparedStock,
  step: Step,
): Promise<void> {
  const line = lineOf(document, stok);
  if (!line?.sip_id) return void (await changeLine(document, stok, line, step));
  const now = quantityOf(document, line);
  const by = exact(step(now) - now);
  if (await depoUygunMu(document, { satir: line }, by)) await document.sipMiktarKarsila(line, by);
}

/** A step in the basket, where 0 asks before it deletes. */
export async function sepetMiktarDegistir(
  document: BaseDocument,
  line: StokItem,
  step: Step,
): Promise<void> {
  if (!document.has(line)) return;
  const miktar = step(Math.abs(line.miktar));
  if (miktar === 0) {
    if (await askConfirm(ceviriGetir(words.askDelete), line.stok_adi)) document.satirSil(line);
    return;
  }
  // What comes back counts below 0, and takes nothing from the warehouse.
  if (
    line.miktar < 0 ||
    (await depoUygunMu(document, { satir: line }, miktar - line.miktar, false))
  ) {
    await document.satirMiktarDegistir(line, miktar);
  }
}
