/*
 * Answers the requests that lead to a new account: the check of a name, the check of a cloud link
 * and the creation itself. `method` puts validation and the reply's envelope around each of them.
 * A created account becomes a user of the wholesaler and is also kept in `created`, which supplies
 * the next customer number, the known e-mail addresses and the table of the demo section. `reset`
 * empties that list alone.
 */
import * as v from 'valibot';
import type { Wholesaler } from '../backOffice/data/wholesaler';
import { html } from '../demo/html';
import { note, table } from '../demo/pieces';
import { type Handler, readBody, sendJson } from '../http';
import type { StandIn } from '../standIn';

export const CLOUD_LINK = 'demo.kx4.example';
const FIRST_CUSTOMER = 20001;

const filled = v.pipe(v.string(), v.nonEmpty());
const userName = v.pipe(v.string(), v.regex(/^[a-z\d_]+$/));
/**
 * Required keys whose text may be empty, unlike those with `filled`.
 */
const texts = <const Key extends string>(keys: readonly Key[]) =>
  v.entriesFromList(keys, v.string());

/**
 * A key that isn't listed in `user` or `config` makes the request invalid, while one beside them
 * is ignored.
 */
const Creation = v.object({
  isFromMobile: v.literal(true),
  user: v.strictObject({
    firma_unvani: filled,
    kullanici_adi: userName,
    sifre: filled,
    email: filled,
    program_tipi: v.picklist(['1', '2', '3']),
    ...texts(['dbUserName', 'dbPass', 'dbIp', 'dbAnaVeriTabani', 'dbEntegreVeriTabani']),
  }),
  config: v.strictObject({
    ...texts(Array.from({ length: 10 }, (_, n) => `vergioran${n + 1}`)),
    ...texts(['ondalik_basamak_miktar', 'ondalik_basamak_fiyat', 'evrak_gonder_suresi']),
    ...texts(['son_veri_tarihi', 'tum_veri_silinsin', 'is_efatura', 'is_earsiv']),
    ...texts(['entegrator_firma_efatura', 'entegrator_firma_earsiv']),
  }),
});
type Creation = v.InferOutput<typeof Creation>;

/**
 * Makes a handler that replies 500 to anything but a valid POST. The answer is JSON text inside
 * JSON, as in {"d":"{\"status\":true}"}, so the receiver has to parse twice.
 */
const method =
  <Body>(
    schema: v.GenericSchema<unknown, Body>,
    answer: (body: Body, host: string) => unknown,
  ): Handler =>
  async (request, response) => {
    const body = v.safeParse(schema, await readBody(request));
    if (request.method !== 'POST' || !body.success) {
      return sendJson(response, 500, { Message: 'Invalid request' });
    }
    const d = JSON.stringify(answer(body.output, request.headers.host ?? ''));
    return sendJson(response, 200, { d });
  };

/** Stands in for the service that creates accounts. A new one is a user of the demo's wholesaler. */
export function createAccountService(wholesaler: Wholesaler) {
  const created: Creation[] = [];
  const TAKEN = { status: false, description: 'Bu kullanıcı adı kullanılmaktadır.' };
  const isTaken = (name: string) => wholesaler.users.some((it) => it.kullanici_adi === name);

  function checkName({ userName, email }: { userName: string; email: string }) {
    if (isTaken(userName)) return TAKEN;
    // A known address doesn't refuse the name: the status stays true and the description tells of
    // it.
    const isKnown = created.some(({ user }) => user.email.toLowerCase() === email);
    return { status: true, description: isKnown ? '-1' : '' };
  }

  function create(creation: Creation, host: string) {
    const { user, config } = creation;
    // Checked again, because the name can have been given away since `checkName` approved it.
    if (isTaken(user.kullanici_adi)) return TAKEN;
    wholesaler.addUser('Was created in the wizard', {
      kullanici_adi: user.kullanici_adi,
      parola: user.sifre,
      tam_adi: user.firma_unvani,
      sirket_adi: user.firma_unvani,
      ondalik_basamak_fiyat: Number(config.ondalik_basamak_fiyat),
      ondalik_basamak_miktar: Number(config.ondalik_basamak_miktar),
      is_efatura: Number(config.is_efatura),
      is_earsiv: Number(config.is_earsiv),
    });
    const login = {
      musteri_no: FIRST_CUSTOMER + created.length,
      pelmor_kullanici_adi: user.kullanici_adi,
      pelmor_kullanici_sifre: user.sifre,
      pelmor_uri: host,
    };
    // Comes after the login is put together, whose number counts the accounts before this one:
    // 20001 for the first, 20002 for the second.
    created.push(creation);
    return { status: true, description: '', login };
  }

  return {
    created,
    routes: {
      '/controller.asmx/dbNameController': method(v.object({ userName, email: filled }), checkName),
      '/controller.asmx/kx4CloudController': method(
        v.object({ bulutUrl: filled }),
        ({ bulutUrl }) =>
          bulutUrl === CLOUD_LINK ? { status: true, description: 'KX4_DEMO' } : { status: false },
      ),
      '/createPelmor.asmx/insertDB': method(Creation, create),
    },
    // A function, so that each call shows the accounts of that moment.
    sections: () => [
      {
        title: 'New accounts',
        content: html`
          ${note(html`"Kaydol" on the welcome screen creates one. The cloud link that is known here is <code>${CLOUD_LINK}</code>.`)}
          ${table(created, {
            Company: ({ user }) => user.firma_unvani,
            User: ({ user }) => user.kullanici_adi,
            'E-mail': ({ user }) => user.email,
          })}`,
      },
    ],
    // Emptied in place, because the array handed out as `created` is the one that the functions
    // above use.
    reset: () => void created.splice(0),
  } satisfies StandIn & { created: Creation[] };
}
