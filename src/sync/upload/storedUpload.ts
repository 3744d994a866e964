import type { O_EVRAK_TIPI } from '../../domain/enums';
import { storedKinds } from '../../domain/storedKinds';
import { userNumber } from '../../domain/user';
import { connectionType } from '../../platform/device';
import { waitingForCards } from '../../store/documents/waiting';
import { sendNewCards } from './changeUpload';
import { veri_gonder_tt } from './documentUpload';
import { type UploadResult, uploadSteps } from './uploadSteps';

/**
 * Call after storing a document: uploads it now, unless the user's documents wait for an upload run.
 */
export async function uploadDocuments(evrak_tipi: O_EVRAK_TIPI): Promise<UploadResult> {
  const step = storedKinds.get(evrak_tipi)?.uploadStep;
  const waitsForRun = uploadSteps.some(({ number }) => number === step);
  if (waitsForRun && userNumber('evrak_kaydet_ve_gonder') !== 1) return undefined;
  const result = await veri_gonder_tt(evrak_tipi);
  if (connectionType() === 'none' || result === undefined) return result;
  // A card may take long, and holds up its own documents alone.
  const heldBack = (await waitingForCards(evrak_tipi)).length;
  if (heldBack === 0) return result;
  await sendNewCards().catch(console.error);
  const isFree = (await waitingForCards(evrak_tipi)).length < heldBack;
  return isFree ? veri_gonder_tt(evrak_tipi) : result;
}
