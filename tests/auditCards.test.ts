/*
 * Drives two devices and one test office through seeded random steps, comparing them after each
 * step and in full at the end. Each card gets a unique mark in a field that no step changes
 * afterwards, so it can be recognised when its code has moved to another card. A sale carries the
 * marks its user saw, and check looks up whose codes the office booked it under. Steps note in
 * module-level variables what was replaced, what was sent in doubt and who held which code; check
 * and the closing step read these, so each round resets them first.
 */
import { expect, test, vi } from 'vitest';
import { openTestOffice } from '../peers/backOffice/testOffice';
import { glbPelmorUser } from '../src/domain/user';
import type { Holder, SeenCustomer, Sold } from './audit/cardHolder';
import { withHalfBad } from './audit/trouble';
import { rounds, type Step, type Walker, walk } from './audit/walk';

/*
 * Two devices and the office add, change, rename and delete the same cards, with lost replies between. Whatever
 * is sold reaches the customer, the address and the item that were seen, and in the end all three agree.
 */

const STEPS = 40;

// Vitest hoists these calls above the imports, so the modules under test load with the
// replacements. The work given to covered still runs, and its result is passed on.
vi.mock('../src/ui/waiting', () => ({ covered: (work: () => unknown) => work() }));
vi.mock('../src/ui/screen', () => ({ navigate: vi.fn(), goBackTo: vi.fn() }));
vi.mock('../src/ui/announce', () => ({ announce: vi.fn() }));
vi.mock('../src/ui/dialogs', () => ({
  showAlert: async () => {},
  dbErrorHandler: async (error: Error) => console.error(error),
  askConfirm: async () => true,
  ask: async () => 0,
  createWarningVibration: () => {},
}));
vi.mock('../src/platform/tab', () => ({ guardPage: vi.fn(), onHidden: vi.fn() }));
vi.mock('../src/platform/secrets', () => ({ writeSecret: async () => {} }));
vi.mock('../src/platform/files', () => ({ downloadFiles: async () => {} }));

const { office, wholesaler, signIn } = await openTestOffice(5);

const NAMES = ['bir', 'iki'];
/** Names that several cards may have. */
const SHARED = { chain: 'CHAIN', item: 'SOAP' };
/** Few, so that they are often wanted twice. */
const CODES = {
  CARI_HESAPLAR: ["_K'1%", '_K"2 #ı\\/', '07', '7'],
  STOKLAR: ['S*1 [4]-2', 'S?2&lt;#3', '07', '7'],
};
type Table = keyof typeof CODES;
/**
 * The column that carries a card's mark, such as C#12 or I#13. It is filled once, when the card is
 * made, and tells cards apart when code, name and price have changed.
 */
const MARKS = { CARI_HESAPLAR: 'vergi_dairesi', STOKLAR: 'stok_ana_grup_kodu' } as const;
const KEYS = { CARI_HESAPLAR: 'cari_kodu', STOKLAR: 'stok_kodu' } as const;

interface Device extends Holder {
  name: string;
  /** It knows an older owner of a code or an address number. What it sends then, the office can only misunderstand. */
  isBehind: boolean;
}
let devices: Device[] = [];
/**
 * One counter for marks, names and prices, so no two values drawn from it in a round are alike:
 * after C#1 comes N#2, and the next price may be 3.
 */
let last = 0;
/** What somebody has seen and replaced: it must not come back. */
let replaced = new Set<unknown>();
/** Sent without an answer. It goes up again, whatever has come after it. */
let doubtful = '';
/**
 * The last known holder of each code, and of each address number under its customer's code.
 * Entries stay when a card is gone, so that its code is noticed when another card takes it.
 */
let owners = new Map<string, string>();
let checked = 0;

/** The codes of cards that a device delivers without having them. */
let ordered: { code: string; stok_kodu: string }[] = [];

