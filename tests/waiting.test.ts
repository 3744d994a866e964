/*
 * Fills a test terminal with work that waits for an upload, lets something happen to it, and
 * compares the terminal's own database with what the test office has got. All tests share one
 * office, so each begins with openDay, which resets it and opens a device. Then write or an entry
 * of WAITING makes the work, an entry of HAPPENINGS or steps of the test's own disturb it, and
 * uploadAll sends what is left. The later tests take single entries of WAITING and mix them with
 * deletes, restores, new codes and changes of the accounting system.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { idFor } from '../peers/backOffice/guids';
import { openTestOffice, SYSTEMS, type System } from '../peers/backOffice/testOffice';
import { formatYYYYMMDD } from '../src/base/dates';
import { BaseDocument } from '../src/document/document';
import { cash, stock } from '../src/document/fixture';
import { ENTEGRASYON_TIP } from '../src/domain/enums';
import { storedKinds } from '../src/domain/storedKinds';
import { askida_fatura_getir } from '../src/domain/suspendedInvoice';
import { glbPelmorUser, layOver, vergi_bilgileri } from '../src/domain/user';
import { begin, complete, type Fields } from '../src/flow/fixture';
import type { Kind } from '../src/flow/kind';
import { deleteDocument } from '../src/flow/remove';
import { collection } from '../src/kinds/payments/collection';
import { paymentOut } from '../src/kinds/payments/paymentOut';
import { quotation } from '../src/kinds/sales/quotation';
import { sale } from '../src/kinds/sales/sale';
import { insertAddress } from '../src/store/customers/addresses';
import { addCard, type Card, cardOf, changeCard } from '../src/store/customers/cards';
import { rotaTamamla, todaysVisits } from '../src/store/customers/route';
import { db } from '../src/store/databases';
import { nextCountNumber } from '../src/store/documents/counters';
import { entriesOfDay } from '../src/store/documents/dailySummary';
import { gonderilenEvraklariSil } from '../src/store/documents/purge';
import { countUnsentWork } from '../src/store/documents/waiting';
import { DB_TABLES } from '../src/store/import/dataSets';
import { isOdometerDue, storeOdometerReading } from '../src/store/queues/odometer';
import { queued } from '../src/store/queues/queue';
import { queues } from '../src/store/queues/queues';
import type { MasterTable } from '../src/store/schema/masterSchema';
import { askForAll } from '../src/store/schema/setUp';
import { addBarcode } from '../src/store/stock/barcodes';
import type { CardRecord } from '../src/store/stock/cardRecord';
import { addStockCard, changeStockCard } from '../src/store/stock/cards';
import {
  deposevkteslim_onay,
  nakliye_stoklari_getir,
  type TransitRow,
} from '../src/store/stock/transit';
import { downloadData } from '../src/sync/download/download';
import { wipeDownloadedData } from '../src/sync/maintenance/masterData';
import { veri_gonder_tt } from '../src/sync/upload/documentUpload';
import { sendWaiting } from '../src/sync/upload/queueUpload';
import { texts } from '../src/sync/upload/texts';
import { uploadAll } from '../src/sync/upload/upload';
import {
  backUp,
  download,
  host,
  openDevice,
  restore,
  signInAgain,
  signInAt,
  signOut,
  start,
} from './audit/device';
import { MOVES, ORDERS, VAN } from './audit/goodsLedger';

/*
 * Whatever waits on the device is still there after whatever can happen to it: it reaches the back office once,
 * and the figures that people go by are right before and after.
 */

vi.mock('../src/ui/waiting', () => ({ covered: (work: () => unknown) => work() }));
// Vitest lifts these mocks above the imports, so the code under test loads them. Each question is
// answered with yes, since nobody is there to click.
vi.mock('../src/ui/dialogs', () => ({ showAlert: async () => {}, askConfirm: async () => true }));
vi.mock('../src/platform/tab', () => ({ guardPage: vi.fn() }));
vi.mock('../src/platform/secrets', () => ({
  writeSecret: async () => {},
  readSecret: async () => undefined,
}));
vi.mock('../src/platform/files', () => ({ downloadFiles: async () => {} }));

/**
 * The office is opened while the file loads, because the codes below are read from its tables. The
 * item is one without a colour code, since write sells it by its stok_kodu alone.
 */
