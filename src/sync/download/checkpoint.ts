import {
  getlocalstorage,
  removelocalstorage,
  setlocalstorage,
  storeTogether,
} from '../../base/storage';
import { isSignedIn } from '../../domain/user';
import type { Statement } from '../../platform/database';
import { type Accepted, acceptedCount } from '../../store/accepted';
import { notedClock } from '../../store/clock';
import { db } from '../../store/databases';
import { DB_TABLES, dataSet, dataSets, UNSENT_MOVE } from '../../store/import/dataSets';
import type { ReadPage } from '../../store/import/import';
import { masterMark } from '../../store/schema/setUp';
import { tablo_adi_getir } from '../../store/tables';
import { Stop } from './stop';

/*
 * What downloads remember in the storage: since when each set is known, which figures have to come again, and
 * where a download of all sets was interrupted.
 */

/** Asked for from this date, a data set comes complete. */
export const START = '1900-01-01';

/**
 * The storage key of a data set's since-date. Deleted records have their own key: sharing the user
 * record's, they would never be downloaded.
 */
export const sinceKey = (veri_tipi: number): string =>
  `son_veri_tarihi_${veri_tipi === DB_TABLES.SILINEN_KAYITLAR ? 'SILINEN_KAYITLAR' : tablo_adi_getir(veri_tipi)}`;

/** A set's since-date; the start date until the set has arrived completely once. */
export function sinceOf(veri_tipi: number): string {
  const stored = getlocalstorage(sinceKey(veri_tipi));
  return stored && !stored.startsWith(START) ? stored : START;
}

/** Whether the next download brings a set from the start date. */
export const comesWhole = (veri_tipi: number): boolean => sinceOf(veri_tipi) === START;

/** The storage key of the since-date at which figures first arrived while documents were unsent. */
const doubtKey = (veri_tipi: number): string => `${sinceKey(veri_tipi)}_bekleyen`;

type Notes = Record<string, string | number>;

/** With these, the next download asks for the sets from the start date. */
export const fromStart = (sets: readonly number[]): Notes =>
  Object.fromEntries(sets.map((veri_tipi) => [sinceKey(veri_tipi), START]));

/** Stocks and balances. */
export const FIGURES = [...dataSets.values()]
  .filter(({ movedHere }) => movedHere)
  .map(({ type }) => type);

/**
 * Has the next download bring all stocks and balances. Those here are about to get the moves of documents that
 * the server may have counted already, and would not send again for that.
 */
export function askFiguresAnew(): void {
  for (const veri_tipi of FIGURES) removelocalstorage(sinceKey(veri_tipi));
}

export const NO_RESUME = {
  veri_indir_hata_indx: -1,
  veri_indir_hata: -1,
  veri_indir_hata_sayfa: 0,
};

function readMarker(name: 'indx' | 'sayfa' | 'ayni' | 'kabul'): number {
  return Number.parseInt(getlocalstorage(`veri_indir_hata_${name}`), 10) || 0;
}

/**
 * The place at which a download of all sets begins: where the last one was interrupted, unless a set before that
 * has to come complete. Rows that name its cards would not find them.
 */
export const firstPlace = (sets: readonly number[]): number =>
  Math.max(
    sets.findIndex((it) => it === readMarker('indx') || comesWhole(it)),
    0,
  );

/** Aborts after a sign-out: what is noted now would mislead the next user's download. */
export function checkUser(): void {
  if (!isSignedIn()) throw new Stop();
}

/** The table that an upload changes at the server along with this set. */
const acceptedIn = (veri_tipi: number): string =>
  tablo_adi_getir(dataSet(veri_tipi).figuresOf ?? veri_tipi);

async function acceptedSoFar(veri_tipi: number): Promise<Accepted> {
  const table = acceptedIn(veri_tipi);
  const { sql, args } = acceptedCount(table);
  return { table, count: (await db.row<{ count: number }>(sql, args))?.count ?? 0 };
}

export interface Plan {
  /** The sets that are still to come, after the one at work. */
  ahead: number[];
  /** These are all sets: the download can be resumed, and completes the first one. */
  full: boolean;
}

/** How far the current set of a download has come, and what is still to be written of that. */
export class Checkpoint {
  /** The next page. */
  page = 0;
  /** The date since which the set is asked for. */
  since = START;
  /** What the server had accepted when the set was asked for. */
  accepted: Accepted = { table: '', count: 0 };
  /** The pages before this one came as last time, and were not stored. */
  skipped = false;
  /** Of the page that was read last. */
  digest = '';
  /** The server's time at the first page. */
  private serverTime = '';
  /** Values that are written with the next page. */
  private due: Notes = {};

