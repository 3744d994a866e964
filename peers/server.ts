import { networkInterfaces } from 'node:os';
import { type Listening, type ServerSettings, serve } from '../server/server';
import { createSessions } from '../server/sessions';
import { createWholesaler, type Wholesaler } from './backOffice/data/wholesaler';
import { createDemo, type Demo } from './demo';
import { PRINT_ORIGIN } from './printer/printServer';

/** The addresses under which this machine may be reached: a terminal may name any as its server. */
function ownAddresses(port: number): string[] {
  const addresses = Object.values(networkInterfaces()).flatMap((list) => list ?? []);
  const hosts = addresses.filter(({ family }) => family === 'IPv4').map(({ address }) => address);
  return ['localhost', ...hosts].map((host) => (port === 80 ? host : `${host}:${port}`));
}

/**
 * The terminal's server with the demo's stand-ins on the same port, for `npm start` and the journeys
 * alike. A stand-in with a port of its own is reached by adding its origin to `relay`.
 */
export async function createServer({
  wholesaler = createWholesaler({ items: 420 }),
  ...settings
}: ServerSettings & { wholesaler?: Wholesaler }): Promise<
  Listening & Demo['standIns'] & { wholesaler: Wholesaler }
> {
  const tenants: string[] = [];
  const sessions = createSessions();
  const demo = createDemo({ wholesaler, tenants, onSignIn: sessions.open });
  const printing = await demo.standIns.printServer.listen();
  const paying = await demo.standIns.paymentTerminal.listen();
  const targets = [{ origin: PRINT_ORIGIN, address: printing.address }, paying.target];
  const listening = await serve(settings, { ...demo, demo: { targets, sessions } });
  listening.server.on('close', () => printing.server.close().closeAllConnections());
  listening.server.on('close', () => paying.server.close().closeAllConnections());
  tenants.push(...ownAddresses(listening.port));
  return { ...listening, ...demo.standIns, wholesaler };
}
