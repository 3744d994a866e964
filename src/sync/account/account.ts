import * as v from 'valibot';
import { makePubSubContext } from '../../base/channel';
import { anyRecord, json, read } from '../../base/schemas';
import { DEMO_NUMBER, DEMO_PASSWORD, demoServerAddress } from '../../base/settings';
import { flushStorage, getlocalstorage, setlocalstorage } from '../../base/storage';
import { type Reply, readReply } from '../../domain/reply';
import { storeUser } from '../../domain/storedUser';
import { fillFromLogin, glbPelmorUser, isSignedIn, layOver, userText } from '../../domain/user';
import { ceviriGetir, selected_lang } from '../../languages';
import { words } from '../../languages/words';
import type { Database } from '../../platform/database';
import { appVersion, connectionType } from '../../platform/device';
import { HttpError } from '../../platform/network/failure';
import { SIGN_IN } from '../../platform/network/relayProtocol';
import { renewSignInWith } from '../../platform/network/route';
import { readSecret } from '../../platform/secrets';
import { isPageGuarded, oncePageIsFree } from '../../platform/tab';
import { documentFile, openDatabases } from '../../store/databases';
import { wipePelmorData } from '../../store/import/wipe';
import { askForAll, NEVER, setUpDatabases } from '../../store/schema/setUp';
import { chooseAddress, cloudUri, GetUrlProtocol, postToBackOffice } from '../request';
import { texts } from './texts';

export interface LoginForm {
  musteri_no: string;
  kullanici_adi: string;
  parola: string;
  yerel_sunucu_adresi: string;
  uzak_sunucu_adresi: string;
  beni_hatirla: boolean;
}

// Long enough for a slow line, without waiting for ever.
const LOGIN_TIMEOUT = 30_000;
const DEMO_USER = 'demo';
/** Whose data are on the device although the password is empty: nobody has signed out. */
const DEACTIVATED = 'pasife_alindi';
const owner = (): string => `${documentFile(cloudUri())} ${userText('kullanici_adi')}`;

// Without the user's record a reply would count as a success that signs nobody in.
const LoginReply = v.looseObject({ data: v.looseTuple([anyRecord]) });

