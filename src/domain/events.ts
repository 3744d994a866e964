import { makePubSubContext } from '../base/channel';
import type { SOCKET_MESSAGE } from './enums';
import type { PavoFatura } from './evrak';

export const GLOBAL_EVENTS = {
  onAppPauseState: makePubSubContext(),
  onAppResumeState: makePubSubContext(),
  /** The message as the platform delivers it. */
  onIntentReceived: makePubSubContext<unknown>(),
  onIntentSent: makePubSubContext<{ data: { action: string; extras: unknown } }>(),
  onSocketMessage: makePubSubContext<{ statusCode: SOCKET_MESSAGE }>(),
  onDownloadComplete: makePubSubContext<Record<string, never>>(),
} as const;

/** A hardware scanner has read a barcode. */
export const onBarcodeScanEvent = makePubSubContext<{
  barcode_reader_source: string;
  barcode: string;
}>();

/** A label was printed, or not. */
export const onEtiketPrintEvent = makePubSubContext<{ status: boolean }>();

/** Messages of the marketplace socket; of its own connection it tells the type alone. */
export const onPazaryeriSocketEvent = makePubSubContext<{
  msgType: number;
  [member: string]: unknown;
}>();

export interface Weighing {
  /** The net weight, in kilograms. */
  dara: number;
  /** The packaging that was deducted. */
  ek_stoklar: readonly object[];
}

/** A weighing, or the popup was closed without one. */
export const onTartimAlindiEvent = makePubSubContext<
  { status: true; data: Weighing } | { status: false; data: null }
>();

export interface SelectedStock {
  miktar: number;
  stok: Record<string, unknown>;
  birim: string;
  katsayi: number;
  agirlik: number;
}

/** The stock-add popup was opened to choose, and this was chosen. */
export const onStockSelectedEvent = makePubSubContext<{ data: SelectedStock }>();

/** These invoices were ticked to be collected on the payment terminal. */
export const onPavopayFaturaSelected = makePubSubContext<{ invoices: PavoFatura[] }>();
