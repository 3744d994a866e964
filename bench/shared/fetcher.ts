import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';

const FILE = 'fetcher.js';

/** Adds the worker that pages fetch by to a copy of the build: the page's policy takes no other. */
export function addFetcher(build: string): void {
  const source = `onmessage = async ({ data: { url, init }, ports: [port] }) => {
  const response = await fetch(url, init);
  const body = await response.arrayBuffer();
  port.postMessage({ body, status: response.status, headers: [...response.headers] }, [body]);
};
`;
  writeFileSync(join(build, FILE), source);
}

/** Runs in each page, before its own scripts. */
function fetchBeside(file: string): void {
  const worker = new Worker(`/${file}`);
  const { fetch } = window;
  window.fetch = async (input, init) => {
    if (init?.method !== 'POST') return fetch(input, init);
    const { signal, ...rest } = init;
    const { port1, port2 } = new MessageChannel();
    const answered = new Promise<MessageEvent>((resolve) => {
      port1.onmessage = resolve;
    });
    worker.postMessage({ url: new URL(String(input), location.href).href, init: rest }, [port2]);
    const { body, ...head } = (await answered).data;
    return new Response(body, head);
  };
}

/**
 * From its next start on, the page posts by a worker. The inspector that drives a page makes a text of
 * every reply on the thread that receives it, which no user's browser does.
 */
export const postBeside = (page: Page): Promise<unknown> => page.addInitScript(fetchBeside, FILE);
