import { html } from 'lit-html';
import { application_name } from '../../base/settings';
import { PAZARYERI_SIPARIS_IPTAL_TIP as POLICY } from '../../domain/enums';
import { userNumber } from '../../domain/user';
import { askPanel, onLateDecision } from '../../services/marketplace/answers';
import { ask } from '../../ui/dialogs';
import { covered } from '../../ui/waiting';
import { managerAgrees, showFailedReply } from './replies';

export const cancelPolicy = (): number => userNumber('iptal_islem_pazaryeri_satis');

async function tell(how: string, isApproved: boolean): Promise<boolean> {
  const verdict = html`<b class=${isApproved ? 'good' : 'bad'}>${isApproved ? 'Onaylandı' : 'Onaylanmadı'}</b>`;
  await ask({
    title: application_name,
    text: '',
    content: html`<div class="dialog-text">İşlem ${how} ${verdict}</div>`,
    buttons: [{ text: 'Tamam', answer: true, strong: true }],
  });
  return isApproved;
}

const silenceApproves = (): boolean => cancelPolicy() === POLICY.DREMLAK_ONAY_TM_DEVAM;

/** Shows what the panel has said, and answers whether that is an approval. */
async function tellDecision(decision: string): Promise<boolean> {
  if (decision === 'timeout') return tell('Zaman Aşımı Sonucunda', silenceApproves());
  return ['true', 'false'].includes(decision) && tell('Panel Tarafından', decision === 'true');
}

/** Waits for the marketplace panel's decision on what a message in HTML asks. */
async function panel_onay(message: string): Promise<boolean> {
  const uuid = crypto.randomUUID();
  const { heard, failure } = await covered(
    () => askPanel(message, uuid),
    'Panel Onayı Bekleniyor...',
  );
  if (failure) {
    await showFailedReply(failure);
    return false;
  }
  if (heard) return tellDecision(String(heard.data));
  if (!silenceApproves()) return tellDecision('timeout');
  // The cancel goes on, but the picker is still told what the panel makes of it.
  onLateDecision(uuid, ({ data }) => tellDecision(String(data)));
  return true;
}

/** Whether the user's policy lets a cancel go on. The message is for the panel, if that decides. */
export async function mayCancel(message: string): Promise<boolean> {
  switch (cancelPolicy()) {
    case POLICY.ACIK:
      return true;
    case POLICY.YONETICI_SIFRESI:
      return managerAgrees();
    case POLICY.DREMLAK_ONAY_TM_DEVAM:
    case POLICY.DREMLAK_ONAY_TM_DURDUR:
      return panel_onay(message);
    default:
      return false;
  }
}
