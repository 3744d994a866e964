/*
 * Holds each kind of document against the tables, pages, papers and ledgers that have to know it.
 * The kinds are gathered from the modules below src/kinds, so a new one is tested as soon as its
 * file exists. Most tests fill a memory database with setUp, let begin make a draft as the start
 * page would, and compare what went in with what came out. That comparison is lostOf for the start
 * page, the papers and the header popup alike; they differ only in the function that stores. The
 * remaining tests compare lists and need no draft.
 */
import * as v from 'valibot';
import { expect, test, vi } from 'vitest';
import { kinds as pages } from '../src/app/kinds';
import { app_routes } from '../src/app/routes';
import { BaseDocument } from '../src/document/document';
import type { Draft } from '../src/document/draft';
import { header, stock } from '../src/document/fixture';
import { O_EVRAK_TIPI as T } from '../src/domain/enums';
import { HEADER_FIELDS } from '../src/domain/evrak';
import { stockMoves } from '../src/domain/stockMoves';
import { type StoredKind, storedAs, storedKinds } from '../src/domain/storedKinds';
import { type HeaderField, type HeaderForm, newHeader } from '../src/entry/header';
import { headerChanges, storedHeader } from '../src/entry/header/edit';
import { fieldKinds } from '../src/entry/header/fields';
import { hasPriceAnalysis } from '../src/entry/line/priceAnalysis';
import { OF_BRANCH, OF_CUSTOMER } from '../src/flow/fixture';
import { type BaseKind, isRefusal, type Kind } from '../src/flow/kind';
import { selectOrders } from '../src/flow/orders/selection';
import { setUpWarehouses } from '../src/kinds/warehouse/fixture';
import {
  type FixedLayout,
  printinvoice,
  printinvoice2,
  printtransfer,
} from '../src/print/fixed/catalogues';
import { FixedDesign, renderFixed } from '../src/print/fixed/render';
import { outputText, type PrintJob } from '../src/print/job';
import { DAILY_SUMMARY, DOCUMENT_LABEL, STATEMENT } from '../src/print/printers/bindings';
import { tasarimlariGetir } from '../src/print/printers/designRows';
import { readPrinted } from '../src/print/record/stored';
import type { PrintRecord } from '../src/print/record/values';
import { PRINT_KIND, PRINT_TARGETS, TRANSFER_GROUPS } from '../src/print/targets';
import { TemplateDesign } from '../src/print/template/design';
import { testprint } from '../src/print/template/escPos';
import { db } from '../src/store/databases';
import { DB_TABLES } from '../src/store/import/dataSets';
import { openMemoryStore } from '../src/store/memoryStore';
import { queues } from '../src/store/queues/queues';
import { loadCachedData } from '../src/store/referenceCache';
import { menu } from '../src/zpages/workgroup';
import { CONFIRMATION, MOVES, ORDERS } from './audit/goodsLedger';
import { KINDS as AUDITED } from './audit/kinds';
import { NUMBERED } from './audit/numbered';
import { KINDS as DAY_KINDS, type Rules } from './journeys/day/kinds';

/*
 * What the compiler can't see of a new kind, queue or data set. Each of these faults would show only
 * later: a document that is never sent, a stock that the next download sets back.
 */

const modules = import.meta.glob<object>(['../src/kinds/**/*.ts', '!../src/kinds/**/*.test.ts'], {
  eager: true,
});
/**
 * Modules export helpers and partial records as well. Only an object with both stored and pages
 * counts as a kind; null has to be excluded by itself, since its typeof is 'object' too and the in
 * operator would throw on it.
 */
const isKind = (entry: [string, unknown]): entry is [string, Kind] =>
  typeof entry[1] === 'object' && entry[1] !== null && 'stored' in entry[1] && 'pages' in entry[1];
const kinds = Object.values(modules).flatMap(Object.entries).filter(isKind);

/**
 * entryFor passes over a locked field without a word, so a right that is missing here could leave
 * a field untested while the test still passes.
 */
const MAY_CHANGE = {
  yetki_seri_degisebilir: 1,
  yetki_sira_degisebilir: 1,
  yetki_tarih_degistirebilir: 1,
  yetki_evrak_turu_satis: 1,
  yetki_evrak_turu_malkabul: 1,
  yetki_f9_fiyatlar: 1,
};

