import type { BaseKind } from '../../flow/kind';
import { uploadDocuments } from '../../sync/upload/documentUpload';
import { showAlert } from '../../ui/dialogs';
import { pair } from './pairing';
import { settledText, settleOpen } from './payment';

/** After a restart: asks the terminal about a kind's open payments, and says what has become of each. */
export async function finishInterrupted(kind: BaseKind): Promise<void> {
  const unpaired = await pair(
    'Yarım kalan bir PavoPay işlemi var, ancak cihaza ulaşılamadı. Bir sonraki işlemden önce yeniden sorulacak.',
  );
  if (unpaired) return showAlert(unpaired.refused);
  const settled = await settleOpen(kind);
  if (settled.some(({ is }) => is === 'stored')) void uploadDocuments(kind.stored.tip);
  for (const payment of settled) await showAlert(settledText(payment));
}
