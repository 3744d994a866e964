import { navigate } from '../common/screen';
import { getlocalstorage, loadStorage, setlocalstorage } from '../common/storage';
import { restoreStoredUser } from '../common/storedUser';
import { glbPelmorUser, isSignedIn } from '../common/user';
import { ceviriGetir, selected_lang, setLanguage, type TextKey } from '../languages';
import { type Database, openDatabase } from '../platform/database';
import { readDevice } from '../platform/device';
import { keepApplication, takeNewVersion } from '../platform/offline';
import { becomeOnlyTab, canStore, keepStorage } from '../platform/tab';
import { openDatabases } from '../store/databases';
import { loadCachedData } from '../store/referenceCache';
import { setUpDatabases } from '../store/setUp';
import { btn_veri_indir_nwo } from '../sync/download';
import { cloudUri } from '../sync/request';
import { runDailyTasks, startBackgroundJobs } from './afterStart';
import { watchFields } from './fields';
import { drawPanel } from './panel';
import { watchPulls } from './pullToRefresh';
import { initScreenApp } from './screenApp';
import { loadExecutables } from './scripts';

const startPage = <T extends HTMLElement>(selector: string): T | null =>
  document.querySelector<T>(`.start-page ${selector}`);

/** Start-up stops here: the start page says why, and offers another try where one may help. */
function stop(text: TextKey, error?: unknown): void {
  document.querySelector('.start-page')?.classList.add('stopped');
  const write = (selector: string, content: string) => {
    const element = startPage(selector);
    if (element) element.textContent = content;
  };
  write('h1', ceviriGetir('notice'));
  write('p', ceviriGetir(text));
  if (!error) return;
  console.error(error);
  write('.start-detail', error instanceof Error ? error.message : String(error));
  write('.start-again', ceviriGetir('tryAgain'));
  const again = startPage<HTMLButtonElement>('.start-again');
  if (!again) return;
  again.hidden = false;
  again.onclick = () => location.reload();
}

async function openStorage(): Promise<Database> {
  const worker = new Worker(new URL('./databaseWorker.ts', import.meta.url), { type: 'module' });
  const connection = await openDatabase(worker, '/terminal.db');
  await loadStorage(connection);
  return connection;
}

function chooseLanguage(): void {
  if (!getlocalstorage('selected_lang')) setlocalstorage('selected_lang', 'tr');
  setLanguage(getlocalstorage('selected_lang'));
  document.documentElement.lang = selected_lang;
  const [heading, text] = [startPage('h1'), startPage('p')];
  if (heading) heading.textContent = ceviriGetir('welcome');
  if (text) text.textContent = ceviriGetir('preparing');
}

async function restoreUser(): Promise<void> {
  const device = await readDevice();
  glbPelmorUser.deviceSerial = device.serial;
  glbPelmorUser.deviceUuid = device.uuid;
  await restoreStoredUser();
}

/** The one entry point: decides whether this start leads to the main menu or to the sign-in. */
export async function onDeviceReady(): Promise<void> {
  if (!canStore()) return stop('noPrivateStorage');
  if (await takeNewVersion()) return;
  if (!(await becomeOnlyTab())) return stop('alreadyOpen');
  try {
    const connection = await openStorage();
    chooseLanguage();
    await restoreUser();
    if (isSignedIn()) {
      await openDatabases(connection, cloudUri());
      await setUpDatabases();
      await loadCachedData();
    }
  } catch (error) {
    return stop('startFailed', error);
  }
  initScreenApp();
  watchFields();
  watchPulls();
  if (isSignedIn()) {
    drawPanel();
    await loadExecutables();
    navigate('/workgroup/', { root: true });
    startBackgroundJobs();
    // Right after a sign-in there is nothing to work with yet.
    if (getlocalstorage('firstProcess') === '1') void btn_veri_indir_nwo([], true);
    else runDailyTasks();
  } else {
    navigate('/welcome/', { root: true });
  }
  void keepStorage();
  void keepApplication();
}