const { office, wholesaler, signIn: firstSignIn } = await openTestOffice();
const CUSTOMER = String(wholesaler.rows('CARI_HESAPLAR')[0]?.cari_kodu);
const BOX = String(wholesaler.rows('KASA_TANIMLARI')[0]?.kasa_kodu);
const ITEM = String(wholesaler.rows('STOKLAR').find((it) => !it.stok_renk_kodu)?.stok_kodu);
/** The code of whatever is made here. */
const NEW = 'YENI1';
const MAIL = 'yeni@example.com';
const RENAMED = 'Yeni ad';
const [transit] = wholesaler.rows('NAKLIYE_STOKLAR');
const TRANSIT = {
  islem_tipi: 0,
  giris_depo_id: String(transit?.giris_depo_no),
  nakliye_depo_id: String(transit?.nakliye_depo_no),
  giris_depo_adi: '',
  nakliye_depo_adi: '',
};

async function write(
  kind: unknown,
  fields: Fields | undefined,
  quantity: number,
  customer = CUSTOMER,
) {
  const document = await begin(kind as Kind, fields, customer);
  const { draft } = document;
  // The number means pieces for goods and an amount for payments: 3 with a sale is three pieces of
  // ITEM, 500 with a collection is one cash row of 500 for BOX. The 1000 in stock equal the
  // largest quantity that a test here sells.
  if (draft instanceof BaseDocument) {
    await draft.satirEkle(stock({ stok_kodu: ITEM, depodaki_miktar: 1000 }), quantity);
  } else Object(draft.evrak).islem_listesi.push({ ...cash(quantity), kasa: BOX });
  return complete(document);
}

/** Everything that can wait, and how it comes to wait. */
const WAITING = {
  documents: async () => {
    // What the back office alone takes from the stock would change it at the end.
    const moves = MOVES.filter(({ isBookedThere }) => !isBookedThere);
    for (const { kind, fields } of [...moves, ...ORDERS.keys()]) await write(kind, fields, 3);
    await write(quotation, { depoid: VAN }, 3);
    await write(collection, {}, 500);
    await write(paymentOut, {}, 20);
  },
  'a new customer, and a sale to him': async () => {
    const card = {
      cari_kodu: NEW,
      cari_adi: 'Yeni',
      vergi_dairesi: '',
      vergi_numarasi: '',
      eposta: '',
    };
    // The sale is begun with the code of the new card, so the card has to be added first.
    await addCard(card, { adres: 'Liman Cad. 1', tel: '', fax: '', konumx: '0', konumy: '0' });
    await write(sale, { depoid: VAN }, 1, NEW);
  },
  'a changed customer': async () => {
    const card = (await cardOf(CUSTOMER)) as Card;
    // The set names the members that have changed. The whole card is handed over, but the e-mail
    // address alone counts as new.
    await changeCard({ ...card, eposta: MAIL }, new Set(['eposta']));
  },
  'a new item': () =>
    addStockCard({
      stok_kodu: NEW,
      stok_adi: 'Kuru incir',
      birim1_adi: 'ADET',
      fiyat: 3,
    } as CardRecord),
  'a renamed item': async () => {
    const item = { stok_kodu: ITEM, stok_adi: RENAMED } as CardRecord;
    await changeStockCard(item, new Set(['stok_adi']));
  },
  'a new barcode': () => addBarcode({ barkod: NEW, stok_kodu: ITEM, birim_adi: 'ADET', tip: 0 }),
  'an accepted transit': async () => {
    const [row] = await nakliye_stoklari_getir(TRANSIT);
    await deposevkteslim_onay(TRANSIT, row as TransitRow);
  },
  'a closed visit': async () => rotaTamamla((await todaysVisits())[0]?.id ?? 0),
  'an odometer reading': () => storeOdometerReading('34 ABC 1', '1000'),
  'a sale whose reply was lost': async () => {
    // With drop-after the office books the sale and its reply gets lost, so the terminal still
    // takes it for unsent. The next upload offers it again, and the office must end up with one
    // sale and not two.
    office.misbehave([{ kind: 'drop-after', method: 'pelmor_veri_gonder_v2' }]);
    await write(sale, { depoid: VAN }, 2);
    await veri_gonder_tt(sale.stored.tip);
  },
};

/** What people go by. */
async function figures() {
  // A customer who is missing gives an undefined bakiye instead of an error, and the comparison
  // then shows it.
  const { bakiye } =
    (await db.row('SELECT bakiye FROM CARI_HESAPLAR WHERE cari_kodu = ?', [CUSTOMER])) ?? {};
  const stocks = await db.rows(
    'SELECT depo_kodu, miktar FROM stok_miktar WHERE stokkodu = ? ORDER BY depo_kodu',
    [ITEM],
  );
  return {
    bakiye,
    stocks,
    day: entriesOfDay(formatYYYYMMDD(new Date()))
      .map(({ veriTipi, tutar }) => `${veriTipi}: ${tutar}`)
      .sort(),
    visits: (await todaysVisits()).filter((it) => it.isClosed).map(({ id }) => id),
    isOdometerDue: isOdometerDue(),
    nextCount: await nextCountNumber(),
    suspended: askida_fatura_getir(),
  };
}

