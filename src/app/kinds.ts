/*
 * Ties the kinds of documents to the folders of their pages and to the modules that define them.
 * An entry fetches its module only when its load is called, so reading the table for folders and
 * start pages brings in no kind's code. kindOf goes the other way, from a document's type to the
 * kind that edits it, and has to load kinds to find out.
 */
import { O_EVRAK_TIPI } from '../domain/enums';
import type { BaseKind, Kind } from '../flow/kind';

/** A kind's list lies in a folder of its name, and its start page beside it. */
type KindPages = {
  /**
   * The union below ties the two together: an entry with a start page must load a full Kind, while
   * one without it may load a BaseKind. Checking start therefore tells the type checker which of
   * them load gives.
   */
  folder: string;
  /** Where its list shows several types: the kind in which one of them is edited. */
  editedAs?(tip: O_EVRAK_TIPI): Promise<BaseKind>;
} & ({ start: string; load(): Promise<Kind> } | { start?: undefined; load(): Promise<BaseKind> });

/** The kinds of documents that have pages. One without `start` begins on a screen of its own. */
export const kinds: readonly KindPages[] = [
  {
    folder: 'deposayim',
    start: 'deposayimislem',
    // The import stays inside the function: a static one would load the kind with the table. Later
    // calls get the module that is already there.
    load: async () => (await import('../kinds/warehouse/count/count')).count,
  },
  { folder: 'deposevk', load: async () => (await import('../kinds/warehouse/transfer')).transfer },
  {
    folder: 'pelmor_depo/deposevkplanli',
    start: 'deposevkplanlisecim',
    load: async () => (await import('../kinds/warehouse/plannedTransfer')).plannedTransfer,
  },
  {
    folder: 'pelmor_depo/malkabulplanli',
    start: 'malkabulplanlisecim',
    load: async () => (await import('../kinds/purchasing/plannedReceipt')).plannedReceipt,
  },
  {
    folder: 'pelmor_depo/malkabulplansiz',
    start: 'malkabulplansizsecim',
    load: async () => (await import('../kinds/purchasing/unplannedReceipt')).unplannedReceipt,
  },
  {
    folder: 'pelmor_depo/sarfevrak',
    start: 'sarfevrakislem',
    load: async () => (await import('../kinds/warehouse/count/consumption')).consumption,
  },
  {
    folder: 'pelmor_depo/satinalmasiparis',
    start: 'satinalmasiparissecim',
    load: async () => (await import('../kinds/purchasing/purchaseOrder')).purchaseOrder,
  },
  {
    folder: 'pelmor_depo/satispazaryeri',
    load: async () => (await import('../kinds/marketplace/sale')).marketplaceSale,
    // The kind that shows the list isn't the one that edits, so the type decides: PAZARYERI_IADE
    // passes true to marketplaceKind, another type false.
    editedAs: async (tip) =>
      (await import('../kinds/marketplace/start')).marketplaceKind(
        tip === O_EVRAK_TIPI.PAZARYERI_IADE,
      ),
  },
  {
    folder: 'pelmor_depo/satisplanli',
    start: 'satisplanlisecim',
    load: async () => (await import('../kinds/sales/plannedSale')).plannedSale,
  },
  {
    folder: 'pelmor_depo/subesiparis',
    start: 'subesiparissecim',
    load: async () => (await import('../kinds/warehouse/branchOrder')).branchOrder,
  },
  {
    folder: 'pelmor_depo/subeteslimonay',
    load: async () => (await import('../kinds/warehouse/delivery')).delivery,
  },
  {
    folder: 'pelmor_satis/firmasiparis',
    start: 'firmasiparissecim',
    load: async () => (await import('../kinds/sales/customerOrder')).customerOrder,
  },
  {
    folder: 'pelmor_satis/satis',
    start: 'satissecim',
    load: async () => (await import('../kinds/sales/sale')).sale,
  },
  {
    folder: 'pelmor_satis/tahsilat',
    start: 'tahsilatsecim',
    load: async () => (await import('../kinds/payments/collection')).collection,
  },
  {
    folder: 'pelmor_satis/tahsilatlisatis',
    start: 'tahsilatlisatissecim',
    load: async () => (await import('../kinds/sales/collectedSale')).collectedSale,
  },
  {
    folder: 'pelmor_satis/tediye',
    start: 'tediyesecim',
    load: async () => (await import('../kinds/payments/paymentOut')).paymentOut,
  },
  {
    folder: 'pelmor_satis/teklif',
    start: 'teklifsecim',
    load: async () => (await import('../kinds/sales/quotation')).quotation,
  },
];

/** The kind in which a document of this type is edited. */
export async function kindOf(tip: O_EVRAK_TIPI): Promise<BaseKind | undefined> {
  // Loads one kind after the other and stops at the first match, so the order of the table decides
  // between two that fit, and a type near its end loads those before it.
  for (const pages of kinds) {
    const kind = await pages.load();
    // Asked before the stored type, since a list of several types must not be taken for the kind
    // that edits them. The search ends here in either case: an entry without editedAs gives
    // undefined.
    if (kind.list.tips?.includes(tip)) return pages.editedAs?.(tip);
    if (kind.stored.tip === tip) return kind;
  }
  // Reached only after the whole table has been loaded, so a caller has to expect that no kind
  // fits.
  return undefined;
}
