import { formatYYYYMMDDTIME } from '../common/dates';
import { askConfirm, showAlert } from '../common/dialogs';
import { DB_TABLES } from '../common/enums';
import { GLOBAL_EVENTS, makePubSubContext } from '../common/events';
import { openProgress, type ProgressDialog } from '../common/progress';
import { getlocalstorage, setlocalstorage, storeTogether } from '../common/storage';
import { glbPelmorUser, isSignedIn, userNumber } from '../common/user';
import { ceviriGetir, languages, type TextKey } from '../languages';
import { connectionType } from '../platform/device';
import { db } from '../store/databases';
import { dataSet, type Stage } from '../store/dataSets';
import type { CompleteJob, PageJob, StoredPage } from '../store/import';
import { loadCachedData } from '../store/referenceCache';
import { rebuildSearchIndex } from '../store/searchIndex';
import { tablo_adi_getir } from '../store/tables';
import { kickPelmorUser } from './account';
import { kullanici_hareket_logla } from './activityLog';
import { PelmorAPI } from './api';
import { identity, isRecord, parsePayload, postForReplyText } from './request';
import { lowerSuspendedInvoice } from './riskLimits';
import { verial_KULLANICI_YETKILERI } from './userImport';

/** Numbers of the data sets that make up a full download. */
const ALL = Array.from({ length: 46 }, (_, veri_tipi) => veri_tipi);
const DELETED_ROWS = 21;
const PAGE = 5000;
const TIMEOUT = 180_000;

const START = '1900-01-01';
const NEVER = '1900-01-01 00:00:01';

export type Starter = 'user' | 'periodic';

export interface DownloadState {
  readonly running: boolean;
  /** Who asked for it. */
  readonly starter: Starter;
  /** What is being done; after the end, what went wrong. */
  readonly text: string;
}

export let downloadState: DownloadState = { running: false, starter: 'user', text: '' };
/** Every change of `downloadState`. */
export const onDownloadState = makePubSubContext<DownloadState>();

function report(change: Partial<DownloadState>): void {
  downloadState = { ...downloadState, ...change };
  onDownloadState.publish(undefined, downloadState);
}

/** Name of a data set as the user reads it; the empty text for a number without one. */
export function veri_tablo_adi_nwo(veri_tipi: number): string {
  const key = `dataSet${veri_tipi}`;
  return key in languages ? ceviriGetir(key as TextKey) : '';
}

/**
 * Where the date stands from which a data set is asked for. Deleted records have one of their own:
 * with that of the user record they would never be told of.
 */
export const sinceKey = (veri_tipi: number): string =>
  `son_veri_tarihi_${veri_tipi === DELETED_ROWS ? 'SILINEN_KAYITLAR' : tablo_adi_getir(veri_tipi)}`;

/** Ends a download. */
class Stop extends Error {
  constructor(
    /** For the user; without one there is nothing to say any more. */
    readonly text = '',
    readonly detail = '',
  ) {
    super(detail || text);
  }
}

interface Run {
  /** All data sets: it can be continued, and a first download ends with it. */
  full: boolean;
  /** Everything from the beginning. */
  anew: boolean;
  /** Still to come, the one under way first. */
  list: number[];
  forbidden: ReadonlySet<number>;
  total: number;
  failed: number[];
  dialog: ProgressDialog | undefined;
}

/**
 * Downloads data sets, in the order given; none given: all, from where the last full download stopped.
 * Tells whether everything has arrived. What failed is said to a user who asked for it; a periodic
 * download leaves it in the state. While one runs no other starts.
 */
export async function btn_veri_indir_nwo(
  veri_tipleri: readonly number[],
  storeTime: boolean,
  anew = false,
  starter: Starter = 'user',
): Promise<boolean> {
  const tell = (text: string, title?: string) => {
    if (starter === 'user' && text) void showAlert(text, title);
  };
  if (downloadState.running) {
    tell(ceviriGetir('downloadRunning'));
    return false;
  }
  report({ running: true, starter, text: ceviriGetir('preparing') });
  const run: Run = {
    full: veri_tipleri.length === 0,
    anew,
    list: [...veri_tipleri],
    forbidden: new Set(),
    total: 0,
    failed: [],
    dialog: undefined,
  };
  let failure = '';
  try {
    await begin(run, starter);
    while (run.list.length > 0) await downloadSet(run);
    failure = await finish(run, storeTime);
  } catch (error) {
    if (!(error instanceof Stop)) console.error(error);
    const { text, detail } =
      error instanceof Stop ? error : new Stop(ceviriGetir('downloadError'), String(error));
    failure = text;
    if (text && run.total > 0) setlocalstorage('veri_indir_durum', text);
    if (detail) void kullanici_hareket_logla('VERI_INDIR_HATA', detail);
    run.dialog?.close();
    report({ running: false, text });
    tell(text, ceviriGetir('error'));
    return false;
  }
  run.dialog?.close();
  report({ running: false, text: failure });
  tell(failure, ceviriGetir('error'));
  GLOBAL_EVENTS.onDownloadComplete.publish(undefined, {});
  return failure === '';
}