/** How often each new or changed card, and the rest, has come to the back office. */
function arrived(): number[] {
  const found = (table: MasterTable, column: string, value: unknown) =>
    wholesaler.rows(table).filter((row) => Object(row)[column] === value).length;
  // Each of the seven numbers has to be 1 in the end: 0 means lost, 2 means doubled. The last one
  // is turned round, because an accepted transit disappears from the office's table: 1 - 0 gives
  // 1, and a row that is still there gives 0.
  return [
    found('CARI_HESAPLAR', 'cari_kodu', NEW),
    found('CARI_HESAP_ADRESLERI', 'cari_kodu', NEW),
    found('CARI_HESAPLAR', 'eposta', MAIL),
    found('STOKLAR', 'stok_kodu', NEW),
    found('STOKLAR', 'stok_adi', RENAMED),
    found('BARKOD_TANIMLARI', 'bar_kodu', NEW),
    1 - found('NAKLIYE_STOKLAR', 'id', transit?.id),
  ];
}

/** Whom and what the documents that have arrived are about. */
function bookedOn() {
  // The search runs over the JSON text, so it finds a member at whatever depth it stands, in the
  // head of a document or in its lines. Empty codes don't match, and a code that occurs often is
  // named once.
  const all = office.received().map(({ evrak }) => JSON.stringify(evrak));
  const named = (member: string) =>
    [
      ...new Set(
        all
          .flatMap((it) => [...it.matchAll(RegExp(`"${member}":"([^"]+)"`, 'g'))])
          .map((it) => it[1]),
      ),
    ].sort();
  return { customers: named('cari_kodu'), items: named('stok_kodu') };
}

/** Everything that can happen to it. It answers with the figures that are others from then on. */
const HAPPENINGS: Record<string, () => Promise<unknown>> = {
  'a download': () => download(),
  'a download of everything': () => download(true),
  'a sign-out': () => signInAgain(),
  'a sign-in when another reply is lost': async () => {
    const address = host();
    await signOut();
    // The fault is ordered after the sign-out, so the reply that gets lost belongs to the sign-in
    // that follows.
    office.misbehave([{ kind: 'drop-after', method: 'pelmor_veri_gonder_v2' }]);
    await signInAt(address);
  },
  "a colleague's shift": async () => {
    await signInAgain(host(), 'colleague');
    const { day, visits, isOdometerDue } = await figures();
    // The colleague must see a day of his own, with nothing sold, no visit closed and the odometer
    // still to be read. The test then compares the first user's figures after his return.
    expect({ day, visits, isOdometerDue }).toEqual({ day: [], visits: [], isOdometerDue: true });
    await signInAgain();
  },
  'a sign-in under another address': () => signInAgain(host().replace('127.0.0.1', 'localhost')),
  'a restore': async () => {
    const backup = await backUp();
    await restore(backup);
    await download();
  },
  'a move to another device': async () => {
    const backup = await backUp();
    await openDevice();
    await restore(backup);
    await download();
  },
  'a wipe after a broken download': async () => {
    const veri_tipi = DB_TABLES.BARKOD_TANIMLARI;
    office.misbehave([{ kind: 'drop', method: 'pelmor_veri_indir', veri_tipi }]);
    const all = { veri_tipleri: [], storeTime: true, starter: 'periodic' } as const;
    // This check makes sure that the download really broke off. Otherwise the case would quietly
    // test a wipe after a complete one.
    expect((await downloadData(all)).complete).toBe(false);
    await wipeDownloadedData();
    await download();
  },
  'an update that reads all data anew': async () => {
    await askForAll();
    await download();
  },
  'another accounting system': async () => {
    changeSystem();
    await download();
  },
  'another accounting system whose data come in two parts': async () => {
    changeSystem();
    const method = 'pelmor_veri_indir';
    office.misbehave([{ kind: 'drop', method, veri_tipi: DB_TABLES.STOK_RENK_TANIMLARI }]);
    const all = { veri_tipleri: [], storeTime: true, starter: 'periodic' } as const;
    expect((await downloadData(all)).complete).toBe(false);
    // Documents of the other kinds go up between the two parts of the data. Sales are held back,
    // so that some still wait when the second part comes and named finds one to look at.
    for (const tip of storedKinds.keys()) if (tip !== sale.stored.tip) await veri_gonder_tt(tip);
    await download();
  },
  'another accounting system while nobody is signed in': async () => {
    const address = host();
    await signOut();
    changeSystem();
    await signInAt(address);
  },
  'another accounting system under another address': async () => {
    const address = host().replace('127.0.0.1', 'localhost');
    await signOut();
    changeSystem();
    await signInAt(address);
  },
  'a restore from before another accounting system': async () => {
    // The backup keeps the ids of the old system, while the device has already gone over to the
    // new one. The restore brings the old ids back, and they have to be translated once more.
    const backup = await backUp();
    changeSystem();
    await download();
    await restore(backup);
    await download();
  },
  "the office's move to a rebuilt database": async () => {
    office.change({ change: 'rebuild' });
    await download();
  },
  'the turn of the year': async () => {
    // It is nine in the morning of next year's first of January. A new day starts with no entries,
    // no closed visits and a due odometer, so these three are handed back as the figures that
    // change; balance and stock are expected to stay.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(new Date().getFullYear() + 1, 0, 1, 9) });
    await start();
    await download();
    return { day: [], visits: [], isOdometerDue: true };
  },
};

