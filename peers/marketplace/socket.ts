/*
 * Upgrades requests on one path to WebSockets and pushes messages as JSON to every client that is
 * connected. Admission depends first on the shared `isDown` flag, then on the query. `tell`,
 * `hangUp` and `listeners` all work on the client set that the WebSocket server keeps, and turning
 * the flag on also cuts those already connected.
 */
import { WebSocketServer } from 'ws';
import { refuseSocket } from '../../server/relay';
import type { Wholesaler } from '../backOffice/data/wholesaler';
import { urlOf } from '../http';
import type { StandIn } from '../standIn';

/** The socket over which terminals hear of orders. */
export function createOrderSocket(wholesaler: Wholesaler) {
  // Opens no port; upgrade requests must be handed to the handler in `sockets`.
  const server = new WebSocketServer({ noServer: true });
  let isDown = false;
  const hangUp = () => {
    for (const client of server.clients) client.terminate();
  };

  const sockets: StandIn['sockets'] = {
    '/WSPazaryeriHandler.ashx'(request, socket, head) {
      if (isDown) return refuseSocket(socket, '503 Service Unavailable');
      const query = urlOf(request).searchParams;
      const isKnown = wholesaler.users.some(
        (user) => user.kullanici_adi === query.get('kullanici_adi'),
      );
      if (!isKnown || !['cloudUri', 'device_uuid', 'depo_kodu'].every((key) => query.get(key))) {
        return refuseSocket(socket, '403 Forbidden');
      }
      server.handleUpgrade(request, socket, head, (client) => {
        client.on('error', () => client.terminate());
        // A ping gets no reply; any other text ends the connection with 1008, a policy violation.
        client.on('message', (text) => String(text) === 'ping' || client.close(1008));
      });
    },
  };

  return {
    sockets,
    hangUp,
    listeners: () => server.clients.size,
    isDown: () => isDown,
    setDown(down: boolean) {
      isDown = down;
      if (down) hangUp();
    },
    tell(message: { msgType: number; data?: unknown; messageUUID?: string }) {
      for (const client of server.clients) client.send(JSON.stringify(message));
    },
  };
}
