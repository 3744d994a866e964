import * as v from 'valibot';
import { askBridge, callBridge, hasBridge } from '../bridge';
import { connectionType } from '../device';
import { HttpError } from './failure';
import { RELAY_FAILURE, RELAY_FAILURES } from './relayProtocol';
import { browserRoute, countRenewals, forgetRoutes, renewSignIn } from './route';

const ShellReply = v.object({ status: v.number(), body: v.string() });

declare module '../bridge' {
  interface BridgeCalls {
    /** Resolves for every status; rejects when no reply came. */
    'http.post'(args: {
      id: string;
      url: string;
      contentType: string;
      body: string;
    }): v.InferOutput<typeof ShellReply>;
    'http.abort'(args: { id: string }): void;
  }
}

export interface PostOptions {
  /** Milliseconds until the request is given up. */
  timeout: number;
  signal?: AbortSignal;
  /** It signs in itself, so a relay that wants a sign-in can't be satisfied first. */
  signsIn?: boolean;
}

const contentType = 'application/json; charset=utf-8';

type Client = (
  url: URL,
  body: string,
  signal: AbortSignal,
  signsIn?: boolean,
) => Promise<ArrayBuffer>;

function bodyOfSuccess(status: number, body: ArrayBuffer): ArrayBuffer {
  if (status >= 200 && status <= 299) return body;
  throw new HttpError('status', status, new TextDecoder().decode(body));
}

const postInBrowser: Client = async (url, body, signal, signsIn = false) => {
  const route = await browserRoute(url, signal);
  const renewals = countRenewals();
  const response = await fetch(route.url, {
    method: 'POST',
    headers: { 'content-type': contentType },
    body,
    signal,
    // The relay's cookie; no other host gets one.
    credentials: 'same-origin',
  }).catch((error) => {
    throw route.unlisted && !signal.aborted ? new HttpError('unlisted') : error;
  });
  const content = await response.arrayBuffer();
  const failure = RELAY_FAILURES.find((known) => known === response.headers.get(RELAY_FAILURE));
  if (failure === 'signedOut' && !signsIn) {
    await renewSignIn(renewals);
    return postInBrowser(url, body, signal, true);
  }
  if (failure) throw new HttpError(failure);
  return bodyOfSuccess(response.status, content);
};

const postInShell: Client = async ({ href: url }, body, signal) => {
  signal.throwIfAborted();
  const id = crypto.randomUUID();
  const reply = await new Promise<v.InferOutput<typeof ShellReply>>((resolve, reject) => {
    const abort = (): void => {
      reject(signal.reason);
      callBridge('http.abort', { id }).catch(console.error);
    };
    signal.addEventListener('abort', abort);
    askBridge('http.post', { id, url, contentType, body }, ShellReply)
      .then(resolve, reject)
      .finally(() => signal.removeEventListener('abort', abort));
  });
  return bodyOfSuccess(reply.status, new TextEncoder().encode(reply.body).buffer);
};

async function post(
  url: string,
  body: string,
  { timeout, signal, signsIn }: PostOptions,
): Promise<ArrayBuffer> {
  if (connectionType() === 'none') throw new HttpError('offline');
  const limit = AbortSignal.timeout(timeout);
  const end = signal ? AbortSignal.any([limit, signal]) : limit;
  const client = hasBridge() ? postInShell : postInBrowser;
  try {
    return await client(new URL(url), body, end, signsIn);
  } catch (error) {
    forgetRoutes();
    if (error instanceof HttpError) throw error;
    throw new HttpError(limit.aborted ? 'timeout' : 'unreachable');
  }
}

/**
 * Posts a record as JSON and hands back the reply as it came, for a worker to read: making a text of
 * some megabytes holds up the screen. Fails with an `HttpError`.
 */
export const postForBytes = (
  url: string,
  body: unknown,
  options: PostOptions,
): Promise<ArrayBuffer> => post(url, JSON.stringify(body), options);

/** Posts a text as it is and hands back the reply's JSON, unchecked. Fails with an `HttpError`. */
export async function postText(url: string, body: string, options: PostOptions): Promise<unknown> {
  const text = new TextDecoder().decode(await post(url, body, options));
  try {
    return JSON.parse(text);
  } catch {
    throw new HttpError('unreadable');
  }
}

/** The same for a record, which is sent as JSON. */
export const postJson = (url: string, body: unknown, options: PostOptions): Promise<unknown> =>
  postText(url, JSON.stringify(body), options);
