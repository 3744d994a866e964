/*
 * Accepts WebSocket connections from terminals, sends them scripts and collects what they answer.
 * A connection passes from the socket table through `accept` into `terminals`, which `exec` and
 * `hangUp` go through; valid answers end up in `answers`. The actions and sections put the same
 * functions and the same two collections on the demo's page.
 */
import { readFileSync } from 'node:fs';
import * as v from 'valibot';
import { type WebSocket, WebSocketServer } from 'ws';
import { refuseSocket } from '../../server/relay';
import { json, read } from '../../src/base/schemas';
import { html } from '../demo/html';
import { button, note, table } from '../demo/pieces';
import { urlOf } from '../http';
import { action, type StandIn } from '../standIn';
import { signed } from './signed';

/** Path of the private key that signs what is sent from the demo's page. */
const KEY = process.env.SERVICE_KEY;

const CONNECTED = 4;
const EXEC = 7;
const EXEC_RESULT = 9;

/**
 * The message is JSON whose `msgBody` is again JSON in a string, so it is parsed twice. A message
 * of another type or shape fails as a whole.
 */
const Result = json(
  v.strictObject({
    msgType: v.literal(EXEC_RESULT),
    msgBody: v.pipe(
      v.string(),
      v.parseJson(),
      v.object({ messageId: v.number(), status: v.boolean(), result: v.optional(v.unknown()) }),
    ),
  }),
);

interface DeviceManagement extends StandIn {
  /** What the terminals have answered, in the order it came. */
  readonly answers: v.InferOutput<typeof Result>['msgBody'][];
  /** Sends a script to every terminal that is connected. */
  exec(script: string): void;
  hangUp(): void;
}

/** Stands in for the service that sends scripts to the terminals that connect to it. */
export function createDeviceManagement(): DeviceManagement {
  // It opens no port of its own: connections are handed to it by the upgrade handler below.
  const server = new WebSocketServer({ noServer: true });
  const terminals = new Map<WebSocket, URLSearchParams>();
  const answers: DeviceManagement['answers'] = [];
  let msgId = 0;

  function accept(terminal: WebSocket, query: URLSearchParams): void {
    terminals.set(terminal, query);
    // Closing is what takes a terminal off the list, also after `hangUp` or an error, so neither
    // of those deletes it.
    terminal.on('close', () => terminals.delete(terminal));
    // An `error` event without a listener would be thrown and could end the process.
    terminal.on('error', () => terminal.terminate());
    terminal.on('message', (text) => {
      const answer = read(Result, String(text));
      if (answer) answers.push(answer.msgBody);
      else terminal.close(1003);
    });
    terminal.send(JSON.stringify({ msgType: CONNECTED, msgBody: '', msgId: 0 }));
  }

  function exec(msgBody: string): void {
    // Counted once per script and not per terminal, so all terminals get the same number. The
    // first script gets 1, as 0 is used by the greeting.
    msgId += 1;
    for (const terminal of terminals.keys()) {
      terminal.send(JSON.stringify({ msgType: EXEC, msgBody, msgId }));
    }
  }

  function hangUp(): void {
    for (const terminal of terminals.keys()) terminal.close();
  }

  return {
    answers,
    exec,
    hangUp,
    sockets: {
      '/WSHandler.ashx': (request, socket, head) => {
        const query = urlOf(request).searchParams;
        // A parameter that is present but empty counts as missing too.
        if (!['cloudUri', 'kullaniciAdi', 'deviceUUID'].every((key) => query.get(key))) {
          return refuseSocket(socket, '400 Bad Request');
        }
        server.handleUpgrade(request, socket, head, (terminal) => accept(terminal, query));
      },
    },
    // The key file is read again at each run, so a changed key needs no restart. Without a
    // configured path the script goes out unsigned.
    actions: () => ({
      'service-script': action(v.object({ script: v.string() }), ({ script }) =>
        exec(KEY ? signed(script, readFileSync(KEY)) : script),
      ),
      'service-hang-up': action(v.unknown(), hangUp),
    }),
    sections: () => [
      {
        title: 'Service link',
        content: html`
          ${note(html`Any user but demo connects with "Servis Bağlantısı" in the settings. Scripts run only over HTTPS and when they are signed, as the guide describes; try <code>hidePreloader2(); return showAlert('Merhaba')</code>.`)}
          ${table([...terminals.values()], { User: (it) => it.get('kullaniciAdi') ?? '', Device: (it) => it.get('deviceUUID') ?? '' }, 'No terminal is connected.')}
          ${button('Run', 'service-script', { asked: { script: 'Script' } })}
          ${button('Hang up', 'service-hang-up')}
          ${table(answers, { Script: (it) => it.messageId, Outcome: (it) => (it.status ? 'done' : 'failed'), Result: (it) => JSON.stringify(it.result) ?? '' }, 'No answer yet.')}`,
      },
    ],
    reset() {
      hangUp();
      // Emptied in place, because the returned object holds this very array; a new one would leave
      // callers with the old answers.
      answers.length = 0;
    },
  };
}