/** More than one of everything that a header lets choose. */
const MASTER = `
  INSERT INTO CARI_HESAPLAR (id, cari_kodu, doviz_id) VALUES (1, 'C1', 1);
  INSERT INTO CARI_HESAP_ADRESLERI (id, cari_kodu, adres_no) VALUES (1, 'C1', 1);
  INSERT INTO DOVIZ (id, kur_no, sembol, carpan) VALUES (2, 2, 'USD', 30);
  INSERT INTO SORUMLULUK_MERKEZLERI (id, sm_kodu) VALUES (1, 'SM');
  INSERT INTO KULLANICI_SORUMLULUKMERKEZI (kullanici_adi, sorumluluk_merkezi) VALUES ('rep', 'SM');
  INSERT INTO PROJE_ALANLARI (id, pro_kodu) VALUES (1, 'PRO');
  INSERT INTO DEPOLAR (id, depo_kodu, depo_adi, tipi) VALUES (5, '9', 'Yolda', 15);
  INSERT INTO KULLANICI_DEPO (kullanici_adi, depo_kodu, tip) VALUES ('rep', 9, 1);
  INSERT INTO KULLANICI_PROJEALANI (kullanici_adi, proje_alani) VALUES ('rep', 'PRO')`;

async function setUp(): Promise<void> {
  await setUpWarehouses({ is_efatura: 0, is_eirsaliye: 0, ...MAY_CHANGE });
  // One statement at a time. MASTER has no semicolon after its last statement, which would give an
  // empty one, and no value in it may contain a semicolon.
  for (const sql of MASTER.split(';')) await db.run(sql);
  // After the inserts, so that the cache is filled with the rows of MASTER as well.
  await loadCachedData();
  vi.stubGlobal('navigator', { onLine: true });
  // Of a customer and of a branch at once: each kind takes what it is made from.
  selectOrders({ ...OF_CUSTOMER, ...OF_BRANCH });
}

/** The draft that the kind's own start page makes; a marketplace kind has none. */
async function begin(kind: BaseKind | Kind, fillIn?: (form: HeaderForm) => void): Promise<Draft> {
  // Without a start page there is no form, so fillIn is not called. keptOf gives such a kind no
  // fields, so nothing is missed by that.
  if (!('start' in kind)) return kind.open(header(), {});
  const form = await newHeader(kind.start.layout, { cari_kodu: 'C1' });
  // Between making the form and creating the draft, as a person would: the draft has to take over
  // what stands in the form at that moment.
  fillIn?.(form);
  const draft = await kind.start.create(form);
  // A refusal is a return value, not an exception. Thrown here, its text appears as the reason why
  // the test failed.
  if (isRefusal(draft)) throw new Error(draft.refused);
  return draft;
}

test.each(kinds)('%s fits its line in the storage table', async (_, kind) => {
  const { stored, pages, start } = kind;
  // Parameters are cut from the routes and trailing digits from the pages, so that both sides
  // meet: a route /a/:tip and a page /a/12 each become /a/.
  const paths = app_routes.map(({ path }) => path.replace(/:.*/, ''));
  for (const page of [pages.start, pages.list]) {
    expect(paths).toContain(page.replace(/\d+$/, ''));
  }
  const key = start?.layout.seri_anahtari;
  if (key) expect(Object.keys(stored.series)).toContain(key);

  await setUp();
  const draft = await begin(kind);
  if (draft instanceof BaseDocument) {
    // Without a line a document would have no effects, and the comparison of stocks below would
    // hold for two empty lists.
    await draft.satirEkle(stock(), 1);
    const hasCustomer = draft.context.cari !== undefined;
    // Only for kinds with a start page; the others were opened with the header of the fixture,
    // whose customer says nothing about the kind.
    if (start) expect(hasPriceAnalysis(draft), 'prices for a customer').toBe(hasCustomer);
  }
  const { stock: stocks, balance } = draft.effects();
  // What a download lays over the server's figures comes from the line, not from the draft.
  expect([...stockMoves(draft.evrak, stored.stock)], 'stock').toEqual([...stocks]);
  // A line that says nothing about the balance counts as false, so a kind that does move it has to
  // say so.
  expect(stored.movesBalance ?? false, 'movesBalance').toBe(balance.size > 0);
});

/** Where a header has a field that isn't named like its member. */
const MEMBERS: Partial<Record<HeaderField, string>> = {
  carisecim: 'cari_kodu',
  cariadressecim: 'cari_adres_no',
  dovizlistesecim: 'doviz_id',
};
/**
 * Chosen by the input of a field. The date has no time, because lostOf compares only what stands
 * before the first space; a field that is scanned gets no entry and is left out.
 */
