import * as v from 'valibot';
import { readNumber } from '../../base/numbers';
import { json, read } from '../../base/schemas';
import { getlocalstorage, setlocalstorage, storageKeys } from '../../base/storage';
import { restoreStoredUser, userValues } from '../../domain/storedUser';
import { fillFromDownload, userNumber, vergi_bilgileri } from '../../domain/user';
import { db } from '../../store/databases';
import { notedSystem, systemNote, vatIds } from '../../store/import/accountingSystem';
import type { CollectedSet } from '../../store/import/staging';
import type { MasterTable } from '../../store/schema/masterSchema';
import { masterMark } from '../../store/schema/setUp';
import { collectFor, table, tablo_adi_getir } from '../../store/tables';
import { verial_KULLANICI_YETKILERI } from '../account/userImport';
import { type Checkpoint, sinceKey } from './checkpoint';

/*
 * A company may change its accounting system. The new one has other ids for everything, so its data are of use only
 * together: they are collected beside the present ones, which serve until all are there.
 */

/** The storage key of a changeover that has begun. */
const KEY = 'sistem_gecisi';
const Noted = json(
  v.object({
    entegrasyon_tipi: v.number(),
    sema: v.optional(v.string()),
    dates: v.record(v.string(), v.string()),
  }),
);

/** Until it ends, no download may bring the new system's rows among the present ones. */
export const hasChangeover = (): boolean => getlocalstorage(KEY) !== '';

/** The system that the user's record comes from, if there are data of another one here. */
export async function nextSystem(
  user: readonly Record<string, unknown>[] = [],
): Promise<number | undefined> {
  const present = userNumber('entegrasyon_tipi');
  const next = readNumber(user[0]?.entegrasyon_tipi) ?? present;
  if (next === present) return undefined;
  const hasData = storageKeys('son_veri_tarihi_').length > 0 || (await notedSystem());
  return hasData ? next : undefined;
}

export class Changeover {
  private constructor(
    private readonly entegrasyon_tipi: number,
    /** The user's record as the new system has it. */
    private readonly user: readonly Record<string, unknown>[],
    /** The since-dates of the sets that are collected. */
    private readonly dates: Record<string, string>,
  ) {
    collectFor(entegrasyon_tipi);
  }

  /** Undefined: there is nothing to change. */
  static async begin(user: readonly Record<string, unknown>[]): Promise<Changeover | undefined> {
    const next = await nextSystem(user);
    const noted = hasChangeover() ? read(Noted, getlocalstorage(KEY)) : undefined;
    if (next === undefined) {
      if (hasChangeover()) setlocalstorage(KEY, '');
      return undefined;
    }
    const goesOn = noted?.entegrasyon_tipi === next && noted.sema === masterMark();
    return new Changeover(next, user, goesOn ? noted.dates : {});
  }

  has(veri_tipi: number): boolean {
    return sinceKey(veri_tipi) in this.dates;
  }

  /** What is to be remembered of a page. Sets that are complete stay collected if the download breaks off. */
  afterPage(veri_tipi: number, checkpoint: Checkpoint, last: boolean): Record<string, string> {
    const since = checkpoint.afterPage(veri_tipi, { ahead: [], full: false }, last);
    for (const [key, date] of Object.entries(since)) this.dates[key] = String(date);
    return this.noted(this.dates);
  }

  private noted(dates: Record<string, string>) {
    const { entegrasyon_tipi } = this;
    return { [KEY]: JSON.stringify({ entegrasyon_tipi, sema: masterMark(), dates }) };
  }

  /** Takes the new data into use, and the user's record with them. */
  async end(checkpoint: Checkpoint, collected: readonly number[]): Promise<void> {
    const sets = collected.map((veri_tipi): CollectedSet => {
      const name = tablo_adi_getir(veri_tipi) as MasterTable;
      return [veri_tipi, name, table(name.replace(/_Guid$/, '') as MasterTable)];
    });
    const rates = (await notedSystem())?.kdv ?? { ...vergi_bilgileri };
    try {
      for (const row of this.user) fillFromDownload(row);
      const vat = vatIds(rates);
      await checkpoint.write({ ...this.dates, ...userValues(), [KEY]: '' }, (more) => {
        const statements = [...more, systemNote()];
        return db.job('changeOver', { sets, vat, statements });
      });
    } catch (error) {
      await restoreStoredUser();
      // Whatever it lacks, next time all is collected anew.
      checkpoint.writeLater(this.noted({}));
      throw error;
    }
    this.pause();
    await verial_KULLANICI_YETKILERI(this.user, async () => {});
  }

  pause(): void {
    collectFor(undefined);
  }
}
