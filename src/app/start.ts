/*
 * Takes the application from page load to its first screen. `onDeviceReady` makes sure that this
 * is the only tab, opens the storage, and restores language and user from it; a failure on the way
 * ends on the start page with a reason. Then the screen application is built and its watchers are
 * attached. A signed-in user gets the stored scripts, the main menu, background jobs and any
 * download that is due, while anyone else is led to the sign-in. The order matters, as later steps
 * read what earlier ones have loaded.
 */
import { getlocalstorage, loadStorage, setlocalstorage } from '../base/storage';
import { GLOBAL_EVENTS } from '../domain/events';
import { restoreStoredUser } from '../domain/storedUser';
import { glbPelmorUser, isSignedIn } from '../domain/user';
import { watchKeys } from '../entry/scan/typedScans';
import { guardStarts } from '../flow/rights';
import { ceviriGetir, selected_lang, setLanguage, type Text } from '../languages';
import { words } from '../languages/words';
import { type Database, isDeviceFull, openDatabase } from '../platform/database';
import { DeviceUnknown, keepLanguage, lastLanguage, readDevice } from '../platform/device';
import { signOutOfRelay } from '../platform/network/route';
import { keepApplication, takeNewVersion } from '../platform/offline';
import { hideSplashScreen, onBackKey, onIntent } from '../platform/shell';
import { becomeOnlyTab, canStore, keepStorage, otherTabGone } from '../platform/tab';
import { openDatabases } from '../store/databases';
import { loadCachedData } from '../store/referenceCache';
import { setUpDatabases } from '../store/schema/setUp';
import { finishSignOut } from '../sync/account/account';
import { isFirstDownloadDue, lacksFirstData } from '../sync/download/download';
import { cloudUri } from '../sync/request';
import { watchSignOut } from '../templates/account/session';
import { leadToTerminal } from '../templates/payments/openPayments';
import { btn_veri_indir_nwo, watchDownloads, watchUnreadRows } from '../templates/sync/download';
import { watchNewCodes } from '../templates/sync/newCodes';
import { watchUploads } from '../templates/sync/upload';
import { mainView, myApp, navigate, pressBack } from '../ui/screen';
import {
  afterFirstDownload,
  reportRestore,
  runDailyTasks,
  startBackgroundJobs,
  tellNoRoom,
  warnOfClearing,
  welcomeBack,
} from './afterStart';
import { watchDoubleTaps } from './doubleTaps';
import { watchFields } from './fields';
import { watchHeldDocument } from './heldDocument';
import { kindOf } from './kinds';
import { watchModals } from './modalFocus';
import { drawPanel } from './panel';
import { watchPulls } from './pullToRefresh';
import { initScreenApp } from './screenApp';
import { fetchScreensAhead } from './screens';
import { loadExecutables } from './scripts';
import { resumeTerminalPayments } from './terminalPayments';
import { texts } from './texts';
import './start.less';

/**
 * Does nothing where the element is missing, so callers needn't know which parts of the start page
 * are still there.
 */
function write(selector: string, text: string): void {
  const element = document.querySelector(selector);
  if (element) element.textContent = text;
}

/**
 * A full device is asked for first and has its own text; whatever is neither that nor an unknown
 * device gets the general one.
 */
function reasonOf(error: unknown): Text {
  if (isDeviceFull(error)) return words.deviceFull;
  return error instanceof DeviceUnknown ? texts.deviceUnknown : texts.startFailed;
}

/** Start-up stops here: the start page says why, and offers another try where one may help. */
function stop(text: Text, error?: unknown): void {
  document.querySelector('.start-page')?.classList.add('stopped');
  write('.start-page h1', ceviriGetir(words.notice));
  write('.start-page p', ceviriGetir(text));
  // Without an error, as when another tab is open, there is no detail to show and no button to try
  // again.
  if (!error) return;
  console.error(error);
  // The browser's own words help only where ours can't name the cause.
  if (!isDeviceFull(error))
    write('.start-detail', error instanceof Error ? error.message : String(error));
  write('.start-again', ceviriGetir(texts.tryAgain));
  const again = document.querySelector<HTMLButtonElement>('.start-again');
  if (!again) return;
  again.hidden = false;
  again.onclick = () => location.reload();
}

/**
 * `getlocalstorage` depends on `loadStorage`, so this must finish before the language is read. The
 * connection is handed on and serves the databases or the end of a sign-out.
 */
async function openStorage(): Promise<Database> {
  const worker = new Worker(new URL('./databaseWorker.ts', import.meta.url), { type: 'module' });
  const connection = await openDatabase(worker, '/terminal.db');
  await loadStorage(connection);
  return connection;
}

/** From here on the application says everything in this language, what it says while waiting too. */
function speak(code: string): void {
  setLanguage(code);
  document.documentElement.lang = selected_lang;
  write('.start-page h1', ceviriGetir(words.welcome));
  write('.start-page p', ceviriGetir(words.preparing));
  write('.wait-text', ceviriGetir(texts.loading));
}

