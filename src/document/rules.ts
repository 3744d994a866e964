import type { Text } from '../languages';
import type { MovementRule } from './movements';
import type { DocumentOptions } from './options';
import type { PriceRule } from './prices';

/** How a document with lines behaves. Its kind makes these from the header and the user's rights. */
export interface DocumentRules extends MovementRule {
  options: Partial<DocumentOptions>;
  prices: PriceRule;
  /**
   * Nobody pays for its goods: they are counted, used or moved, also where their price or VAT can't be read. A price
   * of 0 is refused all the same, unless its options allow that (`sifirFiyat`).
   */
  isUnpaid?: boolean;
  /** The column of `STOK_DEPO_DETAYLARI` that closes a warehouse to it. */
  stoppedBy?: 'satisdursun' | 'sipdursun' | 'malkabuldursun';
  /** Lines with the price 0 keep it from being completed, unless its options allow them. */
  checksZeroPrices?: boolean;
  /** It can be completed although every quantity is 0. */
  mayBeEmpty?: boolean;
  /** Refuses more than its order holds in these words, not in the usual ones. */
  aboveOrderText?: Text;
  /** A scan passes over order lines that are filled already. */
  skipsFilledOrderLines?: boolean;
  /** A scan that would add one unit to an order line asks how many were picked. */
  asksPickedQuantity?: boolean;
  /** An unknown barcode is only reported, never offered to a stock. */
  knownBarcodesOnly?: boolean;
  /** The price of what is added, in place of `prices`. It is taken as it comes. */
  barcodePrice?(barkod: string): Promise<number>;
  /** It takes everything off a vehicle. */
  isUnloading?: boolean;
  /** The quantities that it proposes can't be changed. */
  locksQuantities?: boolean;
  /** A read of the device's own scanner adds one unit without asking. */
  countsScans?: boolean;
  /** Can be priced from another list, where the user has no price sources of his own. */
  switchesPriceList?: boolean;
  /** A customer with an agreed range gets nothing else: other barcodes are not found. */
  keepsToRange?: boolean;
  /** Where the user is set so, stocks that its warehouse has none of are not offered. */
  offersStockInHand?: boolean;
  /** Unless it is a return itself, goods that come back can stand among those it sells. */
  takesBack?: boolean;
}