const text = (value: unknown) => String(value ?? '');
/**
 * The # matters: cardsOf tells the test's own cards by it, and upload finds marks by the letter
 * before it and the digits after.
 */
const next = (kind: string) => `${kind}#${++last}`;
/**
 * Rows without # in the mark column are left out, so cards that did not come from this test play
 * no part in the comparisons.
 */
const cardsOf = (table: Table): Record<string, unknown>[] =>
  (wholesaler.rows(table) as Record<string, unknown>[]).filter((row) =>
    String(row[MARKS[table]]).includes('#'),
  );
const allCards = () =>
  (['CARI_HESAPLAR', 'STOKLAR'] as const).flatMap((table) =>
    cardsOf(table).map((row) => ({
      ...{ table, mark: row[MARKS[table]], code: String(row[KEYS[table]]) },
    })),
  );
const at = (table: Table, code: unknown) => cardsOf(table).find((row) => row[KEYS[table]] === code);
const addressRows = (code: unknown) =>
  wholesaler.rows('CARI_HESAP_ADRESLERI').filter(({ cari_kodu }) => cari_kodu === code);

/** Notes a change of what its author sees. */
function write(seen: unknown, kind: string): string {
  replaced.add(seen);
  return next(kind);
}

/**
 * Makes a step of the walk from one that needs a device. The device is drawn first, so it is part
 * of what the seed decides, and its name stands before whatever the step says.
 */
const onDevice =
  (step: (device: Device, walker: Walker) => Promise<unknown>): Step =>
  async (walker) => {
    const device = walker.oneOf(devices);
    await step(device, {
      ...walker,
      say: (text) => walker.say(`${device.name} ${text}`),
    });
  };

/**
 * Only a customer that the device has accepted is told in the log. The mark is unique even where
 * branches share name and tax number, so they can still be told apart.
 */
const addCustomer = onDevice(async (device, { oneOf, below, say }) => {
  const customer = {
    mark: next('C'),
    code: oneOf(CODES.CARI_HESAPLAR),
    cari_adi: next('N'),
    eposta: '',
  };
  // The branches of a chain share its tax number, and may share its name.
  const isBranch = below(2) === 0;
  if (isBranch && below(2) === 0) customer.cari_adi = SHARED.chain;
  if (await device.addCustomer(customer, next('A'), isBranch ? '2222222222' : '')) {
    say(`adds ${customer.mark} as ${customer.code}${isBranch ? ', a branch' : ''}`);
  }
});
const addItem = onDevice(async (device, { oneOf, say }) => {
  const item = { mark: next('I'), code: oneOf(CODES.STOKLAR), stok_adi: next('N'), fiyat: ++last };
  if (await device.addItem(item)) say(`adds ${item.mark} as ${item.code} for ${item.fiyat}`);
});
const addQuickItem = onDevice(async (device, { oneOf, say }) => {
  const item = { mark: next('I'), stok_adi: oneOf([SHARED.item, next('N')]), fiyat: ++last };
  say(`adds ${item.mark} as ${await device.addQuickItem(item)} for ${item.fiyat}`);
});
const addAddress = onDevice(async (device, { oneOf, say }) => {
  // From an empty list oneOf gives undefined, because below(0) is 0 and there is no first member.
  // The guard after it ends the step then, here as in the steps below.
  const customer = oneOf(await device.customers());
  if (!customer) return;
  const mark = next('A');
  await device.addAddress(customer.code, mark);
  say(`adds ${mark} to ${customer.mark} (${customer.code})`);
});
const changeCustomer = onDevice(async (device, { oneOf, say }) => {
  const customer = oneOf(await device.customers());
  if (!customer) return;
  const field = oneOf(['cari_adi', 'eposta'] as const);
  const value = next('N');
  if (!(await device.changeCustomer(customer.code, { [field]: value }))) return;
  // Noted only now that the device has taken the change. After a refusal the old value would
  // rightly remain, and the closing step would complain of it.
  replaced.add(customer[field]);
  say(`makes ${field} of ${customer.mark} (${customer.code}) ${value}`);
});
const changeAddress = onDevice(async (device, { oneOf, below, say }) => {
  const customer = oneOf(await device.customers());
  const address = customer && oneOf(await device.addresses(customer.code));
  if (!address) return;
  if (below(4) === 0) {
    say(`deletes ${address.mark} of ${customer.mark} (${customer.code} ${address.adres_no})`);
    return device.deleteAddress(customer.code, address.mark);
  }
  const adres = write(address.adres, 'N');
  say(`makes ${address.mark} of ${customer.mark} (${customer.code} ${address.adres_no}) ${adres}`);
  return device.changeAddress(customer.code, address.mark, adres);
});
const changeItem = onDevice(async (device, { oneOf, below, say }) => {
  const item = oneOf(await device.items());
  if (!item) return;
  // A price has to be a number, so the text from write loses its #: #57 becomes 57.
  const changes = below(2)
    ? { stok_adi: write(item.stok_adi, 'N') }
    : { fiyat: Number(write(item.fiyat, '').slice(1)) };
  say(`makes ${item.mark} (${item.code}) ${JSON.stringify(changes)}`);
  expect(await device.changeItem(item, changes)).toBe(true);
});

