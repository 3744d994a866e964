/*
 * Declares the kinds of change that wait for the office as plain objects; the functions of
 * `./queue` do the work and call the hooks given here inside their own transactions. The kinds
 * hang together through `about`: an address, a change, a deletion or a barcode is held back while
 * the card it names still waits as new. New customers and items also look the other way, since
 * `changedBy` asks the queue of changes for newer values. This sets the order of the declarations:
 * `about` needs its queue at load time, while references to later queues stand inside functions.
 */
import { userText } from '../../domain/user';
import type { RegisterName } from '../cards/registers';
import { db } from '../databases';
import { noteOver } from '../documents/over';
import { recordOfRows } from '../stock/cardRecord';
import { table } from '../tables';
import {
  type ChangeQueue,
  dequeue,
  isAmong,
  listsOf,
  type NewCardQueue,
  overName,
  queued,
  refusedOf,
  waitingIn,
} from './queue';

/**
 * The order counts, as identities are compared as the JSON of their values alone: customer C1 with
 * address 2 gives `["C1","2"]`.
 */
const ADDRESS = ['cari_kodu', 'adres_no'] as const;
const KNOWN_ADDRESSES = { CARI_HESAP_ADRESLERI: null };
const NEW_ITEMS = 'yeni_stok_karti';
const IS_NEW_ITEM = waitingIn(NEW_ITEMS, 'stok_kodu');
const NEW_CUSTOMERS = 'yeni_cari_karti';
const NEW_BARCODES = 'hafiza_yeni_barkod_listesi';
const DELIVERIES = 'hafiza_depo_sevk_teslim_listesi';

/** What a new card holds now, where changes of it wait. */
const changedBy =
  (changes: () => ChangeQueue): ChangeQueue['newest'] =>
  async (tx, record) => {
    // `changes` is a function because its queue is declared further down: read at load time, that
    // constant would throw.
    const isChanged = isAmong(changes(), await queued(tx, changes()));
    // On undefined `renew` leaves the card as it was typed. Otherwise it takes over just those
    // members that the card's record already has.
    return isChanged(record) ? changes().newest?.(tx, record) : undefined;
  };

const newCustomers: NewCardQueue = {
  key: NEW_CUSTOMERS,
  step: 0,
  text: { tr: 'Yeni Cari', en: 'New Customer' },
  identity: ['cari_kodu'],
  cardTable: 'CARI_HESAPLAR',
  tables: { CARI_HESAPLAR: `id < 0 AND cari_kodu ${waitingIn(NEW_CUSTOMERS, 'cari_kodu')}` },
  newest: changedBy(() => queues.changedCustomers),
  archive: { key: 'hafiza_yeni_cari_karti_gonderilen', keeps: 'batch' },
  comesBack: true,
};

/**
 * It has to do without `newest`: with one, `renew` would write the waiting rows into `key`, where
 * this queue has its refusals.
 */
const newAddresses: NewCardQueue = {
  key: 'yeni_cari_adres',
  step: 2,
  text: { tr: 'Yeni Cari Adres', en: 'New Customer Address' },
  identity: ADDRESS,
  cardTable: 'CARI_HESAP_ADRESLERI',
  tables: { CARI_HESAP_ADRESLERI: 'id < 0 AND dl_pending = 0' },
  about: { newCards: newCustomers, by: ['cari_kodu'] },
  archive: { key: 'hafiza_yeni_cari_adresleri_gonderilen', keeps: 'batches' },
  comesBack: true,
  // The ids are below zero, so descending order puts -1 before -2: oldest first, as long as new
  // rows count downwards. `plasiyer_kodu` is that of the user at the time of reading, not a column
  // of the row.
  rows: (tx) =>
    tx.rows(
      `SELECT cari_kodu, adres_no, adres, tel, fax, ozelnot, konumx, konumy, ? AS plasiyer_kodu,
         0 AS is_update, 0 AS is_delete, 0 AS id
       FROM CARI_HESAP_ADRESLERI a WHERE a.id < 0 AND dl_pending = 0 ORDER BY a.id DESC`,
      [userText('plasiyer_kodu')],
    ),
  // `dequeue` calls this where other queues get their list rewritten. The conditions on `id` and
  // `dl_pending` spare the office's own rows and the addresses it has accepted.
  remove: (tx, { cari_kodu, adres_no }) =>
    tx.run(
      'DELETE FROM CARI_HESAP_ADRESLERI WHERE cari_kodu = ? AND adres_no = ? AND id < 0 AND dl_pending = 0',
      [String(cari_kodu), Number(adres_no)],
    ),
  // `settle` rewrites no list for a queue with `rows`, so this mark is what ends the waiting.
  // Without it the address would go up again, and `changedAddresses.newest` would not find the row
  // while its id is below zero.
  onAccepted: (tx, { cari_kodu, adres_no }) =>
    tx.run('UPDATE CARI_HESAP_ADRESLERI SET dl_pending = 1 WHERE cari_kodu = ? AND adres_no = ?', [
      String(cari_kodu),
      Number(adres_no),
    ]),
  /** Nobody sees it any more if it was deleted here meanwhile, and the office has nothing to delete. */
  async onRefused(tx, { cari_kodu, adres_no }) {
    const isDeleted = await tx.row(
      'SELECT 1 FROM CARI_HESAP_ADRESLERI WHERE cari_kodu = ? AND adres_no = ? AND id < 0 AND is_delete = 1',
      [String(cari_kodu), Number(adres_no)],
    );
    if (!isDeleted) return;
    // The refusal is already written when this hook runs, so `dequeue` has both to undo: the entry
    // in the list and the row itself.
    await dequeue(tx, newAddresses, { cari_kodu, adres_no });
    // The waiting deletion goes too. Its queue calls the number `cari_adres_no`, and under the
    // other name no record would match.
    await dequeue(tx, deletedAddresses, { cari_kodu, cari_adres_no: adres_no });
  },
};

