import * as v from 'valibot';
import { formatYYYYMMDD } from '../../../base/dates';
import { isRecord } from '../../../base/payload';
import { read } from '../../../base/schemas';
import type { DepoSayimDocument } from '../../../document/count';
import type { StokItem } from '../../../document/types';
import { MODUL_TIP } from '../../../domain/enums';
import { backupsWritten } from '../../../flow/draftBackup';
import { resumeDraft } from '../../../flow/interrupted';
import type { OpenDocument } from '../../../flow/kind';
import { nextCountNumber } from '../../../store/documents/counters';
import { type CountBackup, listBackups, readDraft } from '../../../store/documents/draftBackups';
import { consumption } from './consumption';
import { count } from './count';

const BackedUp = v.looseObject({
  modul_tip: v.picklist([MODUL_TIP.DEPO_SAYIM, MODUL_TIP.SARF_EVRAK]),
  stok_listesi: v.array(
    v.custom<StokItem>((line) => isRecord(line) && typeof line.miktar === 'number'),
  ),
});

/** The backups that can be taken up, each as its document was left. */
export async function resumable(): Promise<CountBackup[]> {
  await backupsWritten();
  return listBackups();
}

async function nextCount() {
  const sayim_evrak_no = await nextCountNumber();
  return { sayim_evrak_no, sayim_sira_no: 1, sayimbilgisi: `${sayim_evrak_no} - 1.Sayım` };
}

/**
 * The document of a backup, which it goes on writing; undefined if unreadable. An edit goes on as one while
 * its document can be changed, all else as a new document.
 */
export async function resume(id: number): Promise<OpenDocument<DepoSayimDocument> | undefined> {
  const draft = await readDraft(id);
  const evrak = read(BackedUp, draft?.evrak);
  if (!draft || !evrak) return undefined;
  const kind = evrak.modul_tip === MODUL_TIP.SARF_EVRAK ? consumption : count;
  if (draft.id) return resumeDraft(kind, draft);
  const renewed = {
    ...evrak,
    ...(kind === count && (await nextCount())),
    // The number of what was edited is that of the sent document.
    ...(draft.id === 0 && { numara_onerildi: true as const }),
    evrak_tarihi: `${formatYYYYMMDD(new Date())} 00:00:00`,
  };
  return { kind, draft: kind.open(renewed, {}, id) };
}
