import { isNumeric } from './numbers';

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/**
 * What a JSON text holds; nothing when it can't be read. Replies bring some payloads as such texts and
 * others as they are: what is no text stays as it is.
 */
export function parsePayload(payload: unknown): unknown {
  if (typeof payload !== 'string') return payload;
  try {
    return JSON.parse(payload);
  } catch {
    return undefined;
  }
}

/** The status number of a reply; NaN when it has none, so that nothing passes for the 0 of a sign-out. */
export const statusOf = (reply: unknown): number =>
  isRecord(reply) && isNumeric(reply.status) ? Number(reply.status) : Number.NaN;