/** Settles whether the download may run, and what it brings. */
async function begin(run: Run, starter: Starter): Promise<void> {
  if (connectionType() === 'none') {
    throw new Stop(ceviriGetir('noInternet'), 'İnternet bağlantısı yok.');
  }
  const watched = starter === 'user' || getlocalstorage('son_veri_tarihi') === NEVER;
  if (watched) openDialog(run);
  await veri_indirebilir_mi(run, starter);
  run.forbidden = await forbiddenTypes();
  void kullanici_hareket_logla('VERI_INDIR_BASLA');
  if (run.full && run.anew) forgetDates(run);
  const marked = run.anew ? -1 : readMarker('indx');
  if (run.full) run.list = ALL.slice(Math.max(0, marked));
  run.list = run.list.filter((veri_tipi) => !run.forbidden.has(veri_tipi));
  run.total = run.list.length;
  // The stored page is one of the set that it was stored with.
  if (run.full && run.list[0] !== marked) mark(run.list[0] ?? 0);
}

function openDialog(run: Run): void {
  run.dialog = openProgress();
  run.dialog.show({ text: downloadState.text });
}

/** What a user decides who waits for it, a periodic download leaves for its next turn. */
async function veri_indirebilir_mi(run: Run, starter: Starter): Promise<void> {
  const policy = userNumber('bekleyen_evrak_uyari');
  const own = policy === 1 || policy === 2;
  if (!own && policy !== 3 && policy !== 4) return;
  const waiting = await askServer(PelmorAPI.GetWaitingDocs);
  const flags = Array.isArray(waiting) ? waiting[0] : undefined;
  if (!isRecord(flags)) return;
  const flag = own ? flags.kullanici_bekleyen_evrak_var_mi : flags.herhangi_bekleyen_evrak_var_mi;
  if (Number(flag) !== 1) return;
  if (policy === 1 || policy === 3) {
    throw new Stop(ceviriGetir(own ? 'waitingRefused' : 'anyWaitingRefused'));
  }
  if (starter === 'periodic') throw new Stop();
  run.dialog?.close();
  if (!(await askConfirm(ceviriGetir(own ? 'waitingAsked' : 'anyWaitingAsked')))) throw new Stop();
  openDialog(run);
}

async function forbiddenTypes(): Promise<ReadonlySet<number>> {
  const types = await askServer(PelmorAPI.GetForbiddenDataTypes);
  if (Array.isArray(types)) return new Set(types.map(Number));
  throw new Stop(ceviriGetir('noServerAnswer'), 'İnternet bağlantısı yok.');
}

/** The data of an answer that is JSON text in JSON text; nothing when there is none to read. */
async function askServer(ask: () => Promise<{ data?: string }>): Promise<unknown> {
  const answer = await ask().catch(() => undefined);
  const reply = parsePayload(answer?.data);
  return isRecord(reply) ? parsePayload(reply.data) : undefined;
}

function readMarker(name: 'indx' | 'sayfa'): number {
  return Number.parseInt(getlocalstorage(`veri_indir_hata_${name}`), 10) || 0;
}

/** What a download notes after a sign-out would mislead the next user's. */
function checkUser(): void {
  if (!isSignedIn()) throw new Stop();
}

/** Where the next full download goes on. A set is asked for again from the time of its first page. */
function mark(veri_tipi: number, page = 0, serverTime = ''): void {
  checkUser();
  setlocalstorage('veri_indir_hata', veri_tipi);
  setlocalstorage('veri_indir_hata_indx', veri_tipi);
  setlocalstorage('veri_indir_hata_sayfa', page);
  setlocalstorage('veri_indir_hata_zaman', serverTime);
}

/** From now on every set is asked for from the beginning, whenever its turn comes. */
function forgetDates(run: Run): void {
  for (const veri_tipi of ALL) {
    if (tablo_adi_getir(veri_tipi) && !run.forbidden.has(veri_tipi)) {
      setlocalstorage(sinceKey(veri_tipi), START);
    }
  }
}

function show(run: Run, text: string): void {
  checkUser();
  setlocalstorage('veri_indir_durum', text);
  report({ text });
  const share = run.total > 0 ? 1 - run.list.length / run.total : 0;
  run.dialog?.show({ text, share });
}

