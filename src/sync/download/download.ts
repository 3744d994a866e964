import { makePubSubContext } from '../../base/channel';
import { formatYYYYMMDDTIME } from '../../base/dates';
import { application_name } from '../../base/settings';
import { getlocalstorage, storageKeys } from '../../base/storage';
import { GLOBAL_EVENTS } from '../../domain/events';
import { glbPelmorUser, isSignedIn, userText } from '../../domain/user';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { isDeviceFull } from '../../platform/database';
import { appVersion, connectionType } from '../../platform/device';
import { downloadFiles } from '../../platform/files';
import { whileRecoding } from '../../store/cards/following';
import type { Recoded } from '../../store/cards/recoding';
import {
  type RegisterName,
  registerNames,
  registerOf,
  registers,
} from '../../store/cards/registers';
import { db } from '../../store/databases';
import { unansweredTypes } from '../../store/documents/sendQueue';
import { ALL, DB_TABLES, dataSet, nextOf, type Stage } from '../../store/import/dataSets';
import { DIGEST_OF_PAGE } from '../../store/import/digests';
import type { ReadPage } from '../../store/import/import';
import { unsent } from '../../store/import/unsentRows';
import { type ChangeQueue, giveBackFailed, sendable } from '../../store/queues/queue';
import { newCardsIn } from '../../store/queues/queues';
import { loadCachedData } from '../../store/referenceCache';
import { type MasterTable, masterTables } from '../../store/schema/masterSchema';
import { NEVER } from '../../store/schema/setUp';
import { rebuildSearchIndex } from '../../store/search/searchIndex';
import { fillsTwins, tablo_adi_getir, veri_tablo_adi_nwo } from '../../store/tables';
import { kickPelmorUser } from '../account/account';
import { verial_KULLANICI_YETKILERI } from '../account/userImport';
import { kullanici_hareket_logla } from '../activityLog';
import { lowerSuspendedInvoice } from '../online/riskLimits';
import { postForReply, signed } from '../request';
import { sendUnanswered } from '../upload/documentUpload';
import { sendWaiting, type Which } from '../upload/queueUpload';
import { Changeover, hasChangeover, nextSystem } from './changeover';
import {
  Checkpoint,
  checkUser,
  comesWhole,
  FIGURES,
  firstPlace,
  fromStart,
  NO_RESUME,
  type Plan,
  START,
  sinceKey,
  sinceOf,
} from './checkpoint';
import { askForbiddenTypes, veri_indirebilir_mi } from './questions';
import { Stop } from './stop';
import { texts } from './texts';
import { newlyUnread, unreadText } from './unread';

const PAGE = 5000;
const TIMEOUT = 180_000;
/** Milliseconds. The "saving" text is shown only when storing takes longer. */
const NOTICEABLE = 700;

const NO_PROGRESS_YET = { detail: '', share: 0 };

/** Who wants a download: a person, the clock, or the terminal itself for what it is about to do. */
export type Starter = 'user' | 'periodic' | 'work';

export interface DownloadRequest {
  /** In this order. Empty: all sets, from where the last full download stopped. */
  veri_tipleri: readonly number[];
  /** A complete download sets the time of the last download. */
  storeTime: boolean;
  /** Ignores the since-dates. */
  anew?: boolean;
  starter: Starter;
  /** Asks whether to go on while the back office is still booking documents. Absent: no. */
  confirm?: (question: string) => Promise<boolean>;
  /** Sends the new cards of a queue, where whoever starts it sends them too. */
  sendCards?: (queue: ChangeQueue, which: Which) => Promise<unknown>;
}

export interface DownloadResult {
  complete: boolean;
  /** For the user. Empty when it succeeded, was cancelled, or ended in a sign-out. */
  failure: string;
  /** False: it was refused before any data set was requested. */
  begun: boolean;
  /** For the user: values that it brought and that can't be used. */
  unread?: string;
}

export interface DownloadState {
  readonly running: boolean;
  /** Who asked for it. */
  readonly starter: Starter;
  /** The current step; after the end, the failure if there was one. */
  readonly text: string;
  /** Set while the user has to wait for the download. `share` runs from 0 to 1. */
  readonly progress?: { detail: string; share: number } | undefined;
}

export let downloadState: DownloadState = { running: false, starter: 'user', text: '' };
/** Every change of `downloadState`. */
export const onDownloadState = makePubSubContext<DownloadState>();

