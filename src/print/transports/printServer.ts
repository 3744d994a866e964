import { userText } from '../../domain/user';
import { ceviriGetir } from '../../languages';
import { DeviceError } from '../../platform/deviceError';
import { postText } from '../../platform/network/http';
import { texts } from './texts';

const PORT = 2042;
/** Milliseconds. */
const PATIENCE = 20_000;

/** The reply's JSON, unchecked. */
export async function askPrintServer(path: string, body = ''): Promise<unknown> {
  const url = `http://${userText('pelmor_print_server')}:${PORT}/${encodeURIComponent(path)}`;
  try {
    return await postText(url, body, { timeout: PATIENCE });
  } catch (cause) {
    throw new DeviceError(ceviriGetir(texts.serverUnreachable), { cause });
  }
}

export const printOnServer = (index: string, text: string): Promise<unknown> =>
  askPrintServer(`printer${index}.print`, text);
