/*
 * Answers sign-ins, requests for a user's rights, and questions about the server's time, the app's
 * version and the console password. Sign-in and rights are data sets, so they pass through the
 * same user lookup as other downloads. The changes write to the shared user objects and to the
 * version held here, and later replies read both afresh.
 */
import * as v from 'valibot';
import { DB_TABLES } from '../../../src/store/import/dataSets';
import { html } from '../../demo/html';
import { note, table } from '../../demo/pieces';
import { action } from '../../standIn';
import { timeText } from '../books';
import type { BackOfficeUser } from '../data/users';
import { type Office, recordMethod, type Subject } from '../subject';
import { type Json, text } from '../values';

/**
 * Stands among the data types as a key, while the service compares it strictly with the number
 * sent.
 */
export const LOGIN = -1;
export const CONSOLE_PASSWORD = 'konsol123';

/**
 * Gives a whole reply and not rows, hence its own `status`, which the service reads to tell that a
 * sign-in succeeded.
 */
function login(user: BackOfficeUser): Json {
  const { kullanici_adi, parola, tam_adi, kod_eki, plasiyer_kodu } = user;
  const { ondalik_basamak_fiyat, ondalik_basamak_miktar } = user;
  const { is_efatura, is_earsiv, is_eirsaliye } = user;
  return {
    status: 1,
    tum_veri_sil: text(user.tum_veri_sil),
    data: [{ kullanici_adi, parola, tam_adi, kod_eki, plasiyer_kodu }],
    vergi: user.vergi_bilgileri,
    ondalik_basamak_fiyat,
    ondalik_basamak_miktar,
    is_efatura,
    is_earsiv,
    is_eirsaliye,
  };
}

/** Signing in, a user's rights, and what a terminal asks about itself. */
export function accounts({ wholesaler }: Office) {
  // Begins again at each reset, because `accounts` is then called anew.
  let version = '0.0.0';
  // Numeric comparison puts 1.10.0 after 1.9.0, which plain text order would not. Equal versions
  // give 0 and so count as not newer.
  const isNewerThan = (installed: unknown) =>
    version.localeCompare(text(installed), 'en', { numeric: true }) > 0;
  return {
    dataSets: { [LOGIN]: login, [DB_TABLES.KULLANICI_YETKILERI]: (user) => [user] },
    methods: {
      get_server_time: recordMethod(() => timeText()),
      check_app_version: recordMethod(({ body }) => ({
        is_newer_version: isNewerThan(body.app_version),
        current_version: version,
      })),
    },
    openMethods: {
      // The host comes from the request, so the download address is one under which the terminal
      // has already reached this server.
      pelmor_versiyon_kontrol: ({ userAppVersion }, host) =>
        isNewerThan(userAppVersion)
          ? { status: true, returnvalue: `http://${host}/korvend-${version}.apk` }
          : { status: false },
      pelmor_konsol_sifre_kontrol: ({ pass }) =>
        pass === CONSOLE_PASSWORD
          ? { status: true }
          : { status: false, error_message: 'Konsol şifresi hatalı.' },
    },
    changes: {
      user: action(
        v.object({
          kullanici_adi: v.optional(v.string(), 'demo'),
          set: v.record(v.string(), v.union([v.string(), v.number()])),
        }),
        ({ kullanici_adi, set }) => {
          // Changed in place, so the next request sees it: with `durum` set to 0, `userOf` no
          // longer finds the account. For an unknown name the values go into a throwaway object
          // and nothing changes.
          const user = wholesaler.users.find((it) => it.kullanici_adi === kullanici_adi);
          Object.assign(user ?? {}, set);
        },
      ),
      'app-version': action(v.object({ version: v.string() }), (newest) => {
        version = newest.version;
      }),
    },
    section: () => ({
      title: 'Accounts',
      content: html`
        ${note('"Demo Kullanıcı" on the welcome screen signs in as demo. For the others, give the address of this server as the local server.')}
        ${table(wholesaler.users, {
          User: (user) => html`<code>${user.kullanici_adi}</code>`,
          Password: (user) => html`<code>${user.parola}</code>`,
          'Settings password': (user) => html`<code>${user.ayarlar_sifre}</code>`,
          Who: (user) => wholesaler.roleOf(user),
        })}
        ${note(html`The console's password is <code>${CONSOLE_PASSWORD}</code>.`)}`,
    }),
  } satisfies Subject;
}