/** Resolves when no download runs. */
export const downloadEnded = (): Promise<void> =>
  new Promise((resolve) => {
    if (!downloadState.running) return resolve();
    const ended = new AbortController();
    onDownloadState.subscribe(({ running }) => {
      if (running) return;
      ended.abort();
      resolve();
    }, ended.signal);
  });

/** From a sign-in until a full download has ended. */
export const isFirstDownloadDue = (): boolean => getlocalstorage('firstProcess') === '1';

/** The first full download has ended without room for all: the user works with the rest, and the next start asks again. */
const LACKS_ROOM = '2';
export const lacksFirstData = (): boolean => getlocalstorage('firstProcess') === LACKS_ROOM;

function report(change: Partial<DownloadState>): void {
  downloadState = { ...downloadState, ...change };
  onDownloadState.publish(downloadState);
}

interface Run extends Plan {
  /** Everything from the beginning. */
  anew: boolean;
  forbidden: ReadonlySet<number>;
  total: number;
  /** The sets that were not stored, and why. */
  failed: Map<number, unknown>;
  /** Nobody has picked these sets: what new rows need comes along. */
  isUnasked: boolean;
  checkpoint: Checkpoint;
  /** It brings figures, and nobody can tell whether they have some documents of this device. */
  isDoubtful?: boolean;
  /** The company has changed its accounting system. */
  changeover?: Changeover | undefined;
  sendCards(queue: ChangeQueue, which: Which): Promise<unknown>;
}

/** Downloads data sets and publishes its progress. Only one download runs at a time. */
export async function downloadData(request: DownloadRequest): Promise<DownloadResult> {
  const { veri_tipleri, storeTime, anew = false, starter } = request;
  const { sendCards = (queue, which) => sendWaiting(queue, which, true) } = request;
  if (downloadState.running) {
    return { complete: false, failure: ceviriGetir(texts.downloadRunning), begun: false };
  }
  report({ running: true, starter, text: ceviriGetir(words.preparing) });
  const run: Run = {
    full: veri_tipleri.length === 0,
    anew,
    ahead: [...veri_tipleri],
    forbidden: new Set(),
    total: 0,
    failed: new Map(),
    checkpoint: new Checkpoint(),
    isUnasked: starter === 'work',
    sendCards,
  };
  let failure = '';
  let unread = '';
  try {
    await islem_basla(run, request);
    for (const part of [cardsBefore(run), run]) await downloadSets(part);
    if (run.isDoubtful && !(await hasUnanswered())) await repeatFigures(run);
    failure = await veri_indir_kapat(run, storeTime);
    if (starter === 'user') unread = unreadText(await newlyUnread());
  } catch (error) {
    if (!(error instanceof Stop)) console.error(error);
    const reason = isDeviceFull(error) ? words.deviceFull : texts.downloadError;
    const { text, detail } =
      error instanceof Stop ? error : new Stop(ceviriGetir(reason), String(error));
    if (detail) void kullanici_hareket_logla('VERI_INDIR_HATA', detail);
    const begun = run.total > 0;
    if (begun && isSignedIn()) {
      run.checkpoint.writeSeparately(text ? { veri_indir_durum: text } : {});
      await loadCachedData();
      void rebuildSearchIndex();
    }
    report({ running: false, text, progress: undefined });
    return { complete: false, failure: text, begun };
  } finally {
    run.changeover?.pause();
  }
  report({ running: false, text: failure, progress: undefined });
  GLOBAL_EVENTS.onDownloadComplete.publish({});
  if (unread) {
    console.warn(unread);
    void kullanici_hareket_logla('VERI_INDIR_OKUNAMAYAN', unread);
  }
  return { complete: failure === '', failure, begun: true, unread };
}

/** Checks whether the download may run, and prepares it. */
async function islem_basla(run: Run, { starter, confirm }: DownloadRequest): Promise<void> {
  if (connectionType() === 'none') {
    throw new Stop(ceviriGetir(words.noInternet), 'İnternet bağlantısı yok.');
  }
  const watched = starter === 'user' || getlocalstorage('son_veri_tarihi') === NEVER;
  if (watched) report({ progress: NO_PROGRESS_YET });
  if (starter !== 'work') {
    await veri_indirebilir_mi(async (question) => {
      if (!confirm) return false;
      report({ progress: undefined });
      const goesOn = await confirm(question);
      if (goesOn) report({ progress: NO_PROGRESS_YET });
      return goesOn;
    });
  }
  await veri_tipleri_duzenle(run);
  const figures = FIGURES.filter((it) => run.ahead.includes(it));
  if (figures.length > 0 && (await hasUnanswered())) run.isDoubtful = figures.some(comesWhole);
}