/**
 * On a first start 'tr' is stored as the choice. The language is also kept outside this storage,
 * because the next start has to speak before the database is open.
 */
function chooseLanguage(): void {
  if (!getlocalstorage('selected_lang')) setlocalstorage('selected_lang', 'tr');
  speak(getlocalstorage('selected_lang'));
  keepLanguage(selected_lang);
}

/**
 * Runs before the first `isSignedIn`, which would otherwise judge a user not yet restored.
 */
async function restoreUser(): Promise<void> {
  const device = await readDevice();
  glbPelmorUser.deviceSerial = device.serial;
  glbPelmorUser.deviceUuid = device.uuid;
  await restoreStoredUser();
}

/** What a native shell tells of the device. */
function listenToShell(): void {
  onBackKey(pressBack);
  onIntent((intent) => GLOBAL_EVENTS.onIntentReceived.publish(intent));
}

/** The address may name a screen to which no menu leads. */
async function followAddress(): Promise<void> {
  // With `?ekran=abc` the name is `abc`; without the parameter the module that opens such screens
  // isn't even loaded.
  const name = new URLSearchParams(location.search).get('ekran');
  if (name) await (await import('./address')).openAddressed(name);
}

/** The one entry point: decides whether this start leads to the main menu or to the sign-in. */
export async function onDeviceReady(): Promise<void> {
  // First of all: the start page may have to say why it stops.
  hideSplashScreen();
  // Asked before anything is opened, since without storage none of the steps below can work.
  if (!canStore()) return stop(texts.noPrivateStorage);
  try {
    // The stored choice can't be read yet, so the start page speaks the last language until
    // `chooseLanguage` replaces it.
    speak(lastLanguage());
    if (!(await becomeOnlyTab())) {
      stop(texts.alreadyOpen);
      // This tab has not opened the database. It waits behind its message and starts afresh once
      // the other tab is gone.
      await otherTabGone();
      return location.reload();
    }
    // A true answer ends this start before the database is touched.
    if (await takeNewVersion()) return;
    const connection = await openStorage();
    chooseLanguage();
    await restoreUser();
    if (isSignedIn()) {
      await openDatabases(connection, cloudUri());
      await setUpDatabases();
      await loadCachedData();
    } else {
      await finishSignOut(connection);
    }
  } catch (error) {
    // Failures up to here are told on the start page, which is why the screen application is built
    // only afterwards.
    return stop(reasonOf(error), error);
  }
  initScreenApp();
  listenToShell();
  watchFields();
  watchKeys();
  watchDoubleTaps();
  watchHeldDocument();
  watchPulls();
  watchModals();
  // Not awaited: the promise is handed to `warnOfClearing`, which is called later, when the menu
  // is there.
  const isKept = keepStorage();
  if (isSignedIn()) {
    // Each time anew: it shows the currency rates of the last download.
    myApp.on('panelOpen', drawPanel);
    watchSignOut();
    watchDownloads();
    guardStarts(async ({ pages }) => (await import('../zpages/workgroup')).hasRightTo(pages.list));
    void import('../zpages/workgroup').then(({ leadToKinds }) => leadToKinds(kindOf));
    leadToTerminal(() => resumeTerminalPayments(true));
    watchUnreadRows();
    watchNewCodes();
    watchUploads();
    // Awaited before the menu is opened, as scripts may change it; the wait ends after five
    // seconds at the latest.
    await loadExecutables();
    // Fetches the code of all other screens too, so not before there is something to look at.
    mainView.router.once('routeChanged', () => keepApplication(tellNoRoom));
    // Must listen before `navigate` is called, or the event could pass unheard and everything
    // waiting for `menu` would never run.
    const menu = new Promise((shown) => mainView.router.once('pageAfterIn', shown));
    navigate('/workgroup/', { root: true });
    startBackgroundJobs();
    void menu.then(reportRestore);
    void menu.then(fetchScreensAhead);
    // Right after a sign-in there is nothing to work with yet.
    const isFirst = isFirstDownloadDue();
    // Either false or the download under way. `isFirst` is noted beforehand, because it also
    // decides what follows the download.
    const data = (isFirst || lacksFirstData()) && btn_veri_indir_nwo([], true);
    // After a first download the user is welcomed and then warned. Otherwise the daily tasks
    // follow the download, or start at once when `data` is false, and the warning waits just for
    // the menu.
    if (data && isFirst) {
      void data.then(() =>
        afterFirstDownload(() => welcomeBack().then(() => warnOfClearing(isKept))),
      );
    } else {
      void Promise.resolve(data).then(runDailyTasks);
      void menu.then(() => warnOfClearing(isKept));
    }
    // `Promise.all` takes a plain false as done, so without a download this waits for the menu
    // alone.
    void Promise.all([menu, data]).then(followAddress);
  } else {
    void signOutOfRelay();
    navigate('/welcome/', { root: true });
  }
}
