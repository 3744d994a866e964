/*
 * Saves a backup of the user's data and restores an earlier one in its place. Where the platform
 * has a public folder, backups are listed from it; elsewhere the files are downloaded and the user
 * picks them by hand. A restore leads from the list through a confirmation and an optional backup
 * of the current data to the replacement, and then refreshes the app. Failures are logged and end
 * in a dialog whose text depends on the type of the error.
 */
import { html, nothing } from 'lit-html';
import { refreshApp } from '../../base/restart';
import { application_name } from '../../base/settings';
import { backupOwner, yedek_isminden_zaman_al } from '../../domain/backups';
import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import { isDeviceFull } from '../../platform/database';
import {
  hasPublicFolder,
  listPublicFiles,
  type PublicFile,
  pickFiles,
  StorageRefused,
} from '../../platform/publicFiles';
import { UnusableBackup } from '../../store/backups/backups';
import {
  type Backup,
  backupsAmong,
  restoreBackup,
  saveBackup,
  TransferRunning,
} from '../../sync/maintenance/backups';
import { askConfirm, confirmationDialog, showAlert } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { listButton } from '../../ui/listButton';
import { openPopup } from '../../ui/popup';
import { goBack } from '../../ui/screen';
import { covered } from '../../ui/waiting';
import { listPage, nothingListed } from './listPage';
import { texts } from './texts';

const NO_PERMISSION = 'Gerekli izinleri vermeden veri aktarım işlemi yapılamaz';

/**
 * The log gets the error itself, as the dialog shows only a text. Refused storage access overrides
 * the text of the caller.
 */
function showFailure(error: unknown, text: string): Promise<void> {
  console.error(error);
  return showAlert(error instanceof StorageRefused ? NO_PERMISSION : text);
}

export async function startbackup(): Promise<void> {
  try {
    await covered(saveBackup);
  } catch (error) {
    // Returning here keeps the success message and `goBack` from following a failed save.
    return showFailure(error, ceviriGetir(texts.backupFailed));
  }
  await showAlert(
    hasPublicFolder()
      ? `Yedek ${application_name} klasörüne başarıyla alındı`
      : ceviriGetir(texts.backupDownloading),
  );
  goBack();
}

/** A browser does not tell whether it has saved the files, so there the user has to. */
async function keepCurrentData(): Promise<boolean> {
  await saveBackup();
  return hasPublicFolder() || confirmationDialog(ceviriGetir(texts.bothFilesSaved));
}

/**
 * Keyed by the `reason` type, so a new reason without a text does not compile.
 */
const UNUSABLE: Readonly<Record<UnusableBackup['reason'], Text>> = {
  damaged: texts.backupDamaged,
  foreign: texts.backupForeign,
  newer: texts.backupNewer,
};

function whyNotRestored(error: unknown): string {
  if (error instanceof UnusableBackup) return ceviriGetir(UNUSABLE[error.reason]);
  return ceviriGetir(isDeviceFull(error) ? words.deviceFull : texts.notRestored);
}

async function yedek_db_sec(backup: Backup): Promise<void> {
  const time = yedek_isminden_zaman_al(backup.master.name);
  const question = `Seçmiş olduğunuz ${time} zamanlı veritabanı, mevcut veritabanı yerine kullanılacak ve evraklarınız silinecektir. İşleme devam etmek istiyor musunuz?`;
  if (!(await askConfirm(question))) return;
  // Answering no only skips the backup; the restore itself can be declined in the question before.
  const keep = await confirmationDialog('Mevcut veritabanını yedeklemek istiyor musunuz?');
  try {
    // The callback gives true at once when no backup is wanted, and otherwise the answer of
    // `keepCurrentData`, which is false when a browser user does not confirm the saved files. The
    // app is refreshed only if `restoreBackup` resolves to true.
    await covered(async () => {
      if (await restoreBackup(backup, async () => !keep || keepCurrentData())) await refreshApp();
    });
  } catch (error) {
    await showFailure(
      error,
      error instanceof TransferRunning
        ? 'Lütfen tekrar deneyiniz.'
        : `${whyNotRestored(error)} ${ceviriGetir(texts.dataUnchanged)}`,
    );
  }
}

function yedek_dbleri_listele(found: readonly PublicFile[]): Promise<undefined> {
  // Keyed by name, so picking a file again replaces it, and files picked in several rounds add up
  // to one set for `backupsAmong`.
  const files = new Map(found.map((file) => [file.name, file]));
  // Shared by all rows and made outside `content`, so that a redraw does not replace the guard.
  const restore = oneAtATime(yedek_db_sec);
  const row = (backup: Backup) => {
    const time = yedek_isminden_zaman_al(backup.master.name);
    const text = backup.documents ? time : `${time} (evrak dosyası yok)`;
    return listButton('database', text, () => restore(backup));
  };
  function content() {
    const backups = backupsAmong([...files.values()]);
    if (backups.length > 0) {
      return html`<div class="block">Kullanmak istediğiniz yedek dosyasını seçiniz.</div>
        <div class="list list-strong inset"><ul>${backups.map(row)}</ul></div>`;
    }
    // Only undefined is filtered out: an owner without a name still counts, and is shown as "-".
    const owners = new Set([...files.keys()].map(backupOwner).filter((it) => it !== undefined));
    const none = nothingListed(
      owners.size > 0
        ? `${ceviriGetir(texts.backupsOfOthers)} ${[...owners].map((it) => it || '-').join(', ')}`
        : 'Herhangi bir yedek dosyası bulunamadı!',
    );
    // The hint on picking both files is for hand-picked files that name no owner. Before the first
    // pick it stands alone, as nothing has been searched yet.
    if (hasPublicFolder() || owners.size > 0) return none;
    // One file of a backup was picked, or another one altogether.
    return html`
      ${files.size > 0 ? none : nothing}
      <div class="block">${ceviriGetir(texts.pickBothFiles)} "${application_name}", "doc_"</div>
    `;
  }
  return openPopup((popup) => {
    async function pick(): Promise<void> {
      // An empty pick adds nothing. The redraw runs `content` again over all files gathered so
      // far.
      for (const file of await pickFiles()) files.set(file.name, file);
      popup.redraw();
    }
    const picker = hasPublicFolder()
      ? nothing
      : html`<button type="button" class="button button-fill button-large" @click=${pick}>${ceviriGetir(texts.chooseFiles)}</button>`;
    return () => listPage('Veri İçeri Aktar', popup.close, content(), picker);
  });
}

/** Offers this user's backups for a restore: those of the public folder, or those that are picked. */
export async function yedek_db_kullan(): Promise<void> {
  // The second handler of `then` covers a failed listing only. An error from the popup goes on to
  // the caller and is not reported as an unreadable folder.
  await (hasPublicFolder() ? listPublicFiles(application_name) : Promise.resolve([])).then(
    yedek_dbleri_listele,
    (error) => showFailure(error, ceviriGetir(texts.folderUnreadable)),
  );
}
