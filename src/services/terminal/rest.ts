/*
 * Posts JSON requests over HTTPS to a payment terminal and turns replies, refusals and network
 * failures into results. `send` adds a transaction handle, hands the body to `post`, and on a
 * sequence error takes over the terminal's number before it tries again. The counter behind the
 * handles belongs to one `PavoPayRest()` call and is shared by its requests, including the sale
 * query that `send` makes before it repeats a payment or cancellation.
 */
import * as v from 'valibot';
import { formatYYYYMMDDTIME } from '../../base/dates';
import { parsePayload } from '../../base/payload';
import { read } from '../../base/schemas';
import { userNumber, userText } from '../../domain/user';
import { HttpError } from '../../platform/network/failure';
import { postJson } from '../../platform/network/http';
import { wifiGateway } from '../../platform/network/wifi';
import { terminal_hareket_log } from '../../store/documents/terminalLog';
import {
  confirmed,
  type Endpoint,
  errorsOf,
  isUnknownSale,
  noAnswer,
  OPERATIONS,
  PavoPayReply,
  type PavoPayResult,
  refusal,
  TIMEOUT,
  type Transport,
} from './protocol';

/** Names this application to the terminal; the same in every installation, and no secret. */
const FINGERPRINT = 'KorvendSahaTerminali';
/**
 * Compared as whole strings with the first error, so the final full stop matters.
 */
const SEQUENCE_ERRORS = ['İşlem sırası numarası hatası.', 'İşlem sıra numarası hatası'];
const RESENDS = 3;
const { CompleteSale, CurrentSale, AdvanceSale, StartSaleFor509, CancelSale } = OPERATIONS;
const MOVES_MONEY: readonly string[] = [
  CompleteSale,
  CurrentSale,
  AdvanceSale,
  StartSaleFor509,
  CancelSale,
].map(({ path }) => path);
/**
 * A request without a text `OrderNo` can't be looked up, so `isUnknown` answers false and a
 * sequence error ends it.
 */
const Ordered = v.object({ Sale: v.object({ OrderNo: v.string() }) });
const UNREACHABLE = "PavoPay'e Erişim Sağlanamadı!";

/**
 * Empty without a serial number. Otherwise the Wi-Fi gateway wins, unless the setting is 0 or no
 * gateway is found; then the configured address is used.
 */
export async function GetPavoIP(): Promise<string> {
  if (userText('pavo_cihaz_seri_no') === '') return '';
  const gateway = userNumber('pavo_varsayilan_ag_gecidi') === 0 ? '' : await wifiGateway();
  return gateway || userText('pavo_cihaz_ip');
}

/** The tax notice that the terminal follows decides the port. */
async function baseAddress(): Promise<string> {
  const port = userText('pavo_teblig_tip') === '0' ? 4567 : 4568;
  return `https://${await GetPavoIP()}:${port}`;
}

/** Only JSON is logged, since only there can a secret be told from the rest. */
const loggedFailure = ({ status, body, failure }: HttpError) => ({
  data: `${status}\n${JSON.stringify(parsePayload(body)) ?? ''}`,
  failure,
});

/** A terminal on the local network. */
export function PavoPayRest(): Transport {
  let sequence = 1;

  // Building a handle uses up a number, even if the request then fails.
  const _createTransactionHandle = () => ({
    SerialNumber: userText('pavo_cihaz_seri_no'),
    TransactionDate: `${formatYYYYMMDDTIME(new Date()).replace(' ', 'T')}.000000`,
    TransactionSequence: sequence++,
    Fingerprint: FINGERPRINT,
  });
  // The new handle comes last, so on a resend it replaces one that the request brought.
  const withNewHandle = (request: object) => ({
    ...request,
    TransactionHandle: _createTransactionHandle(),
  });

  // A reply that doesn't fit the schema counts as unreachable, like a failed connection; a timeout
  // keeps its own text.
  async function post(
    { path, timeout }: Endpoint,
    body: object,
  ): Promise<PavoPayResult<PavoPayReply>> {
    const url = (await baseAddress()) + path;
    void terminal_hareket_log('PAVOPAY_REQUEST', { url, data: JSON.stringify(body) });
    try {
      const data = await postJson(url, body, { timeout });
      void terminal_hareket_log('PAVOPAY_RESPONSE', { url, data });
      const reply = read(PavoPayReply, data);
      return reply ? { status: true, data: reply } : noAnswer(UNREACHABLE);
    } catch (cause) {
      const error = cause instanceof HttpError ? cause : new HttpError('unreachable');
      void terminal_hareket_log('PAVOPAY_RESPONSE', { url, ...loggedFailure(error) });
      return noAnswer(error.failure === 'timeout' ? TIMEOUT : UNREACHABLE);
    }
  }

  /**
   * Only a request with a wrong sequence number is sent again. A browser may have repeated it by itself after
   * the terminal had done it: what moves money goes again only if there is no such sale.
   */
  async function send(endpoint: Endpoint, request: object): Promise<PavoPayResult<PavoPayReply>> {
    const goesAsItIs = endpoint.withoutHandle || 'TransactionHandle' in request;
    // Ends by a return: the fourth sequence error arrives with `resends` at 3 and becomes a
    // refusal.
    for (let resends = 0; ; resends++) {
      const body = goesAsItIs && resends === 0 ? request : withNewHandle(request);
      const result = await post(endpoint, body);
      if (!result.status || !result.data.HasError) return result;
      const errors = errorsOf(result.data);
      const handle = result.data.TransactionHandle;
      if (!handle || !SEQUENCE_ERRORS.includes(errors[0] ?? '') || resends === RESENDS) {
        return refusal(errors.join(','));
      }
      // Set before the sale is looked up, since that query shares the counter. After an answer
      // with 41, the next handle gets 42.
      sequence = handle.TransactionSequence + 1;
      // The sale may exist, so this must not read as a refusal: `noAnswer` leaves the outcome
      // undecided.
      if (MOVES_MONEY.includes(endpoint.path) && !(await isUnknown(request))) {
        return noAnswer(errors.join(','));
      }
    }
  }

  // True takes a failed `GetSaleResult` that `isUnknownSale` recognises; a sale that is found
  // gives false.
  async function isUnknown(request: object): Promise<boolean> {
    const asked = read(Ordered, request);
    if (!asked) return false;
    const { OrderNo } = asked.Sale;
    const result = await send(OPERATIONS.GetSaleResult, { Sale: { OrderNo } });
    return !result.status && isUnknownSale(result);
  }

  return {
    terminal: () => userText('pavo_cihaz_seri_no'),
    send,
    async pair() {
      const result = await send(OPERATIONS.Pairing, {});
      return result.status ? confirmed(result.data) : result;
    },
  };
}
