import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, vi } from 'vitest';
import { DEMO_PASSWORD } from '../../src/base/settings';
import { ENTEGRASYON_TIP } from '../../src/domain/enums';
import { glbPelmorUser } from '../../src/domain/user';
import { createWholesaler, type Wholesaler } from './data/wholesaler';
import { type BackOffice, createBackOffice } from './index';

/** Each has ids of its own: two count their rows, and one names them by texts. */
export const SYSTEMS = ['KX4', 'MIKROV16', 'MIKROV15'] as const;
export type System = (typeof SYSTEMS)[number];

/** A back office for the tests of one file; `signIn` makes the demo user this terminal's. */
export async function openTestOffice(items = 40): Promise<{
  office: BackOffice;
  wholesaler: Wholesaler;
  /** All who are employed by now work with this system. */
  signIn(system?: System): void;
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
    signIn(system = 'KX4') {
      const entegrasyon_tipi = ENTEGRASYON_TIP[system];
      for (const user of wholesaler.users) user.entegrasyon_tipi = entegrasyon_tipi;
      vi.stubGlobal('navigator', { onLine: true });
      Object.assign(glbPelmorUser, {
        kullanici_adi: 'demo',
        parola: DEMO_PASSWORD,
        yerel_sunucu_adresi: host,
        entegrasyon_tipi,
      });
    },
  };
}