/** The next one, which knows two VAT rates by each other's id. */
function changeSystem(): void {
  // The system after the last one is the first again, because of the remainder.
  const entegrasyon_tipi = (Number(glbPelmorUser.entegrasyon_tipi) + 1) % SYSTEMS.length;
  const rates = Object.entries(vergi_bilgileri).map(([id, kdv_oran]) => ({ id, kdv_oran }));
  // Rate 3 gets the id 4 and rate 4 the id 3, while the others keep theirs. A waiting record that
  // holds on to one of these two ids would from then on mean the other rate.
  const swapped = rates.map((it) => ({ ...it, id: { 3: '4', 4: '3' }[it.id] ?? it.id }));
  const set = { entegrasyon_tipi, vergi_bilgileri: JSON.stringify(swapped) };
  office.change({ change: 'user', set });
}

/** What the records that wait say of the VAT, the currency and the unit. */
async function named() {
  const [sold] = await db.rows<{ vergi_id: string; doviz_id: unknown }>(
    `SELECT evrakDetay ->> '$.stok_listesi[0].vergi_id' AS vergi_id, evrakDetay ->> 'doviz_id' AS doviz_id
     FROM doc2 WHERE evrakTipi = ? AND evrakAktarimDurum <> 1 ORDER BY evrakAktarimDurum`,
    [sale.stored.tip],
  );
  const [barcode] = await queued(db, queues.newBarcodes);
  const unit = wholesaler.rows('STOK_BIRIMLERI').find(({ birim_adi }) => birim_adi === 'ADET');
  // The ids themselves may change with the system, so they are not compared with fixed values. The
  // rate is looked up in the present table, and currency and unit are compared with the ids that
  // the present user's system has for them. If no sale is found, the rate is undefined and the
  // test fails.
  return {
    rate: vergi_bilgileri[sold?.vergi_id ?? ''],
    currency: sold?.doviz_id === idFor(glbPelmorUser, 'DOVIZ', 1),
    unit: barcode?.bar_birim_pntr === idFor(glbPelmorUser, 'STOK_BIRIMLERI', unit?.id),
  };
}

async function openDay(system: System): Promise<void> {
  // The reset has to come before the settings and the colleague, which belong to this test's day.
  // The device is opened last, when the office is ready for it.
  office.reset();
  // Visits are made one after the other, and documents wait for an upload run.
  office.change({ change: 'user', set: { yetki_rota: 2, evrak_kaydet_ve_gonder: 0 } });
  wholesaler.addUser('driver', { kullanici_adi: 'colleague' });
  firstSignIn(system);
  await openDevice();
}

/** As long as nobody changes it, MIKROV15 is to a terminal what KX4 is. */
const isAnother = (name: string, system: System) =>
  system !== 'MIKROV15' || name.includes('accounting system');
/**
 * The names decide what runs: MIKROV15 gets the 5 happenings with "accounting system" in their
 * name, the other systems get all 17. Whoever renames one of the five takes it away from MIKROV15.
 */
const CELLS = SYSTEMS.flatMap((system) =>
  Object.entries(HAPPENINGS)
    .filter(([name]) => isAnother(name, system))
    .map(([name, happen]) => ({ name, system, happen })),
);

