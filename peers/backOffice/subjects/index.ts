import { accounts } from './accounts';
import { airport } from './airport';
import { barcodeSamples } from './barcodeSamples';
import { branchOrders } from './branchOrders';
import { customers } from './customers';
import { deposits } from './deposits';
import { documentLines } from './documentLines';
import { downloads } from './downloads';
import { items } from './items';
import { labels } from './labels';
import { mail } from './mail';
import { marketplace } from './marketplace';
import { messages } from './messages';
import { mishaps } from './mishaps';
import { orders } from './orders';
import { payments } from './payments';
import { statements } from './statements';
import { stockQueries } from './stockQueries';
import { terminalInvoices } from './terminalInvoices';
import { trade } from './trade';
import { uploads } from './uploads';
import { warehouses } from './warehouses';

/** A line for each subject, in the order of the demo's page. */
export const SUBJECTS = [
  accounts,
  barcodeSamples,
  downloads,
  uploads,
  customers,
  statements,
  items,
  stockQueries,
  trade,
  orders,
  branchOrders,
  marketplace,
  payments,
  terminalInvoices,
  deposits,
  warehouses,
  documentLines,
  labels,
  mail,
  airport,
  messages,
  mishaps,
] as const;