/** Whether documents are left without an answer, though they have just gone up again. */
async function hasUnanswered(): Promise<boolean> {
  await sendUnanswered();
  return (await unansweredTypes()).length > 0;
}

/** The server has said by now what it has. */
async function repeatFigures(run: Run): Promise<void> {
  run.ahead = FIGURES.filter((veri_tipi) => !run.forbidden.has(veri_tipi));
  run.total += run.ahead.length;
  await forgetDates(run, run.ahead);
  await downloadSets(run);
}

/** Decides which sets are requested, and at which page the first begins. */
async function veri_tipleri_duzenle(run: Run): Promise<void> {
  const { userRefused, body } = await askForbiddenTypes();
  if (userRefused) await signOut();
  if (!body) throw new Stop('Sunucudan cevap alınamadı!', 'İnternet bağlantısı yok.');
  run.forbidden = new Set(body.data.map(Number));
  void kullanici_hareket_logla('VERI_INDIR_BASLA');
  const allowed = (sets: readonly number[]) => sets.filter((it) => !run.forbidden.has(it));
  run.ahead = allowed(run.full ? ALL : run.ahead);
  // Those before it follow: what has changed in them meanwhile may be a right.
  if (run.full) run.ahead.push(...run.ahead.splice(0, firstPlace(run.ahead)));
  if (hasChangeover() || (await comesFromElsewhere(run))) {
    run.full = true;
    run.ahead = allowed(ALL);
  }
  run.total = run.ahead.length;
  if (run.anew) await forgetDates(run, run.ahead);
  if (run.full) run.checkpoint.resume(run.ahead[0] as number);
}

/**
 * Brings the cards that sets name before these: a code may have gone from one card to another, and only their rows
 * tell the two apart.
 */
function cardsBefore(run: Run): Run {
  const { ahead, forbidden } = run;
  const names = (veri_tipi: number, columns: readonly string[]) => {
    const table = tablo_adi_getir(dataSet(veri_tipi).figuresOf ?? veri_tipi) as MasterTable;
    return columns.some((column) => column in (masterTables[table] ?? {}));
  };
  const cards = registerNames
    .map((name) => ({ set: DB_TABLES[registers[name].table], columns: registers[name].members }))
    .filter(({ set, columns }) => {
      const first = ahead.findIndex((veri_tipi) => veri_tipi !== set && names(veri_tipi, columns));
      const isLate = first >= 0 && !ahead.slice(0, first).includes(set);
      return isLate && !forbidden.has(set) && sinceOf(set) !== START;
    })
    .map(({ set }) => set);
  const own = { anew: false, full: false, total: cards.length, checkpoint: new Checkpoint() };
  // What they need comes along, unless it is next or comes whole: what was interrupted would begin again.
  const others = ahead.filter((veri_tipi, place) => place === 0 || comesWhole(veri_tipi));
  const notAlong = new Set([...forbidden, ...others]);
  return { ...run, ...own, isUnasked: true, ahead: cards, forbidden: notAlong };
}

/**
 * Whether the company has changed its accounting system, where the user's record doesn't come first and tell so:
 * the other rows would get among those of the present one.
 */
async function comesFromElsewhere({ ahead }: Run): Promise<boolean> {
  const veri_tipi = DB_TABLES.KULLANICI_YETKILERI;
  if (ahead[0] === veri_tipi || isFirstDownloadDue()) return false;
  try {
    const reply = await fetchPage(veri_tipi, 0, getlocalstorage(sinceKey(veri_tipi)) || START);
    const { user } = await db.job('readPage', { reply, veri_tipi });
    return (await nextSystem(user)) !== undefined;
  } catch {
    // Then the first set fails too, and says why.
    return false;
  }
}

/** What breaks off keeps its aim: the next download brings the rest of these sets from the start date too. */
async function forgetDates({ checkpoint }: Run, sets: readonly number[]): Promise<void> {
  await checkpoint.write(fromStart(sets.filter((veri_tipi) => tablo_adi_getir(veri_tipi))));
}

function reportProgress(run: Run, detail: string): void {
  if (!downloadState.progress) return;
  // The number of pages is unknown, so each page covers a part of what is left of its set.
  const left = run.ahead.length + 1 / (run.checkpoint.page + 1);
  report({ progress: { detail, share: 1 - left / run.total } });
}

