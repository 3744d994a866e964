import { exact } from '../../base/rounding';
import type { BaseDocument } from '../../document/document';
import { containerKey, depozitoHareketleri } from '../../document/sale';
import { userNumber } from '../../domain/user';
import type { Refusal } from '../../flow/kind';
import { cari_stok_bakiyesi_indir } from '../../sync/online/balances';
import { showAlert } from '../../ui/dialogs';

/** Returnable containers of one kind that a customer has got and has brought back. */
interface Hareket {
  giden: number;
  gelen: number;
}

const NONE: Hareket = { giden: 0, gelen: 0 };

/** What a document does with each kind of container. */
function hareketler({ evrak }: BaseDocument): Map<string, Hareket> {
  const sums = new Map<string, Hareket>();
  for (const { line, giden, gelen } of depozitoHareketleri(evrak)) {
    const key = containerKey(line.barkod);
    const sum = sums.get(key) ?? NONE;
    sums.set(key, { giden: sum.giden + giden, gelen: sum.gelen + gelen });
  }
  return sums;
}

const balance = ({ giden, gelen }: Hareket): number => exact(giden - gelen);

/**
 * A customer who still holds containers gets no more of them than come back. `stored` is the document
 * as it was: the customer's history counts it already.
 */
export async function stok_bakiye_kontrol(
  document: BaseDocument,
  stored?: BaseDocument,
): Promise<Refusal | undefined> {
  const rule = userNumber('depozito_bakiye_kontrol');
  const own = hareketler(document);
  if (rule === 0 || own.size === 0) return undefined;

  const before = stored ? hareketler(stored) : new Map<string, Hareket>();
  let history: Awaited<ReturnType<typeof cari_stok_bakiyesi_indir>>;
  try {
    history = await cari_stok_bakiyesi_indir(document.evrak.cari_kodu ?? '', false);
  } catch (error) {
    console.error(error);
    return {
      refused: 'Stok bakiyeleri kontrol edilirken bir hata oluştu ve işleme devam edilemiyor!',
    };
  }
  const exceeds = history.some(({ stok_barkod, depozito_giden, depozito_gelen }) => {
    const key = containerKey(stok_barkod);
    const now = own.get(key) ?? NONE;
    const held = exact(depozito_giden - depozito_gelen - balance(before.get(key) ?? NONE));
    return now.giden > 0 && held > 0 && exact(held + balance(now)) > 0;
  });
  if (!exceeds) return undefined;
  if (rule !== 1) {
    return {
      refused:
        'Cari depozito bakiyesi aşımına sebep olan stok(lar) mevcut olduğu için satışa devam edilemiyor!',
    };
  }
  await showAlert('Cari depozito bakiyesi aşımına sebep olan stok(lar) mevcut.');
  return undefined;
}
