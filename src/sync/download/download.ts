import { makePubSubContext } from '../../base/channel';
import { formatYYYYMMDDTIME } from '../../base/dates';
import { application_name } from '../../base/settings';
import { getlocalstorage, setlocalstorage, storageKeys, storeTogether } from '../../base/storage';
import { GLOBAL_EVENTS } from '../../domain/events';
import { glbPelmorUser, isSignedIn, userText } from '../../domain/user';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { appVersion, connectionType } from '../../platform/device';
import { downloadFiles } from '../../platform/files';
import { type Accepted, acceptedCount } from '../../store/accepted';
import { storeChanges } from '../../store/changes';
import { db } from '../../store/databases';
import { ALL, DB_TABLES, dataSet, type Stage, UNSENT_MOVE } from '../../store/import/dataSets';
import { unsent } from '../../store/import/deviceRows';
import { DIGEST_OF_PAGE } from '../../store/import/digests';
import type { PageJob, ReadPage } from '../../store/import/import';
import { loadCachedData } from '../../store/referenceCache';
import type { MasterTable } from '../../store/schema/masterSchema';
import { NEVER } from '../../store/schema/setUp';
import { rebuildSearchIndex } from '../../store/search/searchIndex';
import { tablo_adi_getir, usesTwins, veri_tablo_adi_nwo } from '../../store/tables';
import { kickPelmorUser } from '../account/account';
import { verial_KULLANICI_YETKILERI } from '../account/userImport';
import { kullanici_hareket_logla } from '../activityLog';
import { lowerSuspendedInvoice } from '../online/riskLimits';
import { postForReply, signed } from '../request';
import { askForbiddenTypes, veri_indirebilir_mi } from './questions';
import { doubtKey, START, sinceKey, sinceOf } from './sinceDates';
import { Stop } from './stop';
import { texts } from './texts';
import { newlyUnread, unreadText } from './unread';

const PAGE = 5000;
const TIMEOUT = 180_000;
/** Milliseconds. The "saving" text is shown only when storing takes longer. */
const NOTICEABLE = 700;

const NO_PROGRESS_YET = { detail: '', share: 0 };

export type Starter = 'user' | 'periodic';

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

function report(change: Partial<DownloadState>): void {
  downloadState = { ...downloadState, ...change };
  onDownloadState.publish(downloadState);
}

type Notes = Record<string, string | number>;

interface Run {
  /** A download of all sets. It can be resumed, and it completes the first download. */
  full: boolean;
  /** Everything from the beginning. */
  anew: boolean;
  /** The remaining sets, the current one first. */
  list: number[];
  /** The next page of the current set, and the server's time at its first page. */
  page: number;
  serverTime: string;
  /** Of the page that was read last. */
  digest: string;
  /** What the server had accepted when the set was asked for. */
  accepted: Accepted;
  /** The pages before it came as last time, and were not stored. */
  skipped: boolean;
  /** Storage values not written yet. */
  notes: Notes;
  forbidden: ReadonlySet<number>;
  total: number;
  failed: number[];
}