const sell = onDevice(async (device, { oneOf, below, say }) => {
  const customer = oneOf(await device.customers());
  const address = customer && oneOf(await device.addresses(customer.code));
  const item = oneOf(await device.items());
  if (!address || !item) return;
  const isLong = below(4) === 0;
  say(
    `sells ${item.mark} (${item.code}) to ${customer.mark} (${customer.code} ${address.adres_no})${isLong ? ', and downloads meanwhile' : ''}`,
  );
  await device.sell({ customer, address, item }, isLong ? () => download(device) : undefined);
});

/** What a colleague has added stands in an order, and is delivered by a device that has never had its cards. */
const deliver = onDevice(async (device, { say }) => {
  // The prefix E# keeps these cards out of settledCard, so no office step that uses it recodes,
  // changes or deletes them.
  const [code, stok_kodu] = [next('E'), next('E')];
  open('CARI_HESAPLAR', code);
  open('STOKLAR', stok_kodu);
  const [buyer, sold] = [at('CARI_HESAPLAR', code), at('STOKLAR', stok_kodu)];
  const [home] = addressRows(code);
  const customer = { mark: text(buyer?.vergi_dairesi), code, cari_adi: text(buyer?.cari_adi) };
  const item = {
    mark: text(sold?.stok_ana_grup_kodu),
    code: stok_kodu,
    stok_adi: text(sold?.stok_adi),
  };
  const address = { mark: text(home?.fax), adres_no: 1, adres: text(home?.adres) };
  say(`delivers ${item.mark} (${stok_kodu}) to ${customer.mark} (${code} 1)`);
  await device.sell({
    customer: { ...customer, eposta: '' },
    address,
    item: { ...item, fiyat: null },
  });
  ordered.push({ code, stok_kodu });
});
/** Its cards have other ids then. Nobody could tell what else has happened to them before a device has heard of that. */
const officeRebuilds: Step = async ({ say }) => {
  // A fault left over from an earlier step could cut off the downloads below. Both devices must
  // know the latest state under the old ids before these change.
  office.change({ change: 'no-fault' });
  for (const device of devices) await download(device);
  say('Office rebuilds its database');
  vi.advanceTimersByTime(2000);
  office.change({ change: 'rebuild' });
  for (const device of devices) await download(device);
};

