/*
 * Drives payments on a separate terminal through their life: started, answered late or not at all,
 * recovered after a restart, voided, and compared between the terminal's ledger, the device
 * database and the back office. The mocks stand in for the user interface and share two objects
 * with the tests, which answer dialogs in advance and show what was asked or told. A test first
 * calls start(), which loads the application afresh, and then works with taps, functions that make
 * one attempt to pay. Normally tender() sets the terminal's outcome before the tap; for late
 * outcomes it follows once the terminal is waiting.
 */
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { PAYMENT_APP, SERIAL_NUMBER, TERMINAL_LOGIN } from '../peers/paymentTerminal/identity';
import { sumOf } from '../src/base/numbers';
import { cash } from '../src/document/fixture';
import { EDOC_TYPE, LCK_FLG } from '../src/domain/enums';
import type { SavedDocument } from '../src/flow/kind';
import type { Moment, openRig } from './paymentRig';

/**
 * Hoisted because vi.mock factories run before ordinary constants of this module exist. These
 * objects also outlive vi.resetModules(), so a freshly loaded application still shares them with
 * the test.
 */
const navigate = vi.hoisted(() => vi.fn());
/**
 * The amount typed for a collection; undefined stands for a user who closes the dialog without
 * one. start() does not reset it, so a test whose result depends on the amount sets it before its
 * tap.
 */
const keyed = vi.hoisted(() => ({ amount: 0 as number | undefined }));
vi.mock('../src/ui/waiting', () => ({ covered: (work: () => unknown) => work() }));
/** `yes` to every question, to none, or to those with this text. */
const shown = vi.hoisted(() => ({
  alerts: [] as string[],
  questions: [] as string[],
  yes: true as boolean | string,
  /** Which choice is taken, from either end. */
  choice: undefined as number | undefined,
}));
vi.mock('../src/ui/choose', () => ({
  // An undefined choice models a person who dismisses the list without an answer. Otherwise at()
  // works from both ends: 0 takes the first choice and -1 the last, however many are offered.
  choose: async (choices: { answer: unknown }[]) =>
    shown.choice === undefined ? undefined : choices.at(shown.choice)?.answer,
}));
vi.mock('../src/entry/line/addPopup', () => ({
  addPopupInView: () => undefined,
  whenUncovered: async () => {},
}));
vi.mock('../src/ui/dialogs', () => ({
  createWarningVibration() {},
  // Rethrown so that a database error reaches the test instead of ending as a message on the
  // screen.
  dbErrorHandler(error: unknown) {
    throw error;
  },
  showAlert: async (text: string) => void shown.alerts.push(text),
  // The answer is turned round, since true means keep: a test that says yes gets false here. A
  // text in shown.yes also counts as keep, even if the question contains it.
  async askToKeep(text: string) {
    shown.questions.push(text);
    return shown.yes !== true;
  },
  askConfirm: async (text: string) => saysYes(text),
  ask: async ({ text }: { text: string }) => saysYes(text),
}));
/**
 * Records the question whatever the answer, so a test can also check that nothing more was asked.
 * With yes set to 'Silinsin mi?' a question containing these words is confirmed and others are
 * declined, which lets a test agree to a single step.
 */
function saysYes(text: string): boolean {
  shown.questions.push(text);
  return typeof shown.yes === 'string' ? text.includes(shown.yes) : shown.yes;
}
vi.mock('../src/ui/screen', () => ({ navigate, goBackTo: navigate }));
vi.mock('../src/ui/notice', () => ({ showNotice() {} }));
// Keeps the module's other exports and replaces just the registration for a hidden tab.
vi.mock('../src/platform/tab', async (original) => ({ ...(await original()), onHidden() {} }));
vi.mock('../src/platform/files', () => ({ downloadFiles: async () => {} }));
vi.mock('../src/platform/secrets', () => ({ writeSecret: async () => {} }));
// The user keys an amount once, and leaves when it was declined.
vi.mock('../src/kinds/terminal/amountDialog', () => ({
  showPavoTahsilat4: async (_total: number, previous?: number) =>
    previous ? undefined : keyed.amount,
}));

type Rig = Awaited<ReturnType<typeof openRig>>;
/**
 * Calling a tap again repeats the attempt for the same payment. The document is optional, and
 * checks that scan into it are skipped for a tap without one.
 */
type Tap = (() => Promise<object>) & { document?: Parameters<Rig['scan']>[0] };

/**
 * Amounts are compared as whole hundredths because decimal fractions are inexact: 0.29 * 100 gives
 * 28.999999999999996, which rounds to 29. Strings are accepted too, as the stored totals are text.
 */
const kurus = (amount: unknown) => Math.round(Number(amount) * 100);
const until = (state: () => boolean) => vi.waitUntil(state, { interval: 1, timeout: 20_000 });
/**
 * The answer of a tap whose payment has no known outcome. It must be told apart from a decline,
 * because the terminal may still take the money.
 */
const OPEN = { refused: expect.stringContaining('sonucu henüz belli değil') };
const STORED = { id: expect.any(Number) };