test.each(CELLS)('$system: what waits survives $name', async ({ system, happen }) => {
  await openDay(system);
  for (const make of Object.values(WAITING)) await make();
  const before = await figures();
  // This is registered before the happening runs, so the real clock comes back even if the turn of
  // the year fails halfway.
  onTestFinished(() => void vi.useRealTimers());
  // A happening that answers with nothing adds no members here, so all figures must stay as they
  // were. The turn of the year replaces day, visits and isOdometerDue.
  const after = { ...before, ...Object(await happen()) };
  expect(await named()).toEqual({ rate: 20, currency: true, unit: true });
  expect(await figures()).toEqual(after);
  await uploadAll();
  expect(await countUnsentWork([...storedKinds.keys()])).toEqual({ waiting: 0, refused: 0 });
  expect(arrived()).toEqual([1, 1, 1, 1, 1, 1, 1]);
  const documents = await db.rows('SELECT evrakUUID FROM doc2');
  // The sale whose reply was lost was offered twice but may count once, so the office has as many
  // documents as the terminal.
  expect(office.received()).toHaveLength(documents.length);
  const { customers, items } = bookedOn();
  expect([customers, items]).toEqual([[CUSTOMER, NEW], [ITEM]]);
  expect(office.received().filter(({ altered, sameNumber }) => altered || sameNumber)).toEqual([]);
  await download();
  // By now the office has booked everything and sends its own balance and stock. If the terminal
  // added its documents to these once more, the figures would differ here.
  expect(await figures()).toEqual(after);
});

test.each(SYSTEMS)(
  '%s: a sale that a backup brings to another device has the VAT of the next accounting system',
  async (system) => {
    await openDay(system);
    await write(sale, { depoid: VAN }, 1);
    const backup = await backUp();
    // The system changes between the backup and the new device. The device therefore knows just
    // the new ids, while the sale in the backup carries the old ones.
    changeSystem();
    await openDevice();
    await restore(backup);
    await uploadAll();
    expect(await named()).toMatchObject({ rate: 20, currency: true });
  },
);

test.each([true, false])(
  'on another device a suspended invoice is collected once, whether it was before (%s) or not',
  async (isCollected) => {
    await openDay('KX4');
    layOver({ yetki_risklimiti: 1 });
    const row = { cari_kodu: CUSTOMER, bakiye: 0, risklimiti: 100 };
    office.change({ change: 'row', table: 'CARI_HESAPLAR', row });
    await download();
    await write(sale, { depoid: VAN }, 1000);
    // The open amount is the part of the sale above the limit. Once it has been collected, the
    // balance stands at exactly 100, which is the risklimiti set above.
    const owed = askida_fatura_getir()?.acikta_kalan_meblag ?? 0;
    const backup = await backUp();
    const collect = async () => {
      await write(collection, {}, owed);
      await uploadAll();
    };
    // The backup is older than this collection, so the restored device first learns of it from the
    // office.
    if (isCollected) await collect();
    await openDevice();
    await restore(backup);
    await download();
    expect(await uploadAll()).not.toHaveProperty('refusal');
    if (!isCollected) {
      // The run before this one goes through in both cases. As long as nobody has collected, the
      // next one is refused with this text, and the collection is what ends the refusal.
      expect(await uploadAll()).toEqual({ refusal: texts.collectSuspendedInvoice });
      await collect();
    }
    expect(askida_fatura_getir()).toBeUndefined();
    expect((await figures()).bakiye).toBe(100);
    // Two documents have arrived in either case, the sale and one collection, and neither was
    // altered. The sale from the backup must not arrive as a third.
    expect(office.received().map(({ altered }) => altered)).toEqual([false, false]);
  },
);

/**
 * Unlike figures, this keeps the order of the entries and names the customer, so a test sees whose
 * sale moved to which code.
 */
const today = () =>
  entriesOfDay(formatYYYYMMDD(new Date())).map(({ cari_kodu, tutar }) => `${cari_kodu}: ${tutar}`);

