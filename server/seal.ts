import { createHmac, randomBytes } from 'node:crypto';

const key = randomBytes(32);

/** Stands for a text that has to be known again, but neither kept nor given away. A restart forgets them all. */
export const seal = (text: string): string =>
  createHmac('sha256', key).update(text).digest('base64url');
