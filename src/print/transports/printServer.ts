import { userText } from '../../domain/user';
import { ceviriGetir } from '../../languages';
import { DeviceError } from '../../platform/deviceError';
import { postText } from '../../platform/network/http';
import { texts } from './texts';

const PORT = 2042;
/** Milliseconds. */
const PATIENCE = 20_000;

const urlOf = (path: string): string =>
  `http://${userText('pelmor_print_server')}:${PORT}/${encodeURIComponent(path)}`;

export const printerUrl = (index: string): string => urlOf(`printer${index}.print`);

/** The reply's JSON, unchecked. */
export async function postToPrintServer(url: string, body: string): Promise<unknown> {
  try {
    return await postText(url, body, { timeout: PATIENCE });
  } catch (cause) {
    throw new DeviceError(ceviriGetir(texts.serverUnreachable), { cause });
  }
}

export const askPrintServer = (path: string): Promise<unknown> =>
  postToPrintServer(urlOf(path), '');

export const printOnServer = (index: string, text: string): Promise<unknown> =>
  postToPrintServer(printerUrl(index), text);
