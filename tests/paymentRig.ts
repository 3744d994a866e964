/*
 * Builds a running application around a demo server and an in-memory store, and returns the
 * actions that a payment test takes as user, device or network. Requests pass through a replaced
 * `fetch` and document writes through a replaced `batch`, and both consult the same flags to
 * decide whether the run is killed, cut off or repeated. A test picks the moment with `killAt`,
 * taps a sale or collection, and goes on with `restart`, which keeps the store and the server as
 * they were. The rig has to be opened inside a running test, because its cleanup is tied to that
 * test's end.
 */
import { onTestFinished, vi } from 'vitest';
import { PAYMENT_APP, SERIAL_NUMBER } from '../peers/paymentTerminal/identity';
import { createServer } from '../peers/server';
import { createHandheld } from '../peers/shell/handheld';
import { resumeTerminalPayments } from '../src/app/terminalPayments';
import { DEMO_PASSWORD } from '../src/base/settings';
import type { BaseDocument } from '../src/document/document';
import { stock } from '../src/document/fixture';
import { setOpenDocument } from '../src/document/open';
import { SATIR_TIP } from '../src/domain/enums';
import { GLOBAL_EVENTS } from '../src/domain/events';
import type { PaymentEntry } from '../src/domain/payments';
import { askida_fatura_getir } from '../src/domain/suspendedInvoice';
import { layOver } from '../src/domain/user';
import { barkod_okut, scanModesOf } from '../src/entry/scan/scanLine';
import { checkPayAndStore } from '../src/flow/complete';
import { openDocument, openEditor } from '../src/flow/editor';
import { begin, type Fields } from '../src/flow/fixture';
import type { OpenDocument } from '../src/flow/kind';
import { deleteDocument } from '../src/flow/remove';
import { setZiyaret } from '../src/flow/visit';
import { collection } from '../src/kinds/payments/collection';
import { collectedSale } from '../src/kinds/sales/collectedSale';
import { tahsilatEkraninaGec } from '../src/kinds/sales/collectionPopup';
import { sale } from '../src/kinds/sales/sale';
import { paysByHand } from '../src/kinds/terminal/payment';
import { onIntent } from '../src/platform/shell';
import * as scripts from '../src/scripts/terminal';
import { addCard } from '../src/store/customers/cards';
import { db } from '../src/store/databases';
import { evraklari_getir } from '../src/store/documents/listing';
import { openMemoryStore } from '../src/store/memoryStore';
import { loadCachedData } from '../src/store/referenceCache';
import { downloadData } from '../src/sync/download/download';
import { PelmorAPI } from '../src/sync/online/api';
import { sendNotices } from '../src/sync/online/terminalNotices';
import { uploadAll } from '../src/sync/upload/upload';
import { pageFetch } from './pageFetch';

/** Where a run ends: as the terminal is asked, as it answers, in the transaction, or right after it. */
export type Moment = 'asking' | 'answering' | 'storing' | 'stored';

/**
 * Matches the end of an address, or a message body that names the operation, so charges are
 * noticed over either transport. A cancellation does not match and cannot trigger a kill at
 * 'asking' or 'answering'.
 */
const CHARGE = /(Complete|Current)Sale$|(complete|current)\.sale"/;
/** These move money, and go over a connection that can end. */
const POSTED = /(Complete|Current|Cancel)Sale$/;

/**
 * The application without its screens, on the real store, with the demo's server, relay and stand-ins.
 * While it is killed nothing reaches the store or the network.
 */
