/*
 * Builds the operations of a terminal that sell nothing; a request of the wrong shape makes `run`
 * throw, which the caller has to turn into a reply, whereas wrong login details come back as an
 * ordinary refusal.
 */
import * as v from 'valibot';
import { TERMINAL_LOGIN } from './identity';
import { type Operation, type Reply, refuse } from './sales';

const done = (Data: object = {}): Reply => ({ HasError: false, Data });

const login = (secret: 'Password' | 'Pin') => (request: unknown) => {
  // Loose, because the secret isn't named in the schema: a plain `v.object` would drop it, and no
  // login would match.
  const given = v.parse(v.looseObject({ UserName: v.string() }), request);
  const isKnown =
    given.UserName === TERMINAL_LOGIN.UserName && given[secret] === TERMINAL_LOGIN[secret];
  return isKnown ? done() : refuse('Giriş bilgileri hatalı.');
};

const Person = v.object({ Tckn: v.pipe(v.string(), v.regex(/^\d{11}$/)) });
const Picture = v.object({ Image: v.pipe(v.string(), v.base64()) });
const MEDIATORS = [1, 2, 28, 29].map((Id) => ({ Id }));

/** What the terminal called `serial` does besides selling. `abort` ends the payment that waits. */
export const deviceOperations = (serial: string, abort: () => void): Operation[] => [
  { name: 'Login', action: 'login', member: 'LoginInfo', run: login('Password') },
  { name: 'LoginWithPin', action: 'login.with.pin', member: 'LoginInfo', run: login('Pin') },
  {
    name: 'GetTurmobInfo',
    action: 'get.turmob.info',
    member: 'TurmobInput',
    run: (it) => done(v.parse(Person, it)),
  },
  { name: 'PaymentMediators', action: 'get.mediators', run: () => done(MEDIATORS) },
  { name: 'GetDeviceInfo', run: () => done({ SerialNumber: serial }) },
  {
    name: 'PrintOut',
    member: 'Print',
    // Counts characters of the Base64 text, not bytes of the picture: 3 bytes come as 4.
    run: (it) => done({ Length: v.parse(Picture, it).Image.length }),
  },
  {
    name: 'AbortCurrentPayment',
    run() {
      abort();
      return done();
    },
  },
];