/** What may happen to a payment, and whether the customer has paid in the end. */
function happenings(rig: Rig): [boolean, (tap: Tap) => Promise<unknown>][] {
  // In the pairs returned below, the function drives a tap through one course of events and checks
  // the answers on the way. The boolean is what the caller compares with the growth of the
  // terminal's ledger.
  const terminal = rig.server.paymentTerminal;
  const answered =
    (...how: Parameters<typeof terminal.tender>) =>
    async (tap: Tap) => {
      // The outcome is set before the tap begins, so the terminal can answer at once.
      terminal.tender(...how);
      expect(await tap()).toMatchObject(
        how[0] === 'decline' ? { refused: expect.any(String) } : STORED,
      );
    };
  /** What a cashier tries while nobody knows whether the customer has paid. */
  async function meanwhile({ document }: Tap) {
    if (!document) return;
    await rig.scan(document);
    // The scan must leave the sale at its single line: its amount is already with the terminal,
    // and a longer sale would no longer match it.
    expect(document.draft.stok_listesi).toHaveLength(1);
    // A sale with collection has a payment list as well, so there paying by hand must be turned
    // down too, or the customer could pay twice.
    if ('islem_listesi' in document.draft.evrak) {
      expect(await rig.paysByHand(document)).toBe(false);
    }
  }
  // The first tap runs into the time-out and a second one still finds the payment open. Once the
  // terminal has decided, a third tap picks up a card payment, and a restart picks up a decline.
  // The repeated taps may not start new sales, which the caller checks by counting.
  const late = (means: 'card' | 'decline') => async (tap: Tap) => {
    const first = tap();
    await until(terminal.isWaiting);
    rig.timeOut();
    expect(await first).toEqual(OPEN);
    await meanwhile(tap);
    expect(await tap()).toEqual(OPEN);
    terminal.tender(means);
    if (means === 'card') expect(await tap()).toMatchObject(STORED);
    else await rig.restart();
  };
  // The kill may reject the tap, which is expected here. What counts is the state after the
  // restart: killed at 'asking' the terminal has completed nothing, at the later moments it has,
  // and such a payment must be neither lost nor repeated.
  const killed = (moment: Moment) => async (tap: Tap) => {
    terminal.tender('cash');
    rig.killAt(moment);
    await tap().catch(() => {});
    await rig.restart();
  };
  const killedDuring = (means: 'card' | 'decline') => async (tap: Tap) => {
    // The handler is attached at once, so that a rejection caused by the kill is already caught
    // when it happens.
    const first = tap().catch(() => {});
    await until(terminal.isWaiting);
    rig.kill();
    await first;
    // This restart finds the payment undecided and must leave it open; the one after tender()
    // settles it.
    await rig.restart();
    terminal.tender(means);
    await rig.restart();
  };
  async function never(tap: Tap) {
    const first = tap();
    await until(terminal.isWaiting);
    // Unlike in late(), the terminal has decided before the time runs out, so this same tap must
    // end as stored and not as open.
    terminal.tender('card', 'silence');
    rig.timeOut();
    expect(await first).toMatchObject(STORED);
  }
  async function outOfReach(tap: Tap) {
    const first = tap();
    await until(terminal.isWaiting);
    // Here the connection is lost instead of the time running out. The card is taken while the
    // terminal is out of reach, and the next tap after reconnecting must book that payment instead
    // of asking for another.
    rig.cutOff(true);
    expect(await first).toEqual(OPEN);
    await meanwhile(tap);
    terminal.tender('card');
    rig.cutOff(false);
    expect(await tap()).toMatchObject(STORED);
  }
  function outOfSequence(tap: Tap) {
    // Neither a sequence that is out of step nor, below, a reset connection may reach the cashier:
    // one tap still ends as stored.
    terminal.skipSequence();
    return answered('card')(tap);
  }
  function connectionReset(tap: Tap) {
    rig.resetConnection();
    return answered('card')(tap);
  }
  /** The first choice is that he has paid, the last that he has not. */
  const forgotten = (means: 'card' | 'decline', choice: number) => async (tap: Tap) => {
    const first = tap();
    await until(terminal.isWaiting);
    rig.timeOut();
    expect(await first).toEqual(OPEN);
    terminal.tender(means);
    terminal.closeDay();
    // The first restart runs with no choice set, so the question stays unanswered and the payment
    // open; the second brings the person's answer. The choice is cleared afterwards, or it would
    // also settle later payments.
    await rig.restart();
    expect(shown.alerts.at(-1)).toContain('sonucu henüz belli değil');
    shown.choice = choice;
    await rig.restart();
    shown.choice = undefined;
  };
  async function declinedThenApproved(tap: Tap) {
    // Both attempts use the same tap: a decline must leave the payment free to be tried again, and
    // the two together add one completed sale.
    await answered('decline', 'twice')(tap);
    await answered('card')(tap);
  }
  return [
    [true, answered('card')],
    [true, answered('cash', 'twice')],
    [true, answered('card', 'nonsense')],
    [false, answered('decline')],
    [false, answered('decline', 'nonsense')],
    [true, declinedThenApproved],
    [true, late('card')],
    [false, late('decline')],
    [true, never],
    [true, outOfReach],
    [true, outOfSequence],
    [false, killed('asking')],
    [true, killedDuring('card')],
    [false, killedDuring('decline')],
    [true, killed('answering')],
    [true, killed('storing')],
    [true, killed('stored')],
    [true, answered('card', 'jammed')],
    [true, answered('cash', 'brief')],
    [true, connectionReset],
    [true, forgotten('card', 0)],
    [false, forgotten('decline', -1)],
  ];
}

