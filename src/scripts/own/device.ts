/*
 * Gives scripts the requests to a payment terminal as one object, built by `operationsOn` for a
 * given way of reaching it. Most go through `run`, which sends by `exchange` and lets a `Rule`
 * make the result from the reply; the three sales go through `askTerminal`. Whether `via` yields
 * an app decides how logins and `StartSaleFor509` are judged, and whether `SendIntent` sends at
 * all. The user name and the mark of a forced pairing lie in local storage, the PIN among the
 * secrets.
 */
import * as v from 'valibot';
import { read } from '../../base/schemas';
import { getlocalstorage, setlocalstorage } from '../../base/storage';
import { userText } from '../../domain/user';
import { bringToFront } from '../../platform/device';
import { wifiAddress } from '../../platform/network/wifi';
import { readSecret, writeSecret } from '../../platform/secrets';
import type { IntentKey } from '../../services/terminal/actions';
import { askTerminal, exchange, PairDevice, type Via } from '../../services/terminal/driver';
import { type Answer, GetErrorMessage, onReply, SendIntent } from '../../services/terminal/intent';
import {
  confirmed,
  type Failure,
  noAnswer,
  OPERATIONS,
  type Operation,
  type PavoPayReply,
  type PavoPayResult,
  refusal,
  type SaleRequest,
  UNKNOWN_ERROR,
} from '../../services/terminal/protocol';

/* All that a terminal can be asked, for scripts. The screens need only what `driver.ts` has. */

type Result = PavoPayResult<unknown>;
/**
 * Judges a reply after the exchange has succeeded, and may still make a refusal of it.
 */
type Rule = (reply: PavoPayReply) => Result;

/** Waits for the next intent with an action, and sends nothing. */
function ListenIntent(action: string): Promise<Answer> {
  // Nothing here limits the wait: without a matching intent the promise stays pending. Its signal
  // is aborted as soon as the promise settles.
  const waiting = new AbortController();
  return new Promise<Answer>((resolve) => onReply(action, resolve, waiting.signal)).finally(() =>
    waiting.abort(),
  );
}

const whole: Rule = (reply) => ({ status: true, data: reply });
const itsData: Rule = ({ Data }) => ({ status: true, data: Data });

const CardError = v.object({ emvErrorText: v.string() });
/**
 * Gives a refusal whatever the reply holds. The text is `emvErrorText` if `Data` has one, else the
 * reply's `Message`.
 */
const cardError: Rule = ({ Data, Message }) =>
  refusal(read(CardError, Data)?.emvErrorText ?? Message);
const notAbandoned: Rule = (reply) => (reply.HasAbondon ? cardError : whole)(reply);
/**
 * Without `Data` the card was refused. With it `HasAbondon` still leads to a refusal, and only a
 * reply that passes both comes back whole.
 */
const cardTaken: Rule = (reply) => (reply.Data ? notAbandoned : cardError)(reply);

interface LoginInfo {
  pavo_username: string;
  pavo_password?: string;
  pavo_pin?: string | undefined;
}

/** Keeps the login that `LoginWithPin` uses when it is given none. */
export async function SetPinLogin(pavo_username: string, pavo_pin: string): Promise<void> {
  // The PIN goes first: if writing it fails, the stored user name stays as it was.
  await writeSecret('pavo_pin', pavo_pin);
  setlocalstorage('pavo_username', pavo_username);
}

const pinLogin = async (): Promise<LoginInfo> => ({
  pavo_username: getlocalstorage('pavo_username'),
  pavo_pin: await readSecret('pavo_pin'),
});

/**
 * On this `ErrorCode` `_handleErrors` logs in with the stored PIN and sends once more. If that
 * login fails too, the script gets the first failure back, not that of the login.
 */
const LOGIN_NEEDED = 83;

/** The terminal's app comes to the front with each intent and leaves by itself: nothing has to be opened. */
export const nothingToOpen = (): true => true;

