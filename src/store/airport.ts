import { generate_evrak_uuid } from '../domain/evrak';
import { words } from '../languages/words';
import { type Changes, storeWith } from './changes';
import { db } from './databases';
import { noteOver } from './documents/over';
import { EVRAK_AKTARIM_DURUM } from './documents/row';
import { type ChangeQueue, type QueueRecord, readList, writeList } from './queues/queue';
import type { MasterRow } from './schema/masterSchema';
import { table } from './tables';

/* The airport desk keeps its vehicles as customers, and its staff as stocks whose barcode is the badge. */

export const findVehicle = (barkod: string): Promise<MasterRow<'CARI_HESAPLAR'> | undefined> =>
  db.row('SELECT * FROM CARI_HESAPLAR WHERE cari_kodu = ? COLLATE NOCASE LIMIT 1', [barkod]);

export type Staff = Pick<
  MasterRow<'STOKLAR'>,
  'stok_kodu' | 'stok_adi' | 'perakende_kdv' | 'birim1_adi' | 'birim1_katsayi'
> &
  Pick<MasterRow<'BARKOD_TANIMLARI'>, 'bar_kodu'>;

/** Whose badge this is; else the first whose badge begins with it. */
export async function findStaff(badge: string): Promise<Staff | undefined> {
  if (badge === '') return undefined;
  return db.row(
    `SELECT b.bar_kodu, s.stok_kodu, s.stok_adi, s.perakende_kdv, s.birim1_adi, s.birim1_katsayi
     FROM ${table('BARKOD_TANIMLARI')} b JOIN ${table('STOKLAR')} s ON s.stok_kodu = b.stok_kodu
     WHERE substr(b.bar_kodu, 1, length(?1)) = ?1 COLLATE NOCASE
     ORDER BY length(b.bar_kodu) > length(?1), b.rowid LIMIT 1`,
    [badge],
  );
}

export type Taxpayer = MasterRow<'EFATURA_EMUKELLEFCARI'>;

/** A row for each mailbox of whoever receives e-invoices under this number. */
export const findTaxpayer = (VergiKimlikNo: string): Promise<Taxpayer[]> =>
  db.rows('SELECT * FROM EFATURA_EMUKELLEFCARI WHERE VergiKimlikNo = ? ORDER BY id', [
    VergiKimlikNo,
  ]);

/** What waits for the back office. The desk sends it at once, an upload run whatever is left. */
export const DESK_QUEUES = {
  hires: 'hafiza_firma_siparis_listesi',
  returns: 'hafiza_satisplanli_listesi',
  locks: 'hafiza_yeni_cari_kilitle_listesi',
} as const;
type DeskQueue = keyof typeof DESK_QUEUES;

export const deskRecords = (queue: DeskQueue): Promise<QueueRecord[]> =>
  readList(db, DESK_QUEUES[queue]);

export const allDeskRecords = async (): Promise<QueueRecord[]> =>
  (await Promise.all((['hires', 'returns', 'locks'] as const).map(deskRecords))).flat();

/** Whether a hire or a return of this vehicle, or a hire of this item's badge, waits for the back office. */
export async function isUnsent(what: 'cari_kodu' | 'stok_kodu', code: string): Promise<boolean> {
  const path = what === 'cari_kodu' ? '$.cari_kodu' : '$.stok_listesi[0].stok_kodu';
  const queues =
    what === 'cari_kodu' ? [DESK_QUEUES.hires, DESK_QUEUES.returns] : [DESK_QUEUES.hires];
  const row = await db.row(
    `SELECT 1 FROM doc, json_each(_value) record
     WHERE _id IN (SELECT value FROM json_each(?)) AND record.value ->> ? = ?`,
    [JSON.stringify(queues), path, code],
  );
  return row !== undefined;
}

/**
 * Appends a record, in one transaction with the counter that numbers it. Its uuid is in every backup from then
 * on: by it the back office knows one that comes twice.
 */
export const appendDeskRecord = (
  queue: DeskQueue,
  record: object,
  changes: Changes = {},
): Promise<void> =>
  storeWith(changes, async (tx) => {
    const key = DESK_QUEUES[queue];
    await writeList(tx, key, [
      ...(await readList(tx, key)),
      { uuid: generate_evrak_uuid(), ...record },
    ]);
  });

/** Takes what waits for an upload. From here on each says that it has been up. */
export const takeDeskRecords = (queue: 'hires' | 'returns'): Promise<QueueRecord[]> =>
  db.transaction(async (tx) => {
    const key = DESK_QUEUES[queue];
    const records = (await readList(tx, key)).map((record) => ({
      // Older versions have stored it without one.
      uuid: generate_evrak_uuid(),
      aktarim_durum: EVRAK_AKTARIM_DURUM.AKTARILMADI,
      ...record,
    }));
    if (records.length > 0) {
      const aktarim_durum = EVRAK_AKTARIM_DURUM.BEKLIYOR;
      const taken = records.map((record) => ({ ...record, aktarim_durum }));
      await writeList(tx, key, taken);
    }
    return records;
  });

/** The back office has these now. */
export const dropDeskRecords = (
  queue: 'hires' | 'returns',
  uuids: ReadonlySet<unknown>,
): Promise<unknown> =>
  db.transaction(async (tx) => {
    for (const uuid of uuids) await noteOver(tx, String(uuid));
    const left = (await readList(tx, DESK_QUEUES[queue])).filter(({ uuid }) => !uuids.has(uuid));
    return writeList(tx, DESK_QUEUES[queue], left);
  });

/** Vehicles that go into maintenance, or come from it. */
export const vehicleLocks: ChangeQueue = {
  key: DESK_QUEUES.locks,
  step: 14,
  text: words.vehicleDesk,
  identity: ['cari_kodu'],
  tables: { CARI_HESAPLAR: null },
};
