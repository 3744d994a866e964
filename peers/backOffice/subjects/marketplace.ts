/*
 * Runs the marketplace side of the demo around the desk that `createDesk` makes: orders and
 * returns arrive, get picked or withdrawn, and cancels wait for an answer. Buttons on the page
 * reach the desk through `changes`, terminals through its methods and sockets. An upload at step
 * 25 or 28 is booked only after its order has left the desk's waiting list. The arrivals timer and
 * the socket live on between requests, so `close` has to end them.
 */
import * as v from 'valibot';
import { O_EVRAK_TIPI } from '../../../src/domain/enums';
import { html } from '../../demo/html';
import { barcodes, button, money, note, table } from '../../demo/pieces';
import { createDesk, MANAGER_PASSWORD } from '../../marketplace/desk';
import { type Order, totalOf } from '../../marketplace/orders';
import { action } from '../../standIn';
import {
  checkLines,
  checkWarehouse,
  documentStep,
  totalOf as invoiceTotal,
  moveBalance,
  moveLines,
} from '../booking';
import { withCheckDigit } from '../data/numbers';
import type { Office, Subject } from '../subject';
import { text } from '../values';

/**
 * Milliseconds between two orders while they keep coming.
 */
const EVERY = 20_000;
/** Orders stop coming while so many wait. */
const BACKLOG = 12;

/** What the demo's page can set for the demo user. */
const SETTINGS = {
  iptal_islem_pazaryeri_satis: [
    'Cancels',
    'none',
    'by password',
    'free',
    'panel, silence approves',
    'panel, silence refuses',
  ],
  qr_kapat_pazaryeri_satis: ['Closes by', 'upload', 'checkout code'],
  qr_tip_pazaryeri_satis: ['Code layout', 'Standart', 'ENPOS', 'Toshiba'],
  qr_form_factor: ['Symbol', 'DataMatrix', 'QR'],
} as const;
/**
 * These keys fill the settings table and also the picklist of `marketplace-setting`, so the page
 * can set no other member of the demo user.
 */
const SETTING_KEYS = Object.keys(SETTINGS) as (keyof typeof SETTINGS)[];

/**
 * The page sends the state it wants, not a request to flip, so a button on a stale page cannot
 * turn things the wrong way.
 */
const Switch = v.object({ to: v.picklist(['on', 'off']) });

