import * as v from 'valibot';
import { makePubSubContext } from '../base/channel';
import { asText, json } from '../base/schemas';
import { getlocalstorage, removelocalstorage, setlocalstorage } from '../base/storage';
import { appVersion } from '../platform/device';
import { fetchNewVersion } from '../platform/offline';
import { PelmorAPI } from './online/api';
import { postToBackOffice } from './request';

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

/** Redraws the bell. */
export const showNewVersionAlert = (): void => onNewVersion.publish(announcedVersion());

/** Asks for a newer version, unless one is announced already. */
export async function checkVersion(): Promise<void> {
  if (announcedVersion()) return;
  const { data } = await PelmorAPI.CheckAppVersion();
  if (!data?.is_newer_version || !data.current_version) return;
  setlocalstorage(ANNOUNCED, data.current_version);
  if (!announcedVersion()) return;
  showNewVersionAlert();
  // In a browser the next start then brings it.
  fetchNewVersion().catch(console.error);
}

const Update = json(v.object({ status: v.boolean(), returnvalue: asText }));

/** The address of a newer installation package; undefined when there is none. */
export async function newerPackage(): Promise<string | undefined> {
  const body = { userAppVersion: appVersion };
  const reply = await postToBackOffice('pelmor_versiyon_kontrol', body, { timeout: 10_000 });
  const { status, returnvalue } = v.parse(Update, reply);
  return status ? returnvalue : undefined;
}
