import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, vi } from 'vitest';
import { DEMO_PASSWORD } from '../../src/base/settings';
import { glbPelmorUser } from '../../src/domain/user';
import { createWholesaler, type Wholesaler } from './data/wholesaler';
import { type BackOffice, createBackOffice } from './index';

/** A back office for the tests of one file; `signIn` makes the demo user this terminal's. */
export async function openTestOffice(items = 40): Promise<{
  office: BackOffice;
  wholesaler: Wholesaler;
  signIn(): void;
}> {
  const wholesaler = createWholesaler({ items });
  const office = createBackOffice({ wholesaler });
  const server = createServer(office.handle);
  // On a busy machine a test may pause for longer, and its next request would meet a connection that just closes.
  server.keepAliveTimeout = 0;
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  afterAll(() => server.close());
  const host = `127.0.0.1:${(server.address() as AddressInfo).port}`;
  return {
    office,
    wholesaler,
    signIn() {
      vi.stubGlobal('navigator', { onLine: true });
      Object.assign(glbPelmorUser, {
        kullanici_adi: 'demo',
        parola: DEMO_PASSWORD,
        yerel_sunucu_adresi: host,
      });
    },
  };
}
