/*
 * Turns a POST under the service path into a call of one method and sends what it gives as `d`.
 * The body is flattened, a fault is drawn for it, and then either an open method replies at once
 * or a method runs for the user found. Faults act at different points: some before the method
 * runs, some in place of its reply, some after its work is done. State is fetched through
 * `current` at each use, so a handler made once goes on working after a reset has replaced
 * everything.
 */
import type { ServerResponse } from 'node:http';
import { setTimeout as wait } from 'node:timers/promises';
import * as v from 'valibot';
import { isRecord, parsePayload } from '../../src/base/payload';
import { readReply } from '../../src/domain/reply';
import type { Fault } from '../faults';
import { catching, type Handler, readBody, sendJson, urlOf } from '../http';
import type { Method, Office, OpenMethod } from './subject';
import { LOGIN } from './subjects/accounts';
import { type Json, list, text } from './values';

export const SERVICE = '/pelmorapi.asmx/';

/** The terminal may have been served from another address, also from a public one. */
const CORS = new Map([
  ['Access-Control-Allow-Origin', '*'],
  ['Access-Control-Allow-Headers', 'Content-Type'],
  ['Access-Control-Allow-Private-Network', 'true'],
  ['Access-Control-Max-Age', '86400'],
]);

/** Within the reply: where none has begun, a browser sends the request again by itself. */
function hangUp(response: ServerResponse): void {
  // Promises one byte that never comes, so the client sees a broken reply and not an empty one.
  // Without the flush, Node would hold the headers back until a first write.
  response.writeHead(200, { 'Content-Length': 1 }).flushHeaders();
  response.socket?.destroySoon();
}

/** The web service: who is asking, which method answers, and how it misbehaves when told to. */
export function createService(
  current: () => {
    office: Office;
    methods: ReadonlyMap<string, Method>;
    openMethods: ReadonlyMap<string, OpenMethod>;
  },
  tenants: readonly string[],
  onSignIn: (response: ServerResponse, page?: string) => void = () => {},
): Handler {
  // The tenant is compared without regard to case and must be the request's host or a listed key.
  // Undefined makes `answer` fail with status 0.
  function userOf(method: Method, body: Json, host: string) {
    const tenant = text(body.cloudUri).toLowerCase();
    if (![host, ...tenants].some((known) => known.toLowerCase() === tenant)) return undefined;
    const { users } = current().office.wholesaler;
    if (method.withoutUser) return users[0];
    return users.find(
      (user) =>
        user.kullanici_adi === body.kullanici_adi &&
        (user.parola === body.parola || method.withoutPassword) &&
        Number(user.durum) === 1,
    );
  }

  function answer(method: Method, body: Json, host: string, fault: Fault | undefined): unknown {
    const fail = (status: number) =>
      method.failure(status, status === 0 ? 'Kullanıcı bulunamadı' : 'Sunucu hatası');
    // Comes before the user is looked up, so this status is given even for unknown accounts.
    if (fault?.kind === 'status') return fail(fault.status ?? 99);
    const user = userOf(method, body, host);
    if (!user) return fail(0);
    // Example: with a count of 2 and five records sent, the first two are really taken, yet the
    // reply is a failure. A terminal that sends all five again then repeats two.
    if (fault?.kind === 'halfway') {
      const some = parsePayload(text(body.veri_icerigi));
      const veri_icerigi = JSON.stringify(list(some).slice(0, fault.count));
      void method.answer({ user, body: { ...body, veri_icerigi }, refuse: 0 });
      return fail(fault.status ?? 99);
    }
    // Without a count everything is refused. `listStep` compares positions with this number, so 2
    // sends back the first two records.
    const refuse = fault?.kind === 'refuse' ? (fault.count ?? Number.POSITIVE_INFINITY) : 0;
    return method.answer({ user, body, refuse });
  }

  return catching(async (request, response) => {
    const reply = (status: number, body: unknown) => sendJson(response, status, body);
    // Set before any branch, so that refusals and broken replies carry them too.
    response.setHeaders(CORS);
    if (request.method === 'OPTIONS') return void response.writeHead(204).end();
    const { pathname } = urlOf(request);
    if (request.method !== 'POST' || !pathname.startsWith(SERVICE)) {
      return reply(404, { Message: 'Not found' });
    }
    const name = pathname.slice(SERVICE.length);
    const sent = await readBody(request);
    if (!isRecord(sent)) return reply(400, { Message: 'Invalid JSON' });
    // Most methods take one named record, some add defaults beside it.
    const body = { ...sent, ...Object.values(sent).find(isRecord) };

    const fault = current().office.faults.next(name, body.veri_tipi, text(body.veri_icerigi));
    if (fault?.kind === 'slow') await wait(fault.ms ?? 1000);
    if (fault?.kind === 'drop') return hangUp(response);
    if (fault?.kind === 'fail') return reply(fault.status ?? 500, { Message: 'Error' });
    if (fault?.kind === 'nonsense') return reply(200, { d: '{"status":1,"data":[{"' });
    if (fault?.kind === 'first-page') Object.assign(body, { sayfa_no: 0 });
    const open = current().openMethods.get(name);
    if (open) return reply(200, { d: open(body, request.headers.host ?? '') });
    const method = current().methods.get(name);
    if (!method) return reply(404, { Message: `Unknown method ${name}` });
    const done = await answer(method, body, request.headers.host ?? '', fault);
    // The method has already run here; only its reply is replaced by a failure.
    const d =
      fault?.kind === 'copied' ? method.failure(fault.status ?? 90, 'Geçersiz istek') : done;
    if (fault?.kind === 'drop-after') return hangUp(response);
    // The status is read from the final `d`, so a failed sign-in, or one replaced above, is not
    // announced.
    if (body.veri_tipi === LOGIN && readReply(d, v.unknown()).status === 1) {
      onSignIn(response, request.headers.origin);
    }
    return reply(200, { d });
  });
}
