/*
 * Opens documents for scripts outside the editor. `documentMaker` takes the `modul_tip` of a class
 * and returns a function that finds the kind in `KINDS`, opens it with the script's header, sets
 * its options and keeps the first figures of a stored one. Importing `documentMembers` also puts
 * on the prototypes the members that scripts look for.
 */
import { BaseDocument } from '../../document/document';
import { type DocumentOptions, withDefaults } from '../../document/options';
import type { EvrakGirdisi } from '../../document/types';
import { MODUL_TIP } from '../../domain/enums';
import { lastChosen } from '../../entry/header/form';
import type { BaseKind } from '../../flow/kind';
import { marketplaceSale } from '../../kinds/marketplace/sale';
import { plannedReceipt } from '../../kinds/purchasing/plannedReceipt';
import { purchaseOrder } from '../../kinds/purchasing/purchaseOrder';
import { unplannedReceipt } from '../../kinds/purchasing/unplannedReceipt';
import { collectedSale } from '../../kinds/sales/collectedSale';
import { customerOrder } from '../../kinds/sales/customerOrder';
import { plannedSale } from '../../kinds/sales/plannedSale';
import { quotation } from '../../kinds/sales/quotation';
import { sale } from '../../kinds/sales/sale';
import { branchOrder } from '../../kinds/warehouse/branchOrder';
import { consumption } from '../../kinds/warehouse/count/consumption';
import { count } from '../../kinds/warehouse/count/count';
import { delivery } from '../../kinds/warehouse/delivery';
import { plannedTransfer } from '../../kinds/warehouse/plannedTransfer';
import { transfer } from '../../kinds/warehouse/transfer';
import { keepFirstFigures, setOptions } from './documentMembers';

/**
 * Typed as a full record, so a new `MODUL_TIP` doesn't compile until it has a kind here.
 * `PLANLI_SIPARIS` and `FIRMA_SIPARIS` share one, and only the header tells them apart.
 */
const KINDS: Readonly<Record<MODUL_TIP, Pick<BaseKind, 'open'>>> = {
  [MODUL_TIP.TEKLIF]: quotation,
  [MODUL_TIP.PLANLI_SIPARIS]: customerOrder,
  [MODUL_TIP.FIRMA_SIPARIS]: customerOrder,
  [MODUL_TIP.PLANLI_SATIS]: plannedSale,
  [MODUL_TIP.SATINALMA_SIPARIS]: purchaseOrder,
  [MODUL_TIP.PLANLI_MALKABUL]: plannedReceipt,
  [MODUL_TIP.PLANSIZ_MALKABUL]: unplannedReceipt,
  [MODUL_TIP.PAZARYERI_SATIS]: marketplaceSale,
  [MODUL_TIP.DEPO_SAYIM]: count,
  [MODUL_TIP.SARF_EVRAK]: consumption,
  [MODUL_TIP.SATIS]: sale,
  [MODUL_TIP.DEPO_SEVK]: transfer,
  [MODUL_TIP.PLANLI_DEPO_SEVK]: plannedTransfer,
  [MODUL_TIP.TAHSILATLI_SATIS]: collectedSale,
  [MODUL_TIP.SUBE_SIPARIS]: branchOrder,
  [MODUL_TIP.SUBE_SIPARIS_TESLIM]: delivery,
};

/**
 * Makes documents of a script's own, whose kind their header tells, or else their class. One with quantities counts
 * as stored: stock and balance have moved by it.
 */
export const documentMaker =
  (standard: MODUL_TIP) =>
  (evrak: Partial<EvrakGirdisi>, options: Partial<DocumentOptions> = {}): BaseDocument => {
    const { modul_tip = standard } = evrak;
    // A `modul_tip` given as a text finds the same entry as the number. The cast admits undefined
    // for values without an entry.
    const kind = KINDS[Number(modul_tip) as MODUL_TIP] as Pick<BaseKind, 'open'> | undefined;
    // One line with a quantity is enough: 0 and 2 count as stored, while a missing list, an empty
    // one or only zeros count as new.
    const isStored = evrak.stok_listesi?.some(({ miktar }) => miktar !== 0) === true;
    // The customer chosen last is passed along only if the codes agree, so the document never gets
    // another one's data.
    const cari = lastChosen?.cari_kodu === evrak.cari_kodu ? lastChosen : undefined;
    // The script's own object is completed with the `modul_tip` and handed over, not a copy.
    const document = kind?.open(Object.assign(evrak, { modul_tip }), {
      isStored,
      ...(cari && { cari }),
    });
    if (!(document instanceof BaseDocument)) {
      throw new RangeError(`No document has the modul_tip ${modul_tip}`);
    }
    // Options the script leaves out get their defaults, also over what opening has set.
    Object.assign(document.options, withDefaults(setOptions({}, options)));
    // Needs the opened document, as it reads its lines and total. Without it `ilk_miktarlar` would
    // be empty and `ilk_yekun` 0.
    if (isStored) keepFirstFigures(document);
    return document;
  };