const ENTRIES = {
  text: 'ABC',
  number: '4711',
  date: '2026-03-04',
  customer: OF_CUSTOMER.cari_kodu,
  address: '1',
  scan: undefined,
};

/** What a person may enter where something else stands; undefined: nothing. */
function entryFor({ values, options, locked }: HeaderForm, field: HeaderField): string | undefined {
  if (locked.has(field)) return undefined;
  const { input } = fieldKinds[field];
  if (input !== 'select') {
    const entry = ENTRIES[input];
    // An entry that is already there would prove nothing, as a field that is never stored would
    // pass. Its last character becomes a 5: 4711 turns into 4715, and 2026-03-04 into 2026-03-05,
    // which is still a date.
    return entry === values[field] ? entry?.replace(/.$/, '5') : entry;
  }
  // Takes the last option that differs from the present value. If there is none, ABC is entered
  // all the same, so that the field is still tested.
  return options[field]?.findLast(({ value }) => value !== values[field])?.value ?? ENTRIES.text;
}

function enter(form: HeaderForm, field: HeaderField): string | undefined {
  const entry = entryFor(form, field);
  if (entry !== undefined) form.values[field] = entry;
  return entry;
}

/**
 * Makes something from a form that fillIn may change first, and returns an object in which lostOf
 * looks up the field: a stored document, the texts of a paper or the changes of a popup.
 */
type Store = (fillIn: (form: HeaderForm) => void) => Promise<object>;

/** What a header loses. One field at a time: a return, for example, has its number from elsewhere. */
async function lostOf(fields: readonly HeaderField[], store: Store): Promise<string[]> {
  const lost: string[] = [];
  for (const field of fields) {
    // Declared outside the callback because it is set only when store fills in the form. It stays
    // undefined for a locked or scanned field, which is then not compared.
    let entry: string | undefined;
    const evrak = await store((form) => {
      entry = enter(form, field);
    });
    // Looked up under the member's name where MEMBERS has one: dovizlistesecim is compared with
    // doviz_id. A member that doesn't exist gives undefined, which differs from any entry and is
    // reported as lost.
    const stored = new Map(Object.entries(evrak)).get(MEMBERS[field] ?? field);
    // Dates are stored with a time.
    if (entry !== undefined && String(stored).split(' ', 1)[0] !== entry) {
      lost.push(`${field}: entered ${entry}, stored ${stored}`);
    }
  }
  return lost;
}

/** Unless the company wants one, it is left to the electronic invoice. */
const DROPPED: Partial<Record<T, HeaderField>> = { [T.TAHSILATLI_SATIS]: 'belge_no' };

/**
 * The fields of the start page without the one that the type drops on purpose. A kind without a
 * start page has none, and its test passes with nothing to compare.
 */
const keptOf = ({ start, stored }: Kind): HeaderField[] =>
  (start?.layout.fields ?? []).filter((field) => field !== DROPPED[stored.tip]);

test.each(kinds)('%s stores what is entered on its start page', async (_, kind) => {
  await setUp();
  expect(await lostOf(keptOf(kind), async (fillIn) => (await begin(kind, fillIn)).evrak)).toEqual(
    [],
  );
});

type Paper = (name: string, record: PrintRecord) => PrintJob;
/**
 * Makes a paper whose design holds a single field, so that all the text on it is the value of that
 * field. The note is asked for among the lower fields, the others among the upper ones.
 */
const onForm =
  (layout: FixedLayout): Paper =>
  (adi, record) => {
    const place = adi === 'aciklama' ? 'altalanlar' : 'ustalanlar';
    const design = { sayfa: {}, [place]: [{ adi, uzunluk: 50 }] };
    return renderFixed(layout, v.parse(FixedDesign, design), record);
  };
/** Designs that ask for one field. */
const PAPERS: Record<string, Paper> = {
  template: (name, record) => {
    // The note of a line has that name there.
    const type = name === 'aciklama' ? 'docdesc' : name;
    return testprint(record, v.parse(TemplateDesign, { alanlar: [{ type }] }));
  },
  invoice: onForm(printinvoice),
  receipt: onForm(printinvoice2(true)),
  transfer: onForm(printtransfer),
};

