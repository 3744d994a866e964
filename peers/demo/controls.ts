import type { ServerResponse } from 'node:http';
import * as v from 'valibot';
import { type Handler, readBody, send, sendJson, urlOf } from '../http';
import paper from '../printer/paper.css?raw';
import { action, joinTables, type StandIn } from '../standIn';
import { isOwnRequest } from './access';
import script from './live.js?raw';
import { page } from './page';
import style from './page.css?raw';

const HEADERS = {
  'Cache-Control': 'no-store',
  'Content-Security-Policy':
    "default-src 'self'; img-src 'self' data:; form-action 'self'; frame-ancestors 'none'",
  'Cross-Origin-Resource-Policy': 'same-origin',
  // Under a stricter policy a browser sends its forms with the origin "null".
  'Referrer-Policy': 'same-origin',
  'X-Content-Type-Options': 'nosniff',
};

async function barcode(text: string): Promise<string> {
  // Large, and most runs never show the page.
  const { toSVG } = await import('bwip-js/node');
  // Thirteen digits are drawn as EAN-13, any other text as Code 128.
  return toSVG({ bcid: /^\d{13}$/.test(text) ? 'ean13' : 'code128', text, height: 12 });
}

/** Serves `/_demo`: a GET shows, a POST runs an action. */
export function createControls(standIns: readonly StandIn[]): Handler {
  const reset = action(v.unknown(), () => {
    for (const standIn of standIns) standIn.reset();
  });

  async function show(name: string, query: URLSearchParams, response: ServerResponse) {
    const reply = (type: string, body: string) => send(response, 200, type, body, HEADERS);
    switch (name) {
      case '':
        return reply('text/html', String(page(standIns.flatMap((it) => it.sections?.() ?? []))));
      case 'page.css':
        return reply('text/css', style + paper);
      case 'live.js':
        return reply('text/javascript', script);
      case 'barcode':
        return reply('image/svg+xml', await barcode(query.get('text') ?? ''));
      default:
        return sendJson(response, 404, { Message: 'Not found' });
    }
  }

  async function run(name: string, input: unknown, response: ServerResponse) {
    const found = joinTables([{ reset }, ...standIns.map((it) => it.actions?.())]).get(name);
    if (!found) return sendJson(response, 404, { Message: 'No such action' });
    try {
      await found.run(input);
    } catch (error) {
      // Only input that fails validation is the sender's mistake and gets a 400; other errors are
      // passed on to the caller.
      if (!v.isValiError(error)) throw error;
      return sendJson(response, 400, { Message: v.summarize(error.issues) });
    }
    // With 303 the browser fetches the page by GET, so reloading it doesn't run the action again.
    response.writeHead(303, { Location: '/_demo/' }).end();
  }

  return async (request, response) => {
    // Checked before the body is read, so a refused request can't run an action.
    if (!isOwnRequest(request)) {
      const text = 'This page opens only on the machine that runs the demo, under localhost.';
      return send(response, 403, 'text/plain', text);
    }
    const { pathname, searchParams } = urlOf(request);
    // Both `/_demo` and `/_demo/` leave an empty name, which is the page itself; `/_demo/page.css`
    // leaves `page.css`.
    const name = pathname.replace(/^\/_demo\/?/, '');
    return request.method === 'POST'
      ? run(name, await readBody(request), response)
      : show(name, searchParams, response);
  };
}
