/*
 * Checks what was typed in the sign-up wizard and has the account service create the account. The
 * functions take no arguments: they read the shared `newAccount`, and `kontrol_db` also writes the
 * database names of a cloud link into it. Expected refusals are returned, while a missing or
 * unreadable answer is thrown. `pelmor_create` repeats the page checks, notes the user name in
 * storage, sends the request and removes the note once an answer has come, so a later attempt can
 * tell a lost reply from a name that somebody else holds.
 */
import * as v from 'valibot';
import { asText, json } from '../../base/schemas';
import { accountServiceAddress } from '../../base/settings';
import {
  flushStorage,
  getlocalstorage,
  removelocalstorage,
  setlocalstorage,
} from '../../base/storage';
import { isEmail } from '../../base/text';
import { payloadOf } from '../../domain/reply';
import { HttpError } from '../../platform/network/failure';
import { postJson } from '../../platform/network/http';
import type { SIGN_UP_PATHS } from '../../platform/network/relayProtocol';
import type { LoginForm } from './account';

/* Creating a company's account. A check answers with its refusal, or with nothing. */

export const PROGRAM_TIPI = { KX4: '1', MIKROV15: '2', NONE: '3' } as const;

/** The wizard's values, kept from page to page. */
export const newAccount = {
  manager: { firma_unvani: '', email: '', kullanici_adi: '', sifre: '', sifre_tekrar: '' },
  program_tipi: String(PROGRAM_TIPI.NONE),
  bulutUrl: '',
  database: { dbIp: '', dbUserName: '', dbPass: '', dbAnaVeriTabani: '', dbEntegreVeriTabani: '' },
  rates: ['1', '8', '18', '26', '0', '0', '0', '0', '0', '0'],
  config: {
    ondalik_basamak_fiyat: '2',
    ondalik_basamak_miktar: '3',
    evrak_gonder_suresi: '20',
    son_veri_tarihi: '-30',
    tum_veri_silinsin: '1',
    is_efatura: '0',
    is_earsiv: '0',
    entegrator_firma_efatura: '0',
    entegrator_firma_earsiv: '0',
  },
};

/**
 * Something for the user to read and correct, so it is returned and not thrown. `pelmor_create`
 * returns either this or the sign-in values, and those carry no `text`.
 */
export interface Refusal {
  text: string;
  title?: string;
}

/**
 * One shape serves all the service's paths. `login` may be null or absent, because only the
 * creation needs it; `pelmor_create` checks for it there.
 */
const Answer = json(
  v.object({
    status: v.boolean(),
    description: asText,
    login: v.nullish(
      v.object({
        musteri_no: asText,
        pelmor_kullanici_adi: asText,
        pelmor_kullanici_sifre: asText,
        pelmor_uri: asText,
      }),
    ),
  }),
);

/** Fails with an `HttpError`. */
async function call(path: (typeof SIGN_UP_PATHS)[number], body: unknown, timeout = 30_000) {
  const reply = await postJson(accountServiceAddress() + path, body, { timeout });
  const answer = v.safeParse(Answer, payloadOf(reply));
  if (!answer.success) throw new HttpError('unreadable');
  return answer.output;
}

/**
 * The address is put in small letters for this question only; `pelmor_create` sends it as typed.
 */
const askName = () =>
  call('/controller.asmx/dbNameController', {
    userName: newAccount.manager.kullanici_adi,
    email: newAccount.manager.email.toLowerCase(),
  });

/**
 * Without the `u` flag `\W` spares just ASCII letters, digits and the underscore. `ada_1` stays
 * whole, but `çınar` becomes `nar`, so a name with Turkish letters is refused as well.
 */
const cleanCode = (text: string): string => text.replace(/\W/g, '');

/**
 * The order of the list decides which message the user sees when several checks fail. All
 * conditions are computed before the first is picked, so each has to cope with empty values.
 */
function firstRefusal(checks: readonly [fails: boolean, text: string][]): Refusal | undefined {
  const [, text] = checks.find(([fails]) => fails) ?? [];
  return text === undefined ? undefined : { text };
}

async function managerRefusal(): Promise<Refusal | undefined> {
  const { firma_unvani, email, kullanici_adi, sifre, sifre_tekrar } = newAccount.manager;
  const { passwordStrength } = await import('./passwordStrength');
  return firstRefusal([
    [!firma_unvani, 'Firma Ünvanı Boş Geçilemez.'],
    [!email, 'Email Boş Geçilemez.'],
    [!kullanici_adi, 'Kullanıcı Adı Boş Geçilemez'],
    [cleanCode(kullanici_adi) !== kullanici_adi, 'Kullanıcı Adı Noktalama İşareti içermemelidir.'],
    [!sifre, 'Şifre Boş Geçilemez'],
    [sifre !== sifre_tekrar, 'Girilen şifreler aynı değil'],
    [
      passwordStrength(sifre).score < 3,
      'Girilen şifre güvenli görünmüyor. Şifre skoru "İyi" veya "Güçlü" olmalıdır. ',
    ],
    [!isEmail(email), 'Mail adresi geçersiz. Kontrol edip tekrar deneyin.'],
  ]);
}