/** Signs out a user whom the server no longer accepts, and aborts the download. */
async function signOut(): Promise<never> {
  report({ running: false, text: '', progress: undefined });
  await kickPelmorUser(true);
  throw new Stop();
}

/** What the server says next comes first: the reply may be older than what it has accepted since. */
class Outdated extends Error {}
const TRIES = 3;

/** Downloads all that is ahead. What comes may change that, but never the set at work. */
async function downloadSets(run: Run): Promise<void> {
  for (let next = run.ahead.shift(); next !== undefined; next = run.ahead.shift()) {
    await veri_indir_nwo(run, next);
    run.checkpoint.rewind();
    if (run.changeover && run.ahead.length === 0) await endChangeover(run, run.changeover);
  }
}

async function veri_indir_nwo(run: Run, veri_tipi: number): Promise<void> {
  try {
    const register = registerOf(tablo_adi_getir(veri_tipi));
    // Another accounting system can't read what waits before that has its ids.
    await (register && !run.changeover
      ? downloadCards(run, veri_tipi, register)
      : downloadSet(run, veri_tipi));
    await afterwards[veri_tipi]?.();
  } catch (error) {
    if (error instanceof Stop) throw error;
    // It keeps its old rows and its old date, so the next download asks for it again.
    console.error('A data set was not stored', veri_tipi, error);
    if (run.changeover) {
      throw new Stop(ceviriGetir(texts.notStored) + veri_tablo_adi_nwo(veri_tipi), String(error));
    }
    run.failed.set(veri_tipi, error);
  }
}

/** Follow-up work after a set is stored. */
const afterwards: Readonly<Record<number, () => Promise<void>>> = {
  [DB_TABLES.CARI_HESAP_TEMINATLARI]: lowerSuspendedInvoice,
  [DB_TABLES.FIYATGOR_MEDIA]: async () => {
    const files = await db.rows<{ Path: string }>('SELECT Path FROM FIYATGOR_MEDIA');
    // They may be big: nobody waits for them.
    void downloadFiles(
      `${application_name}/MEDIA`,
      files.map(({ Path }) => Path),
    ).catch(console.error);
  },
};

function stageOf({ full, changeover }: Run, veri_tipi: number): Stage | undefined {
  if (dataSet(veri_tipi).importer) return undefined;
  if (changeover) return nextOf(tablo_adi_getir(veri_tipi) as MasterTable);
  return full ? 'incoming_full' : 'incoming';
}

/**
 * Only the server knows whose a code is: new cards that it may have go up again before those of the same kind come
 * down, and what never went up goes after them. Another device of the same user may have given its code to another
 * card, and it would be taken for that.
 */
async function downloadCards(run: Run, veri_tipi: number, register: RegisterName): Promise<void> {
  const queue = newCardsIn[register];
  // After a restore, cards of the server are missing here: the next download sends what never went up.
  const goOnlyTried = comesWhole(veri_tipi);
  await run.sendCards(queue, 'tried');
  await downloadSet(run, veri_tipi);
  if (!goOnlyTried && (await sendable(db, queue)).untried.length > 0) {
    await run.sendCards(queue, 'untried');
    run.checkpoint.rewind();
    await downloadSet(run, veri_tipi);
  }
  await giveBackFailed(queue);
}

const noConnection = (veri_tipi: number): Stop => {
  const name = veri_tablo_adi_nwo(veri_tipi);
  return new Stop(
    ceviriGetir(texts.noServerConnection) + name,
    `Sunucuyla bağlantı kurulamadı: ${name}`,
  );
};

/** Page by page, and from the beginning again when one is outdated. */
async function downloadSet(run: Run, veri_tipi: number, triesLeft = TRIES): Promise<void> {
  const { checkpoint } = run;
  await checkpoint.begin(veri_tipi, run.anew);
  // A set requested from the start date is complete, so it replaces the old rows.
  const stage = checkpoint.since === START ? stageOf(run, veri_tipi) : undefined;

  const replies: ArrayBuffer[] = [];
  let last =
    stage !== undefined && !run.changeover && (await skipUnchanged(run, veri_tipi, replies));
  try {
    for (; !last; checkpoint.page++) {
      const reply = replies[checkpoint.page] ?? (await requestPage(run, veri_tipi));
      const page = await readPage(run, veri_tipi, reply);
      if (page.user && !(await beginsChangeover(run, page.user))) {
        await verial_KULLANICI_YETKILERI(page.user, () => startOver(run, veri_tipi));
      }
      last = page.count < PAGE;
      await storePage(run, veri_tipi, page, last, stage);
    }
  } catch (error) {
    if (!(error instanceof Outdated) || triesLeft === 1) throw error;
    checkpoint.rewind();
    const register = registerOf(tablo_adi_getir(veri_tipi));
    if (register && !run.changeover) await sendWaiting(newCardsIn[register], 'tried', true);
    return downloadSet(run, veri_tipi, triesLeft - 1);
  }
  if (stage) await db.job('dropRetired').catch(console.error);
}

