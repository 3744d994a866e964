import { once } from 'node:events';
import { createServer, type Server } from 'node:http';
import { text } from 'node:stream/consumers';
import * as v from 'valibot';
import { html } from '../demo/html';
import { button, note } from '../demo/pieces';
import { catching, type Handler, portOf, sendJson } from '../http';
import { action, type StandIn } from '../standIn';
import { drawPaper } from './drawPaper';
import { createLabelPrinter } from './labelPrinter';
import type { Paper } from './paper';
import { createPrinter, HEAD } from './printer';

/** The demo users' print server. The relay leads this name to whichever port the stand-in has. */
export const PRINT_HOST = 'printserver.localhost';
export const PRINT_ORIGIN = `http://${PRINT_HOST}:2042`;

/** off: hangs up. silent: never answers. empty: answers with nothing. refusing: says that it
 * can't print. unconfigured: has no printers. */
const State = v.picklist(['on', 'off', 'silent', 'empty', 'refusing', 'unconfigured']);
type State = v.InferOutput<typeof State>;

/** Papers of each printer on the demo's page. */
const SHOWN = 6;

export interface PrintServer extends StandIn {
  /** What the printer at this position has printed, oldest first. */
  papers(position?: number): readonly Paper[];
  /** What the label printer, the last in the list, has printed. */
  labels: readonly string[];
  set(state: State): void;
  /** On a free port of this machine alone. */
  listen(): Promise<{ server: Server; address: string }>;
}

/** Stands in for the service on the local network that owns printers. It sends no CORS headers. */
export function createPrintServer(): PrintServer {
  const printers = [createPrinter('Fiş Yazıcısı 80 mm'), createPrinter('Form Yazıcısı', HEAD.wide)];
  const labelPrinter = createLabelPrinter('Etiket Yazıcısı');
  let state: State = 'on';
  const set = (next: State) => {
    state = next;
  };

  const handle: Handler = async (request, response) => {
    const body = await text(request);
    if (state === 'off') return void response.destroy();
    if (state === 'empty') return void response.end();
    if (state === 'silent') return;
    const refuse = (status: number) => sendJson(response, status, { status: 'error' });
    if (state === 'refusing') return refuse(200);
    if (request.method !== 'POST') return refuse(405);
    if (request.headers['content-type'] !== 'application/json; charset=utf-8') return refuse(415);
    if (request.url === '/printer.get') {
      if (body) return refuse(400);
      if (state === 'unconfigured') return refuse(200);
      const data = [...printers, labelPrinter].map(({ name }) => ({ yazici_adi: name }));
      return sendJson(response, 200, { status: 'ok', data });
    }
    if (request.url === `/printer${printers.length}.print`) {
      return labelPrinter.print(body) ? sendJson(response, 200, { status: 'ok' }) : refuse(422);
    }
    const printer = printers.find((_, n) => request.url === `/printer${n}.print`);
    if (!printer) return refuse(404);
    const { refused } = await printer.print(
      Buffer.from(body.replace(/[^\0-\xff]/gu, '?'), 'latin1'),
    );
    return refused ? refuse(422) : sendJson(response, 200, { status: 'ok' });
  };

  const content = () => html`
    ${note('In the terminal: Ayarlar, Yazıcı Ayarları, Yazıcılar, Yeni Ekle, Ağ Yazıcısı; then Düzenle, Bütün Tasarımlara Uygula. The newest print comes first.')}
    ${
      state === 'on'
        ? button('Switch the print server off', 'print-server', { given: { state: 'off' } })
        : button('Switch the print server on', 'print-server', { given: { state: 'on' } })
    }
    ${printers.map(({ name, width, papers }) => {
      const drawn = papers
        .slice(-SHOWN)
        .reverse()
        .map((paper) => drawPaper(paper, width / 12));
      return html`<h3 class="printer-name">${name}</h3>
        ${drawn.length > 0 ? html`<div class="papers">${drawn}</div>` : note('Nothing yet.')}`;
    })}
    ${labelPrinter.draw()}`;

  return {
    papers: (position = 0) => printers[position]?.papers ?? [],
    labels: labelPrinter.labels,
    set,
    async listen() {
      const server = createServer(catching(handle));
      await once(server.listen(0, '127.0.0.1'), 'listening');
      return { server, address: `http://127.0.0.1:${portOf(server)}` };
    },
    actions: () => ({ 'print-server': action(v.object({ state: State }), (it) => set(it.state)) }),
    sections: () => [{ title: 'Paper', content: content() }],
    reset() {
      set('on');
      labelPrinter.labels.length = 0;
      for (const { papers } of printers) papers.length = 0;
    },
  };
}
