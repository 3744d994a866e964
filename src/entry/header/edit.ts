import type { Evrak } from '../../document/types';
import type { HeaderChanges, HeaderCheck, HeaderField } from './types';

/** What a kind's header popup is opened with. */
export interface HeaderEdit {
  evrak_baslik: string;
  /** The stored header; it is not changed. */
  evrak: Evrak;
  /** In the order of the screen; series, number and date are locked by the user's rights. */
  fields: readonly HeaderField[];
  checks: readonly HeaderCheck[];
  /** Dates are stored with the time of saving, not with midnight. */
  saatli?: boolean;
  /** Stored for an empty document-number date; 1900-01-01 if not given. */
  bos_belge_tarihi?: string;
  /** Stores the changes and says whether it did; a rejection is shown, the popup then stays. */
  kaydet(changes: HeaderChanges): Promise<boolean>;
}

/** Ends when the popup has closed, true after a change was stored. */
export declare function evrakustbilgi_popup(edit: HeaderEdit): Promise<boolean>;
