import type { EntryStock } from './lineEntry';

/** Brings a stock into the open document, by itself or through the line popup. */
export async function popupHandler(
  _stok: EntryStock,
  _okutulan_barkod = '',
  _sip_miktar_prompt = false,
): Promise<void> {}
