/*
 * Tests the operations by which stored scripts talk to the office and read the local store:
 * marketplace orders, the tax register, form checks, label documents and stock lists. Requests are
 * answered by a test office that is reset before each test, and the scripts run as text in the
 * global scope, with their data placed on `globalThis`. Some operations answer by promise and
 * others through a callback, for which `heard` stands in.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { openTestOffice } from '../../peers/backOffice/testOffice';
import { setUpUser } from '../document/fixture';
import { onPazaryeriSocketEvent } from '../domain/events';
import { db } from '../store/databases';
import { openMemoryStore } from '../store/memoryStore';
import { showAlert } from '../ui/dialogs';
import { publishOperations } from './operations';

vi.mock('../ui/waiting', () => ({ covered: (work: () => unknown) => work() }));
vi.mock('../ui/dialogs');

/**
 * One office serves all tests in this module, so a test must not count on what an earlier one left
 * there.
 */
const { office, wholesaler, signIn } = await openTestOffice();
const script = (code: string): unknown => new Function(`return ${code}`)();
const heard = vi.fn();

beforeEach(async () => {
  vi.resetAllMocks();
  office.reset();
  await openMemoryStore();
  setUpUser({ varsayilan_kaynak_depo_kodu: '4' });
  signIn();
  publishOperations();
  Object.assign(globalThis, { heard });
});

test('a script claims an order, reads its lines and cancels one of them', async () => {
  script('PazaryeriService.siparisler_getir(heard)');
  await vi.waitFor(() => expect(heard).toHaveBeenCalled());
  const [{ status, data }] = heard.mock.lastCall ?? [];
  expect([status, script('PazaryeriService.PAZARYERI_SERVICE_RESPONSE.OK')]).toEqual([1, 1]);
  // The list may hold returns as well; claiming and cancelling below need an ordinary order.
  const order = data.find(({ is_iade }: { is_iade: boolean }) => !is_iade);
  expect(order).toMatchObject({ sip_kdv_dahil: true, siparis_seri_no: [expect.any(String)] });
  Object.assign(globalThis, { order });

  // Script text, not values: the names are resolved inside the script, against the global `order`.
  const named = 'order.sip_no, order.sip_kaynak';
  expect(await script(`PazaryeriService.siparis_topla(${named}, false)`)).toMatchObject({
    status: 1,
  });
  const lines = (await script(`PazaryeriService.siparis_detaylar_getir(${named})`)) as {
    data: unknown[][];
  };
  // As the office writes them: the barcode stands in column 33.
  const itemBarkod = lines.data[0]?.[33];
  expect(itemBarkod).toEqual(expect.any(String));
  // For an order that doesn't exist the answer carries a status and no `data`.
  expect(await script(`PazaryeriService.siparis_detaylar_getir('none', 0)`)).toEqual({
    status: expect.any(Number),
  });

  Object.assign(globalThis, {
    changes: [{ itemBarkod, itemIptalMiktar: 1, itemAlternatifMiktar: 0 }],
  });
  script(`PazaryeriService.pazaryeri_siparis_iptal(order.sip_id, ${named}, changes, heard)`);
  // The answer to a cancellation comes with a socket event, not with the request. The pause gives
  // a premature answer time to show; the one call counted below is still that of the order list.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(heard).toHaveBeenCalledOnce();
  // Number and source are those of the cancelled order; on this event the waiting callback is
  // called with status 1.
  onPazaryeriSocketEvent.publish({ msgType: 1, data: [order.sip_no, order.sip_kaynak] });
  await vi.waitFor(() => expect(heard).toHaveBeenLastCalledWith({ status: 1 }));
});

test('a script asks the tax register, and checks a card as its form does', async () => {
  // Takes a customer with a ten-digit tax number, whose stored tax office is then the expected
  // answer.
  const { vergi_numarasi, vergi_dairesi } =
    wholesaler.rows('CARI_HESAPLAR').find((it) => String(it.vergi_numarasi).length === 10) ?? {};
  // `returnvalue` arrives as JSON text, so the script has to parse it itself.
  script(`vknBilgileriGetir('${vergi_numarasi}', ({ status, returnvalue }) =>
    heard(status, JSON.parse(returnvalue).VergiDairesiAdi))`);
  await vi.waitFor(() => expect(heard).toHaveBeenCalledWith(true, vergi_dairesi));

  // A tax number of two digits makes the check answer false, and the check itself tells the user
  // why.
  expect(
    script(`validate_cari_hesaplar({ cari_kodu: 'C1', cari_adi: 'A', vergi_numarasi: 12 })`),
  ).toBe(false);
  expect(showAlert).toHaveBeenCalledExactlyOnceWith('Vergi Numarası Hatalı');
  expect(script(`validate_cari_hesap_adresleri({ adres: 'Sahil' })`)).toBe(true);
});

test('a script hands in a label document, and reads stocks by `item`', async () => {
  const stok_listesi = [{ stok_kodu: 'S1', barkod: '1', miktar: 2, sira: 0 }];
  Object.assign(globalThis, {
    labels: { evrak_tarih: '2026-05-01 10:00:00', depo_no: '4', stok_listesi },
  });
  expect(await script('etiket_evrak_gonder(labels)')).toBe(true);

  await db.run("INSERT INTO STOKLAR (id, stok_kodu, stok_adi) VALUES (1, 'S1', 'Su')");
  // The callback gets a result set with `length` and `item(index)`, not a plain array to be read
  // by index.
  script(
    'db_templates.stoklari_listele({ dovizi_olmayanlar_da_gelsin: true }, (rows) => heard(rows.length, rows.item(0).stok_adi))',
  );
  await vi.waitFor(() => expect(heard).toHaveBeenCalledWith(1, 'Su'));
  expect(await script('db_templates.sirket_images_get()')).toEqual([]);
});

test('without a connection the user is told, and the script goes on', async () => {
  vi.stubGlobal('navigator', { onLine: false });
  // The script's callback is still called, with status 100 in place of 1, so a script that waits
  // for it isn't left hanging.
  script(`PazaryeriService.musteri_arama('5', '1', heard)`);
  await vi.waitFor(() => expect(heard).toHaveBeenCalledWith({ status: 100 }));
  expect(showAlert).toHaveBeenCalledExactlyOnceWith(expect.stringMatching('^Internet bağlantınız'));
});