test.each(SYSTEMS)(
  "%s: a colleague's deletes and restores don't falsify a user's day",
  async (system) => {
    await openDay(system);
    const backup = await backUp();
    await write(collection, {}, 500);
    await uploadAll();
    await write(collection, {}, 20);
    const wrong = await write(collection, {}, 3);
    await signInAgain(host(), 'colleague');
    await deleteDocument(collection, wrong);
    await signInAgain();
    // The colleague has deleted the collection of 3, and it is gone from the first user's day too.
    // The one that was sent and the one that still waits stay.
    expect(today()).toEqual([`${CUSTOMER}: 500`, `${CUSTOMER}: 20`]);

    await signInAgain(host(), 'colleague');
    await restore(backup);
    expect(today()).toEqual([]);
    await signInAgain();
    // The restored backup was taken before the first collection. The 500 had gone up and therefore
    // still count, while the 20 were waiting on this device alone and went with the restore.
    expect(today()).toEqual([`${CUSTOMER}: 500`]);

    await signInAgain(host(), 'colleague');
    // Eight days later the sent documents are purged, and no daily summary of either user may be
    // left behind.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 8 * 86_400_000 });
    onTestFinished(() => void vi.useRealTimers());
    await download();
    await gonderilenEvraklariSil();
    expect(await db.rows("SELECT _id FROM doc WHERE _value LIKE '%gunluk_ozet%'")).toEqual([]);
  },
);

test.each(SYSTEMS)(
  '%s: a restore follows the cards that have got other codes since its backup',
  async (system) => {
    await openDay(system);
    await WAITING['a changed customer']();
    await WAITING['a new customer, and a sale to him']();
    // Both sales to the new customer are in the backup. This one is then deleted on the device, so
    // that the restore brings it back.
    const deleted = await write(sale, { depoid: VAN }, 1, NEW);
    const backup = await backUp();
    await deleteDocument(sale, deleted);
    office.change({ change: 'recode', table: 'CARI_HESAPLAR', from: CUSTOMER, to: 'XX1' });
    office.change({ change: 'newCustomer', cari_kodu: NEW, cari_adi: 'Başka' });
    await uploadAll();
    // The changed e-mail address has gone up by now, and the office clears it again. The backup
    // still holds the change as waiting, and sending it a second time would undo what the office
    // did.
    office.change({ change: 'row', table: 'CARI_HESAPLAR', row: { cari_kodu: 'XX1', eposta: '' } });
    await restore(backup);
    await uploadAll();
    const customers = wholesaler.rows('CARI_HESAPLAR');
    expect(customers.filter(({ eposta }) => eposta === MAIL)).toEqual([]);
    expect(customers.filter(({ cari_adi }) => cari_adi === 'Yeni')).toHaveLength(1);
    const buyers = office.received().map(({ evrak }) => evrak.cari_kodu);
    // One sale went up before the restore and the deleted one after it. The office has given YENI1
    // to somebody else, so both name YENI1-2, and the first is not sent again.
    expect(buyers).toEqual([`${NEW}-2`, `${NEW}-2`]);
  },
);

const SIGN_INS = SYSTEMS.flatMap((system) =>
  ['127.0.0.1', 'localhost'].map((name) => ({ system, name })),
);

test.each(SIGN_INS)(
  '$system: who gets the code of another customer gets none of his sales, after a sign-in at $name',
  async ({ system, name }) => {
    await openDay(system);
    await WAITING['a new customer, and a sale to him']();
    const before = today();
    await write(sale, { depoid: VAN }, 1);
    const address = host();
    await signOut();
    office.change({ change: 'newCustomer', cari_kodu: NEW, cari_adi: 'Başka' });
    // The order matters: the old customer first moves to XX1, and then his former code goes to
    // somebody new. The sale written above has to follow the card and not the code.
    office.change({ change: 'recode', table: 'CARI_HESAPLAR', from: CUSTOMER, to: 'XX1' });
    office.change({ change: 'newCustomer', cari_kodu: CUSTOMER, cari_adi: 'Başka' });
    await signInAt(address.replace('127.0.0.1', name));
    expect(today()).toEqual([
      ...before.map((it) => it.replace(NEW, `${NEW}-2`)),
      expect.stringContaining('XX1: '),
    ]);
    await uploadAll();
    expect(await countUnsentWork([...storedKinds.keys()])).toEqual({ waiting: 0, refused: 0 });
    const buyers = office.received().map(({ evrak }) => evrak.cari_kodu);
    expect(buyers.sort()).toEqual(['XX1', `${NEW}-2`]);
  },
);

test.each(SIGN_INS)(
  '$system: sales stay with their cards when the office rebuilds its database before a sign-in at $name',
  async ({ system, name }) => {
    await openDay(system);
    await write(sale, { depoid: VAN }, 1);
    await WAITING['a renamed item']();
    const address = host();
    await signOut();
    // The terminal is signed out when this happens, so it has to notice the rebuilt database at
    // the next sign-in.
    office.change({ change: 'rebuild' });
    await signInAt(address.replace('127.0.0.1', name));
    await uploadAll();
    expect(bookedOn()).toEqual({ customers: [CUSTOMER], items: [ITEM] });
  },
);