describe.each(['https', 'intents'] as const)('over %s', (transport) => {
  /** The driver is chosen once in a run of the application. */
  async function start(): Promise<Rig> {
    // Drops the modules loaded so far, so that the dynamic import below evaluates the rig anew for
    // this transport. The import of the rig at the top is type-only and vanishes at run time.
    vi.resetModules();
    navigate.mockClear();
    // Changes the object in place, because the mocks hold a reference to it and would not see a
    // new one.
    Object.assign(shown, { alerts: [], questions: [], yes: true, choice: undefined });
    vi.spyOn(console, 'error').mockImplementation(() => {});
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    return (await import('./paymentRig')).openRig(transport);
  }

  test('after 100 payments with faults and kills, terminal, device and back office agree', {
    timeout: 600_000,
  }, async () => {
    const rig = await start();
    const { paymentTerminal: terminal, backOffice, wholesaler } = rig.server;
    const balance = () =>
      kurus(wholesaler.rows('CARI_HESAPLAR').find((it) => it.cari_kodu === rig.cari_kodu)?.bakiye);
    // The ledger also holds sales that are waiting or voided, hence the filter: 6 is the state of
    // a completed sale here, 11 that of a voided one.
    const completed = () => terminal.ledger().filter(({ StatusId }) => StatusId === 6);
    const before = balance();
    const cases = happenings(rig);
    // With what a payment of the kind adds to the customer's debt.
    const kinds = [
      [rig.newSale, 1],
      [rig.newCollection, -1],
      [rig.newCollectedSale, 0],
    ] as const;
    let owed = 0;

    for (let n = 0; n < 100; n++) {
      // The case moves on after three payments and the kind with each one, so every case meets all
      // three kinds. With 22 cases a round takes 66 payments; the other 34 start a second round,
      // and n = 99 gives 33 % 22 = 11, killed('asking').
      const [pays, happen] = cases[Math.floor(n / 3) % cases.length] ?? [];
      const [make, owes] = kinds[n % 3] ?? [];
      const count = completed().length;
      // Gives each payment its own amount, from 1.01 at n = 0 to 7.94 at n = 99, so that one
      // collection booked in place of another shows in the totals.
      keyed.amount = (101 + n * 7) / 100;
      terminal.hesitate();
      if (make) await happen?.(await make(40 + n * 5));
      // Exactly one more completed sale if the customer has paid, otherwise none. A double or a
      // lost charge is thus found at the payment where it happens, whose number is in the message.
      expect(completed().length, `payment ${n}`).toBe(count + Number(pays));
      // The amount is read from the terminal, since that is what the customer was charged. A sale
      // at 360 adds 36000, a collection of 1.08 takes off 108, and a sale with collection leaves
      // the debt as it was.
      if (pays) owed += Number(owes) * kurus(completed().at(-1)?.TotalPrice);
    }

    const ledger = completed().map(({ OrderNo, TotalPrice }) => [OrderNo, kurus(TotalPrice)]);
    const stored = await rig.db.rows<{ uuid: string; total: string }>(
      'SELECT evrakUUID AS uuid, ozelAlan1 AS total FROM doc2 ORDER BY id',
    );
    // Compared without sorting: documents must be stored in the order of the terminal's completed
    // sales, including those that a restart has recovered.
    expect(stored.map(({ uuid, total }) => [uuid, kurus(total)])).toEqual(ledger);
    const onDevice = await rig.db.row<{ bakiye: number }>(
      'SELECT bakiye FROM CARI_HESAPLAR WHERE cari_kodu = ?',
      [rig.cari_kodu],
    );
    // The device must show the new debt before anything is uploaded; the back office is compared
    // after the upload.
    expect(kurus(onDevice?.bakiye) - before).toBe(owed);

    await rig.uploadAll();
    const booked = backOffice.received().filter(({ sameNumber }) => !sameNumber);
    // The order of arrival is not part of this check, so both sides are sorted.
    expect(booked.map(({ uuid }) => uuid).sort()).toEqual(ledger.map(([uuid]) => uuid).sort());
    expect(balance() - before).toBe(owed);
    const { faturalar = [], tahsilat_kontrol_uuid } = (await rig.waiting()) ?? {};
    // A further account of the same debt: the invoice totals less what has been collected on them.
    expect(sumOf(faturalar, (it) => kurus(it.fatura_toplam - it.odeme_toplam))).toBe(owed);
    expect(tahsilat_kontrol_uuid).toBe('');
  });

  test('a sale whose payment is open is not stored another way, and gets what the terminal took', async () => {
    const rig = await start();
    const terminal = rig.server.paymentTerminal;
    const tap = await rig.newCollectedSale(100);
    const first = tap();
    await until(terminal.isWaiting);
    rig.timeOut();
    expect(await first).toEqual(OPEN);
    // Nor when the cashier leaves the editor and saves.
    for (const entries of [[], [cash(360)]]) expect(await tap.byHand(...entries)).toEqual(OPEN);

    terminal.tender('card');
    // The repeated tap must fetch the result of the first one: the amount and the invoice number
    // come from the terminal's record, and the ledger still holds a single sale.
    const saved = await tap();
    const [paid] = terminal.ledger();
    const islem_listesi = [
      { cinsi: 19, meblag: paid?.TotalPrice, kasa: expect.stringMatching(/./) },
    ];
    expect(saved).toMatchObject({
      draft: {
        evrak: { islem_listesi, seri_no: 'FAT', belge_no: paid?.FinancialDocuments[0]?.InvoiceNo },
      },
    });
    expect(terminal.ledger()).toHaveLength(1);
  });

  test.each(['card', 'decline'] as const)(
    'what is scanned while a payment has no outcome is in this sale or in the next (%s)',
    async (means) => {
      const rig = await start();
      const terminal = rig.server.paymentTerminal;
      const tap = await rig.newCollectedSale(100);
      const { document } = tap;
      const first = tap();
      await until(terminal.isWaiting);
      rig.timeOut();
      expect(await first).toEqual(OPEN);
      // While the outcome is open the scan changes nothing: the line keeps its quantity of 3, and
      // an alert tells the reason.
      await rig.scan(document);
      expect(shown.alerts.at(-1)).toContain('henüz belli değil');
      expect(document.draft.stok_listesi).toMatchObject([{ miktar: 3 }]);

      terminal.tender(means);
      // This scan also settles the payment. After a decline the sale goes on and gets a second
      // line; after a card it is stored at 360, and the scanned item opens the next sale of the
      // same customer with quantity 1.
      await rig.scan(document);
      const stored = await rig.db.rows('SELECT ozelAlan1 AS total FROM doc2');
      if (means === 'decline') {
        expect(stored).toEqual([]);
        expect(document.draft.stok_listesi).toHaveLength(2);
      } else {
        expect(stored).toEqual([{ total: '360' }]);
        expect(rig.openDocument()).toMatchObject({
          draft: { evrak: { cari_kodu: rig.cari_kodu, stok_listesi: [{ miktar: 1 }] } },
        });
      }
    },
  );

  test('the terminal takes the whole sale, and what was taken by hand goes back or stays', async () => {
    const rig = await start();
    rig.layOver({ yetki_ts_odeme_araci_secim: 1 });
    const { document } = await rig.newCollectedSale(100);
    // 20 of the 360 have already been taken in cash, yet the terminal charges the full 360 and not
    // 340. The cashier is therefore asked about giving the 20 back, and a no leaves the terminal
    // unused and the 20 in place.
    document.draft.islem_listesi.push(cash(20));
    shown.yes = false;
    await rig.collect(document);
    expect(shown.questions).toEqual([expect.stringMatching(/360,00 TL.* 20,00 TL .*geri/)]);
    expect(rig.server.paymentTerminal.ledger()).toEqual([]);
    expect(document.draft.paid).toBe(20);

    shown.yes = true;
    rig.server.paymentTerminal.tender('card');
    await rig.collect(document);
    expect(rig.server.paymentTerminal.ledger()).toMatchObject([{ TotalPrice: 360 }]);
    const [stored] = await rig.db.rows<{ evrakDetay: string }>('SELECT evrakDetay FROM doc2');
    // toMatchObject also compares the length of arrays, so this shows that the 20 in cash are gone
    // from the stored sale.
    expect(JSON.parse(stored?.evrakDetay ?? '{}').satis.islem_listesi).toMatchObject([
      { meblag: 360 },
    ]);
  });

  test.each([300, 361])(
    'a sale that the terminal has completed at %d is booked so, and told',
    async (sold) => {
      const rig = await start();
      const terminal = rig.server.paymentTerminal;
      const paying = (await rig.newCollectedSale(100))();
      await until(terminal.isWaiting);
      // Changes the waiting sale in the terminal's ledger, so that it completes at another total
      // than was asked. The document keeps its total of 360: a sale at 300 leaves 60 unpaid, one
      // at 361 leaves -1, and the difference is told once.
      Object.assign(terminal.ledger()[0] ?? {}, { TotalPrice: sold });
      terminal.tender('card');
      const evrak = { islem_listesi: [{ meblag: sold }] };
      expect(await paying).toMatchObject({
        id: 1,
        draft: { total: 360, unpaid: 360 - sold, evrak },
      });
      expect(shown.alerts).toEqual([
        expect.stringContaining(`${sold},00 TL, istenen ise 360,00 TL`),
      ]);
    },
  );

  test('what a sale was paid with is booked however the terminal reports it, and a gap is told', async () => {
    const rig = await start();
    // The first four are cash reported in different ways, without figures, with zeros, or with 400
    // given for 360; 360 is booked each time and no alert is raised. For the voucher nothing is
    // booked, which leaves 360 unpaid and causes the single alert expected at the end.
    for (const [tender, booked, mishap] of [
      [{ CashPayment: {} }, 360],
      [{ CashPayment: { GivenAmount: 0, ChangeAmount: 0 } }, 360],
      [{ CashPayment: { GivenAmount: 400 } }, 360],
      ['cash', 360, 'given'],
      ['voucher', 0],
    ] as const) {
      rig.server.paymentTerminal.tender(tender, mishap);
      const draft = { total: 360, unpaid: 360 - booked };
      expect(await (await rig.newCollectedSale(100))()).toMatchObject({ draft });
    }
    expect(shown.alerts).toEqual([expect.stringMatching(/360,00 TL.* 0,00 TL/)]);
  });

  test('a sale that is paid and lacks its document is finished on the terminal', async () => {
    const rig = await start();
    const terminal = rig.server.paymentTerminal;
    const tap = await rig.newCollectedSale(100);
    terminal.tender('undocumented');
    const finishThere = { refused: expect.stringMatching(/orada tamamlayınız ya da iptal ediniz/) };
    // The customer has paid but there is no document, so a repeated tap may neither store the sale
    // nor begin another. Setting StatusId to 6 plays the cashier who completes it on the terminal,
    // after which the tap stores it.
    expect(await tap()).toEqual(finishThere);
    expect(await tap()).toEqual(finishThere);
    Object.assign(terminal.ledger()[0] ?? {}, { StatusId: 6 });
    expect(await tap()).toMatchObject(STORED);
    expect(terminal.ledger()).toHaveLength(1);
  });

  test.each([
    [0, 1],
    [1, 0],
  ])(
    'a payment settled %i days later counts for the visit on which it was made',
    async (days, stamped) => {
      const rig = await start();
      const visits = await rig.db.rows<{ id: number }>('SELECT id FROM ROTA_TANIMLARI LIMIT 2');
      const [during, later] = visits.map(({ id }) => ({
        id,
        cari_kodu: rig.cari_kodu,
        adres_no: 1,
        cari_adres_id: 1,
      }));
      rig.setZiyaret(during);
      // Just Date is faked, so the polling in until() keeps running. With days = 1 the payment
      // begins 86,400,000 ms earlier, and real time returns before the time-out, so the settlement
      // falls on today.
      vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - days * 86_400_000 });
      const first = (await rig.newSale(100))();
      await until(rig.server.paymentTerminal.isWaiting);
      vi.useRealTimers();
      rig.timeOut();
      expect(await first).toEqual(OPEN);
      rig.setZiyaret(later);
      rig.server.paymentTerminal.tender('card');
      await rig.restart();
      // Finds the visits stamped with today's date. A payment of the same day stamps the first
      // visit, although the later one is current when it is settled; a payment of the day before
      // gives neither visit today's date.
      const done = "SELECT id FROM ROTA_TANIMLARI WHERE son_islem_tarih = date('now', 'localtime')";
      expect(await rig.db.rows(done)).toEqual(visits.slice(0, stamped));
    },
  );

  test('a customer whose sale may be paid is not charged by another kind without a question', async () => {
    const rig = await start();
    const terminal = rig.server.paymentTerminal;
    terminal.tender('card');
    await (await rig.newSale(100))();
    // This sale is left open and then paid without the application hearing of it. A collection
    // from the same customer must ask first: a no adds no third sale to the ledger, a yes lets it
    // go ahead.
    const first = (await rig.newCollectedSale(100))();
    await until(terminal.isWaiting);
    rig.timeOut();
    expect(await first).toEqual(OPEN);
    terminal.tender('card');

    keyed.amount = 50;
    shown.yes = false;
    expect(await (await rig.newCollection())()).toEqual({ refused: '' });
    expect(shown.questions.at(-1)).toContain("PavoPay'de ödenmiş");
    expect(terminal.ledger()).toHaveLength(2);
    shown.yes = true;
    terminal.tender('cash');
    expect(await (await rig.newCollection())()).toMatchObject(STORED);
  });

  test('a payment without an answer keeps nobody but its customer waiting, and is booked as his', async () => {
    const rig = await start();
    const terminal = rig.server.paymentTerminal;
    keyed.amount = 50;
    const owe = async () => {
      terminal.tender('card');
      await (await rig.newSale(100))();
    };
    await owe();
    const first = (await rig.newCollection())();
    await until(terminal.isWaiting);
    rig.timeOut();
    expect(await first).toEqual(OPEN);
    // The user would rather take it by hand.
    rig.layOver({ yetki_tahsilat_odeme_araci_secim: 0 });
    // Collecting by hand from the same customer could take the 50 twice, hence the question. After
    // turnToAnother() none follows, because the open payment concerns its own customer.
    shown.yes = false;
    expect(await (await rig.newCollection())()).toEqual({ refused: '' });
    expect(shown.questions).toEqual([expect.stringContaining('ödeme alınmış olabilir')]);
    rig.turnToAnother();
    expect(await (await rig.newCollection())()).toHaveProperty('document');
    rig.layOver({ yetki_tahsilat_odeme_araci_secim: 1 });

    // Decides the open payment of 50. owe() then gives the other customer a debt, from which 60
    // are collected; the 50 must still be booked under the first customer's code and be told in an
    // alert.
    terminal.tender('cash');
    await owe();
    terminal.tender('cash');
    keyed.amount = 60;
    expect(await (await rig.newCollection())()).toMatchObject({ draft: { total: 60 } });
    expect(shown.alerts).toEqual([expect.stringContaining('50,00 TL')]);
    const of =
      'SELECT ozelAlan1 AS total FROM doc2 WHERE evrakCariKodu = ? ORDER BY id DESC LIMIT 1';
    expect(await rig.db.row(of, [rig.cari_kodu])).toEqual({ total: '50' });
  });

  test('a sale that is begun after an interrupted one waits until its user knows of that, which is sent', async () => {
    const rig = await start();
    const terminal = rig.server.paymentTerminal;
    rig.layOver({ evrak_kaydet_ve_gonder: 1 });
    const first = (await rig.newSale(100))();
    await until(terminal.isWaiting);
    rig.timeOut();
    expect(await first).toEqual(OPEN);
    terminal.tender('card');
    const second = await rig.newSale(100);
    // The new sale is held back although the terminal is free, until its user has been told of the
    // earlier one. That earlier sale then reaches the back office without a further step, and the
    // final count of 2 shows that the held-back attempt charged nothing.
    expect(await second()).toEqual({ refused: expect.stringContaining('henüz kaydedilmedi') });
    await until(() => rig.server.backOffice.received().length === 1);
    terminal.tender('card');
    expect(await second()).toMatchObject(STORED);
    expect(terminal.ledger()).toHaveLength(2);
  });

  test('what a new customer owes is collected from him, not from another of his id or code', async () => {
    const rig = await start();
    const { paymentTerminal, backOffice } = rig.server;
    await rig.addCustomer('D1_AYSE');
    const nothing = { refused: expect.stringContaining('Fatura Bulunamadı') };
    expect(await (await rig.newCollection())()).toEqual(nothing);
    paymentTerminal.tender('card');
    expect(await (await rig.newSale(100))()).toMatchObject(STORED);
    await rig.uploadAll();
    await rig.download();
    expect((await rig.waiting())?.faturalar).toHaveLength(1);

    // The office and the device each create a customer under the same code, with no download in
    // between. The sale must end under the code with the suffix -2, so that it is not booked to
    // the office's customer.
    backOffice.change({ change: 'newCustomer', cari_kodu: 'D1_ALI', cari_adi: 'BAŞKASI' });
    await rig.addCustomer('D1_ALI');
    paymentTerminal.tender('card');
    const his = { draft: { evrak: { cari_kodu: 'D1_ALI-2' } } };
    expect(await (await rig.newSale(100))()).toMatchObject(his);
    expect(paymentTerminal.ledger()).toHaveLength(2);
  });

  test('a sale goes to its customer, though another gets his code while he pays', async () => {
    const rig = await start();
    const { paymentTerminal, backOffice } = rig.server;
    const { cari_kodu } = rig;
    const tap = (await rig.newSale(100))();
    await until(paymentTerminal.isWaiting);
    // During the payment the customer gets a new code and his old one goes to somebody else. The
    // stored sale must follow him to 'YENI'; the code known at the start would now name the wrong
    // customer.
    backOffice.change({ change: 'recode', table: 'CARI_HESAPLAR', from: cari_kodu, to: 'YENI' });
    backOffice.change({ change: 'newCustomer', cari_kodu, cari_adi: 'BAŞKASI' });
    await rig.download();
    paymentTerminal.tender('card');
    expect(await tap).toMatchObject({ draft: { evrak: { cari_kodu: 'YENI' } } });
    expect(await rig.db.rows('SELECT evrakCariKodu FROM doc2')).toEqual([
      { evrakCariKodu: 'YENI' },
    ]);
  });

  test('return lines stay off the terminal’s invoice, and the customer is asked for the rest only', async () => {
    const rig = await start();
    rig.server.paymentTerminal.tender('card');
    // The goods sold come to 360 and the returned ones to 60. The terminal invoices the 360, while
    // the document and the amount still to be collected stand at 300.
    expect(await (await rig.newSale(100, 50))()).toMatchObject({ draft: { total: 300 } });
    expect(rig.server.paymentTerminal.ledger()).toMatchObject([{ TotalPrice: 360 }]);
    expect((await rig.waiting())?.faturalar).toMatchObject([{ fatura_toplam: 300 }]);
  });

  test('a suspended invoice that is recovered under another number is suspended under that one', async () => {
    const rig = await start();
    const terminal = rig.server.paymentTerminal;
    await rig.db.run('UPDATE CARI_HESAPLAR SET risklimiti = 1');
    rig.layOver({ yetki_risklimiti: 1 });
    const first = (await rig.newSale(100))();
    await until(terminal.isWaiting);
    rig.timeOut();
    expect(await first).toEqual(OPEN);
    // With the limit lifted, another sale is saved by hand while the first is open. The first is
    // then recovered as the second document, and the suspended entry must carry the number under
    // which it was really stored.
    rig.layOver({ yetki_risklimiti: 0 });
    await (await rig.newCollectedSale(100)).byHand(cash(360));

    terminal.tender('card');
    await rig.restart();
    const [, recovered] = await rig.db.rows<{ sira: unknown }>(
      'SELECT evrakSira1 AS sira FROM doc2',
    );
    // The fallback -1 makes the check fail when no second document exists, since a missing
    // suspended entry gives NaN on the other side.
    expect(Number(rig.askida_fatura_getir()?.sira_no)).toBe(Number(recovered?.sira ?? -1));
  });

  test('scripts log in, look up, take an advance and a card payment; no secret is logged', async () => {
    const { scripts, server, db, enterCollection } = await start();
    const { pavopayDriver: driver } = scripts;
    const terminal = server.paymentTerminal;
    const { UserName: pavo_username, Password: pavo_password, Pin: pavo_pin } = TERMINAL_LOGIN;
    await enterCollection();
    expect(await scripts.createPavoCurrentSaleDoc(100)).toMatchObject({
      success: true,
      data: { Sale: { TotalAmount: 100 } },
    });
    // In floating point 0.1 + 0.2 is 0.30000000000000004, while the table below expects a
    // TotalPrice of exactly 0.3, so the sum has to be rounded on its way.
    const advance = await scripts.createPavoAdvanceSaleDoc([
      { odhrk_tip: 0, meblag: 0.1 },
      { odhrk_tip: 19, meblag: 0.2 },
    ]);
    const byCard = () => driver.StartSaleFor509(scripts.PavoPayIntent.TEST_SALE);
    // The calls that use this expectation succeed over https and return status false over intents.
    const overNetwork = { status: transport === 'https' };

    for (const [tender, run, result] of [
      ['card', () => driver.Login({ pavo_username, pavo_password }), { status: true }],
      ['card', () => driver.LoginWithPin({ pavo_username, pavo_pin }), { status: true }],
      ['card', () => driver.LoginWithPin({ pavo_username, pavo_pin: '1' }), { status: false }],
      ['card', () => driver.CheckTurmob('12345678901'), { data: { Tckn: '12345678901' } }],
      ['card', driver.PaymentMediators, { data: { length: 4 } }],
      ['card', driver.GetDeviceInfo, overNetwork],
      ['card', () => driver.PrintOut('UEVO'), overNetwork],
      ['card', () => driver._ajaxCall('/GetDeviceInfo'), overNetwork],
      [
        'card',
        () => driver._ajaxCallWithTimeoutCore('/GetDeviceInfo', {}, 1000),
        { status: false },
      ],
      [
        'cash',
        () => driver.AdvanceSale(advance.data ?? { Sale: {} }),
        { data: { TotalPrice: 0.3 } },
      ],
      ['card', byCard, { data: { Data: { Amount: 10 } } }],
      ['decline', byCard, { error_message: 'Kart okunamadı.' }],
    ] as const) {
      terminal.tender(tender);
      expect(await run(), String(run)).toMatchObject(result);
    }
    const log = JSON.stringify(await db.rows('SELECT log_detay FROM LOG'));
    // Of these values just the user name may be found in the log. Since it must be found, an empty
    // log would fail as well.
    expect(
      [pavo_username, pavo_password, pavo_pin, 'UEVO'].filter((it) => log.includes(it)),
    ).toEqual([pavo_username]);
  });

  test.runIf(transport === 'https')('a payment that waits can be aborted', async () => {
    const rig = await start();
    const paying = (await rig.newSale(100))();
    await until(rig.server.paymentTerminal.isWaiting);
    // Aborting gives a definite refusal and not an open payment, so nothing is left to settle.
    await rig.scripts.pavopayDriver.Abort();
    expect(await paying).toEqual({ refused: 'Satıştan vazgeçildi' });
  });

  test('of a payment that the terminal never heard of nobody is asked while it knows the one before', async () => {
    const rig = await start();
    rig.server.paymentTerminal.tender('card');
    await (await rig.newSale(100))();
    rig.killAt('asking');
    await (await rig.newSale(200))().catch(() => {});
    // Choice 0 would declare the payment made and so add a second document. The single document
    // and the alert show that this answer was not used: the terminal still knows the earlier sale,
    // which is enough to tell that this one did not arrive.
    shown.choice = 0;
    await rig.restart();
    expect(shown.alerts).toEqual([expect.stringContaining('ödeme alınmamış')]);
    expect(await rig.db.rows('SELECT id FROM doc2')).toHaveLength(1);
  });

  test("of the day's first payment, which the terminal may soon have forgotten, a person is asked", async () => {
    const rig = await start();
    const terminal = rig.server.paymentTerminal;
    const first = (await rig.newSale(100))();
    await until(terminal.isWaiting);
    terminal.tender('card', 'silence');
    // The card is taken, but there is no earlier sale by which the terminal could show that it
    // still remembers the day. Its silence about this payment proves nothing, so the person's
    // choice 0 decides and the sale is stored.
    terminal.closeDay();
    rig.timeOut();
    expect(await first).toEqual(OPEN);
    shown.choice = 0;
    await rig.restart();
    expect(await rig.db.rows('SELECT id FROM doc2')).toHaveLength(1);
  });

  test("the day's first payment is refused before it begins: nobody is asked about it", async () => {
    const rig = await start();
    const tap = await rig.newSale(100);
    Object.assign(tap.document.draft.stok_listesi[0] ?? {}, { stok_adi: '' });
    expect(await tap()).toEqual({ refused: expect.stringContaining('Geçersiz istek') });
    // No row may remain here, because a recorded payment would be taken up again at the next
    // restart.
    expect(await rig.db.rows('SELECT uuid FROM terminal_odemeleri')).toEqual([]);
  });

  test('what was paid and can not be booked yet is told as paid', async () => {
    const rig = await start();
    const terminal = rig.server.paymentTerminal;
    terminal.tender('card');
    rig.killAt('storing');
    // The money is taken although storing was interrupted. The tap must answer with a refusal that
    // says so, or the cashier might charge a second time; the restart afterwards completes the
    // sale.
    expect(await (await rig.newSale(100))()).toEqual({
      refused: expect.stringMatching(/PavoPay'de alındı, .* ikinci kez ödeme alınmaz/),
    });
    await rig.restart();
    keyed.amount = 50;
    // A collection whose means of payment is not reported is refused, whereas a sale with the same
    // tender is stored with its amount left unpaid.
    terminal.tender('voucher');
    const untold = { refused: expect.stringContaining('neyle alındığını bildirmedi') };
    expect(await (await rig.newCollection())()).toEqual(untold);
  });

  test.each([
    [0, 1],
    [-1, 0],
  ])(
    'who has its slip settles the payment of a terminal that is gone (%i)',
    async (choice, documents) => {
      const rig = await start();
      const first = (await rig.newSale(100))();
      await until(rig.server.paymentTerminal.isWaiting);
      rig.timeOut();
      expect(await first).toEqual(OPEN);
      // The terminal that was asked can no longer answer, so the person's choice decides: 0 stores
      // the sale and -1 drops it. The second restart checks that the matter is closed and nothing
      // is told again.
      rig.exchangeTerminal('PAV-NEW');
      shown.choice = choice;
      await rig.restart();
      expect(await rig.db.rows('SELECT id FROM doc2')).toHaveLength(documents);
      shown.alerts = [];
      await rig.restart();
      expect(shown.alerts).toEqual([]);
    },
  );

  test('a sale with collection that was told by mistake can be taken back, one that was made can not', async () => {
    const rig = await start();
    const terminal = rig.server.paymentTerminal;
    terminal.tender('card');
    await (await rig.newCollectedSale(100))();
    rig.killAt('asking');
    await (await rig.newCollectedSale(200))().catch(() => {});
    rig.exchangeTerminal('PAV-NEW');
    // The second sale was stopped at 'asking', and this answer books it on a person's word alone.
    // That is why it can be removed, while the first, which the terminal completed, can not.
    shown.choice = 0;
    await rig.restart();
    expect(await rig.removable()).toEqual([false, true]);
    shown.yes = 'Fişi yoksa';
    expect(await rig.deleteCollectedSale(2)).toBeUndefined();
    expect(await rig.removable()).toEqual([false]);
    expect(await rig.db.rows('SELECT * FROM terminal_bildirimleri')).toEqual([]);
  });

  test('a void is finished before the delete, and the back office learns of it however late', async () => {
    const rig = await start();
    const { paymentTerminal: terminal, backOffice } = rig.server;
    const locks = async () =>
      (await rig.db.rows<{ lckFlg: number }>('SELECT lckFlg FROM doc2')).map((row) => row.lckFlg);
    keyed.amount = 50;
    for (const make of [() => rig.newSale(100), rig.newCollection]) {
      terminal.tender('card');
      await (await make())();
    }
    await rig.waiting();
    // Without its mark, another device has collected it.
    for (const lckFlg of [0, LCK_FLG.PAVO_PAYMENT_LCK]) {
      await rig.db.run('UPDATE doc2 SET lckFlg = ? WHERE id = 1', [lckFlg]);
      expect(await rig.deleteSale(1)).toEqual({ refused: 'Tahsilatı Alınmış Fatura Silinemez!' });
    }

    /** The terminal voids it, and is out of reach before anybody hears of that. */
    async function voidUnheard(n: number, remove: () => ReturnType<Rig['deleteSale']>) {
      // n is a position in the ledger, counted from 0, while documents are numbered from 1. The
      // connection is cut once the sale has state 11 and before the removal has its answer, so the
      // void is done but the document must stay for now.
      terminal.tender('card', 'silence');
      const removing = remove();
      await until(() => terminal.ledger()[n]?.StatusId === 11);
      rig.cutOff(true);
      expect((await removing)?.refused).toContain('sunucuya gönderilmez');
      rig.cutOff(false);
    }
    // The collection goes first, because an invoice that has been collected can not be deleted, as
    // the loop above shows.
    await voidUnheard(1, () => rig.deleteCollection(2));
    expect(await locks()).toEqual([4, 2]);
    // The message that tells the office of the void is lost, yet the delete succeeds and the
    // collected amount must later be back at 0.
    backOffice.misbehave([{ method: 'pelmor_pavopay_fatura_tahsilat_ekle', kind: 'drop' }]);
    expect(await rig.deleteCollection(2)).toBeUndefined();
    expect((await rig.waiting())?.faturalar).toMatchObject([{ odeme_toplam: 0 }]);

    await voidUnheard(0, () => rig.deleteSale(1));
    // This time the restart finishes the void, without another call of deleteSale().
    await rig.restart();
    expect(shown.alerts.at(-1)).toContain('tamamlandı ve evrak silindi');
    expect((await rig.waiting())?.faturalar).toEqual([]);
    expect(terminal.ledger().map(({ StatusId }) => StatusId)).toEqual([11, 11]);
    expect(await locks()).toEqual([]);
  });

  test('a void that was done is one, whatever the terminal answers', async () => {
    const rig = await start();
    const terminal = rig.server.paymentTerminal;
    const sell = async () => {
      terminal.tender('card');
      return ((await (await rig.newSale(100))()) as SavedDocument).id;
    };
    const jammed = await sell();
    // Here and with the reset connection below, the void happens while the exchange with the
    // terminal is disturbed. The delete must still count as done, and the states of 11 at the end
    // confirm that both sales were voided.
    terminal.tender('card', 'jammed');
    expect(await rig.deleteSale(jammed)).toBeUndefined();

    const repeated = await sell();
    rig.resetConnection();
    expect(await rig.deleteSale(repeated)).toBeUndefined();
    expect(terminal.ledger().map(({ StatusId }) => StatusId)).toEqual([11, 11]);
  });

  test.runIf(transport === 'https')(
    'a failed pairing tells the reason of the terminal',
    async () => {
      const rig = await start();
      rig.server.paymentTerminal.setClock(false);
      expect(await (await rig.newSale(100))()).toEqual({
        refused: expect.stringContaining('zaman uyuşmazlığı'),
      });
    },
  );

  test('an invoice that was voided at the terminal goes, though another device has collected it', async () => {
    const rig = await start();
    const terminal = rig.server.paymentTerminal;
    keyed.amount = 50;
    for (const make of [() => rig.newSale(100), rig.newCollection]) {
      terminal.tender('card');
      await (await make())();
    }
    await rig.waiting();
    const begun = 'UPDATE doc2 SET lckFlg = ? WHERE id = 1';
    // Marks the void as begun, as an interrupted delete would leave it. The terminal still has the
    // sale as completed and a collection exists, so the delete is refused and the mark is taken
    // off again.
    await rig.db.run(begun, [LCK_FLG.PAVO_CANCEL_SALE_LCK]);
    expect(await rig.deleteSale(1)).toEqual({ refused: 'Tahsilatı Alınmış Fatura Silinemez!' });
    expect(await rig.db.row('SELECT lckFlg FROM doc2 WHERE id = 1')).toEqual({ lckFlg: 0 });

    await rig.db.run(begun, [LCK_FLG.PAVO_CANCEL_SALE_LCK]);
    // Now the terminal itself has the sale as voided, so the invoice may go in spite of its
    // collection.
    Object.assign(terminal.ledger()[0] ?? {}, { StatusId: 11 });
    expect(await rig.deleteSale(1)).toBeUndefined();
  });

  test('a voided sale that a restore brings back goes again, whichever terminal is there', async () => {
    const rig = await start();
    rig.server.paymentTerminal.tender('card');
    await (await rig.newSale(100))();
    // The copy is made while the sale stands and is written back after the delete, as a restore
    // would do. With the mark of a begun void the restart must remove it again, even though
    // another terminal is connected by then.
    await rig.db.run('CREATE TEMP TABLE backup AS SELECT * FROM doc2');
    expect(await rig.deleteSale(1)).toBeUndefined();
    await rig.db.run('INSERT INTO doc2 SELECT * FROM backup');
    await rig.db.run('UPDATE doc2 SET lckFlg = ?', [LCK_FLG.PAVO_CANCEL_SALE_LCK]);
    rig.exchangeTerminal('PAV-NEW');
    await rig.restart();
    expect(await rig.db.rows('SELECT id FROM doc2')).toEqual([]);
  });

  test('a void names the sale, not the place that another customer’s has on an exchanged terminal', async () => {
    const rig = await start();
    const terminal = rig.server.paymentTerminal;
    const sell = async () => {
      terminal.tender('card');
      await (await rig.newSale(100))();
    };
    await sell();
    // The office has not named the new one yet.
    terminal.reset();
    await sell();
    // Since the reset the terminal no longer knows the first sale. The delete must be refused and
    // may not void the later sale that is in the ledger now.
    expect(await rig.deleteSale(1)).toEqual({ refused: 'Satış bulunamadı.' });
    rig.exchangeTerminal('PAV-NEW');
    await sell();
    shown.yes = false;
    expect((await rig.deleteSale(1))?.refused).toContain(
      `${SERIAL_NUMBER} numaralı PavoPay'de yapıldı`,
    );
    // It may never come back: who has the slip of the void has the last word.
    shown.yes = 'iptal fişini gördüyseniz';
    expect(await rig.deleteSale(1)).toBeUndefined();
    // The entry with Id 1 is a later sale. Deleting document 1 on a person's word must leave it
    // completed.
    expect(terminal.ledger()).toMatchObject([{ Id: 1, StatusId: 6 }]);
  });

  test.each([
    [true, [], 11],
    [false, [{ lckFlg: 0 }], 6],
  ])(
    'a void that never reached the terminal is repeated or given up (%s)',
    async (yes, rows, state) => {
      const rig = await start();
      const terminal = rig.server.paymentTerminal;
      terminal.tender('card');
      await (await rig.newSale(100))();
      // Sets the mark by hand while the terminal has the sale as completed, which is the state
      // after a void that did not get through.
      await rig.db.run('UPDATE doc2 SET lckFlg = ?', [LCK_FLG.PAVO_CANCEL_SALE_LCK]);
      rig.exchangeTerminal('PAV-NEW');
      shown.yes = false;
      await rig.restart();
      expect(shown.questions.at(-1)).toContain(`yalnız ${SERIAL_NUMBER} numaralı PavoPay'den`);

      // Back at the terminal that made the sale, the void can be decided: yes voids it (11) and
      // removes the document, no clears the mark and leaves the sale at 6. The no given at the
      // other terminal must not have settled this already.
      rig.exchangeTerminal(SERIAL_NUMBER);
      shown.yes = yes;
      await rig.restart();
      expect(shown.questions.at(-1)).toContain('Şimdi iptal edilsin mi?');
      expect(await rig.db.rows('SELECT lckFlg FROM doc2')).toEqual(rows);
      expect(terminal.ledger()).toMatchObject([{ StatusId: state }]);
    },
  );

  test.each([
    ['it was voided', 'Silinsin mi?', undefined, []],
    ['it stands', 'Gönderilsin mi?', { refused: 'Satış bulunamadı.' }, [{ lckFlg: 0 }]],
  ])(
    'what becomes of a begun void that the terminal has forgotten, a person says: %s',
    async (_, question, answer, rows) => {
      const rig = await start();
      const terminal = rig.server.paymentTerminal;
      terminal.tender('card');
      await (await rig.newSale(100))();
      await rig.db.run('UPDATE doc2 SET lckFlg = ?', [LCK_FLG.PAVO_CANCEL_SALE_LCK]);
      terminal.reset();
      // With the questions declined the void stays undecided and the delete refused. Agreeing to
      // 'Silinsin mi?' then removes the document, while agreeing to 'Gönderilsin mi?' lets the
      // sale stand and clears its mark.
      shown.yes = false;
      expect((await rig.deleteSale(1))?.refused).toContain('sunucuya gönderilmez');
      shown.yes = question;
      expect(await rig.deleteSale(1)).toEqual(answer);
      expect(await rig.db.rows('SELECT lckFlg FROM doc2')).toEqual(rows);
    },
  );

  // By intents the terminal is this handheld itself.
  test.runIf(transport === 'https')(
    'of a begun void whose terminal has broken a person has the last word',
    async () => {
      const rig = await start();
      rig.server.paymentTerminal.tender('card');
      await (await rig.newSale(100))();
      rig.cutOff(true);
      const remove = async () => (await rig.deleteSale(1))?.refused;
      // Without a mark no void has begun, so an unreachable terminal just leads to a refusal and
      // nobody is asked. With the mark the sale may already be voided, and whoever has seen the
      // slip can decide.
      expect(await remove()).not.toContain('sunucuya gönderilmez');
      expect(shown.questions).toEqual([]);
      await rig.db.run('UPDATE doc2 SET lckFlg = ?', [LCK_FLG.PAVO_CANCEL_SALE_LCK]);
      shown.yes = false;
      expect(await remove()).toContain('sunucuya gönderilmez');
      shown.yes = 'iptal fişini gördüyseniz';
      expect(await remove()).toBeUndefined();
    },
  );

  test('a page that slept over the end of the day asks a person, whose wrong answer can be undone', async () => {
    const rig = await start();
    const terminal = rig.server.paymentTerminal;
    const tap = await rig.newSale(100);
    const paying = tap();
    await until(terminal.isWaiting);
    terminal.tender('card', 'silence');
    terminal.closeDay();
    // Moves just the date on by a day while the tap waits. Real time is restored through
    // onTestFinished, so that a failed expectation does not leave the wrong date to later tests.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 86_400_000 });
    onTestFinished(() => void vi.useRealTimers());
    rig.timeOut();
    expect(await paying).toEqual(OPEN);

    shown.yes = false;
    // Either choice must also be confirmed. With every confirmation declined, both 'paid' and 'not
    // paid' leave the payment open, and each attempt puts one question.
    for (const choice of [0, -1]) {
      shown.choice = choice;
      expect(await tap()).toEqual(OPEN);
    }
    expect(shown.questions).toHaveLength(2);
    shown.choice = 0;
    shown.yes = 'fişini gördünüz mü';
    expect(await tap()).toMatchObject(STORED);
    // After its day was closed the terminal does not find the sale, so the delete fails until the
    // person also agrees to the question with 'Fişi yoksa'.
    expect(await rig.deleteSale(1)).toEqual({ refused: 'Satış bulunamadı.' });
    shown.yes = 'Fişi yoksa';
    expect(await rig.deleteSale(1)).toBeUndefined();
    expect((await rig.waiting())?.faturalar).toEqual([]);
  });

  test('a collection that another device has begun is neither closed nor taken over without a person', async () => {
    const rig = await start();
    const terminal = rig.server.paymentTerminal;
    keyed.amount = 50;
    terminal.tender('card');
    await (await rig.newSale(100))();
    async function begunElsewhere(moment: Moment) {
      terminal.tender('cash');
      rig.killAt(moment);
      await (await rig.newCollection())().catch(() => {});
      // Without its local record the collection looks as if another device had begun it: waiting()
      // still reports its control id, but this device has no payment to take up again.
      await rig.db.run('DELETE FROM terminal_odemeleri');
      await rig.restart();
      return (await rig.waiting())?.tahsilat_kontrol_uuid;
    }
    // In the first round nothing was paid elsewhere, so yes closes that collection and takes a new
    // 50. In the second the terminal already has the 50, and yes books them: the sum goes from 50
    // to 100, not to 150.
    for (const [moment, question, taken] of [
      ['asking', 'Müşteri orada ödeme yapmadıysa', 50],
      ['answering', "Ödemesi bu PavoPay'de alınmış", 100],
    ] as const) {
      const uuid = await begunElsewhere(moment);
      shown.yes = false;
      expect(await (await rig.newCollection())()).toEqual({ refused: '' });
      expect(shown.questions.at(-1)).toContain(question);
      expect((await rig.waiting())?.tahsilat_kontrol_uuid).toBe(uuid);
      shown.yes = true;
      terminal.tender('cash');
      expect(await (await rig.newCollection())()).toMatchObject({ draft: { total: 50 } });
      expect(await rig.waiting()).toMatchObject({
        tahsilat_kontrol_uuid: '',
        faturalar: [{ odeme_toplam: taken }],
      });
    }
  });

  test('a collection begun on a device that is lost is asked about once', async () => {
    const rig = await start();
    keyed.amount = 50;
    rig.server.paymentTerminal.tender('card');
    await (await rig.newSale(100))();
    rig.killAt('asking');
    await (await rig.newCollection())().catch(() => {});
    await rig.db.run('DELETE FROM terminal_odemeleri');
    await rig.restart();
    // From here on the user leaves the amount dialog. The first attempt still closes the begun
    // collection after its question, so the second has nothing left to ask.
    keyed.amount = undefined;
    for (const _ of [1, 2]) expect(await (await rig.newCollection())()).toEqual({ refused: '' });
    expect(shown.questions).toEqual([expect.stringContaining('ödenmemiş olarak kapatılır')]);
    expect(await rig.waiting()).toMatchObject({ faturalar: [{ odeme_toplam: 0 }] });
  });

  test('only the terminal that was asked settles a payment, whoever is signed in', async () => {
    const rig = await start();
    const terminal = rig.server.paymentTerminal;
    const first = (await rig.newSale(100))();
    await until(terminal.isWaiting);
    rig.timeOut();
    expect(await first).toEqual(OPEN);

    const onlyThatOne = `yalnız ${SERIAL_NUMBER} numaralı PavoPay bilir`;
    if (transport === 'https') {
      // The office has not named the new one yet.
      terminal.exchange('PAV-NEW', false);
      await rig.restart();
      // splice(0) returns the alerts and empties the list, so that the next check can not be met
      // by this message.
      expect(shown.alerts.splice(0).at(-1)).toContain(onlyThatOne);
      terminal.exchange(SERIAL_NUMBER);
    }
    rig.exchangeTerminal('PAV-NEW');
    await rig.restart();
    expect(shown.alerts.at(-1)).toContain(onlyThatOne);
    shown.yes = false;
    expect(await (await rig.newSale(100))()).toEqual({ refused: '' });
    expect(shown.questions.at(-1)).toContain('Müşteri orada ödeme yapmadıysa');

    terminal.tender('card');
    rig.exchangeTerminal(SERIAL_NUMBER);
    // The terminal that took the payment is back, but another user is signed in. The restart books
    // the payment all the same, and the alert names the user it belongs to.
    rig.layOver({ kullanici_adi: 'kasa' });
    await rig.restart();
    expect(shown.alerts.at(-1)).toMatch(/^pos kullanıcısının .* tamamlanmış/);
    const stored = await rig.db.rows('SELECT evrakUUID AS OrderNo FROM doc2');
    expect(terminal.ledger()).toMatchObject(stored);
  });

  test('a card is declined: the sale that is then paid on the device keeps what the user typed', async () => {
    const rig = await start();
    const typed = { seri_no: 'ELDEN', sira_no: '77' };
    const tap = await rig.newCollectedSale(100, typed);
    rig.server.paymentTerminal.tender('decline');
    expect(await tap()).toMatchObject({ refused: 'Satıştan vazgeçildi' });
    // The attempt at the terminal must leave no trace in the sale: the typed series and number are
    // kept, and edoc_type is YOK.
    expect(await tap.byHand(cash(360))).toMatchObject({
      draft: { evrak: { ...typed, edoc_type: EDOC_TYPE.YOK } },
    });
  });

  test.runIf(transport === 'intents')('no other app can report a payment as made', async () => {
    const rig = await start();
    const terminal = rig.server.paymentTerminal;
    const action = 'pavopay.intent.action.complete.sale.result';
    const claim = (Data: object) => ({
      action,
      extras: { HasError: false, Data: JSON.stringify(Data) },
    });
    const paying = (await rig.newSale(100))();
    await until(terminal.isWaiting);
    const OrderNo = terminal.ledger()[0]?.OrderNo;
    // This claim has the right order number but comes from another app; the next uses the payment
    // app's name but lacks the order number. Neither may store the sale: the tap ends as open, and
    // after the restart the terminal's own decline leaves no document.
    rig.handheld.sendIntent('com.example', claim({ StatusId: 6, OrderNo, TotalPrice: 360 }));
    // Even in the terminal's name it takes the right number and the right total.
    rig.handheld.sendIntent(PAYMENT_APP.package, claim({ StatusId: 6, TotalPrice: 360 }));
    expect(await paying).toEqual(OPEN);
    terminal.tender('decline');
    await rig.restart();
    expect(await rig.db.rows('SELECT id FROM doc2')).toEqual([]);
  });
});