/** Its name is all that can change of a card before a device has it: nobody could tell it from another of its code. */
const officeCompletes: Step = async ({ oneOf, say }) => {
  const cards = oneOf(ordered);
  if (!cards) return;
  const { code: cari_kodu, stok_kodu } = cards;
  say(`Office completes the names of ${cari_kodu} and ${stok_kodu}`);
  const home = { cari_kodu, adres_no: 1, adres: next('N') };
  office.change({ change: 'row', table: 'CARI_HESAPLAR', row: { cari_kodu, cari_adi: next('N') } });
  office.change({ change: 'row', table: 'CARI_HESAP_ADRESLERI', row: home });
  office.change({ change: 'row', table: 'STOKLAR', row: { stok_kodu, stok_adi: next('N') } });
};

/**
 * Clears isBehind only when the download reports success; after one that was cut off, a device
 * that was behind still counts as behind.
 */
async function download(device: Device): Promise<void> {
  if (await device.download()) device.isBehind = false;
}
const receive = onDevice(async (device, { below, say }) => {
  const isCutOff = below(4) === 0;
  say(`downloads${isCutOff ? ', and is cut off' : ''}`);
  if (isCutOff) office.misbehave([{ kind: 'drop', method: 'pelmor_veri_indir', after: below(40) }]);
  await download(device);
});

/**
 * A device that is behind downloads first, and if that fails it sends nothing, as its codes might
 * now mean other cards.
 */
async function send(device: Device): Promise<void> {
  if (device.isBehind) await download(device);
  if (!device.isBehind) await device.send();
}
const upload = onDevice(async (device, walker) => {
  const { oneOf, below, say } = walker;
  if (below(2) === 0) {
    say('sends much that is bad');
    // The changes hold JSON inside JSON, so the quotes around a mark come with backslashes. Once
    // these are gone, the pattern below finds each mark with its quotes, and C#1 isn't taken for
    // part of C#12.
    const waiting = JSON.stringify(await device.waitingChanges()).replaceAll('\\', '');
    doubtful += waiting;
    const marks = new Set(waiting.match(/"[CAI]#\d+"/g));
    await withHalfBad(office, walker, [...marks], () => send(device));
    return;
  }
  const kind = oneOf([undefined, 'drop', 'drop-after', 'drop-after'] as const);
  say(`sends${kind ? `, with ${kind}` : ''}`);
  if (kind) {
    doubtful += JSON.stringify(await device.waitingChanges());
    office.misbehave([{ kind, method: 'pelmor_veri_gonder_v2', after: below(3) }]);
  }
  const before = new Set(allCards().map(({ mark }) => mark));
  await send(device);
  const accepted = allCards().filter(({ mark }) => !before.has(mark));
  // It knows what it has accepted, whether or not the device has heard of it.
  if (kind || accepted.length === 0 || below(2) === 0) return;
  // Must run before the recode: it looks up what was sold by the codes in the documents, and these
  // would lead nowhere once the card has another.
  await check();
  const { table, code, mark } = oneOf(accepted);
  say(`hears that the office gives ${mark} (${code}) the code ${code}-X`);
  if (!at(table, `${code}-X`))
    office.change({ change: 'recode', table, from: code, to: `${code}-X` });
});

