import type { IncomingMessage } from 'node:http';
import type { Socket } from 'node:net';
import { refuseSocket } from '../../server/relay';
import { createAccountService } from '../accountService';
import { type BackOfficeOptions, createBackOffice } from '../backOffice';
import { createDeviceManagement } from '../deviceManagement';
import { catching, sendJson } from '../http';
import { createPaymentTerminal } from '../paymentTerminal';
import { createPictures } from '../pictures';
import { createPrintServer } from '../printer/printServer';
import { joinTables, type StandIn } from '../standIn';
import { createControls } from './controls';

/**
 * Compares only the start of the URL, so `/_demo` also takes `/_demo/message?x=1`. The first match
 * in table order wins: a path that begins with another entry's path must come before it.
 */
const byPath = <T>(table: Map<string, T>, { url = '' }: IncomingMessage) =>
  [...table].find(([start]) => url.startsWith(start))?.[1];

export type Demo = ReturnType<typeof createDemo>;

/** All stand-ins behind one request handler, with the page that shows what they were sent. */
export function createDemo(options: BackOfficeOptions) {
  const backOffice = createBackOffice(options);
  // A line for each, in the order of the page.
  const standIns = {
    backOffice,
    paymentTerminal: createPaymentTerminal(),
    printServer: createPrintServer(),
    pictures: createPictures(),
    accountService: createAccountService(options.wholesaler),
    deviceManagement: createDeviceManagement(),
  } satisfies Record<string, StandIn>;

  const all: StandIn[] = Object.values(standIns);
  const routes = joinTables([{ '/_demo': createControls(all) }, ...all.map((it) => it.routes)]);
  const sockets = joinTables(all.map((it) => it.sockets));

  return {
    standIns,
    handle: catching((request, response) => {
      const route = byPath(routes, request);
      return route ? route(request, response) : sendJson(response, 404, { Message: 'Not found' });
    }),
    // An upgrade brings a bare socket and no response object, so an unknown path is refused on the
    // socket itself.
    upgrade(request: IncomingMessage, socket: Socket, head: Buffer) {
      const open = byPath(sockets, request);
      if (open) open(request, socket, head);
      else refuseSocket(socket, '404 Not Found');
    },
  };
}