/** The first set of the list, page by page. */
async function downloadSet(run: Run): Promise<void> {
  const veri_tipi = run.list[0] as number;
  const set = dataSet(veri_tipi);
  const table = tablo_adi_getir(veri_tipi);
  const name = veri_tablo_adi_nwo(veri_tipi);
  const stored = getlocalstorage(sinceKey(veri_tipi));
  const since = run.anew || set.whole || !stored || stored.startsWith(START) ? START : stored;
  // What comes from the beginning is all there is: it takes the place of the old rows.
  const stage: Stage | undefined =
    since === START && !set.importer ? (run.full ? 'incoming_full' : 'incoming') : undefined;

  let page = run.full ? readMarker('sayfa') : 0;
  let serverTime = page > 0 ? getlocalstorage('veri_indir_hata_zaman') : '';
  for (let more = true; more; page++) {
    show(run, `${name} sayfa:${page + 1} veri indiriliyor...`);
    const text = await fetchPage(veri_tipi, page, since).catch(() => {
      throw new Stop(
        ceviriGetir('noServerConnection') + name,
        `Sunucuyla bağlantı kurulamadı: ${name}`,
      );
    });
    show(run, `${ceviriGetir('savingData')}${name} - ${page + 1}`);
    const reply = await db.job<StoredPage>('storePage', {
      text,
      veri_tipi,
      table,
      ...(stage && { stage }),
      first: page === 0,
      twins: tablo_adi_getir(DB_TABLES.STOKLAR) !== 'STOKLAR',
      keepBalances: getlocalstorage('firstProcess') !== '1',
    } satisfies PageJob);
    if (reply.status === 0) {
      run.dialog?.close();
      await kickPelmorUser(true);
      throw new Stop();
    }
    if (reply.status !== 1) {
      throw new Stop(ceviriGetir('downloadError') + name, 'Tanımlanamayan bir hata oluştu');
    }
    if (reply.failure) return fail(run, reply.failure);
    if (page === 0) serverTime = reply.serverTime || START;
    if (reply.user) await verial_KULLANICI_YETKILERI(reply.user, () => startOver(run));
    more = reply.count >= PAGE;
    if (more && run.full) mark(veri_tipi, page + 1, serverTime);
  }

  checkUser();
  try {
    await storeTogether({ [sinceKey(veri_tipi)]: serverTime }, (statements) =>
      db.job('completeSet', {
        veri_tipi,
        table,
        ...(stage && { stage }),
        statements,
      } satisfies CompleteJob),
    );
  } catch (error) {
    return fail(run, error);
  }
  if (veri_tipi === DB_TABLES.CARI_HESAP_TEMINATLARI) await lowerSuspendedInvoice();
  next(run);
}

/** The set keeps its old rows and its old date, so the next download asks for it again. */
function fail(run: Run, reason: unknown): void {
  console.error('A data set was not stored', run.list[0], reason);
  run.failed.push(run.list[0] as number);
  next(run);
}

function next(run: Run): void {
  run.list.shift();
  if (run.full) mark(run.list[0] ?? 0);
}

/**
 * The server sends other customers or items to this user from now on. A first download brings
 * everything anyway.
 */
function startOver(run: Run): void {
  if (getlocalstorage('firstProcess') === '1') return;
  forgetDates(run);
  run.full = true;
  run.list = ALL.filter((veri_tipi) => !run.forbidden.has(veri_tipi));
  run.total = run.list.length;
}

/** A page of a data set, as the text of the reply. */
export const fetchPage = (
  veri_tipi: number,
  sayfa_no: number,
  son_veri_tarihi: string,
  timeout = TIMEOUT,
): Promise<string> => {
  const { kullanici_adi, parola, cloudUri, app_version } = identity();
  const veri_indir_dto = {
    kullanici_adi,
    parola,
    veri_tipi,
    sayfa_no,
    son_veri_tarihi,
    cloudUri,
    app_version,
    terminal_uuid: glbPelmorUser.deviceUuid,
    engelli_veri_tipleri: glbPelmorUser.engelli_veri_tipleri,
  };
  return postForReplyText('pelmor_veri_indir', { veri_indir_dto }, { timeout });
};

/** Everything has been asked for. Hands back what the user has to know, if anything. */
async function finish(run: Run, storeTime: boolean): Promise<string> {
  await loadCachedData();
  checkUser();
  void rebuildSearchIndex();
  if (run.full) {
    mark(-1);
    setlocalstorage('firstProcess', '0');
  }
  if (run.failed.length > 0) {
    const text = ceviriGetir('notStored') + run.failed.map(veri_tablo_adi_nwo).join(', ');
    setlocalstorage('veri_indir_durum', text);
    void kullanici_hareket_logla('VERI_INDIR_HATA', text);
    return text;
  }
  void kullanici_hareket_logla('VERI_INDIR_TAMAM');
  if (storeTime) setlocalstorage('son_veri_tarihi', formatYYYYMMDDTIME(new Date()));
  return '';
}
