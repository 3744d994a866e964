import { type BackOfficeOptions, createBackOffice } from '../backOffice';
import { catching, sendJson, urlOf } from '../http';
import { joinTables, type StandIn } from '../standIn';
import { createControls } from './controls';

/** All stand-ins behind one request handler, with the page that shows what they were sent. */
export function createDemo(options: BackOfficeOptions) {
  const backOffice = createBackOffice(options);
  // A line for each, in the order of the page.
  const standIns = {
    backOffice,
  } satisfies Record<string, StandIn>;

  const all: StandIn[] = Object.values(standIns);
  const routes = joinTables([{ '/_demo': createControls(all) }, ...all.map((it) => it.routes)]);
  const handle = catching((request, response) => {
    const { pathname } = urlOf(request);
    const [, route] = [...routes].find(([start]) => pathname.startsWith(start)) ?? [];
    return route ? route(request, response) : sendJson(response, 404, { Message: 'Not found' });
  });
  return { ...standIns, handle };
}
