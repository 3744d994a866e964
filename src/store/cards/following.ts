import { makePubSubContext } from '../../base/channel';
import { adoptStored } from '../../base/storage';
import type { Runner } from '../../platform/database';
import { db } from '../databases';
import { storing } from '../documents/documents';
import { queued, refusedOf } from '../queues/queue';
import { newCardsIn } from '../queues/queues';
import { table } from '../tables';
import {
  byCode,
  type Done,
  type Recoded,
  type Recoding,
  type RecodingsByCode,
  recodeIn,
} from './recoding';
import { type Register, type RegisterName, registerNames, registers } from './registers';

/** Cards have got another code; what is stored has followed. */
export const onCardsRecoded = makePubSubContext<Recoded>();

/**
 * For work that may give cards other codes and answers with those. What is in memory follows before another
 * document is stored.
 */
export const whileRecoding = <T extends readonly Recoded[]>(work: () => Promise<T>): Promise<T> =>
  storing.add(async () => {
    const all = await work();
    for (const recoded of all.filter(({ recodings }) => recodings.length > 0)) {
      adoptStored(recoded.values);
      onCardsRecoded.publish(recoded);
    }
    return all;
  });

/** Gives a card another code, together with what `work` changes. */
export const recode = (
  register: RegisterName,
  recoding: Recoding,
  work: (tx: Runner) => Promise<unknown>,
): Promise<unknown> =>
  whileRecoding(() =>
    db.transaction(async (tx) => {
      const recoded = await tx.job('recodeCards', { register, recodings: [recoding] });
      await work(tx);
      return [recoded];
    }),
  );

/** The code of a card that is gone stays taken while something here still means that one. */
export const isCodeTaken = async (
  register: 'customers' | 'items',
  code: string,
  from: Runner = db,
): Promise<boolean> => {
  const { table: name, code: column } = registers[register];
  const card = await from.row(`SELECT 1 FROM ${table(name)} WHERE ${column} = ?`, [code]);
  return card !== undefined || from.job('isCodeNamed', { register, code });
};

/** Whether the server has sent a new card back, or its code is another's there: its maker may choose another. */
export const mayRecode = async (
  register: 'customers' | 'items',
  code: string,
): Promise<boolean> => {
  const { table: name, code: column } = registers[register];
  const isMadeHere = `SELECT 1 FROM ${table(name)} WHERE ${column} = ? AND id < 0`;
  const refused = await refusedOf(db, newCardsIn[register]);
  return (
    refused.some((it) => it[column] === code) && (await db.row(isMadeHere, [code])) !== undefined
  );
};

/** The cards that the server lacks, by their registers. */
export async function newCards(): Promise<{ register: Register; codes: RecodingsByCode }[]> {
  const all = await Promise.all(
    registerNames.map(async (name) => {
      const { code, within } = registers[name] as Register;
      const cards = (await queued(db, newCardsIn[name])).map((card) => ({
        ...{ from: String(card[code]), to: '' },
        ...(within && { [within]: String(card[within]) }),
      }));
      return { register: registers[name], codes: byCode(cards) };
    }),
  );
  return all.filter(({ codes }) => codes.size > 0);
}

const recodedBy = new WeakMap<Recoded, Done>();

/** Puts the new codes into what is held in memory. What several hold changes once: two cards may swap codes. */
export function recodeHeld(held: unknown, recoded: Recoded): boolean {
  const { register, recodings } = recoded;
  const done: Done = recodedBy.get(recoded) ?? new WeakMap();
  recodedBy.set(recoded, done);
  return recodeIn(held, registers[register], byCode(recodings), done);
}

/** Keeps what is held in memory in step with the cards that it names, until the signal is aborted. */
export function followCards(held: () => unknown, signal?: AbortSignal): void {
  onCardsRecoded.subscribe((recoded) => void recodeHeld(held(), recoded), signal);
}

/** The same while somebody decides what is to become of it. */
export async function whileHeld<T>(held: object, work: () => Promise<T>): Promise<T> {
  const ended = new AbortController();
  followCards(() => held, ended.signal);
  return work().finally(() => ended.abort());
}
