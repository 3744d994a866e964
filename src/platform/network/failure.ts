import { texts } from './texts';

export type HttpFailure = keyof typeof texts;

/** Why a request or a socket failed. */
export class HttpError extends Error {
  override name = 'HttpError';
  /** The reason as a sentence, for `ceviriGetir`. */
  readonly text: { readonly tr: string; readonly en: string };

  constructor(
    readonly failure: HttpFailure,
    readonly status = 0,
    /** What came with an error status. */
    readonly body = '',
  ) {
    super(status ? `${failure} ${status}` : failure);
    const { tr, en } = texts[failure];
    const code = status ? ` (HTTP ${status})` : '';
    this.text = { tr: tr + code, en: en + code };
  }
}

/** The sentence for whatever a request failed with. */
export const failureText = (error: unknown): HttpError['text'] =>
  (error instanceof HttpError ? error : new HttpError('unreachable')).text;