export function operationsOn(via: Via) {
  async function run(operation: Operation, rule: Rule, request: object = {}): Promise<Result> {
    // A failed exchange is handed on unchanged, so the rules can count on having a reply.
    const result = await exchange(OPERATIONS[operation], request, via);
    return result.status ? rule(result.data) : result;
  }
  const login = async (operation: Operation, LoginInfo: object) =>
    run(operation, (await via()).app ? whole : confirmed, { LoginInfo });
  const sale = (operation: Operation) => (request: SaleRequest) =>
    askTerminal(operation, request, via);
  const query = (operation: Operation) => (request: SaleRequest) =>
    run(operation, itsData, request);
  // Path and timeout take the place of an entry in `OPERATIONS`, and no rule follows. A missing
  // body is sent as an empty object.
  const _ajaxCallWithTimeout = (path: string, body: object | undefined, timeout: number) =>
    exchange({ path, timeout }, body ?? {}, via);
  const CheckTurmob = (Tckn: string) => run('CheckTurmob', itsData, { TurmobInput: { Tckn } });
  async function LoginWithPin(given?: LoginInfo): Promise<Result> {
    const { pavo_username: UserName, pavo_pin: Pin } = given ?? (await pinLogin());
    return login('LoginWithPin', { UserName, Pin });
  }

  return {
    Pairing: () => PairDevice(via),
    // The same single request as `Pairing`; asking repeatedly is left to `ForcePairDevice`.
    PairingForce: () => PairDevice(via),
    CompleteSale: sale('CompleteSale'),
    CurrentSale: sale('CurrentSale'),
    AdvanceSale: sale('AdvanceSale'),
    CheckSale: query('CheckSale'),
    GetSaleResult: query('GetSaleResult'),
    CancelSale: query('CancelSale'),
    CheckSale2: (Id: number) =>
      run('CheckSale', itsData, {
        Sale: { Id, ReceiptImageEnabled: true },
        ReceiptImageEnabled: true,
      }),
    CheckSale3: (OrderNo: string) => run('CheckSale3', itsData, { Sale: { OrderNo } }),
    // With an app a reply without `Data` is a refusal; otherwise only `HasAbondon` makes it one.
    StartSaleFor509: async (request: object) =>
      run('StartSaleFor509', (await via()).app ? cardTaken : notAbandoned, request),
    Abort: () => run('Abort', confirmed),
    GetDeviceInfo: () => run('GetDeviceInfo', confirmed),
    PaymentMediators: () => run('PaymentMediators', itsData),
    /** `Image` is a picture as Base64. */
    PrintOut: (Image: string) => run('PrintOut', itsData, { Print: { Image } }),
    CheckTurmob,
    TurmobCheck: CheckTurmob,
    LoginWithPin,
    Login: ({ pavo_username: UserName, pavo_password: Password }: LoginInfo) =>
      login('Login', { UserName, Password, EnabledOTPVerification: false }),
    /** Sends again what failed only for want of a login. */
    _handleErrors: async (resend: () => Promise<Result>, failure: Failure): Promise<Result> =>
      failure.ErrorCode === LOGIN_NEEDED && (await LoginWithPin()).status ? resend() : failure,
    OpenPavoPackage: nothingToOpen,
    _openPavoPayApp: nothingToOpen,
    GetErrorMessage,
    CallbackGenericError: (callback: unknown): unknown =>
      typeof callback === 'function' && callback(noAnswer(UNKNOWN_ERROR)),
    // Any path of a terminal on the network. They answer with the whole reply.
    _ajaxCallWithTimeout,
    _ajaxCall: (path: string, body?: object) =>
      _ajaxCallWithTimeout(path, body, OPERATIONS.PrintOut.timeout),
    _ajaxCallWithTimeoutCore: (path: string, body: object | undefined, timeout: number) =>
      exchange({ path, timeout, withoutHandle: true }, body ?? {}, via),
    ListenIntent,
    // Whatever the key, the time limit is that of `StartSaleFor509`. Without an app nothing is
    // sent and the answer is a refusal.
    async SendIntent(key: IntentKey, request: object = {}): Promise<Result> {
      const { app } = await via();
      const { timeout } = OPERATIONS.StartSaleFor509;
      return app ? SendIntent(app, key, request, timeout) : refusal(UNKNOWN_ERROR);
    },
  };
}

const PAIRED = 'pavo_set';
/**
 * The pause in milliseconds comes before each try, the first included: 99 × 2000 makes 198
 * seconds, besides the time the requests take.
 */
const FORCED = { tries: 99, pause: 2000 };

/**
 * Reads what was remembered, without asking the terminal.
 */
export const IsPaired = (): boolean => getlocalstorage(PAIRED) === '1';

/** Asks again and again, until somebody at the terminal has accepted this device. */
export async function ForcePairDevice(): Promise<void> {
  for (let n = 0; n < FORCED.tries; n++) {
    await new Promise((resolve) => setTimeout(resolve, FORCED.pause));
    // A failed status leads to the next round, but an exception from `PairDevice` ends the loop at
    // once.
    if ((await PairDevice()).status) {
      setlocalstorage(PAIRED, '1');
      return bringToFront();
    }
  }
  throw new Error('The payment terminal did not pair');
}

/** Whether this application runs on the terminal itself. */
export async function _isPavoTerminal(): Promise<boolean> {
  const own = await wifiAddress();
  // Without the first check, a device that has no address would equal a setting left empty and
  // pass for the terminal.
  return own !== '' && own === userText('pavo_cihaz_ip');
}
