/*
 * Asks the back office for the quantity of an item in a warehouse and for the price analysis of a
 * stock. Both replies go through `readReply`, and only status 1 counts as an answer. Errors of the
 * request itself are not caught here, so callers have to handle them.
 */
import * as v from 'valibot';
import type { Numeral } from '../../base/numbers';
import { anyList, asNumber, asText, numberOrText } from '../../base/schemas';
import { readReply } from '../../domain/reply';
import { userNumber } from '../../domain/user';
import { deactivateUser } from '../account/account';
import { kullanici_hareket_logla } from '../activityLog';
import { cloudUri, postToBackOffice, signed } from '../request';
import { readable } from './readable';

const TIMEOUT = 15_000;

const QuantityReply = v.object({ depodaki_miktar: numberOrText });

/** What a warehouse holds of one colour and size; undefined when the server can't tell. */
export async function online_depodaki_miktar_getir(
  depo_kodu: string,
  barkod: string,
): Promise<Numeral | undefined> {
  const payload = await postToBackOffice(
    'online_depodaki_miktar_getir',
    { depo_kodu, barkod, cloudUri: cloudUri() },
    { timeout: TIMEOUT },
  );
  const { status, body } = readReply(payload, QuantityReply);
  // A quantity of 0 is an answer, so callers must compare with undefined and not test for a falsy
  // value.
  return status === 1 ? body?.depodaki_miktar : undefined;
}

const AnalysisRow = v.object({ f9_idx: asNumber, adi: asText, fiyat: asNumber, doviz_id: asText });
export type AnalysisRow = v.InferOutput<typeof AnalysisRow>;

/** The prices and costs that the server works out for a stock; undefined when it dismissed the user. */
export async function f9MaliyetRaporGetir(
  stok_id: Numeral,
  cari_id: Numeral,
  depo_id: Numeral,
): Promise<AnalysisRow[] | undefined> {
  // Without this right nothing is sent. The list is empty, not undefined, because undefined means
  // that the user was dismissed.
  if (userNumber('yetki_f9_fiyatlar') === 0) return [];
  const payload = await postToBackOffice(
    'pelmor_getir_f9_maliyet_raporu',
    signed({ stok_id, cari_id, depo_id }),
    { timeout: TIMEOUT },
  );
  const { status, userRefused, body } = readReply(payload, v.object({ data: anyList }));
  if (!userRefused) {
    // Any other status gives an empty list, and single unreadable rows are left out.
    return readable((status === 1 && body?.data) || [], (row) => v.parse(AnalysisRow, row));
  }
  // Awaited first, so the user is deactivated only after the logging has finished.
  await kullanici_hareket_logla('VERI_INDIR_HATA', 'Kullanıcı bilgileri pasife alındı.');
  await deactivateUser();
  return undefined;
}
