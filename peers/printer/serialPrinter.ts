import { once } from 'node:events';
import { createServer } from 'node:net';
import { portOf } from '../http';
import { createPrinter } from './printer';

/** A printer at the end of a serial line, which is a TCP connection here. A connection is one print. */
export async function startSerialPrinter(name: string) {
  const printer = createPrinter(name);
  let limit = Number.POSITIVE_INFINITY;
  const server = createServer((line) => {
    let received = Buffer.alloc(0);
    line.on('data', (bytes) => {
      received = Buffer.concat([received, bytes]);
      if (received.length >= limit) line.resetAndDestroy();
    });
    line.on('error', () => line.destroy());
    line.on('close', () => void printer.print(received));
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const port = portOf(server);
  return {
    ...printer,
    port,
    /** From now on the line breaks after so many bytes of a print. */
    breakAfter(bytes: number) {
      limit = bytes;
    },
    switchOff: () => void server.close(),
    switchOn: () => once(server.listen(port, '127.0.0.1'), 'listening'),
  };
}
