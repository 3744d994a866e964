import * as v from 'valibot';
import { Queue } from '../../base/queue';
import { read } from '../../base/schemas';
import { IS_DEV_MODE } from '../../base/settings';
import { canLaunch } from '../../platform/intents';
import { PavoPayIntent } from './intent';
import {
  type Endpoint,
  isUnknownSale,
  noAnswer,
  OPERATIONS,
  type Operation,
  PAVOPAY_STATUS,
  PAVOPAY_STATUS_MESSAGE,
  type PavoPayResult,
  PavoSaleResult,
  refusal,
  type SaleRequest,
  TEBLIG_TIP,
  type Transport,
  UNKNOWN_ERROR,
} from './protocol';
import { PavoPayRest } from './rest';

export function GetPackageName(teblig: number): string {
  return Number(teblig) === TEBLIG_TIP[507]
    ? `tr.com.overtech.overpay_pos${IS_DEV_MODE ? '_demo' : ''}`
    : `dev.overtech.kiosk_techpos${IS_DEV_MODE ? '_test' : ''}`;
}

/** The terminal's app where this handheld has it, else the network. */
export async function transportFor(teblig: number): Promise<Transport> {
  const app = GetPackageName(teblig);
  return (await canLaunch(app)) ? PavoPayIntent(app) : PavoPayRest();
}

/** Chosen on first use, for the rest of the run. */
let pavopayDriver: Promise<Transport> | undefined;

export function driver(): Promise<Transport> {
  pavopayDriver ??= transportFor(TEBLIG_TIP[507]);
  return pavopayDriver;
}

export type Via = typeof driver;

/** The terminal that this user's payments go to. */
export const currentTerminal = async (): Promise<string> => (await driver()).terminal();

const DeviceInfo = v.object({ SerialNumber: v.string() });

/**
 * What the terminal in reach calls itself, if it says so. The office may have exchanged it and not have told
 * this user yet.
 */
export async function deviceInReach(): Promise<string | undefined> {
  const reply = await exchange(OPERATIONS.GetDeviceInfo, {}, driver);
  return reply.status ? read(DeviceInfo, reply.data.Data)?.SerialNumber : undefined;
}

export const hasDriver = (): boolean => pavopayDriver !== undefined;

/** One exchange at a time: sequence numbers arrive in order, and a reply has one request. */
const exchanges = new Queue();

/** Everything that is done on the terminal begins with this. */
export async function PairDevice(via = driver): Promise<PavoPayResult<unknown>> {
  const transport = await via();
  return exchanges.add(transport.pair);
}

export async function exchange(endpoint: Endpoint, request: object, via: Via) {
  const transport = await via();
  const send = () => transport.send(endpoint, request);
  // It would wait for the very payment that it is to end.
  return endpoint === OPERATIONS.Abort ? send() : exchanges.add(send);
}

const CHARGES: readonly Operation[] = ['CompleteSale', 'CurrentSale', 'AdvanceSale'];
const LOOKUPS: readonly Operation[] = ['CheckSale', 'GetSaleResult'];
const ACCEPTED: readonly number[] = [PAVOPAY_STATUS.Completed, PAVOPAY_STATUS.DocumentCreating];

const OTHER_SALE = 'PavoPay başka bir satışı yanıtladı.';
const OTHER_TOTAL = "PavoPay'deki satışın tutarı farklı.";

/** The terminal may add up the lines itself, whose prices were rounded. */
export const isSameTotal = (total: number, asked: number): boolean =>
  Math.abs(total - asked) <= asked / 100;

/** Why a reply does not answer the request, if it does not. */
function mismatch({ OrderNo, TotalPrice, TotalAmount }: SaleRequest['Sale'], sale: PavoSaleResult) {
  if (OrderNo && sale.OrderNo !== OrderNo) return OTHER_SALE;
  const asked = TotalPrice ?? TotalAmount;
  return typeof asked === 'number' && !isSameTotal(sale.TotalPrice, asked) && OTHER_TOTAL;
}

/**
 * Runs an operation and answers with its sale, which has to be the one that was asked about. One that
 * charges succeeds only if that is accepted.
 */
export async function askTerminal(
  operation: Operation,
  request: SaleRequest,
  via = driver,
): Promise<PavoPayResult<PavoSaleResult>> {
  const run = () => exchange(OPERATIONS[operation], request, via);
  let result = await run();
  // That there is no such sale names none: it may be the late answer about another one.
  if (LOOKUPS.includes(operation) && !result.status && isUnknownSale(result)) result = await run();
  if (!result.status) return result;
  const { HasError, Message, Data } = result.data;
  if (operation === 'CurrentSale' && HasError !== false) return noAnswer(Message);
  const sale = read(PavoSaleResult, Data);
  if (!sale) return noAnswer(UNKNOWN_ERROR);
  const charges = CHARGES.includes(operation);
  if (charges && !ACCEPTED.includes(sale.StatusId)) {
    return refusal(PAVOPAY_STATUS_MESSAGE[sale.StatusId] ?? '');
  }
  const other = mismatch(request.Sale, sale);
  return other ? noAnswer(other) : { status: true, data: sale };
}