  /** Goes on with a set if it is the one that was interrupted. From another date on it has other pages. */
  resume(veri_tipi: number): void {
    if (readMarker('indx') !== veri_tipi) return;
    if (getlocalstorage('veri_indir_hata_tarih') !== getlocalstorage(sinceKey(veri_tipi))) return;
    if (getlocalstorage('veri_indir_hata_sema') !== masterMark()) return;
    // One page earlier: rows deleted on the server since then have moved others up into it.
    this.page = Math.max(0, readMarker('sayfa') - 1);
    this.serverTime = getlocalstorage('veri_indir_hata_zaman');
    this.accepted = { table: acceptedIn(veri_tipi), count: readMarker('kabul') };
    this.skipped = readMarker('ayni') === 1;
  }

  /** Before the first request for a set, and before each attempt to get it from its first page. */
  async begin(veri_tipi: number, anew: boolean): Promise<void> {
    const { movedHere, whole } = dataSet(veri_tipi);
    if (this.page === 0) {
      if (movedHere) await this.clearDoubt(veri_tipi);
      this.accepted = await acceptedSoFar(veri_tipi);
    }
    this.since = anew || whole ? START : sinceOf(veri_tipi);
  }

  /**
   * Some figures that come while documents are unsent are passed over, because they may lack what those
   * have moved. They are requested again until nothing is unsent.
   */
  private async clearDoubt(veri_tipi: number): Promise<void> {
    const doubtful = getlocalstorage(doubtKey(veri_tipi));
    if (!doubtful) return;
    await this.write({
      ...(!comesWhole(veri_tipi) && { [sinceKey(veri_tipi)]: doubtful }),
      [doubtKey(veri_tipi)]: '',
    });
  }

  /** When a page of the set has been read. */
  async noteReply(veri_tipi: number, { serverTime, digest }: ReadPage): Promise<void> {
    this.digest = digest;
    if (this.page === 0 && serverTime) this.writeLater(notedClock(serverTime));
    // A last page that does not tell its time may be no answer: the set is requested anew next time.
    if (this.page === 0 || !serverTime) this.serverTime = serverTime || START;
    if (this.page > 0 || !dataSet(veri_tipi).movedHere) return;
    const doubt = doubtKey(veri_tipi);
    if (!getlocalstorage(doubt) && (await db.row(UNSENT_MOVE))) this.due[doubt] = this.since;
  }

  /** What is to be remembered once the current page is done. */
  afterPage(veri_tipi: number, { ahead: [next = 0], full }: Plan, last: boolean): Notes {
    if (!last) return full ? this.marker(veri_tipi, this.page + 1, this.serverTime) : {};
    return {
      [sinceKey(veri_tipi)]: this.sinceAfter(veri_tipi),
      ...(full && this.marker(next, 0, '')),
    };
  }

  /** Where the next download of all sets goes on if this one is interrupted. */
  private marker(veri_tipi: number, page: number, serverTime: string): Notes {
    return {
      veri_indir_hata: veri_tipi,
      veri_indir_hata_indx: veri_tipi,
      veri_indir_hata_sayfa: page,
      veri_indir_hata_tarih: getlocalstorage(sinceKey(veri_tipi)),
      veri_indir_hata_zaman: serverTime,
      veri_indir_hata_sema: masterMark(),
      veri_indir_hata_ayni: Number(this.skipped),
      veri_indir_hata_kabul: this.accepted.count,
    };
  }

  /** Figures of rows that another set has failed to bring are lost, so they come again with the rows. */
  private sinceAfter(veri_tipi: number): string {
    const { figuresOf } = dataSet(veri_tipi);
    if (figuresOf === undefined) return this.serverTime;
    const rowsSince = String(this.due[sinceKey(figuresOf)] ?? sinceOf(figuresOf));
    if (rowsSince < this.serverTime) return rowsSince;
    return this.serverTime;
  }

  /** The next page is the first: of the next set, or of this one once more. */
  rewind(): void {
    this.page = 0;
    this.skipped = false;
    this.digest = '';
  }

  /** Leaves values to be written with the next ones. */
  writeLater(values: Notes): void {
    Object.assign(this.due, values);
  }

  /** Writes these values and all that is due, in one transaction with whatever else `commit` stores. */
  async write(
    values: Notes,
    commit: (statements: Statement[]) => Promise<unknown> = (statements) => db.batch(statements),
  ): Promise<void> {
    checkUser();
    await storeTogether({ ...this.due, ...values }, commit);
    this.due = {};
  }

  /** For a download that breaks off, perhaps because the device is full: until a restart they count anyway. */
  writeSeparately(values: Notes): void {
    for (const [key, value] of Object.entries({ ...this.due, ...values })) {
      setlocalstorage(key, value);
    }
  }
}
