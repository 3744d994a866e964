/*
 * Follows documents from doc2 through mailDocuments into the request that evrak_mail_gonder posts,
 * then checks the verdict it returns. The post is mocked, so the test sets the replies itself and
 * inspects the body that was sent.
 */
import { expect, test, vi } from 'vitest';
import { db } from '../../store/databases';
import { mailDocuments } from '../../store/documents/mail';
import { openMemoryStore } from '../../store/memoryStore';
import { postToBackOffice } from '../request';
import { evrak_mail_gonder } from './mail';

vi.mock('../request', () => ({ cloudUri: () => 'tenant', postToBackOffice: vi.fn() }));

test('documents travel whole, by customer and type, in the order of the list', async () => {
  await openMemoryStore();
  const evrak = (cari_adi: string, sira_no: number) => ({
    cari_kodu: cari_adi[0],
    cari_adi,
    seri_no: 'A',
    sira_no,
  });
  const [paid, first, other, second] = [
    evrak('Işık', 1),
    evrak('Işık', 2),
    evrak('Market', 3),
    evrak('Işık', 4),
  ];
  const stored = [
    ['TEDiYE', paid],
    ['SATIŞ', first],
    ['SATIŞ', other],
    ['SATIŞ', second],
    ['TEKLİF', first],
  ] as const;
  for (const [tip, it] of stored) {
    await db.run('INSERT INTO doc2 (evrakTipi, evrakDetay) VALUES (?, ?)', [
      tip,
      JSON.stringify(it),
    ]);
  }
  // Cut-off JSON: this row must neither show up in the list nor break it.
  await db.run(`INSERT INTO doc2 (evrakTipi, evrakDetay) VALUES ('SATIŞ', '{"seri')`);
  const list = (text: string) => mailDocuments(text, { limit: 20, offset: 0 });
  expect((await list('isik')).map((it) => it.seri_sira)).toEqual(['A2', 'A4', 'A1']);

  const post = vi.mocked(postToBackOffice);
  post.mockResolvedValueOnce('{"status":2,"mail_gonderilemeyen_cariler":"Işık;Market;"}');
  // Reversed, so the order in message_content must come from sorting by type and id. Comparing the
  // JSON as text makes that order count.
  const verdict = await evrak_mail_gonder((await list('')).reverse());
  expect(verdict).toEqual({ status: 2, notMailed: ['Işık', 'Market'] });
  expect(post.mock.lastCall?.[1]).toEqual({
    message_content: JSON.stringify({
      I: { SATIŞ: [first, second], TEDiYE: [paid] },
      M: { SATIŞ: [other] },
    }),
    plasiyer_adi: '',
    cloudUri: 'tenant',
  });

  // A reply that can't be read has to reject, as the caller could not know what was mailed.
  post.mockResolvedValueOnce('{"status":');
  await expect(evrak_mail_gonder([])).rejects.toThrow('no verdict');
});