/** Keyboards insert blanks, and who copies an address brings its scheme along. */
const address = (typed: string): string =>
  typed
    .replace(/\s/g, '')
    .replace(/^https?:\/\//i, '')
    .replace(/\/+$/, '');

/** Why the form can't be sent, if there is a reason. */
export function loginRefusal(form: LoginForm): string | undefined {
  if (connectionType() === 'none') return ceviriGetir(words.noInternet);
  if (!form.kullanici_adi) return ceviriGetir(texts.userNameRequired);
  if (!form.parola) return ceviriGetir(texts.passwordRequired);
  if (!address(form.yerel_sunucu_adresi) && !address(form.uzak_sunucu_adresi)) {
    return ceviriGetir(texts.serverRequired);
  }
  return undefined;
}

type Credentials = Pick<
  LoginForm,
  'kullanici_adi' | 'parola' | 'yerel_sunucu_adresi' | 'uzak_sunucu_adresi'
>;

const typedWithHttps = (form: Credentials): string[] =>
  [form.yerel_sunucu_adresi, form.uzak_sunucu_adresi]
    .filter((typed) => /^\s*https:/i.test(typed))
    .map(address);

async function requestLogin(
  form: Credentials,
  withHttps?: readonly string[],
): Promise<Reply<Record<string, unknown>>> {
  const server = chooseAddress(address(form.yerel_sunucu_adresi), address(form.uzak_sunucu_adresi));
  const payload = await postToBackOffice(
    'pelmor_veri_indir',
    {
      veri_indir_dto: {
        kullanici_adi: form.kullanici_adi,
        parola: form.parola,
        veri_tipi: SIGN_IN.veri_tipi,
        sayfa_no: 0,
        son_veri_tarihi: NEVER,
        cloudUri: server,
        app_version: appVersion,
        terminal_uuid: glbPelmorUser.deviceUuid,
        engelli_veri_tipleri: glbPelmorUser.engelli_veri_tipleri,
      },
    },
    { timeout: LOGIN_TIMEOUT, origin: GetUrlProtocol(server, withHttps) + server, signsIn: true },
  );
  const reply = read(json(anyRecord), payload);
  if (!reply) throw new HttpError('unreadable');
  const answer = readReply(reply, LoginReply);
  if (answer.status === 1 && !answer.body) throw new HttpError('unreadable');
  return answer;
}

renewSignInWith(async () => {
  if (!isSignedIn()) return;
  const { userRefused } = await requestLogin(glbPelmorUser);
  // The relay passes on nothing else that could tell him.
  if (userRefused) void kickPelmorUser(true);
});

export type LoginResult =
  | { outcome: 'signedIn' | 'wrongCredentials' }
  | { outcome: 'noConnection' | 'notStored'; error: unknown };

/** Signs in with a complete form. A refusal or a failed request changes nothing. */
export async function signIn(form: LoginForm): Promise<LoginResult> {
  const withHttps = typedWithHttps(form);
  let reply: Reply<Record<string, unknown>>;
  try {
    reply = await requestLogin(form, withHttps);
  } catch (error) {
    return { outcome: 'noConnection', error };
  }
  if (reply.status !== 1 || !reply.body) return { outcome: 'wrongCredentials' };

  const reset = fillFromLogin(reply.body, {
    musteri_no: form.musteri_no,
    yerel_sunucu_adresi: address(form.yerel_sunucu_adresi),
    uzak_sunucu_adresi: address(form.uzak_sunucu_adresi),
    https_adresler: withHttps.join(' '),
  });
  const left = getlocalstorage(DEACTIVATED);
  if (left && left !== owner()) {
    await wipePelmorData();
    setlocalstorage('selected_lang', selected_lang);
  }
  if (reset) {
    setlocalstorage('son_veri_tarihi', NEVER);
    // What a deactivated user has kept comes complete again, his rights first of all.
    if (left) await askForAll();
  }
  setlocalstorage('beni_hatirla', form.beni_hatirla ? '1' : '');
  setlocalstorage('firstProcess', '1');
  setlocalstorage(DEACTIVATED, '');
  await storeUser();
  const error = await flushStorage();
  return error ? { outcome: 'notStored', error } : { outcome: 'signedIn' };
}

/** The form that signs in to the demo account. */
export const demo = (): LoginForm => ({
  musteri_no: DEMO_NUMBER,
  kullanici_adi: DEMO_USER,
  parola: DEMO_PASSWORD,
  yerel_sunucu_adresi: demoServerAddress(),
  uzak_sunucu_adresi: demoServerAddress(),
  beni_hatirla: false,
});

export const isDemoUser = (): boolean =>
  glbPelmorUser.kullanici_adi === DEMO_USER &&
  glbPelmorUser.yerel_sunucu_adresi === demoServerAddress();

/**
 * Completes a sign-out whose wipe failed on a full device, so that the next user doesn't get the old
 * data. What a deactivated user has left waits for the next sign-in, which tells whether it is his.
 */
export async function finishSignOut(connection: Database): Promise<void> {
  const isDeactivated = getlocalstorage(DEACTIVATED) !== '';
  // Else only a sign-out empties the password. An unreadable password is no sign of one.
  const isSignedOut = getlocalstorage('dbok') === '1' && (await readSecret('parola')) === '';
  if (!isDeactivated && !isSignedOut) return;
  await openDatabases(connection, cloudUri());
  await setUpDatabases();
  if (!isDeactivated) await wipePelmorData();
}

/** Published when a sign-out starts, and again when it is done and the application has to restart. */
export const onSignOut = makePubSubContext<{ done: boolean; show_alert: boolean }>();

/**
 * The server may refuse a user while he writes a document or takes money: that is finished first. What has
 * run into the refusal goes on at once, or the document could never be closed.
 */
async function afterOpenWork(end: () => Promise<void>): Promise<void> {
  if (!isPageGuarded()) return end();
  oncePageIsFree(() => void end());
}

let leaving: Promise<void> | undefined;

/** Ends the session, by the user's wish or because the server no longer takes this user. */
export function kickPelmorUser(show_alert: boolean): Promise<void> {
  // Several requests may get status 0 at the same time.
  leaving ??= afterOpenWork(() => leave(show_alert));
  return leaving;
}

/** Sends the user to the sign-in, but leaves the master data on the device. */
export const deactivateUser = (): Promise<void> =>
  afterOpenWork(async () => {
    // Several requests may get status 0 here too.
    if (!isSignedIn()) return;
    onSignOut.publish({ done: false, show_alert: true });
    setlocalstorage(DEACTIVATED, owner());
    layOver({ kullanici_adi: '', parola: '' });
    await storeUser().catch(console.error);
    onSignOut.publish({ done: true, show_alert: true });
  });

async function leave(show_alert: boolean): Promise<void> {
  onSignOut.publish({ done: false, show_alert });
  const remembered = getlocalstorage('beni_hatirla') !== '';
  layOver({ kullanici_adi: '', parola: '' });
  await wipePelmorData().catch(console.error);
  // If the wipe failed, the next start repeats it and needs the addresses to find the tenant.
  if (!remembered && getlocalstorage('dbok') !== '1') {
    layOver({
      musteri_no: '',
      yerel_sunucu_adresi: '',
      uzak_sunucu_adresi: '',
      https_adresler: '',
    });
  }
  // A full device must not keep anybody signed in.
  await storeUser().catch(console.error);
  onSignOut.publish({ done: true, show_alert });
}
