import { Queue } from '../../base/queue';
import { read } from '../../base/schemas';
import { canLaunch } from '../../platform/intents';
import { PACKAGE_NAME, PavoPayIntent } from './intent';
import {
  noAnswer,
  type Operation,
  PAVOPAY_STATUS,
  PAVOPAY_STATUS_MESSAGE,
  type PavoPayResult,
  PavoSaleResult,
  refusal,
  type SaleRequest,
  type Transport,
  UNKNOWN_ERROR,
} from './protocol';
import { PavoPayRest } from './rest';

/** Chosen on first use, for the rest of the run. */
let pavopayDriver: Promise<Transport> | undefined;

function driver(): Promise<Transport> {
  pavopayDriver ??= canLaunch(PACKAGE_NAME).then((can) => (can ? PavoPayIntent : PavoPayRest()));
  return pavopayDriver;
}

export const hasDriver = (): boolean => pavopayDriver !== undefined;

/** One exchange at a time: sequence numbers arrive in order, and a reply has one request. */
const exchanges = new Queue();

/** Everything that is done on the terminal begins with this. */
export async function PairDevice(): Promise<PavoPayResult<unknown>> {
  const transport = await driver();
  return exchanges.add(transport.pair);
}

const ACCEPTED: readonly number[] = [PAVOPAY_STATUS.Completed, PAVOPAY_STATUS.DocumentCreating];

/** Runs an operation and answers with its sale. One that charges succeeds only if that is accepted. */
export async function askTerminal(
  operation: Operation,
  request: SaleRequest,
): Promise<PavoPayResult<PavoSaleResult>> {
  const transport = await driver();
  const result = await exchanges.add(() => transport.send(operation, request));
  if (!result.status) return result;
  const { HasError, Message, Data } = result.data;
  if (operation === 'CurrentSale' && HasError !== false) return noAnswer(Message);
  const sale = read(PavoSaleResult, Data);
  if (!sale) return noAnswer(UNKNOWN_ERROR);
  const charges = operation === 'CompleteSale' || operation === 'CurrentSale';
  return charges && !ACCEPTED.includes(sale.StatusId)
    ? refusal(PAVOPAY_STATUS_MESSAGE[sale.StatusId] ?? '')
    : { status: true, data: sale };
}