/** The office knows a card by its row. One whose maker still waits for an answer is left alone. */
async function settledCard({ oneOf }: Walker) {
  const table = oneOf(['CARI_HESAPLAR', 'STOKLAR'] as const);
  const row = oneOf(cardsOf(table).filter((it) => !text(it[KEYS[table]]).startsWith('E#')));
  const waiting = await Promise.all(devices.map((device) => device.waitingChanges()));
  // In the doubly encoded text a mark is followed by a backslash and a quote. Looking for these
  // too keeps C#1 from matching C#12.
  const isNew = JSON.stringify(waiting).includes(`"${row?.[MARKS[table]]}\\"`);
  return row && !isNew ? { table, row, code: String(row[KEYS[table]]) } : undefined;
}
const officeAdds: Step = async ({ oneOf, say }) => {
  const table = oneOf(['CARI_HESAPLAR', 'STOKLAR'] as const);
  const code = oneOf(CODES[table]);
  if (at(table, code)) return;
  open(table, code);
  say(`Office adds ${at(table, code)?.[MARKS[table]]} as ${code}`);
};
const officeRecodes: Step = async (walker) => {
  const card = await settledCard(walker);
  if (!card) return;
  const { table, row, code } = card;
  // A company's codes may have any form, also with the card's id.
  const to = walker.oneOf([...CODES[table], `${CODES[table][0]}#${row.id}`]);
  if (to === code) return;
  walker.say(
    `Office gives ${row[MARKS[table]]} (${code}) the code ${to}, ${at(table, to)?.[MARKS[table]] ?? 'nobody'} the other`,
  );
  const recode = (from: string, into: string) =>
    office.change({ change: 'recode', table, from, to: into });
  // A taken code is swapped by way of BETWEEN, so that the two cards don't hold one code at any
  // moment. For 07 to 7: 7 becomes BETWEEN, 07 becomes 7, BETWEEN becomes 07.
  const isSwap = at(table, to) !== undefined;
  if (isSwap) recode(to, 'BETWEEN');
  recode(code, to);
  if (isSwap) recode('BETWEEN', code);
};
const officeChanges: Step = async (walker) => {
  const card = await settledCard(walker);
  if (!card) return;
  const { row, code } = card;
  if (card.table === 'CARI_HESAPLAR') {
    const cari_adi = write(row.cari_adi, 'N');
    office.change({ change: 'row', table: card.table, row: { cari_kodu: code, cari_adi } });
    walker.say(`Office makes cari_adi of ${row.vergi_dairesi} (${code}) ${cari_adi}`);
  } else {
    const fiyat = Number(write(priceOf(code), '').slice(1));
    office.change({ change: 'price', stok_kodu: code, fiyat });
    walker.say(`Office makes the price of ${row.stok_ana_grup_kodu} (${code}) ${fiyat}`);
  }
};
const officeDeletes: Step = async (walker) => {
  const card = await settledCard(walker);
  if (!card) return;
  const { table, row, code } = card;
  walker.say(`Office deletes ${row[MARKS[table]]} (${code})`);
  if (table === 'CARI_HESAPLAR') office.change({ change: 'delete-customer', cari_kodu: code });
  else office.change({ change: 'delete-item', stok_kodu: code });
};

const priceOf = (code: unknown) =>
  wholesaler.rows('STOK_SATIS_FIYAT_LISTELERI').find((it) => it.stok_kodu === code)?.fiyat;

/**
 * Makes a card in the office itself, without a device. Its mark goes in by a second change, and
 * cardsOf doesn't find the card before that.
 */
function open(table: Table, code: string): void {
  if (table === 'STOKLAR') {
    office.change({ change: 'item', stok_kodu: code, stok_adi: next('N'), fiyat: ++last });
    const row = { stok_kodu: code, stok_ana_grup_kodu: next('I') };
    office.change({ change: 'row', table, row });
    return;
  }
  const row = { cari_kodu: code, cari_adi: next('N'), vergi_dairesi: next('C'), eposta: '' };
  office.change({ change: 'newCustomer', cari_kodu: code, cari_adi: '' });
  office.change({ change: 'row', table, row });
  const mark = next('A');
  const address = {
    cari_kodu: code,
    adres_no: 1,
    adres: `AT ${mark}`,
    fax: mark,
    plasiyer_kodu: '',
  };
  office.change({ change: 'row', table: 'CARI_HESAP_ADRESLERI', row: address });
}

