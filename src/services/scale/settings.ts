import * as v from 'valibot';
import { parsePayload } from '../../base/payload';
import { asNumber, asText, read } from '../../base/schemas';
import { getlocalstorage, setlocalstorage } from '../../base/storage';

const KEY = 'terazi_ayarlari';
const LATEST = 'latest_scale';

const Scale = v.object({
  uuid: asText,
  deviceName: asText,
  productName: asText,
  connection_type: asNumber,
  terazi_addr: asText,
  terazi_pid: asText,
  terazi_vid: asText,
  terazi_model_id: asNumber,
});
export type Scale = v.InferOutput<typeof Scale>;

export const hasScaleSettings = (): boolean => getlocalstorage(KEY) !== '';

export const storeScales = (scales: readonly Scale[]): void =>
  setlocalstorage(KEY, JSON.stringify(scales));

/** The defined scales. Stores them again, since one without a `uuid` has to keep the one it gets here. */
export function getTeraziSettings(): Scale[] {
  // An older version stored a single record.
  const scales = [parsePayload(getlocalstorage(KEY))]
    .flat()
    .flatMap((stored) => read(Scale, stored) ?? [])
    .map((scale) => ({
      ...scale,
      uuid: scale.uuid || crypto.randomUUID(),
      deviceName: scale.deviceName || scale.productName,
    }));
  storeScales(scales);
  return scales;
}

export const updateLatestScale = ({ uuid }: Scale): void => setlocalstorage(LATEST, uuid);

export const getLatestScale = (): string | undefined => getlocalstorage(LATEST) || undefined;

/** The one chosen last, else the first. */
export function getSeciliTeraziSettings(): Scale | undefined {
  const scales = getTeraziSettings();
  return scales.find(({ uuid }) => uuid === getLatestScale()) ?? scales[0];
}