/** A message for the panel without its markup. */
const plain = (message: string) =>
  message
    .replace(/<[^>]*>/g, '')
    .replace(/&#(\d{2});/g, (_, code) => String.fromCharCode(Number(code)));

/**
 * One barcode per line of the order. A code of seven characters gets five more, which makes
 * twelve, before `withCheckDigit` completes it; other lengths are shown as they are.
 */
const toScan = ({ no, lines }: Order) =>
  lines.map(({ card, barkod, miktar }) => ({
    title: no,
    code: barkod.length === 7 ? withCheckDigit(`${barkod}01000`) : barkod,
    about: `${miktar} ${text(card.birim1_adi)} ${text(card.stok_adi)}`,
  }));

/** Marketplace orders and returns, the panel that approves cancels, and the documents they end in. */
export function marketplace(office: Office) {
  const { wholesaler, books, journal } = office;
  wholesaler.addUser(
    'Picks marketplace orders too: closes them by checkout code, and cancels through the panel',
    {
      kullanici_adi: 'toplayici',
      tam_adi: 'Ece Yıldız',
      qr_kapat_pazaryeri_satis: 1,
      iptal_islem_pazaryeri_satis: 4,
      alternatif_islem_pazaryeri_satis: 1,
      sip_alternatif_urun_fiyat_online: 1,
    },
  );
  const desk = createDesk(office);
  const { socket } = desk;
  // Undefined while no timer runs; the page goes by that to offer either starting or stopping.
  let arrivals: NodeJS.Timeout | undefined;
  // Looked up anew at each use and possibly undefined, which is why the callers have a fallback.
  const demoUser = () => wholesaler.users.find((user) => user.kullanici_adi === 'demo');

  /** An invoice like any other: a sale (1) takes stock and is owed, a return (-1) undoes that. */
  const step = (tip: O_EVRAK_TIPI, sign: number) =>
    documentStep(journal, {
      tip,
      // The order has to leave `waiting()` before its document is uploaded. Lines and warehouse
      // are looked at only after that, and the first objection found is the one returned.
      objection: (evrak) =>
        desk.waiting().some(({ no }) => no === evrak.sip_no)
          ? 'its order is still open'
          : (checkLines(books, evrak) ?? checkWarehouse(books, evrak.depoid)),
      // Stock and balance move in opposite directions: a sale of 100 moves its lines with -1 and
      // the balance by +100, a return moves its lines with +1 and the balance by -100.
      book(evrak) {
        moveLines(books, evrak, evrak.depoid, -sign);
        moveBalance(books, evrak, sign * invoiceTotal(evrak));
      },
    });

  const toggle = (name: string, isOn: boolean, turnOn: string, turnOff: string) =>
    button(isOn ? turnOff : turnOn, name, { given: { to: isOn ? 'off' : 'on' } });
  const answer = (uuid: string, label: string, decision: string) =>
    button(label, 'marketplace-panel', { given: { uuid, decision } });
  // The first entry of each list is the heading of its row, so after `slice(1)` the index is the
  // stored value: for `qr_kapat_pazaryeri_satis`, `upload` is 0 and `checkout code` is 1. The
  // current value is bold text instead of a button, and a member that is not set counts as 0.
  const setting = (key: keyof typeof SETTINGS) =>
    SETTINGS[key]
      .slice(1)
      .map((label, value) =>
        value === Number(demoUser()?.[key] ?? 0)
          ? html`<b>${label}</b> `
          : button(label, 'marketplace-setting', { given: { key, value: String(value) } }),
      );

  // Rendered from the desk's state at each call. The order table takes the last twelve orders and
  // turns them round, so the latest in the list is on top; an order with an `end` can no longer be
  // withdrawn. Barcodes appear only for waiting orders that somebody holds.
  const content = () => html`
    ${note(html`Open "Pazaryeri Satış" on the terminal. The manager's password is <code>${MANAGER_PASSWORD}</code>. Terminals listening: ${socket.listeners()}.`)}
    ${button('An order comes in', 'marketplace-order')}
    ${button('A return comes in', 'marketplace-order', { given: { kind: 'return' } })}
    ${toggle('marketplace-arrivals', arrivals !== undefined, 'Let orders keep coming', 'Stop the orders')}
    ${toggle('marketplace-socket', !socket.isDown(), 'Bring the socket back', 'Cut the socket')}
    ${table(desk.orders().slice(-BACKLOG).reverse(), {
      Number: ({ no, isReturn }) => (isReturn ? `${no} (return)` : no),
      Amount: (order) => money(totalOf(order)),
      State: ({ end, holder }) => end ?? (holder ? `picked by ${holder.tam_adi}` : 'waits'),
      Customer: ({ end, no }) =>
        !end && button('Withdraws it', 'marketplace-withdraw', { given: { no } }),
    })}
    ${barcodes(
      desk
        .waiting()
        .filter(({ holder }) => holder)
        .flatMap(toScan),
    )}
    ${table(
      [...desk.questions],
      {
        'The panel is asked': ([, { message }]) => plain(message),
        Answer: ([uuid]) => [
          answer(uuid, 'Approve', 'true'),
          answer(uuid, 'Refuse', 'false'),
          answer(uuid, 'Time out', 'timeout'),
        ],
      },
      'The panel has no cancel to approve.',
    )}
    ${desk.calls.map((call) => note(`Connected ${call}.`))}
    ${table(SETTING_KEYS, { 'Demo user': (key) => SETTINGS[key][0], 'After the next "Veri İndir"': setting })}`;

  return {
    methods: desk.methods,
    sockets: socket.sockets,
    steps: { 25: step(O_EVRAK_TIPI.PAZARYERI_SATIS, 1), 28: step(O_EVRAK_TIPI.PAZARYERI_IADE, -1) },
    changes: {
      'marketplace-order': action(
        v.object({
          kind: v.optional(v.picklist(['order', 'return'])),
          cari_kodu: v.optional(v.string()),
          goods: v.optional(
            v.array(
              v.object({ barkod: v.string(), miktar: v.number(), pack: v.optional(v.number(), 1) }),
            ),
          ),
        }),
        ({ kind, cari_kodu, goods }) => desk.arrive(kind === 'return', cari_kodu, goods),
      ),
      'marketplace-withdraw': action(v.object({ no: v.string() }), ({ no }) => desk.withdraw(no)),
      'marketplace-arrivals': action(Switch, ({ to }) => {
        // Cleared even when turning on: a second `on` would otherwise overwrite the handle and
        // leave the first timer running with nothing to stop it.
        clearInterval(arrivals);
        // The backlog is checked at each tick, so at twelve waiting orders the timer keeps running
        // without effect, and orders come again as soon as one is closed.
        const arrive = () => desk.waiting().length < BACKLOG && desk.arrive(false);
        // `unref` keeps this timer from holding the process open by itself.
        arrivals = to === 'on' ? setInterval(arrive, EVERY).unref() : undefined;
      }),
      'marketplace-socket': action(Switch, ({ to }) => socket.setDown(to === 'off')),
      'marketplace-panel': action(
        v.object({ uuid: v.string(), decision: v.picklist(['true', 'false', 'timeout']) }),
        ({ uuid, decision }) => desk.decide(uuid, decision),
      ),
      'marketplace-setting': action(
        v.object({ key: v.picklist(SETTING_KEYS), value: v.string() }),
        ({ key, value }) => {
          // The button sends text, but the user's members are numbers, as in `addUser` above.
          // Without a demo user the write lands in a throwaway object.
          Object.assign(demoUser() ?? {}, { [key]: Number(value) });
        },
      ),
    },
    section: () => ({ title: 'Marketplace', content: content() }),
    close() {
      // Does nothing if no timer was started, since `clearInterval` accepts undefined.
      clearInterval(arrivals);
      socket.hangUp();
    },
  } satisfies Subject;
}
