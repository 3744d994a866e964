import { userText } from './user';

/** A unique id for a new document, made from the time, a random number and the device id. */
export function generate_evrak_uuid(): string {
  const time = Date.now().toString(36);
  const chance = Math.random().toString(36).slice(2, 10);
  return (time + chance + userText('deviceUuid').slice(0, 4)).toUpperCase();
}

/** Whether a stock is among the lines. Deposits that came along with another stock don't count. */
export function stok_ekli_mi(
  stok_listesi: readonly { stok_kodu: string; depozito?: unknown }[] | null | undefined,
  stok_kodu: string,
): boolean {
  return stok_listesi?.some((line) => line.stok_kodu === stok_kodu && !line.depozito) ?? false;
}
