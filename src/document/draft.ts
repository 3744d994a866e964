import type { Header } from '../domain/evrak';
import type { Effects } from './movements';
import type { CheckResult } from './types';

/** A document while it is edited, whether it has lines, payment entries or both. */
export interface Draft<H extends Header = Header> {
  /** What is stored. */
  readonly evrak: H;
  /** The amount that lists show. */
  readonly total: number;
  /** It is being stored, or was: what is added now would not be checked or saved. */
  isClosed: boolean;
  /** Waits for pending changes, checks itself and, if it passes, readies its header for storing. */
  finish(): Promise<CheckResult>;
  /** What it does to stock and balance, as it stands now. */
  effects(): Effects;
  /** Stands in place of its completion. Only scripts bring one; they hand on to the terminal's own. */
  evrakTamamla?(doc_index?: number): unknown;
}