/** Downloads data sets and publishes its progress. Only one download runs at a time. */
export async function downloadData(request: DownloadRequest): Promise<DownloadResult> {
  const { veri_tipleri, storeTime, anew = false, starter } = request;
  if (downloadState.running) {
    return { complete: false, failure: ceviriGetir(texts.downloadRunning), begun: false };
  }
  report({ running: true, starter, text: ceviriGetir(words.preparing) });
  const run: Run = {
    full: veri_tipleri.length === 0,
    anew,
    list: [...veri_tipleri],
    page: 0,
    serverTime: '',
    digest: '',
    accepted: { table: '', count: 0 },
    skipped: false,
    notes: {},
    forbidden: new Set(),
    total: 0,
    failed: [],
  };
  let failure = '';
  let unread = '';
  try {
    await islem_basla(run, request);
    while (run.list.length > 0) await veri_indir_nwo(run);
    failure = await veri_indir_kapat(run, storeTime);
    if (starter === 'user') unread = unreadText(await newlyUnread());
  } catch (error) {
    if (!(error instanceof Stop)) console.error(error);
    const { text, detail } =
      error instanceof Stop ? error : new Stop(ceviriGetir(texts.downloadError), String(error));
    if (detail) void kullanici_hareket_logla('VERI_INDIR_HATA', detail);
    const begun = run.total > 0;
    if (begun && isSignedIn()) {
      if (text) run.notes.veri_indir_durum = text;
      for (const [key, value] of Object.entries(run.notes)) setlocalstorage(key, value);
      await loadCachedData();
      void rebuildSearchIndex();
    }
    report({ running: false, text, progress: undefined });
    return { complete: false, failure: text, begun };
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
  await veri_indirebilir_mi(async (question) => {
    if (!confirm) return false;
    report({ progress: undefined });
    const goesOn = await confirm(question);
    if (goesOn) report({ progress: NO_PROGRESS_YET });
    return goesOn;
  });
  await veri_tipleri_duzenle(run);
}

/** Decides which sets are requested, and at which page the first begins. */
async function veri_tipleri_duzenle(run: Run): Promise<void> {
  const { userRefused, body } = await askForbiddenTypes();
  if (userRefused) await signOut();
  if (!body) throw new Stop('Sunucudan cevap alınamadı!', 'İnternet bağlantısı yok.');
  run.forbidden = new Set(body.data.map(Number));
  void kullanici_hareket_logla('VERI_INDIR_BASLA');
  const marked = readMarker('indx');
  if (run.full) {
    // Those before the marker follow: what has changed in them meanwhile may be a right.
    const first = Math.max(ALL.indexOf(marked), 0);
    run.list = [...ALL.slice(first), ...ALL.slice(0, first)];
  }
  run.list = run.list.filter((veri_tipi) => !run.forbidden.has(veri_tipi));
  run.total = run.list.length;
  if (run.anew) await forgetDates(run.list);
  // The stored page number belongs to the marked set. Resume one page earlier: rows deleted on the
  // server since then have moved others up into it.
  if (run.full && run.list[0] === marked) {
    run.page = Math.max(0, readMarker('sayfa') - 1);
    run.serverTime = getlocalstorage('veri_indir_hata_zaman');
    run.accepted = { table: acceptedIn(marked), count: readMarker('kabul') };
    run.skipped = readMarker('ayni') === 1;
  }
}

function reportProgress(run: Run, detail: string): void {
  if (!downloadState.progress) return;
  // The number of pages is unknown, so each page covers a part of what is left of its set.
  const sets = run.total - run.list.length + run.page / (run.page + 1);
  report({ progress: { detail, share: sets / run.total } });
}

/** Signs out a user whom the server no longer accepts, and aborts the download. */
async function signOut(): Promise<never> {
  report({ running: false, text: '', progress: undefined });
  await kickPelmorUser(true);
  throw new Stop();
}

function readMarker(name: 'indx' | 'sayfa' | 'ayni' | 'kabul'): number {
  return Number.parseInt(getlocalstorage(`veri_indir_hata_${name}`), 10) || 0;
}

/** Aborts after a sign-out: markers written now would mislead the next user's download. */
function checkUser(): void {
  if (!isSignedIn()) throw new Stop();
}

const write = (values: Notes) => {
  checkUser();
  return storeChanges({ values });
};

/** Where an interrupted full download resumes, and the server's time at that set's first page. */
const marker = (run: Run, veri_tipi: number, page = 0, serverTime = ''): Notes =>
  run.full
    ? {
        veri_indir_hata: veri_tipi,
        veri_indir_hata_indx: veri_tipi,
        veri_indir_hata_sayfa: page,
        veri_indir_hata_zaman: serverTime,
        veri_indir_hata_ayni: Number(run.skipped),
        veri_indir_hata_kabul: run.accepted.count,
      }
    : {};

/**
 * Some figures that come while documents are unsent are passed over, because they may lack what those
 * have moved. They are requested again until nothing is unsent.
 */
async function clearDoubt(veri_tipi: number): Promise<void> {
  const doubtful = getlocalstorage(doubtKey(veri_tipi));
  if (!doubtful) return;
  const since = sinceOf(veri_tipi) === START ? START : doubtful;
  await write({ [sinceKey(veri_tipi)]: since, [doubtKey(veri_tipi)]: '' });
}

/** The table that an upload changes at the server along with this set. */
const acceptedIn = (veri_tipi: number): string =>
  tablo_adi_getir(dataSet(veri_tipi).figuresOf ?? veri_tipi);

async function acceptedSoFar(veri_tipi: number): Promise<Accepted> {
  const table = acceptedIn(veri_tipi);
  const { sql, args } = acceptedCount(table);
  return { table, count: (await db.row<{ count: number }>(sql, args))?.count ?? 0 };
}

/** The reply is older than what the server has accepted since, and would undo it here. */
class Outdated extends Error {}
const TRIES = 3;

/** Downloads the first set of the list. */
async function veri_indir_nwo(run: Run): Promise<void> {
  const veri_tipi = run.list[0] as number;
  try {
    await downloadSet(run);
    await afterwards[veri_tipi]?.();
  } catch (error) {
    if (error instanceof Stop) throw error;
    // It keeps its old rows and its old date, so the next download asks for it again.
    console.error('A data set was not stored', veri_tipi, error);
    run.failed.push(veri_tipi);
  }
  run.list.shift();
  run.page = 0;
  run.skipped = false;
}

/** Page by page, and from the beginning again when one is outdated. */
async function downloadSet(run: Run, triesLeft = TRIES): Promise<void> {
  const veri_tipi = run.list[0] as number;
  const set = dataSet(veri_tipi);
  if (run.page === 0) {
    if (set.movedHere) await clearDoubt(veri_tipi);
    run.accepted = await acceptedSoFar(veri_tipi);
  }
  const since = run.anew || set.whole ? START : sinceOf(veri_tipi);
  // A set requested from the start date is complete, so it replaces the old rows.
  const stage: Stage | undefined =
    since === START && !set.importer ? (run.full ? 'incoming_full' : 'incoming') : undefined;

  const replies: ArrayBuffer[] = [];
  let last = stage !== undefined && (await skipUnchanged(run, replies));
  try {
    for (; !last; run.page++) {
      const reply = replies[run.page] ?? (await requestPage(run, since));
      const page = await readPage(run, reply, since);
      if (page.user) await verial_KULLANICI_YETKILERI(page.user, () => startOver(run));
      last = page.count < PAGE;
      await storePage(run, page, last, stage);
    }
  } catch (error) {
    if (!(error instanceof Outdated) || triesLeft === 1) throw error;
    run.page = 0;
    return downloadSet(run, triesLeft - 1);
  }
  if (stage) await db.job('dropRetired', undefined).catch(console.error);
}

/**
 * Reads a whole set for as long as its pages are those that the table holds. False: the set has to be
 * stored, and `replies` has the pages that came meanwhile.
 */
async function skipUnchanged(run: Run, replies: ArrayBuffer[]): Promise<boolean> {
  if (run.page > 0 && !run.skipped) return false;
  const table = tablo_adi_getir(run.list[0] as number);
  const known = async () =>
    (await db.row<{ digest: string }>(DIGEST_OF_PAGE, [table, run.page]))?.digest;
  for (; await known(); run.page++) {
    const reply = await requestPage(run, START);
    replies[run.page] = reply;
    const { digest, count } = await readPage(run, reply, START, true);
    // Asked again: the device may have changed the table while the page was on its way.
    if (digest !== (await known())) break;
    run.skipped = true;
    run.notes = notesAfterPage(run, count < PAGE);
    if (count < PAGE) return true;
  }
  run.page = 0;
  run.skipped = false;
  return false;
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

async function requestPage(run: Run, since: string): Promise<ArrayBuffer> {
  checkUser();
  const veri_tipi = run.list[0] as number;
  const name = veri_tablo_adi_nwo(veri_tipi);
  const text = `${name} sayfa:${run.page + 1} veri indiriliyor...`;
  report({ text });
  reportProgress(run, text);
  return fetchPage(veri_tipi, run.page, since).catch(() => {
    throw new Stop(
      ceviriGetir(texts.noServerConnection) + name,
      `Sunucuyla bağlantı kurulamadı: ${name}`,
    );
  });
}

async function readPage(
  run: Run,
  reply: ArrayBuffer,
  since: string,
  digestOnly = false,
): Promise<ReadPage> {
  const veri_tipi = run.list[0] as number;
  const name = veri_tablo_adi_nwo(veri_tipi);
  const previous = run.page > 0 ? run.digest : '';
  const page = await db.job<ReadPage>('readPage', { reply, veri_tipi, digestOnly, previous });
  run.digest = page.digest;
  // Applying the user record would sign a user back in who has signed out meanwhile.
  checkUser();
  if (page.userRefused) await signOut();
  if (page.status !== 1) {
    throw new Stop(ceviriGetir(texts.downloadError) + name, 'Tanımlanamayan bir hata oluştu');
  }
  // A last page that does not tell its time may be no answer: the set is requested anew next time.
  if (run.page === 0 || !page.serverTime) run.serverTime = page.serverTime || START;
  if (run.page === 0) {
    const doubt = doubtKey(veri_tipi);
    if (dataSet(veri_tipi).movedHere && !getlocalstorage(doubt) && (await db.row(UNSENT_MOVE))) {
      run.notes[doubt] = since;
    }
  }
  return page;
}

/** The storage values that are due when the current page is done. */
function notesAfterPage(run: Run, last: boolean): Notes {
  const [veri_tipi, next = 0] = run.list as [number, number?];
  if (!last) return { ...run.notes, ...marker(run, veri_tipi, run.page + 1, run.serverTime) };
  return {
    ...run.notes,
    [sinceKey(veri_tipi)]: sinceAfter(run, veri_tipi),
    // From another date on, an interrupted set has other pages.
    ...(readMarker('indx') === veri_tipi && { veri_indir_hata_sayfa: 0 }),
    ...marker(run, next),
  };
}

/** Figures of rows that another set has failed to bring are lost, so they come again with the rows. */
function sinceAfter({ notes, serverTime }: Run, veri_tipi: number): string {
  const { figuresOf } = dataSet(veri_tipi);
  if (figuresOf === undefined) return serverTime;
  const rowsSince = String(notes[sinceKey(figuresOf)] ?? sinceOf(figuresOf));
  return rowsSince < serverTime ? rowsSince : serverTime;
}

/** Rows that have been replaced lack the figures that come with other sets: these follow, again if need be. */
function figuresAnew(run: Run, veri_tipi: number): Notes {
  const sets = ALL.filter((it) => dataSet(it).figuresOf === veri_tipi);
  const missing = sets.filter((it) => !run.list.includes(it) && !run.forbidden.has(it));
  run.list.push(...missing);
  run.total += missing.length;
  return Object.fromEntries(sets.map((it) => [sinceKey(it), START]));
}

/** Stores a page with the resume marker and the since-date, in one transaction. */
async function storePage(
  run: Run,
  { id, count }: ReadPage,
  last: boolean,
  stage: Stage | undefined,
): Promise<void> {
  checkUser();
  const veri_tipi = run.list[0] as number;
  const text = `${ceviriGetir(texts.savingData)}${veri_tablo_adi_nwo(veri_tipi)} - ${run.page + 1}`;
  report({ text });
  const figures = last && stage && figuresAnew(run, veri_tipi);
  const notes = {
    ...notesAfterPage(run, last),
    ...figures,
    veri_indir_durum: text,
  };
  const table = tablo_adi_getir(veri_tipi);
  // Most sets bring nothing new. Their markers are written with the next page that has rows.
  if (count === 0 && !stage && !unsent(table as MasterTable)) {
    run.notes = notes;
    return;
  }
  const slow = setTimeout(reportProgress, NOTICEABLE, run, text);
  try {
    await storeTogether(notes, async (statements) => {
      const isStored = await db.job<boolean>('storePage', {
        id,
        veri_tipi,
        table,
        ...(stage && { stage }),
        page: run.page,
        last,
        mayBeEmpty: run.anew || dataSet(veri_tipi).whole === true,
        twins: usesTwins(),
        keepBalances: !isFirstDownloadDue(),
        user: {
          kullanici_adi: userText('kullanici_adi'),
          plasiyer_kodu: userText('plasiyer_kodu'),
        },
        accepted: run.accepted,
        statements,
      } satisfies PageJob);
      if (!isStored) throw new Outdated();
    });
    run.notes = {};
  } finally {
    clearTimeout(slow);
  }
}

/**
 * The server sends other rows from now on, so every set is requested from the start date. Where nothing
 * has come yet that is so anyway.
 */
async function startOver(run: Run): Promise<void> {
  if (storageKeys('son_veri_tarihi_').length === 0) return;
  run.full = true;
  run.anew = true;
  run.list = ALL.filter((veri_tipi) => !run.forbidden.has(veri_tipi));
  run.total = run.list.length;
  await forgetDates(run.list);
}

/** What breaks off keeps its aim: the next download brings the rest of these sets from the start date too. */
async function forgetDates(list: readonly number[]): Promise<void> {
  const sets = list.filter((veri_tipi) => tablo_adi_getir(veri_tipi));
  await write({
    ...Object.fromEntries(sets.map((veri_tipi) => [sinceKey(veri_tipi), START])),
    // From there on an interrupted set has other pages.
    veri_indir_hata_sayfa: 0,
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

/** Ends a download that requested every set. Returns the failure text, or empty. */
async function veri_indir_kapat(run: Run, storeTime: boolean): Promise<string> {
  await loadCachedData();
  const failed = run.failed.map((it) => veri_tablo_adi_nwo(it) || it).join(', ');
  const failure = failed && ceviriGetir(texts.notStored) + failed;
  await write({
    ...run.notes,
    ...(run.full && { ...marker(run, -1), firstProcess: 0 }),
    ...(failure && { veri_indir_durum: failure }),
    ...(!failure && storeTime && { son_veri_tarihi: formatYYYYMMDDTIME(new Date()) }),
  });
  void kullanici_hareket_logla(failure ? 'VERI_INDIR_HATA' : 'VERI_INDIR_TAMAM', failure);
  // Part of the download: the first search is to be as fast as the next.
  await rebuildSearchIndex();
  return failure;
}
