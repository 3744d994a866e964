import type { O_EVRAK_TIPI } from '../../domain/enums';
import type { Header } from '../../domain/evrak';
import type { Statement } from '../../platform/database';
import type { Changes } from '../changes';
import { db } from '../databases';

/*
 * The journal of the payment terminal. A payment is written here before anybody is asked, and stays open
 * until the terminal that was asked has said that it took nothing, or until the transaction that stores
 * its document marks it as booked. The mark outlives the document's row, and all of it a restore.
 */

/** In `islendi`, where 0 is an open payment and 1 a booked one. */
export const VOIDED = 2;

/** What the terminal is asked for: an invoice on account, a sale that it collects, or open invoices. */
export type Purpose = 'invoice' | 'paidSale' | 'collection';

export interface OpenPayment {
  uuid: string;
  purpose: Purpose;
  /** What the back office is told. */
  amount: number;
  /** What the terminal was asked for. */
  invoiced?: number;
  /** When, in milliseconds. */
  begun?: number;
  /** Which terminal was asked, as the office names it. */
  terminal?: string;
  /** What that terminal called itself, if it said so. */
  device?: string | undefined;
  /** Who asked for it. Another user may have to book it. */
  kullanici_adi?: string;
  /** The cash boxes of that user, by kind of payment. */
  kasalar?: Readonly<Record<number, string>>;
  /** The whole document, as it is paid for. */
  evrak: Header;
  /** What its checks have decided, and the visit that it is made on, to be stored with it. */
  changes?: Changes | undefined;
}

/** Fails for a payment that the journal has already. */
export async function notePayment(tip: O_EVRAK_TIPI, payment: OpenPayment): Promise<void> {
  await db.run(
    'INSERT INTO terminal_odemeleri (uuid, evrakTipi, kullanici_adi, icerik) VALUES (?, ?, ?, ?)',
    [payment.uuid, tip, payment.kullanici_adi ?? '', JSON.stringify(payment)],
  );
}

/**
 * The payments without an outcome, of all kinds of documents or of one. Of whichever user: they outlive the
 * sign-out of the one who began them.
 */
export async function openPayments(tip?: O_EVRAK_TIPI): Promise<OpenPayment[]> {
  const rows = await db.rows<{ icerik: string }>(
    'SELECT icerik FROM terminal_odemeleri WHERE islendi = 0 AND evrakTipi = ifnull(?, evrakTipi) ORDER BY rowid',
    [tip ?? null],
  );
  return rows.map(({ icerik }) => JSON.parse(icerik));
}

/** What documents, but for those of one kind, have asked a customer to pay. */
export async function openOf(cari_kodu?: string, besides = ''): Promise<OpenPayment[]> {
  const rows = await db.rows<{ icerik: string }>(
    'SELECT icerik FROM terminal_odemeleri WHERE islendi = 0 AND evrakTipi <> ? ORDER BY rowid',
    [besides],
  );
  return rows
    .map(({ icerik }): OpenPayment => JSON.parse(icerik))
    .filter(({ purpose, evrak }) => purpose !== 'invoice' && evrak.cari_kodu === cari_kodu);
}

/** The last payment that a terminal had taken for this device at that time. */
export const bookedBefore = (terminal = '', begun = 0): Promise<{ uuid: string } | undefined> =>
  db.row(
    `SELECT uuid FROM terminal_odemeleri
     WHERE islendi > 0 AND icerik ->> 'terminal' = ? AND icerik ->> 'begun' < ?
     ORDER BY icerik ->> 'begun' DESC LIMIT 1`,
    [terminal, begun],
  );

export const isInPayment = async (uuid: string): Promise<boolean> =>
  (await db.row('SELECT 1 FROM terminal_odemeleri WHERE uuid = ? AND islendi = 0', [uuid])) !==
  undefined;

export const paymentDropped = (uuid: string): Statement => ({
  sql: 'DELETE FROM terminal_odemeleri WHERE uuid = ? AND islendi = 0',
  args: [uuid],
});

/** What the journal keeps of a booked payment: enough to tell the back office of it again. */
type BookedPayment = Pick<OpenPayment, 'amount' | 'terminal' | 'begun'> & { evrak: Header };

/** Takes the place of the open entry. A second booking breaks the key, and with it its transaction. */
export function paymentBooked(
  stored: Header,
  { amount, terminal, begun }: Omit<BookedPayment, 'evrak'>,
): Statement[] {
  const { uuid = '', cari_id, cari_adres_id, pavo_faturalar } = stored;
  const evrak = { uuid, cari_id, cari_adres_id, pavo_faturalar };
  const booked = { evrak, amount, terminal, begun } satisfies Partial<BookedPayment>;
  const sql = 'INSERT INTO terminal_odemeleri (uuid, icerik, islendi) VALUES (?, ?, 1)';
  return [paymentDropped(uuid), { sql, args: [uuid, JSON.stringify(booked)] }];
}

/** A restore may bring its document back: it must not be sent as if the payment stood. */
export const paymentVoided = (uuid: string): Statement => ({
  sql: 'UPDATE terminal_odemeleri SET islendi = ? WHERE uuid = ?',
  args: [VOIDED, uuid],
});

export const isVoided = async (uuid: string): Promise<boolean> =>
  (await db.row('SELECT 1 FROM terminal_odemeleri WHERE uuid = ? AND islendi = ?', [
    uuid,
    VOIDED,
  ])) !== undefined;

export async function bookedPayment(uuid: string): Promise<BookedPayment | undefined> {
  const row = await db.row<{ icerik: string }>(
    'SELECT icerik FROM terminal_odemeleri WHERE uuid = ? AND islendi > 0',
    [uuid],
  );
  return row && JSON.parse(row.icerik);
}
