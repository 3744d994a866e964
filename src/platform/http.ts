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

async function post<T>(
  url: string,
  body: unknown,
  { timeout, signal }: PostOptions,
  read: (response: Response) => Promise<T>,
): Promise<T> {
  if (connectionType() === 'none') throw new HttpError('offline');
  const limit = AbortSignal.timeout(timeout);
  let response: Response;
  let content: T;
  try {
    response = await fetch(url, {
      method: 'POST',
      headers: { 'content-type': 'application/json; charset=utf-8' },
      body: JSON.stringify(body),
      signal: signal ? AbortSignal.any([limit, signal]) : limit,
      credentials: 'omit',
    });
    content = await read(response);
  } catch {
    throw new HttpError(limit.aborted ? 'timeout' : 'unreachable');
  }
  if (!response.ok) throw new HttpError('status', response.status);
  return content;
}

/**
 * Posts a record as JSON and hands back the reply as it came, for a worker to read: making a text of
 * some megabytes holds up the screen. Fails with an `HttpError`.
 */
export const postForBytes = (
  url: string,
  body: unknown,
  options: PostOptions,
): Promise<ArrayBuffer> => post(url, body, options, (response) => response.arrayBuffer());

/** Posts a record as JSON and hands back the reply's JSON, unchecked. Fails with an `HttpError`. */
export async function postJson(url: string, body: unknown, options: PostOptions): Promise<unknown> {
  const text = await post(url, body, options, (response) => response.text());
  try {
    return JSON.parse(text);
  } catch {
    throw new HttpError('unreadable');
  }
}
