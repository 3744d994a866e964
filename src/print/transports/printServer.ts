import * as v from 'valibot';
import { read } from '../../base/schemas';
import { userText } from '../../domain/user';
import { ceviriGetir } from '../../languages';
import { DeviceError, failWith } from '../../platform/deviceError';
import { HttpError } from '../../platform/network/failure';
import { postText } from '../../platform/network/http';
import { texts } from './texts';

const PORT = 2042;
/** Milliseconds. A print is answered when the paper is out: who gives up too early prints it twice. */
const PATIENCE = { answer: 20_000, paper: 180_000 };

const Refusal = v.object({ status: v.union([v.literal('error'), v.literal(false)]) });

const urlOf = (path: string): string =>
  `http://${userText('pelmor_print_server')}:${PORT}/${encodeURIComponent(path)}`;

export const printerUrl = (index: string): string => urlOf(`printer${index}.print`);

/** The reply's JSON, unchecked. */
export const askPrintServer = (path: string): Promise<unknown> =>
  postText(urlOf(path), '', { timeout: PATIENCE.answer }).catch(
    failWith(ceviriGetir(texts.serverUnreachable)),
  );

const failedPrint = (cause: unknown) => {
  const failure = cause instanceof HttpError ? cause.failure : undefined;
  if (failure === 'timeout') return texts.serverSilent;
  return failure === 'status' ? texts.serverRefused : texts.serverUnreachable;
};

/** Resolves when the server says that it has printed, or says nothing against it. */
export async function printOnServer(url: string, text: string): Promise<void> {
  const reply = await postText(url, text, { timeout: PATIENCE.paper }).catch((cause: unknown) => {
    throw new DeviceError(ceviriGetir(failedPrint(cause)), { cause });
  });
  if (read(Refusal, reply)) throw new DeviceError(ceviriGetir(texts.serverRefused));
}