/**
 * Reads a whole set for as long as its pages are those that the table holds. False: the set has to be
 * stored, and `replies` has the pages that came meanwhile.
 */
async function skipUnchanged(
  run: Run,
  veri_tipi: number,
  replies: ArrayBuffer[],
): Promise<boolean> {
  const { checkpoint } = run;
  if (checkpoint.page > 0 && !checkpoint.skipped) return false;
  const table = tablo_adi_getir(veri_tipi);
  const known = async () =>
    (await db.row<{ digest: string }>(DIGEST_OF_PAGE, [table, checkpoint.page]))?.digest;
  for (; await known(); checkpoint.page++) {
    const reply = await requestPage(run, veri_tipi);
    replies[checkpoint.page] = reply;
    const { digest, count } = await readPage(run, veri_tipi, reply, true);
    // Asked again: the device may have changed the table while the page was on its way.
    if (digest !== (await known())) break;
    checkpoint.skipped = true;
    checkpoint.writeLater(checkpoint.afterPage(veri_tipi, run, count < PAGE));
    if (count < PAGE) return true;
  }
  checkpoint.rewind();
  return false;
}

async function requestPage(run: Run, veri_tipi: number): Promise<ArrayBuffer> {
  checkUser();
  const name = veri_tablo_adi_nwo(veri_tipi);
  const text = `${name} sayfa:${run.checkpoint.page + 1} veri indiriliyor...`;
  report({ text });
  reportProgress(run, text);
  return fetchPage(veri_tipi, run.checkpoint.page, run.checkpoint.since).catch(() => {
    throw noConnection(veri_tipi);
  });
}

/** A page of a data set, as the reply came. */
export const fetchPage = (
  veri_tipi: number,
  sayfa_no: number,
  son_veri_tarihi: string,
  timeout = TIMEOUT,
): Promise<ArrayBuffer> => {
  const veri_indir_dto = {
    ...signed({ veri_tipi, sayfa_no, son_veri_tarihi }),
    app_version: appVersion,
    terminal_uuid: glbPelmorUser.deviceUuid,
    engelli_veri_tipleri: glbPelmorUser.engelli_veri_tipleri,
  };
  return postForReply('pelmor_veri_indir', { veri_indir_dto }, { timeout });
};

async function readPage(
  run: Run,
  veri_tipi: number,
  reply: ArrayBuffer,
  digestOnly = false,
): Promise<ReadPage> {
  const name = veri_tablo_adi_nwo(veri_tipi);
  const previous = run.checkpoint.digest;
  const page = await db.job('readPage', { reply, veri_tipi, digestOnly, previous });
  // Applying the user record would sign a user back in who has signed out meanwhile.
  checkUser();
  if (page.userRefused) await signOut();
  if (page.status !== 1) {
    throw new Stop(ceviriGetir(texts.downloadError) + name, 'Tanımlanamayan bir hata oluştu');
  }
  await run.checkpoint.noteReply(veri_tipi, page);
  return page;
}

/**
 * The server sends other rows from now on, so every set is requested from the start date. Where nothing
 * has come yet that is so anyway.
 */
async function startOver(run: Run, veri_tipi: number): Promise<void> {
  if (storageKeys('son_veri_tarihi_').length === 0) return;
  run.full = true;
  run.anew = true;
  const sets = ALL.filter((it) => !run.forbidden.has(it));
  run.ahead = sets.filter((it) => it !== veri_tipi);
  run.total = sets.length;
  await forgetDates(run, sets);
}

/** Whether the user's record comes from another accounting system, whose data are all collected then. */
async function beginsChangeover(
  run: Run,
  user: readonly Record<string, unknown>[],
): Promise<boolean> {
  const changeover = await Changeover.begin(user);
  if (!changeover) return false;
  run.changeover = changeover;
  run.full = true;
  run.anew = true;
  const sets = collectedSets(run);
  const isFigures = (veri_tipi: number) => FIGURES.includes(veri_tipi);
  run.ahead = [
    ...sets.filter((it) => !isFigures(it) && !changeover.has(it)),
    // Documents may have gone up since they were collected.
    ...sets.filter(isFigures),
  ];
  run.total = 1 + run.ahead.length;
  return true;
}

