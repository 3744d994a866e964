import { navigate } from '../common/screen';
import { getlocalstorage, loadStorage, setlocalstorage } from '../common/storage';
import { restoreStoredUser } from '../common/storedUser';
import { glbPelmorUser, isSignedIn } from '../common/user';
import { ceviriGetir, setLanguage, type TextKey } from '../languages';
import { type Database, openDatabase } from '../platform/database';
import { readDevice } from '../platform/device';
import { becomeOnlyTab, canStore, keepStorage } from '../platform/tab';
import { openDatabases } from '../store/databases';
import { loadCachedData } from '../store/referenceCache';
import { setUpDatabases } from '../store/setUp';
import { cloudUri } from '../sync/request';
import { watchFields } from './fields';
import { drawPanel } from './panel';
import { initScreenApp } from './screenApp';

/** The start page speaks before there is a screen application. */
function showStartPage(heading: TextKey, text: TextKey, detail = ''): void {
  const page = document.querySelector('[data-name="index"]');
  const write = (selector: string, content: string) => {
    const element = page?.querySelector(selector);
    if (element) element.textContent = content;
  };
  write('h1', ceviriGetir(heading));
  write('p', ceviriGetir(text));
  write('.start-detail', detail);
}

/** Start-up stops here: the start page says why. */
function stop(text: TextKey, detail = ''): void {
  document.querySelector('.start-page')?.classList.add('stopped');
  showStartPage('notice', text, detail);
}

async function openStorage(): Promise<Database> {
  const worker = new Worker(new URL('./databaseWorker.ts', import.meta.url), { type: 'module' });
  const connection = await openDatabase(worker, '/terminal.db');
  await loadStorage(connection);
  return connection;
}

/** The one entry point: decides whether this start leads to the main menu or to the sign-in. */
export async function onDeviceReady(): Promise<void> {
  if (!canStore()) return stop('noPrivateStorage');
  if (!(await becomeOnlyTab())) return stop('alreadyOpen');
  let connection: Database;
  try {
    connection = await openStorage();
  } catch (error) {
    console.error(error);
    return stop('startFailed', String(error));
  }
  if (!getlocalstorage('selected_lang')) setlocalstorage('selected_lang', 'tr');
  setLanguage(getlocalstorage('selected_lang'));
  document.documentElement.lang = getlocalstorage('selected_lang');
  showStartPage('welcome', 'preparing');
  initScreenApp();
  watchFields();
  void keepStorage();

  const device = await readDevice();
  glbPelmorUser.deviceSerial = device.serial;
  glbPelmorUser.deviceUuid = device.uuid;
  await restoreStoredUser();
  if (!isSignedIn()) {
    navigate('/welcome/', { root: true });
    return;
  }

  drawPanel();
  await openDatabases(connection, cloudUri());
  await setUpDatabases();
  await loadCachedData();
  navigate('/workgroup/', { root: true });
}
