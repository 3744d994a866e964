import { makePubSubContext } from '../base/channel';
import { getlocalstorage, removelocalstorage, setlocalstorage } from '../base/storage';
import { appVersion } from '../platform/device';
import { PelmorAPI } from './online/api';

const ANNOUNCED = 'new_version_alert';

/** A newer version of the application was announced. */
export const onNewVersion = makePubSubContext<string>();

const isInstalled = (version: string): boolean =>
  appVersion.localeCompare(version, 'en', { numeric: true }) >= 0;

/** The newer version announced by the back office; empty when there is none. */
export function announcedVersion(): string {
  const version = getlocalstorage(ANNOUNCED);
  if (version && isInstalled(version)) {
    removelocalstorage(ANNOUNCED);
    return '';
  }
  return version;
}

/** Asks for a newer version, unless one is announced already. */
export async function checkVersion(): Promise<void> {
  if (announcedVersion()) return;
  const { data } = await PelmorAPI.CheckAppVersion();
  if (!data?.is_newer_version || !data.current_version) return;
  setlocalstorage(ANNOUNCED, data.current_version);
  const version = announcedVersion();
  if (version) onNewVersion.publish(version);
}