export async function openRig(transport: 'https' | 'intents') {
  // Port 0 lets the system choose a free port, so the address is read from the server afterwards.
  const server = await createServer({ root: import.meta.dirname, port: 0 });
  // Closing only stops new connections. Those kept alive have to be ended as well, or they could
  // hold the server open.
  onTestFinished(() => {
    server.server.close().closeAllConnections();
    vi.restoreAllMocks();
    vi.unstubAllGlobals();
  });
  const location = new URL(server.url);
  let isKilled = false;
  let isCutOff = false;
  // The moment at which the run is to end. It stays set until `restart`.
  let fatal: Moment | undefined;
  let repeats = false;

  // The limits handed out and not yet expired. They replace real timers, so a request times out
  // only when a test says so.
  const limits = new Set<AbortController>();
  function timeOut(): void {
    for (const limit of limits) limit.abort();
    limits.clear();
  }
  vi.spyOn(AbortSignal, 'timeout').mockImplementation(() => {
    const limit = new AbortController();
    limits.add(limit);
    // While killed or cut off, nobody is going to call `timeOut` for this new limit, so it ends by
    // itself. The abort is deferred so that the caller has its signal first.
    if (isKilled || isCutOff) setTimeout(() => limit.abort());
    return limit.signal;
  });
  // Requests still waiting are aborted too, so that they fail instead of hanging in a dead
  // application.
  function kill(): void {
    isKilled = true;
    timeOut();
  }
  // The gate for network and store. Reaching the fatal moment kills the run and throws in the same
  // call, and after that every call throws. `false` stands for traffic that is no charge and no
  // document.
  function pass(moment?: Moment | false): void {
    if (moment && moment === fatal) kill();
    if (isKilled) throw new Error('Killed');
  }

  // Made before the global is replaced, because `pageFetch` picks up the current `fetch` when
  // called. Later it would get the stub, which would then call itself.
  const fetch = pageFetch(location);
  // A kill at 'asking' means the server never saw the charge. At 'answering' it has dealt with the
  // charge, but the application never learns the result.
  vi.stubGlobal('fetch', async (url: string, init: RequestInit = {}) => {
    const charges = CHARGE.test(url) || CHARGE.test(String(init.body));
    pass(charges && 'asking');
    if (isCutOff) throw new Error('No route');
    if (repeats && POSTED.test(url)) {
      // Cleared before the wait, so just one request is doubled. The server handles it twice and
      // the application sees only the second reply.
      repeats = false;
      await fetch(url, init);
    }
    const response = await fetch(url, init);
    pass(charges && 'answering');
    return response;
  });
  const database = await openMemoryStore();
  // Keeps the real method, since the mock below takes its place on the same object.
  const batch = database.batch.bind(database);
  // At 'storing' the batch is never run, so none of it is written. At 'stored' it is written and
  // its results are returned, and the next request or batch fails.
  vi.spyOn(database, 'batch').mockImplementation(async (statements) => {
    const stores = statements.some(({ sql }) => sql.startsWith('INSERT INTO doc2'));
    pass(stores && 'storing');
    const results = await batch(statements);
    if (stores && fatal === 'stored') kill();
    return results;
  });

  vi.stubGlobal('location', location);
  vi.stubGlobal('navigator', { onLine: true });
  vi.stubGlobal('localStorage', { getItem: () => null, setItem() {} });
  // The download signs in with these at the server just started, so they have to be set before it.
  layOver({ kullanici_adi: 'pos', parola: DEMO_PASSWORD, yerel_sunucu_adresi: location.host });
  const download = () => downloadData({ veri_tipleri: [], storeTime: true, starter: 'periodic' });
  await download();
  await loadCachedData();
  layOver({
    deviceUuid: SERIAL_NUMBER,
    yetki_risklimiti: 0,
    yetki_is_pavo_tahsilat_fifo: 1,
    yetki_tahsilat_odeme_araci_secim: 1,
    depozito_bakiye_kontrol: 0,
  });
  // The device exists for both transports, but the application can find it on `window` only with
  // intents.
  const handheld = createHandheld({ app: PAYMENT_APP });
  if (transport === 'intents') {
    vi.stubGlobal('window', { terminalBridge: handheld });
    onIntent(GLOBAL_EVENTS.onIntentReceived.publish);
  }

  const people = await db.rows<{ cari_kodu: string }>(
    'SELECT cari_kodu FROM CARI_HESAPLAR WHERE length(vergi_numarasi) = 11 AND is_acikhesap = 1',
  );
  // The first two matches are the customers that `turnToAnother` switches between. The methods
  // below read the variable at each call.
  let [cari_kodu = '', another = ''] = people.map((it) => it.cari_kodu);
  const stok_kodu = String(server.wholesaler.rows('STOKLAR')[0]?.stok_kodu);
  const barkod = String(
    server.wholesaler.rows('BARKOD_TANIMLARI').find((it) => it.stok_kodu === stok_kodu)?.bar_kodu,
  );

  // `cari_kodu` is handed out as it is now, and does not follow a later change of customer.
  return {
    server,
    db,
    cari_kodu,
    layOver,
    scripts,
    handheld,
    /** The user gets another terminal, or an earlier one again. */
    exchangeTerminal(by: string) {
      // Server and application have to change together, or the application would go on naming the
      // earlier terminal.
      server.paymentTerminal.exchange(by);
      layOver({ pavo_cihaz_seri_no: by, deviceUuid: by });
    },
    askida_fatura_getir,
    setZiyaret,
    timeOut,
    kill,
    /** The application lives on, but reaches nobody. */
    cutOff(is: boolean) {
      isCutOff = is;
      // Requests already waiting end at once. Later ones fail in `fetch`, while the store goes on
      // working, unlike after a kill.
      if (is) timeOut();
    },
    /** The connection ends under the next reply, and the browser sends the same request again by itself. */
    resetConnection() {
      repeats = true;
    },
    killAt(moment: Moment) {
      fatal = moment;
    },
    async restart() {
      // After a kill this still runs under it, so no notice gets out here. Only then is the
      // application revived.
      await sendNotices();
      isKilled = false;
      // Has to be cleared before payments are resumed, or the same moment would kill the new run
      // too.
      fatal = undefined;
      await resumeTerminalPayments();
    },
    /** Each answers with what a tap on the main button does. */
    async newSale(price: number, returned = 0) {
      // `newSale(10, 5)` gives a line of 3 at 10 and a returned line of -1 at 5. Without
      // `returned` there is only the first.
      const document = await begin(sale, { evrak_turu: '0', ticaret_turu: '0' }, cari_kodu);
      await document.draft.satirEkle(stock({ stok_kodu, tmp_girilen_fiyat: price }), 3);
      if (returned > 0)
        await document.draft.satirEkle(
          stock({ stok_kodu, tmp_girilen_fiyat: returned, satir_tip: SATIR_TIP.IADE }),
          -1,
        );
      // Every call taps the button on the same document, so a test can try again after a failure.
      return Object.assign(() => checkPayAndStore(document), { document });
    },
    async newCollectedSale(price: number, typed: Fields = {}) {
      const document = await begin(
        collectedSale,
        { evrak_turu: '0', ticaret_turu: '0', ...typed },
        cari_kodu,
      );
      const { draft } = document;
      await draft.satirEkle(stock({ stok_kodu, tmp_girilen_fiyat: price }), 3);
      const complete = (isOnTerminal: boolean, entries: PaymentEntry[]) => {
        draft.isOnTerminal = isOnTerminal;
        // Replaces the entries of an earlier tap, so a second try does not add to the first. A
        // payment on the terminal starts with none.
        draft.evrak.islem_listesi = entries;
        return checkPayAndStore(document);
      };
      const byHand = (...entries: PaymentEntry[]) => complete(false, entries);
      return Object.assign(() => complete(true, []), { document, byHand });
    },
    /** Scans one more of the item, while this document is in the editor. */
    async scan({ draft }: OpenDocument<BaseDocument>) {
      // `barkod_okut` is given only the barcode, so the document has to be the open one
      // beforehand.
      setOpenDocument(draft);
      scanModesOf(draft).hizli_stok_ekle = true;
      await barkod_okut(barkod);
    },
    async newCollection() {
      const document = await begin(collection, {}, cari_kodu);
      // Without an answer the user goes on to type what he gets.
      return async () => (await collection.start.complete?.(document)) ?? { document };
    },
    /** A collection whose payments are entered on the device. */
    enterCollection: async () => openEditor(await begin(collection, {}, cari_kodu)),
    /** The documents that follow are for the other of two customers. */
    turnToAnother() {
      // A second call turns back to the first customer.
      [cari_kodu, another] = [another, cari_kodu];
    },
    /** The documents that follow are for a customer whom only the device knows. */
    async addCustomer(code: string) {
      // Replaces the current customer but not the other one, so `turnToAnother` still leads to
      // that one and back to this.
      cari_kodu = code;
      const card = { cari_adi: 'AYŞE KAYA', vergi_dairesi: '', vergi_numarasi: '12345678901' };
      const address = { adres: 'ÇARŞI', tel: '', fax: '', konumx: '', konumy: '' };
      await addCard({ ...card, cari_kodu, eposta: '' }, address);
      // The address given to `addCard` names no city or district, so they are filled in
      // afterwards, in rows with a negative id.
      await db.run(
        "UPDATE CARI_HESAP_ADRESLERI SET adres_il = 'Ankara', adres_ilce = 'Çankaya' WHERE id < 0",
      );
    },
    // A function, because the open document changes. A plain property would keep the value from
    // when the rig was opened.
    openDocument: () => openDocument,
    paysByHand,
    collect: tahsilatEkraninaGec,
    download,
    deleteSale: (id: number) => deleteDocument(sale, id),
    deleteCollectedSale: (id: number) => deleteDocument(collectedSale, id),
    /** Whether their list offers to delete each sale with collection. */
    async removable() {
      // The action is found by its icon, and the rows are read with the fields that it asks for.
      // The answers come in the reverse of the listing's order.
      const { stored, list } = collectedSale;
      const { isOffered, fields = [] } = list.actions.find(({ icon }) => icon === 'trash') ?? {};
      const rows = await evraklari_getir([stored.tip], { fields });
      return rows.toReversed().map((row) => isOffered?.(row));
    },
    deleteCollection: (id: number) => deleteDocument(collection, id),
    uploadAll,
    /** The invoices that the back office still wants collected, and its open collection. */
    async waiting() {
      // Notices go out first, so that the office answers with knowledge of the payments already
      // made.
      await sendNotices();
      const customer = await db.row<{ id: number }>(
        'SELECT id FROM CARI_HESAPLAR WHERE cari_kodu = ?',
        [cari_kodu],
      );
      return (await PelmorAPI.GetPelmorPavopayTahsilatBekleyenFaturalar(customer?.id ?? 0, 0)).data;
    },
  };
}
