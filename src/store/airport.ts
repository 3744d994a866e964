import { storeTogether } from '../base/storage';
import { db } from './databases';
import type { Changes } from './documents/changes';
import { type QueueRecord, readList, writeList } from './queues/queue';
import type { MasterRow } from './schema/masterSchema';
import { table } from './tables';

/* The airport desk keeps its vehicles as customers, and its staff as stocks whose barcode is the badge. */

export const findVehicle = (barkod: string): Promise<MasterRow<'CARI_HESAPLAR'> | undefined> =>
  db.row('SELECT * FROM CARI_HESAPLAR WHERE cari_kodu = ? COLLATE NOCASE LIMIT 1', [barkod]);

export type Staff = Pick<
  MasterRow<'STOKLAR'>,
  'stok_kodu' | 'stok_adi' | 'perakende_kdv' | 'birim1_adi' | 'birim1_katsayi'
>;

/** Whose badge this is; else the first whose badge begins with it. */
export async function findStaff(badge: string): Promise<Staff | undefined> {
  if (badge === '') return undefined;
  return db.row(
    `SELECT s.stok_kodu, s.stok_adi, s.perakende_kdv, s.birim1_adi, s.birim1_katsayi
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

/** No upload step sends these: they stay on the device. */
export const DESK_QUEUES = {
  hires: 'hafiza_firma_siparis_listesi',
  returns: 'hafiza_satisplanli_listesi',
  locks: 'hafiza_yeni_cari_kilitle_listesi',
} as const;
type DeskQueue = keyof typeof DESK_QUEUES;

export const deskRecords = (queue: DeskQueue): Promise<QueueRecord[]> =>
  readList(db, DESK_QUEUES[queue]);

/** Appends a record, in one transaction with the counter that numbers it. */
export const appendDeskRecord = (
  queue: DeskQueue,
  record: object,
  { statements = [], values = {} }: Changes = {},
): Promise<void> =>
  storeTogether(values, (storage) =>
    db.transaction(async (tx) => {
      const key = DESK_QUEUES[queue];
      await writeList(tx, key, [...(await readList(tx, key)), { ...record }]);
      for (const { sql, args } of [...statements, ...storage]) await tx.run(sql, args);
    }),
  );