/** Keeps the name whose account was asked for without an answer: it may exist by now. */
const UNANSWERED = 'yanitsiz_hesap';

/**
 * The note counts only for the name it was written for. Someone who has typed another name since
 * gets the ordinary text.
 */
const nameTaken = (text: string): Refusal => ({
  text:
    getlocalstorage(UNANSWERED) === newAccount.manager.kullanici_adi
      ? 'Hesabınız önceki denemede oluşturulmuş olabilir. E-postanızı kontrol ediniz veya bu kullanıcı adıyla oturum açınız.'
      : text,
});

/**
 * The local checks come first, so the service, whose answer may involve sending a mail, is not
 * asked about input that would be refused anyway.
 */
export async function kontrol_kullanici_bilgileri(): Promise<Refusal | undefined> {
  const refusal = await managerRefusal();
  if (refusal) return refusal;
  const { status, description } = await askName();
  // The address has an account already, and the service has tried to mail a new password to it.
  if (description !== '-1') return status ? undefined : nameTaken(description);
  // Both outcomes are refusals: even when the mail was sent, the wizard must not go on to a new
  // account.
  return status
    ? {
        title: 'Eposta Kutunuzu Kontrol Edin',
        text: 'Merhaba, size şifre değişikliği için bir e-posta gönderdik. Şifre sıfırlama işlemine e-postanıza gelen link üzerinden devam edebilirsiniz.',
      }
    : {
        title: 'Eposta Gönderilemedi',
        text: 'Merhaba, size şifre değişikliği için bir e-posta göndermek istedik fakat bir hata oluştu.Lütfen daha sonra tekrar deneyin.',
      };
}

export async function kontrol_db(): Promise<Refusal | undefined> {
  const { program_tipi, bulutUrl, database } = newAccount;
  // The database password is not among the required fields, so an empty one passes.
  if (program_tipi === PROGRAM_TIPI.MIKROV15) {
    return firstRefusal([
      [!database.dbIp, 'Veri Tabanı Ip alanı boş geçilemez'],
      [!database.dbUserName, 'Veri Tabanı Kullanıcı Adı alanı boş geçilemez'],
      [!database.dbAnaVeriTabani, 'Ana Veri Tabanı alanı boş geçilemez'],
      [!database.dbEntegreVeriTabani, 'Entegre Veri Tabanı alanı boş geçilemez'],
    ]);
  }
  // Without an accounting system there is no database to check, and no request is made.
  if (program_tipi !== PROGRAM_TIPI.KX4) return undefined;
  if (!bulutUrl) return { text: 'KX4 bulut url alanı boş geçilemez' };
  const { status, description } = await call('/controller.asmx/kx4CloudController', { bulutUrl });
  if (!status) return { text: 'KX4 Bulutta tanımlanmamış. Önce KX4 Hesabı oluşturun.' };
  // For a cloud link the description is the name of the database, and it fills both fields.
  // `pelmor_create` sends them later, so this check has to succeed before the request is built.
  database.dbAnaVeriTabani = description;
  database.dbEntegreVeriTabani = description;
  return undefined;
}

/** Milliseconds: the service sets up a database. */
const CREATION_TIME = 180_000;

/** Checks everything once more and creates the account. Answers with what signs in to it. */
export async function pelmor_create(): Promise<Refusal | LoginForm> {
  // `??` skips the database check, and its request, when the manager's data are already refused.
  const refusal = (await managerRefusal()) ?? (await kontrol_db());
  if (refusal) return refusal;
  if (!(await askName()).status) return nameTaken('Kullanıcı adı kullanılmaktadır.');
  const { manager, database, program_tipi, rates, config } = newAccount;
  // Takes the repeated password out of what is sent.
  const { sifre_tekrar, ...user } = manager;
  // The fields count from 1, the list from 0: `rates[2]`, '18', becomes `vergioran3`.
  const vergiler = Object.fromEntries(rates.map((rate, n) => [`vergioran${n + 1}`, rate]));
  // Written and flushed before the request leaves. If it were written after a failure, an app
  // closed during the long wait would leave no trace of the attempt.
  setlocalstorage(UNANSWERED, manager.kullanici_adi);
  await flushStorage();
  const { status, description, login } = await call(
    '/createPelmor.asmx/insertDB',
    {
      isFromMobile: true,
      user: { ...user, ...database, program_tipi },
      config: { ...vergiler, ...config },
    },
    CREATION_TIME,
  );
  // Reached with any readable answer, a refusal included, since then the outcome is known. When
  // `call` throws, this line is skipped and the note stays for the next attempt.
  removelocalstorage(UNANSWERED);
  if (!status) return { text: description };
  if (!login) throw new HttpError('unreadable');
  return {
    musteri_no: login.musteri_no,
    kullanici_adi: login.pelmor_kullanici_adi,
    parola: login.pelmor_kullanici_sifre,
    yerel_sunucu_adresi: login.pelmor_uri,
    uzak_sunucu_adresi: login.pelmor_uri,
    beni_hatirla: false,
  };
}
