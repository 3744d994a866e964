import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { kullanici_hareket_logla } from '../../sync/activityLog';
import { downloadCurrencies } from '../../sync/download/currencies';
import { type DownloadResult, downloadData, onDownloadState } from '../../sync/download/download';
import { unreadText } from '../../sync/download/unread';
import { onUnreadRows } from '../../sync/online/readable';
import { askConfirm, showAlert } from '../../ui/dialogs';
import { progressDialog } from './progress';
import { texts } from './texts';

/** Shows the progress of every download that the user has to wait for. */
export function watchDownloads(): void {
  const show = progressDialog();
  onDownloadState.subscribe(({ progress }) =>
    show(progress && { text: ceviriGetir(texts.downloadingData), ...progress }),
  );
}

/** Tells once of each row that the back office sends in a reply and that can't be read. */
export function watchUnreadRows(): void {
  const told = new Set<string>();
  onUnreadRows.subscribe((rows) => {
    const fresh = rows.filter((row) => !told.has(row));
    if (fresh.length === 0) return;
    for (const row of fresh) told.add(row);
    void kullanici_hareket_logla('OKUNAMAYAN_SATIR', fresh.join('\n'));
    void showAlert(unreadText(fresh), undefined, { unasked: true });
  });
}

function showFailure({ failure, begun, unread }: DownloadResult): void {
  if (failure) void showAlert(failure, begun ? ceviriGetir(words.error) : undefined);
  if (unread) void showAlert(unread);
}

/** A download that the user asked for; an empty list means all sets. True when everything arrived. */
export async function btn_veri_indir_nwo(
  veri_tipleri: readonly number[],
  storeTime: boolean,
  anew = false,
): Promise<boolean> {
  const result = await downloadData({
    veri_tipleri,
    storeTime,
    anew,
    starter: 'user',
    confirm: askConfirm,
  });
  showFailure(result);
  return result.complete;
}

export async function refreshCurrencies(): Promise<void> {
  showFailure(await downloadCurrencies());
}