test.each([
  ['KX4', 'MIKROV15'],
  ['MIKROV15', 'KX4'],
] as const)('from %s to %s: an item that was renamed here keeps its sales', async (from, to) => {
  await openDay(from);
  await write(sale, { depoid: VAN }, 1);
  await WAITING['a renamed item']();
  // Its row comes before anything tells of the other system.
  office.change({ change: 'row', table: 'STOKLAR', row: { stok_kodu: ITEM, kisa_adi: 'X' } });
  office.change({ change: 'user', set: { entegrasyon_tipi: ENTEGRASYON_TIP[to] } });
  await download();
  await uploadAll();
  expect(bookedOn()).toEqual({ customers: [CUSTOMER], items: [ITEM] });
});

test.each(SIGN_INS)(
  '$system: an item keeps its sales when it gets another code before a sign-in at $name',
  async ({ system, name }) => {
    await openDay(system);
    await write(sale, { depoid: VAN }, 1);
    const address = host();
    await signOut();
    // The item moves to XX2 and another one takes over its code. A sale that kept the old code
    // would be booked on the wrong item without an error.
    office.change({ change: 'recode', table: 'STOKLAR', from: ITEM, to: 'XX2' });
    office.change({ change: 'item', stok_kodu: ITEM, stok_adi: 'Başka', fiyat: 9 });
    await signInAt(address.replace('127.0.0.1', name));
    await uploadAll();
    expect(office.received()).toMatchObject([{ evrak: { stok_listesi: [{ stok_kodu: 'XX2' }] } }]);
  },
);

test.each([
  { cari_kodu: 'X1', cari_adi: 'Yeni', becomes: NEW },
  { cari_kodu: NEW, cari_adi: 'Yeni Gıda', becomes: `${NEW}-2` },
])('a new customer in a backup is not $cari_adi ($cari_kodu) of a colleague', async (theirs) => {
  // What the new customer should be called is split off, so that the rest can go to the office as
  // a row. In the first case just the name is the same and he keeps YENI1; in the second the code
  // is taken and he becomes YENI1-2.
  const { becomes, ...row } = theirs;
  await openDay('KX4');
  await WAITING['a new customer, and a sale to him']();
  const backup = await backUp();
  office.change({ change: 'newCustomer', ...row });
  office.change({ change: 'row', table: 'CARI_HESAPLAR', row: { ...row, plasiyer_kodu: '99' } });
  await openDevice();
  await restore(backup);
  await uploadAll();
  expect(bookedOn().customers).toEqual([becomes]);
});

test('of two new customers of one name in a backup the office has recoded one: they stay two', async () => {
  await openDay('KX4');
  const count = () => wholesaler.rows('CARI_HESAPLAR').length;
  const before = count();
  await WAITING['a new customer, and a sale to him']();
  // The second card copies the first except for its code, so the name alone can't tell which of
  // the two the office has recoded.
  await addCard({ ...((await cardOf(NEW)) as Card), cari_kodu: `${NEW}-B` });
  const backup = await backUp();
  await uploadAll();
  office.change({ change: 'recode', table: 'CARI_HESAPLAR', from: NEW, to: 'OFIS1' });
  await openDevice();
  await restore(backup);
  // The second run shows that nothing was left over that would arrive once more.
  for (let n = 0; n < 2; n++) await uploadAll();
  expect(count()).toBe(before + 2);
});

/** Where a backup with new cards comes back, after these have gone up. */
const RETURNS = {
  'on a new device': async () => {
    await uploadAll();
    await openDevice();
  },
  'on a new device, and they had never gone up': () => openDevice(),
  'on the same device': () => uploadAll(),
  'on the same device, which has changed its version since': async () => {
    await uploadAll();
    // Emptying this table is what stands for the change of version here.
    await db.run('DELETE FROM bitenler');
  },
  'on the same device, which got no reply to them': async () => {
    const lost = { kind: 'drop-after', method: 'pelmor_veri_gonder_v2' } as const;
    // One reply is lost for each of three values of veri_tipi, so the office has taken the cards
    // while the device got no answer to them.
    office.misbehave([0, 2, 5].map((veri_tipi) => ({ ...lost, veri_tipi })));
    await uploadAll();
    await download();
  },
};
/** What the office has done with them meanwhile. Those that it lacks stay away. */
const TAKEN_OVER = {
  'has left them as they were': () => {},
  'has completed their names': () => {
    const rows = [
      ['CARI_HESAPLAR', { cari_kodu: NEW, cari_adi: 'Yeni Gıda Ltd.' }],
      ['CARI_HESAP_ADRESLERI', { cari_kodu: NEW, adres_no: 1, adres: 'Liman Cad. 1/A' }],
      ['STOKLAR', { stok_kodu: NEW, stok_adi: 'Kuru incir 1 kg' }],
    ] as const;
    for (const [table, row] of rows) office.change({ change: 'row', table, row });
  },
  'has given them other codes': () => {
    for (const table of ['CARI_HESAPLAR', 'STOKLAR'] as const) {
      office.change({ change: 'recode', table, from: NEW, to: 'OFIS1' });
    }
  },
};
/**
 * Five returns times three take-overs would be 15 cases. Cards that had never gone up can't have
 * been changed by the office, so they run with the first take-over alone, which leaves 13. The
 * systems take turns by n + m, so the cases are not multiplied by the systems as well.
 */