/** A changed position goes up as it was typed. */
const textOrZero = (column: string) =>
  `iif(IFNULL(${column}, 0) = 0, 0, CAST(${column} AS TEXT)) AS ${column}`;

const changedAddresses: ChangeQueue = {
  key: 'guncelleme_cari_adres',
  step: 3,
  text: { tr: 'Cari Adres Güncelleme', en: 'Update Customer Address' },
  identity: ADDRESS,
  tables: KNOWN_ADDRESSES,
  about: { newCards: newAddresses, by: ADDRESS },
  // An address that the office has not accepted yet gives no row, and the record then goes up with
  // what it has. A position of 41.5 comes as the text '41.5', an empty one as the number 0.
  newest: (tx, { cari_kodu, adres_no }) =>
    tx.row(
      `SELECT IFNULL(adres, '') AS adres, IFNULL(tel, '') AS tel, IFNULL(fax, '') AS fax,
         ${textOrZero('konumx')}, ${textOrZero('konumy')}
       FROM CARI_HESAP_ADRESLERI WHERE cari_kodu = ? AND adres_no = ? AND (id > 0 OR dl_pending = 1)`,
      [String(cari_kodu), Number(adres_no)],
    ),
  archive: { key: 'hafiza_guncelleme_cari_adresleri_gonderilen', keeps: 'batch' },
};

/**
 * `by` is matched with the identity of the new address by place, not by name: `cari_adres_no`
 * stands second, as `adres_no` does there.
 */
const deletedAddresses: ChangeQueue = {
  key: 'silme_cari_adres',
  step: 4,
  text: { tr: 'Cari Adres Silme', en: 'Delete Customer Address' },
  identity: ['cari_kodu', 'cari_adres_no'],
  tables: KNOWN_ADDRESSES,
  about: { newCards: newAddresses, by: ['cari_kodu', 'cari_adres_no'] },
  archive: { key: 'hafiza_silme_cari_adres_gonderilen', keeps: 'batch' },
  async onAccepted(tx, { cari_kodu, cari_adres_no: adres_no }) {
    // Only a row still marked as deleted goes; one with the same number and without the mark
    // stays.
    await tx.run(
      `DELETE FROM CARI_HESAP_ADRESLERI
       WHERE cari_kodu = ? AND adres_no = ? AND is_delete = 1`,
      [String(cari_kodu), Number(adres_no)],
    );
    // `settle` notes just the deletion as over. What waited as a new or changed address is over
    // with it, and is noted under the names of those queues, which need the member `adres_no`.
    for (const queue of [newAddresses, changedAddresses]) {
      await noteOver(tx, overName(queue, { cari_kodu, adres_no }));
    }
  },
};

const newItems = {
  key: NEW_ITEMS,
  step: 5,
  text: { tr: 'Yeni Stok', en: 'New Product' },
  identity: ['stok_kodu'],
  cardTable: 'STOKLAR',
  tables: {
    STOKLAR: `id < 0 AND stok_kodu ${IS_NEW_ITEM}`,
    // A new item is of little use without its price, its cost and its quantity.
    STOK_SATIS_FIYAT_LISTELERI: `id < 0 AND stok_kodu ${IS_NEW_ITEM}`,
    STOK_SON_MALIYET_FIYATLARI: `id < 0 AND stok_kodu ${IS_NEW_ITEM}`,
    stok_miktar: `stokkodu ${IS_NEW_ITEM}`,
  },
  newest: changedBy(() => changedItems),
  archive: { key: 'hafiza_yeni_stok_karti_gonderilen', keeps: 'batch' },
  comesBack: true,
  // `table` is asked at the time of the call, since the name depends on the integration of the
  // user and on what has been loaded.
  onAccepted: (tx, { stok_kodu }) =>
    tx.run(`UPDATE ${table('STOKLAR')} SET dl_pending = 1 WHERE stok_kodu = ?`, [
      String(stok_kodu),
    ]),
} satisfies NewCardQueue;

