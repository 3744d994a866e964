import { refreshApp } from '../../base/restart';
import { ceviriGetir } from '../../languages';
import { hasBridge } from '../../platform/bridge';
import { appVersion } from '../../platform/device';
import { fetchNewVersion } from '../../platform/offline';
import { isPageGuarded } from '../../platform/tab';
import { newerPackage } from '../../sync/version';
import { askConfirm, showAlert } from '../../ui/dialogs';
import { covered } from '../../ui/waiting';
import { downloadApk } from '../sync/version';
import { texts } from './texts';

/** A start takes the build that waits. */
async function offerRestart(): Promise<void> {
  if (isPageGuarded()) return showAlert(ceviriGetir(texts.updateAtNextStart));
  if (await askConfirm(ceviriGetir(texts.restartForUpdate))) await refreshApp();
}

/** What there is to do about a newer version: a shell installs a package, a browser takes a build. */
async function findUpdate(): Promise<() => Promise<void>> {
  if (!hasBridge() && (await fetchNewVersion())) return offerRestart;
  const link = await newerPackage();
  if (link === undefined) {
    return () => showAlert(`Güncel versiyon kullanılmaktadır. (Versiyon: ${appVersion})`);
  }
  return hasBridge()
    ? () => downloadApk(link)
    : () => showAlert(ceviriGetir(texts.updateNotServed));
}

export async function guncellemeleri_kontrol_et(): Promise<void> {
  const act = await covered(findUpdate, 'Güncelleme Kontrol Ediliyor...').catch(console.error);
  await (act ? act() : showAlert(ceviriGetir(texts.updateCheckFailed)));
}