const RESTORES = Object.entries(RETURNS).flatMap(([where, leave], n) =>
  Object.entries(TAKEN_OVER)
    .filter(([, takeOver]) => !where.includes('never') || takeOver === Object.values(TAKEN_OVER)[0])
    .map(([what, takeOver], m) => ({
      ...{ where, leave, what, takeOver },
      system: SYSTEMS[(n + m) % SYSTEMS.length] as System,
    })),
);

test.each(RESTORES)(
  '$system: a backup doubles no card that comes back $where; the office $what',
  async ({ system, leave, takeOver }) => {
    await openDay(system);
    const counts = () =>
      (['CARI_HESAPLAR', 'CARI_HESAP_ADRESLERI', 'STOKLAR'] as const).map(
        (it) => wholesaler.rows(it).length,
      );
    const before = counts();
    await WAITING['a new customer, and a sale to him']();
    await WAITING['a new item']();
    const backup = await backUp();
    await leave();
    takeOver();
    // A device that goes on being used hears of it.
    await download();
    await restore(backup);
    for (let n = 0; n < 2; n++) await uploadAll();
    // Each of the three tables may grow by one row, however the card came back. The sale may name
    // the code it was written with or the one that the card has now, since it can have gone up
    // before the office changed it.
    expect(counts()).toEqual(before.map((count) => count + 1));
    const { cari_kodu } = Object(wholesaler.rows('CARI_HESAPLAR').at(-1));
    expect([NEW, cari_kodu]).toContain(office.received()[0]?.evrak.cari_kodu);
    expect(office.received()).toHaveLength(1);
    expect(await countUnsentWork([...storedKinds.keys()])).toEqual({ waiting: 0, refused: 0 });
  },
);

test.each([
  { system: 'KX4', where: 'on a new device' },
  { system: 'MIKROV16', where: 'on the same device' },
] as const)(
  '$system: a card made after a restore $where is none of those that the backup lacks',
  async ({ system, where }) => {
    await openDay(system);
    const backup = await backUp();
    const add = async (name: string) => {
      const card = { cari_kodu: NEW, cari_adi: name, vergi_dairesi: '', vergi_numarasi: '' };
      await addCard({ ...card, eposta: '' });
      const address = { adres: name, tel: '', fax: '', konumx: '0', konumy: '0' };
      await insertAddress(db, CUSTOMER, address);
      const item = { stok_kodu: NEW, stok_adi: name, birim1_adi: 'ADET', fiyat: 3 };
      await addStockCard(item as CardRecord);
    };
    await add('BİR');
    const { newCustomers, newAddresses, newItems } = queues;
    // The cards are sent queue by queue after the backup was taken, so the office has them and the
    // backup lacks them.
    for (const queue of [newCustomers, newAddresses, newItems]) await sendWaiting(queue);
    if (where === 'on a new device') await openDevice();
    await restore(backup);
    // The second cards have the same codes as the first, which the restored device no longer
    // knows. They have to arrive as cards of their own and not be taken for the first ones come
    // back.
    await add('İKİ');
    await uploadAll();
    const names = [
      ...wholesaler.rows('CARI_HESAPLAR').map(({ cari_adi }) => cari_adi),
      ...wholesaler.rows('CARI_HESAP_ADRESLERI').map(({ adres }) => adres),
      ...wholesaler.rows('STOKLAR').map(({ stok_adi }) => stok_adi),
    ];
    // The three tables follow each other, and each must give the first name and then the second. A
    // card that is missing or doubled breaks this list of six.
    expect(names.filter((it) => it === 'BİR' || it === 'İKİ')).toEqual([
      ...['BİR', 'İKİ', 'BİR', 'İKİ', 'BİR', 'İKİ'],
    ]);
  },
);