/** What has arrived is booked to whom and what its user has seen. An address may be gone since. */
async function check(): Promise<void> {
  // Documents are compared once, soon after they arrive, because a later step may give their codes
  // to other cards.
  const received = office.received();
  for (const { evrak } of received.slice(checked)) {
    const seen = JSON.parse(String(evrak.aciklama)) as Sold;
    const [line] = evrak.stok_listesi as { stok_kodu: string }[];
    const address = addressRows(evrak.cari_kodu).find((it) => it.adres_no === evrak.cari_adres_no);
    expect({
      customer: at('CARI_HESAPLAR', evrak.cari_kodu)?.vergi_dairesi,
      address: address?.fax ?? seen.address,
      item: at('STOKLAR', line?.stok_kodu)?.stok_ana_grup_kodu,
    }).toEqual(seen);
  }
  checked = received.length;

  const now = new Map<string, string>();
  for (const table of ['CARI_HESAPLAR', 'STOKLAR'] as const) {
    for (const row of cardsOf(table)) now.set(String(row[KEYS[table]]), String(row[MARKS[table]]));
  }
  // The line break in the key keeps an address apart from a plain code: number 1 of 07 is stored
  // as 07, a line break and 1.
  for (const { cari_kodu, adres_no, fax } of wholesaler.rows('CARI_HESAP_ADRESLERI')) {
    if (String(fax).startsWith('A#')) now.set(`${cari_kodu}\n${adres_no}`, String(fax));
  }
  // A code seen for the first time counts as unchanged. If 07 belonged to C#3 and now belongs to
  // C#20, every device is marked as behind until a download of its own succeeds.
  const isReused = [...now].some(([code, mark]) => (owners.get(code) ?? mark) !== mark);
  if (isReused) for (const device of devices) device.isBehind = true;
  owners = new Map([...owners, ...now]);
}

/**
 * Sorts a copy by mark, so the two sides may list their rows in different orders.
 */
const sorted = <Row extends { mark: unknown }>(rows: readonly Row[]) =>
  [...rows].sort((a, b) => String(a.mark).localeCompare(String(b.mark)));

/**
 * Builds the same shape as onTheDevice, so that the two can be compared whole. A missing balance
 * or stock counts as 0, and the price is given as text.
 */
function inOffice() {
  const customers = cardsOf('CARI_HESAPLAR').map((row) => ({
    ...{ mark: row.vergi_dairesi, code: row.cari_kodu, cari_adi: row.cari_adi, eposta: row.eposta },
    balance: row.bakiye ?? 0,
    addresses: sorted(
      addressRows(row.cari_kodu).map(({ fax, adres_no, adres }) => ({
        mark: fax,
        adres_no,
        adres,
      })),
    ),
  }));
  const items = cardsOf('STOKLAR').map((row) => ({
    ...{ mark: row.stok_ana_grup_kodu, code: row.stok_kodu, stok_adi: row.stok_adi },
    fiyat: String(priceOf(row.stok_kodu)),
    stock:
      wholesaler
        .rows('stok_miktar')
        .find((it) => it.stokkodu === row.stok_kodu && it.depo_kodu === '4')?.miktar ?? 0,
  }));
  return { customers: sorted(customers), items: sorted(items) };
}
async function onTheDevice(device: Device) {
  const customers = [];
  for (const customer of (await device.customers()) as SeenCustomer[]) {
    const { code } = customer;
    const addresses = sorted(await device.addresses(code));
    customers.push({ ...customer, balance: await device.balanceOf(code), addresses });
  }
  const items = [];
  for (const item of await device.items()) {
    items.push({ ...item, stock: await device.stockOf(item.code) });
  }
  return { customers: sorted(customers), items: sorted(items) };
}

