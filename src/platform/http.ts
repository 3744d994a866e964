import { connectionType } from './device';

export type HttpFailure = 'offline' | 'timeout' | 'unreachable' | 'status' | 'unreadable';

export class HttpError extends Error {
  override name = 'HttpError';
  constructor(
    readonly failure: HttpFailure,
    readonly status = 0,
  ) {
    super(status ? `${failure} ${status}` : failure);
  }
}

export interface PostOptions {
  /** Milliseconds until the request is given up. */
  timeout: number;
  signal?: AbortSignal;
}

/** Posts a record as JSON and hands back the text of the reply. Fails with an `HttpError`. */
export async function postForText(
  url: string,
  body: unknown,
  { timeout, signal }: PostOptions,
): Promise<string> {
  if (connectionType() === 'none') throw new HttpError('offline');
  const limit = AbortSignal.timeout(timeout);
  const failure = () => new HttpError(limit.aborted ? 'timeout' : 'unreachable');
  let response: Response;
  let text: string;
  try {
    response = await fetch(url, {
      method: 'POST',
      headers: { 'content-type': 'application/json; charset=utf-8' },
      body: JSON.stringify(body),
      signal: signal ? AbortSignal.any([limit, signal]) : limit,
      credentials: 'omit',
    });
    text = await response.text();
  } catch {
    throw failure();
  }
  if (!response.ok) throw new HttpError('status', response.status);
  return text;
}

/** Posts a record as JSON and hands back the reply's JSON, unchecked. Fails with an `HttpError`. */
export async function postJson(url: string, body: unknown, options: PostOptions): Promise<unknown> {
  const text = await postForText(url, body, options);
  try {
    return JSON.parse(text);
  } catch {
    throw new HttpError('unreadable');
  }
}