/**
 * Filters and narrows in one step: an empty list drops the kind, and print, taken out here, is no
 * longer optional in the test.
 */
const printed = kinds.flatMap(([name, kind]) =>
  kind.print && kind.start ? [{ name, kind, print: kind.print }] : [],
);

test.each(printed)('a design can ask for all that a $name stores', async ({ kind, print }) => {
  await setUp();
  // Only what is both a header field of the stored document and entered on the start page; other
  // fields of the form have nothing to show under that name.
  const fields = HEADER_FIELDS.filter((field) => keptOf(kind).includes(field));
  for (const [name, paper] of Object.entries(PAPERS)) {
    // The store function for lostOf: instead of the document it returns what each field looks like
    // on paper, under the name of the field.
    const shown = async (fillIn: (form: HeaderForm) => void) => {
      const record = await print.record(readPrinted((await begin(kind, fillIn)).evrak));
      // Leaves the bare value: takes off ESC @, the command that initialises an ESC/POS printer,
      // and the blanks, and turns a printed date such as 04.03.2026 back into 2026-03-04, the form
      // in which it was entered.
      const textOf = (field: string) =>
        outputText(paper(field, record))
          .replace('\x1b@', '')
          .trim()
          .replace(/^(\d\d)\.(\d\d)\.(\d{4})$/, '$3-$2-$1');
      return Object.fromEntries(fields.map((field) => [field, textOf(field)]));
    };
    expect(await lostOf(fields, shown), name).toEqual([]);
  }
});

const editable = kinds.flatMap(([name, kind]) =>
  kind.headerEdit ? [{ name, kind, headerEdit: kind.headerEdit }] : [],
);

test.each(editable)('$name stores what is entered into its header popup', async (it) => {
  await setUp();
  // All fields are filled at once here, so that the popup starts from a document whose values
  // differ from the defaults and a loss can be noticed.
  const { evrak } = await begin(it.kind, (form) => {
    for (const field of form.layout.fields) enter(form, field);
  });
  const { fields, correctable = [], changes } = it.headerEdit;
  // Once as an ordinary edit and once as the correction of a refused document, where the
  // correctable fields are open in addition.
  for (const corrects of [false, true]) {
    const all = corrects ? [...correctable, ...fields] : fields;
    const edit = { ...it.headerEdit, fields: all, corrects, evrak, kaydet: async () => true };
    // Returns the changes alone, not the whole document, so an entry that the popup doesn't pass
    // on reads as undefined. A kind may replace the usual changes with its own; if it returns
    // nothing, the usual ones stand.
    const saved = async (fillIn?: (form: HeaderForm) => void) => {
      const form = await storedHeader(edit);
      fillIn?.(form);
      const usual = headerChanges(form, edit);
      return changes?.(usual, form, evrak) ?? usual;
    };
    const about = corrects ? 'of a refused document' : '';
    expect(await lostOf(all, saved), about).toEqual([]);
    // Above all, what the popup doesn't show.
    const before = new Map(Object.entries(evrak));
    // Saved without any entry, each change must equal what was there. Null, undefined and empty
    // text count as the same, and so do 1 and '1'.
    const changed = Object.entries(await saved()).filter(
      ([member, value]) => String(value ?? '') !== String(before.get(member) ?? ''),
    );
    expect(changed, 'changed by saving it as it is').toEqual([]);
  }
});

/** A page of another menu entry leads to it. */
const WITHOUT_ENTRY: readonly StoredKind[] = [storedAs.SUBE_SIPARIS_TESLIM];

test.each(Object.entries<StoredKind>(storedAs))(
  '%s has its file, its pages and its menu entry',
  async (_, stored) => {
    // All exports, not just the kinds with pages. They are compared by identity, so a record has
    // to use the very object from storedAs; a copy with the same values isn't found.
    const records = Object.values(modules).flatMap(Object.values);
    expect(
      records.some((it) => Object(it).stored === stored),
      'a record in kinds/',
    ).toBe(true);
    // Made and sent on pages of its own.
    if (stored.uploadText === null) return;

    const paged = await Promise.all(pages.map(async (it) => ({ ...it, kind: await it.load() })));
    const folder = paged.find(({ kind }) => kind.stored === stored)?.folder;
    expect(folder, 'a line in app/kinds.ts').toBeDefined();
    if (WITHOUT_ENTRY.includes(stored)) return;
    const targets = menu.map(({ target }) => String(target));
    // With a slash on both sides, a folder isn't taken for another whose name merely begins or
    // ends like it.
    expect(targets, 'a menu entry').toContainEqual(expect.stringContaining(`/zpages/${folder}/`));
  },
);