const collectedSets = ({ forbidden }: Run): number[] =>
  ALL.filter((veri_tipi) => !forbidden.has(veri_tipi) && !dataSet(veri_tipi).importer);

async function endChangeover(run: Run, changeover: Changeover): Promise<void> {
  await changeover.end(run.checkpoint, collectedSets(run));
  run.changeover = undefined;
  await loadCachedData();
  // These change rows that are in place.
  run.ahead = ALL.filter((it) => it > 0 && !run.forbidden.has(it) && dataSet(it).importer);
}

/** Stores a page with the resume marker and the since-date, in one transaction. */
async function storePage(
  run: Run,
  veri_tipi: number,
  { id, count }: ReadPage,
  last: boolean,
  stage: Stage | undefined,
): Promise<void> {
  checkUser();
  const { checkpoint } = run;
  if (count > 0 && run.isUnasked && !run.changeover) {
    alsoBring(run, dataSet(veri_tipi).needs ?? []);
  }
  const text = `${ceviriGetir(texts.savingData)}${veri_tablo_adi_nwo(veri_tipi)} - ${checkpoint.page + 1}`;
  report({ text });
  const values = {
    ...(run.changeover?.afterPage(veri_tipi, checkpoint, last) ?? {
      ...checkpoint.afterPage(veri_tipi, run, last),
      ...(last && stage && figuresAnew(run, veri_tipi)),
    }),
    veri_indir_durum: text,
  };
  const table = tablo_adi_getir(veri_tipi);
  // Most sets bring nothing new. Their markers are written with the next page that has rows.
  if (count === 0 && !stage && !unsent(table as MasterTable)) return checkpoint.writeLater(values);
  const slow = setTimeout(reportProgress, NOTICEABLE, run, text);
  try {
    await whileRecoding(async () => {
      let recoded: Recoded[] | undefined;
      await checkpoint.write(values, async (statements) => {
        recoded = await db.job('storePage', {
          id,
          veri_tipi,
          table,
          ...(stage && { stage }),
          page: checkpoint.page,
          last,
          collects: run.changeover !== undefined,
          mayBeEmpty: run.anew || dataSet(veri_tipi).whole === true,
          twins: fillsTwins(),
          isFirst: isFirstDownloadDue(),
          user: {
            kullanici_adi: userText('kullanici_adi'),
            plasiyer_kodu: userText('plasiyer_kodu'),
          },
          accepted: checkpoint.accepted,
          statements,
        });
        if (!recoded) throw new Outdated();
      });
      return recoded ?? [];
    });
  } finally {
    clearTimeout(slow);
  }
}

/** Has these sets follow, again if need be. */
function alsoBring(run: Run, sets: readonly number[]): void {
  const missing = sets.filter((it) => !run.ahead.includes(it) && !run.forbidden.has(it));
  run.ahead.push(...missing);
  run.total += missing.length;
}

/** Rows that have been replaced lack the figures that come with other sets. */
function figuresAnew(run: Run, veri_tipi: number) {
  const sets = ALL.filter((it) => dataSet(it).figuresOf === veri_tipi);
  alsoBring(run, sets);
  return Object.fromEntries(sets.map((it) => [sinceKey(it), START]));
}

/** Ends a download that requested every set. Returns the failure text, or empty. */
async function veri_indir_kapat(run: Run, storeTime: boolean): Promise<string> {
  await loadCachedData();
  const failed = [...run.failed.keys()].map((it) => veri_tablo_adi_nwo(it) || it).join(', ');
  const notStored = failed && ceviriGetir(texts.notStored) + failed;
  const isFull = [...run.failed.values()].some(isDeviceFull);
  const failure = isFull ? ceviriGetir(words.deviceFull) : notStored;
  const isLacking = isFull && (isFirstDownloadDue() || lacksFirstData());
  await run.checkpoint.write({
    ...(run.full && { ...NO_RESUME, firstProcess: isLacking ? LACKS_ROOM : 0 }),
    ...(failure && { veri_indir_durum: failure }),
    ...(!failure && storeTime && { son_veri_tarihi: formatYYYYMMDDTIME(new Date()) }),
  });
  void kullanici_hareket_logla(failure ? 'VERI_INDIR_HATA' : 'VERI_INDIR_TAMAM', failure);
  // Part of the download: the first search is to be as fast as the next.
  await rebuildSearchIndex();
  return failure;
}