/**
 * Its `newest` serves two callers: its own edits when they go up, and, by way of `changedBy`, a
 * new item that was changed before it was first sent.
 */
const changedItems: ChangeQueue = {
  key: 'guncelleme_stok_karti',
  step: 6,
  text: { tr: 'Stok Güncelleme', en: 'Update Product' },
  identity: ['stok_kodu'],
  tables: { STOKLAR: null, STOK_SATIS_FIYAT_LISTELERI: null },
  about: { newCards: newItems, by: ['stok_kodu'] },
  newest: (tx, { stok_kodu }) => recordOfRows(tx, String(stok_kodu)),
  archive: { key: 'hafiza_guncelleme_stok_karti_gonderilen', keeps: 'batch' },
};

/** Everything besides documents that is changed on the device and goes to the back office. */
export const queues = {
  newCustomers,
  changedCustomers: {
    key: 'guncelleme_cari_karti',
    step: 1,
    text: { tr: 'Cari Güncelleme', en: 'Update Customer' },
    identity: ['cari_kodu'],
    tables: { CARI_HESAPLAR: null },
    // Nulls become empty texts, so a field that was cleared goes up as empty and replaces the
    // older value in a new card's record.
    newest: (tx, { cari_kodu }) =>
      tx.row(
        `SELECT IFNULL(cari_adi, '') AS cari_adi, IFNULL(vergi_dairesi, '') AS vergi_dairesi,
           IFNULL(vergi_numarasi, '') AS vergi_numarasi, IFNULL(eposta, '') AS eposta
         FROM CARI_HESAPLAR WHERE cari_kodu = ?`,
        [String(cari_kodu)],
      ),
    archive: { key: 'hafiza_guncelleme_cari_karti_gonderilen', keeps: 'batch' },
    about: { newCards: newCustomers, by: ['cari_kodu'] },
  },
  newAddresses,
  changedAddresses,
  deletedAddresses,
  newItems,
  changedItems,
  newBarcodes: {
    key: NEW_BARCODES,
    step: 7,
    text: { tr: 'Stok Barkod', en: 'Product Barcode' },
    identity: ['bar_barkod', 'bar_stok_kodu'],
    tables: { BARKOD_TANIMLARI: `id < 0 AND bar_kodu ${waitingIn(NEW_BARCODES, 'bar_barkod')}` },
    about: { newCards: newItems, by: ['bar_stok_kodu'] },
    archive: { key: 'hafiza_yeni_barkod_listesi_gonderilen', keeps: 'accepted' },
  },
  transitDeliveries: {
    key: DELIVERIES,
    step: 9,
    text: { tr: 'Depo Sipariş Teslim', en: 'Warehouse Order Delivery' },
    identity: ['id'],
    tables: {
      // Downloaded again without its mark, it could be confirmed a second time.
      NAKLIYE_STOKLAR: `id ${waitingIn(DELIVERIES, 'id')}`,
    },
    // Once accepted, the id leaves the list and the condition above no longer keeps the row in a
    // download. Rows in another state than 1 are left alone.
    onAccepted: (tx, { id }) =>
      tx.run(`DELETE FROM ${table('NAKLIYE_STOKLAR')} WHERE id = ? AND nakliye_durumu = 1`, [
        String(id),
      ]),
  },
  odometerReadings: {
    key: 'hafiza_arac_km_sorgu_listesi',
    step: 23,
    text: 'Araç Km Sorgu',
    shownWith: 'arac_km_sor',
    identity: ['tarih', 'kullanici'],
    tables: {},
    archive: { key: 'hafiza_arac_km_sorgu_listesi_gonderilen', keeps: 'accepted' },
  },
} satisfies Record<string, ChangeQueue>;

/** Names the records that the server has refused, so that the user can correct them. */
export async function refusedByStep(): Promise<Map<number, string[]>> {
  const names = new Map<number, string[]>();
  for (const queue of Object.values(queues)) {
    const refused = await refusedOf(db, queue);
    // Each step gets an entry, an empty list where nothing was refused. The steps must differ
    // between queues, or a later one would replace the names of an earlier one. A refused address
    // reads like `C1 / 2`.
    names.set(
      queue.step,
      refused.map((it) => queue.identity.map((member) => it[member]).join(' / ')),
    );
  }
  return names;
}

/** Where the new cards of each register wait. */
export const newCardsIn = {
  customers: queues.newCustomers,
  addresses: queues.newAddresses,
  items: queues.newItems,
} as const satisfies Record<RegisterName, NewCardQueue>;

/** Where a download finds the edits that lie over the server's rows. */
export const editQueues: readonly string[] = Object.values(queues).map(({ key }) => key);

/** The lists that name what waits. */
export const queueLists: readonly string[] = Object.values(queues).flatMap(listsOf);