test('every type of document has its line, and no two things share a number', () => {
  // Both ways: a type without a line fails, and so does a line without a type. The order has no
  // meaning, hence the sorting on both sides.
  expect([...storedKinds.keys()].sort()).toEqual(Object.values(T).sort());
  const targets = Object.values(PRINT_TARGETS);
  // Numbers may repeat between these lists but not within one. Kinds and queues stand together
  // under uploads because they share one row of steps.
  const numbers: Record<string, readonly unknown[]> = {
    uploads: [
      ...[...storedKinds.values()].map(({ uploadStep }) => uploadStep),
      ...Object.values(queues).map(({ step }) => step),
    ],
    queues: Object.values(queues).map(({ key }) => key),
    prints: Object.values(PRINT_KIND),
    designs: [...targets, TRANSFER_GROUPS, DOCUMENT_LABEL].map((it) => it.hedef_yazici),
    printers: [...targets, DOCUMENT_LABEL, STATEMENT, DAILY_SUMMARY].map(({ keys }) => keys),
    dataSets: Object.values(DB_TABLES),
  };
  for (const [name, list] of Object.entries(numbers)) {
    // indexOf finds the first place of a value, so whatever stands further back is a repeat: 3, 5,
    // 3 gives 3.
    const twice = list.filter((it, n) => list.indexOf(it) !== n);
    expect(twice, name).toEqual([]);
  }
});

/** In `tests/`: the types that each ledger knows, and those that it does without. */
const LEDGERS: Record<string, [known: readonly (T | undefined)[], without: readonly T[]]> = {
  "the company's day, journeys/day/kinds.ts": [
    Object.values<Rules>(DAY_KINDS).map(({ tip }) => tip),
    [],
  ],
  'the audit of money, audit/kinds.ts': [
    Object.values(AUDITED).map(({ kind }) => kind.stored.tip),
    [
      T.DEPO_SEVK,
      T.PLANLI_DEPO_SEVK,
      T.SUBE_SIPARIS,
      T.SUBE_SIPARIS_TESLIM_ONAY,
      T.DEPO_SAYIM,
      T.SARF_EVRAK,
      // The marketplace collects them itself.
      T.PAZARYERI_SATIS,
      T.PAZARYERI_IADE,
    ],
  ],
  'the audit of goods, audit/goodsLedger.ts': [
    [...MOVES, ...[...ORDERS].flat(), CONFIRMATION].map(({ kind }) => kind.stored.tip),
    [
      T.TEKLIF,
      T.TAHSILAT,
      T.TEDIYE,
      // Its goods leave as those of a sale do.
      T.TAHSILATLI_SATIS,
      // They leave all figures to the back office.
      T.PAZARYERI_SATIS,
      T.PAZARYERI_IADE,
    ],
  ],
  'the audit of numbers, audit/numbered.ts': [
    NUMBERED.map(({ kind }) => kind.stored.tip),
    [
      // It bears the number of its order.
      T.SUBE_SIPARIS_TESLIM_ONAY,
      // They begin in the live list of orders.
      T.PAZARYERI_SATIS,
      T.PAZARYERI_IADE,
    ],
  ],
};

test.each(Object.entries(LEDGERS))('every kind takes part in %s', (_, [known, without]) => {
  // Has to equal the exceptions exactly. A new type that the ledger doesn't know fails, and so
  // does an exception that has become needless because the ledger knows the type by now.
  const missing = [...storedKinds.keys()].filter((tip) => !known.includes(tip));
  expect(missing.sort()).toEqual([...without].sort());
});

test('whoever has a design for a print target can give it a printer', async () => {
  await openMemoryStore();
  const targets = Object.values(PRINT_TARGETS);
  for (const { hedef_yazici } of targets) {
    await db.run('INSERT INTO KULLANICI_YAZICISABLONLARI (hedef_yazici) VALUES (?)', [
      hedef_yazici,
    ]);
  }
  const rows = await tasarimlariGetir();
  // Other rows may be there as well; what counts is that no target is without one.
  expect(rows.map(({ label }) => label)).toEqual(
    expect.arrayContaining(targets.map(({ label }) => label)),
  );
});
