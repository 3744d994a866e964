import { IS_SECURE_CONNECTION } from '../common/settings';
import { glbPelmorUser } from '../common/user';
import { appVersion, connectionType } from '../platform/device';
import { type PostOptions, postJson } from '../platform/http';

export const GetUrlProtocol = (): string => (IS_SECURE_CONNECTION ? 'https://' : 'http://');

/** The one of the two addresses that belongs to the network of this moment; the other if it is empty. */
export function chooseAddress(local: string, remote: string): string {
  const type = connectionType();
  return type === 'wifi' || type === 'ethernet' ? local || remote : remote || local;
}

/** The server address for a request that leaves now: a terminal drives off its Wi-Fi while it works. */
export const getSunucuAdresi = (): string =>
  chooseAddress(glbPelmorUser.yerel_sunucu_adresi, glbPelmorUser.uzak_sunucu_adresi);

/** The tenant key: it stays the same on every network. */
export const cloudUri = (): string =>
  glbPelmorUser.yerel_sunucu_adresi || glbPelmorUser.uzak_sunucu_adresi;

export interface Identity {
  app_version: string;
  kullanici_adi: string;
  parola: string;
  cloudUri: string;
}

/** Who asks, as nearly every request says it. */
export const identity = (): Identity => ({
  app_version: appVersion,
  kullanici_adi: glbPelmorUser.kullanici_adi,
  parola: glbPelmorUser.parola,
  cloudUri: cloudUri(),
});

/** Sends a record to a method of the back office and hands back the payload of its reply, unchecked. */
export async function postToBackOffice(
  method: string,
  body: unknown,
  options: PostOptions & { address?: string },
): Promise<unknown> {
  const address = options.address ?? getSunucuAdresi();
  const reply = await postJson(
    `${GetUrlProtocol()}${address}/pelmorapi.asmx/${method}`,
    body,
    options,
  );
  return isRecord(reply) ? reply.d : undefined;
}

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Payloads are often JSON text inside the reply's JSON. What is neither text nor JSON stays as it is. */
export function parsePayload(payload: unknown): unknown {
  if (typeof payload !== 'string') return payload;
  try {
    return JSON.parse(payload);
  } catch {
    return undefined;
  }
}