// The share of 8 shortens this slow test: when AUDIT_ROUNDS is not set, 25 / 8 is rounded up to 4
// rounds.
test.each(rounds(8))(
  'cards end up right on random days: $seed, $system',
  async ({ seed, system }) => {
    // Only Date is faked, so real timers and promises go on while the test moves the clock by
    // hand.
    vi.useFakeTimers({ toFake: ['Date'] });
    office.reset();
    last = 0;
    checked = 0;
    replaced = new Set();
    doubtful = '';
    owners = new Map();
    ordered = [];
    for (const name of NAMES) wholesaler.addUser('', { kullanici_adi: name, plasiyer_kodu: '' });
    for (const code of CODES.CARI_HESAPLAR.slice(0, 2)) open('CARI_HESAPLAR', code);
    for (const code of CODES.STOKLAR.slice(0, 2)) open('STOKLAR', code);
    await check();
    signIn(system);
    const { yerel_sunucu_adresi, parola, entegrasyon_tipi } = glbPelmorUser;
    devices = [];
    for (const name of NAMES) {
      // Each has modules of its own, and so a store.
      vi.resetModules();
      // Imported here, after the reset, because an import at the top would give both devices the
      // same modules.
      const { openHolder } = await import('./audit/cardHolder');
      const holder = await openHolder({
        // In some rounds both devices are of one user.
        kullanici_adi: seed % 3 === 0 ? 'bir' : name,
        yerel_sunucu_adresi,
        parola,
        entegrasyon_tipi,
      });
      devices.push({ ...holder, name, isBehind: false });
    }

    // Repetition sets the odds: of 22 entries, sell and upload have three each and receive has
    // two.
    const steps = [
      ...[
        addCustomer,
        addItem,
        addQuickItem,
        addAddress,
        changeCustomer,
        changeAddress,
        changeItem,
      ],
      ...[sell, sell, sell, receive, receive, upload, upload, upload],
      ...[deliver, officeCompletes, officeRebuilds],
      ...[officeAdds, officeRecodes, officeChanges, officeDeletes],
    ];
    const later = (step: Step): Step => {
      return (walker) => {
        // The back office tells what has changed by the second.
        vi.advanceTimersByTime(2000);
        return step(walker);
      };
    };
    const finish: Step = async ({ say }) => {
      // What was to go wrong, and has found no request.
      office.change({ change: 'no-fault' });
      // One round isn't enough: what the second device sends in the first round reaches the first
      // device only in the next.
      for (let round = 1; round <= 3; round++) {
        for (const device of devices) {
          say(`${device.name} downloads and sends`);
          vi.advanceTimersByTime(2000);
          await download(device);
          await send(device);
          await check();
        }
      }
      for (const device of devices) {
        // Whoever has sold to or from a card that is gone has to write that anew.
        for (const sold of await device.waitingSales()) {
          const isThere = (table: Table, mark: string) =>
            cardsOf(table).some((row) => row[MARKS[table]] === mark);
          const isGone = !isThere('CARI_HESAPLAR', sold.customer) || !isThere('STOKLAR', sold.item);
          // A sale may still wait only if its customer or item is gone and it is marked as
          // refused. The sale itself is spread in so that a failure shows it.
          expect({ ...sold, isGone }).toMatchObject({ isGone: true, isRefused: true });
          await device.discard(sold.id);
        }
        vi.advanceTimersByTime(2000);
        await download(device);
        expect(await device.waitingChanges(), device.name).toEqual([]);
        expect(await onTheDevice(device), device.name).toEqual(inOffice());
      }
      const values = JSON.stringify(inOffice());
      // A shared name that was replaced on one card may rightly stand on another.
      for (const name of Object.values(SHARED)) replaced.delete(name);
      for (const value of replaced) {
        // Quotes around the value keep N#1 from being found in N#12. An empty value, such as a
        // first eposta, proves nothing, and a doubtful one may have come back with a repeated
        // send.
        if (value && !doubtful.includes(String(value))) expect(values).not.toContain(`"${value}"`);
      }
    };
    // The walk is given a single step, which draws from steps 40 times and then runs finish as the
    // 41st. A failure in finish is thus thrown with its seed and its way as well.
    let left = STEPS;
    await walk(
      seed,
      STEPS + 1,
      [async (walker) => later(left-- > 0 ? walker.oneOf(steps) : finish)(walker)],
      check,
    );
    vi.useRealTimers();
  },
);
