import { isPrivate } from '../base/hosts';
import { IS_SECURE_CONNECTION } from '../base/settings';
import { payloadOf } from '../domain/reply';
import { glbPelmorUser, userText } from '../domain/user';
import { hasBridge } from '../platform/bridge';
import { appVersion, connectionType } from '../platform/device';
import { type PostOptions, postForBytes, postJson } from '../platform/network/http';

/** The one of the two addresses that belongs to the network of this moment; the other if it is empty. */
export function chooseAddress(local: string, remote: string): string {
  const type = connectionType();
  return type === 'wifi' || type === 'ethernet' ? local || remote : remote || local;
}

/** The server address for a request that leaves now: a terminal drives off its Wi-Fi while it works. */
export const getSunucuAdresi = (): string =>
  chooseAddress(glbPelmorUser.yerel_sunucu_adresi, glbPelmorUser.uzak_sunucu_adresi);

const typedWithHttps = (): string[] => userText('https_adresler').split(' ').filter(Boolean);

/**
 * HTTPS where the user has typed it. Else a shell sends passwords in the clear within private networks alone,
 * and in a browser the plain scheme may still become HTTPS on its way.
 */
export function GetUrlProtocol(
  address = getSunucuAdresi(),
  withHttps: readonly string[] = typedWithHttps(),
): 'https://' | 'http://' {
  const isUsual = IS_SECURE_CONNECTION ?? (hasBridge() && !isPrivate(address));
  return withHttps.includes(address) || isUsual ? 'https://' : 'http://';
}

/** An address as the user has typed it. */
export const asTyped = (address: string): string =>
  typedWithHttps().includes(address) ? `https://${address}` : address;

/** The same for a WebSocket. */
export const socketProtocol = (address: string): string =>
  GetUrlProtocol(address).replace('http', 'ws');

/** The tenant key: it stays the same on every network. */
export const cloudUri = (): string =>
  glbPelmorUser.yerel_sunucu_adresi || glbPelmorUser.uzak_sunucu_adresi;

/** Who asks, as nearly every request says it. */
export const credentials = () => ({
  kullanici_adi: glbPelmorUser.kullanici_adi,
  parola: glbPelmorUser.parola,
  cloudUri: cloudUri(),
});

/** The same with the version that asks. */
export const identity = () => ({ app_version: appVersion, ...credentials() });

/** The members of a request between the user's name and password and the tenant key. */
export function signed(members: object): object {
  const { cloudUri, ...user } = credentials();
  return { ...user, ...members, cloudUri };
}

const methodUrl = (method: string, origin = GetUrlProtocol() + getSunucuAdresi()): string =>
  `${origin}/pelmorapi.asmx/${method}`;

/** Sends a record to a method of the back office and hands back the payload of its reply, unchecked. */
export async function postToBackOffice(
  method: string,
  body: unknown,
  options: PostOptions & { origin?: string },
): Promise<unknown> {
  const reply = await postJson(methodUrl(method, options.origin), body, options);
  return payloadOf(reply);
}

/** The same for a big reply, which the database worker parses. */
export const postForReply = (
  method: string,
  body: unknown,
  options: PostOptions,
): Promise<ArrayBuffer> => postForBytes(methodUrl(method), body, options);
