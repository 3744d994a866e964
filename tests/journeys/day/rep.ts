/*
 * Drives a sales rep's working day through the phone's screens: load the van, sell, collect,
 * print, unload. repsDay runs the steps in a fixed order, because later ones build on what earlier
 * ones left behind, such as a new customer card or documents still unsent. Documents are described
 * as Deeds, and those that were made stand as Entries in a ledger shared with the second phone,
 * which gives the totals and balances to expect. A restart replaces the rep's page, so a page
 * taken from him before it must not be used afterwards.
 */
import { expect } from 'vitest';
import { actOn, answer, bindPrinter, complete, fill, onPage, startTransfer, tap } from '../steps';
import { confirmDialog } from '../terminal';
import {
  type Account,
  BULGUR,
  DINER,
  EXPORTER,
  FOUNDRY,
  GROCER,
  MAIN,
  OLIVES,
  SCRAP,
  SECOND_ADDRESS,
  SOAP,
  VAN,
} from './company';
import {
  bill,
  card,
  cases,
  cash,
  cheque,
  type Deed,
  dollars,
  type Entry,
  inLira,
  owedBy,
  pieces,
  rulesOf,
  sum,
  totalOf,
} from './ledger';
import type { Day, Person } from './person';
import {
  addLines,
  addPayments,
  addToNewest,
  begin,
  callOrder,
  deleteNewest,
  download,
  editNewest,
  expectTotal,
  noteOnNewest,
  open,
  store,
  upload,
  write,
} from './work';

/**
 * The card form is filled with only "bufe" as the code, while the ledger books the sale under
 * R_BUFE. Change the two together.
 */
export const KIOSK: Account = { code: 'R_BUFE', name: 'GUN BUFE', owes: 0 };
export const ODOMETER = '84210';

/** The rep loads the van, sells from it and collects, and brings back what is left. */
export async function repsDay(rep: Person, day: Day, second?: Person): Promise<void> {
  await readsOdometer(rep);
  await movesGoods(rep, 'Araç Yükleme', {
    kind: 'transfer',
    from: MAIN,
    to: VAN,
    lines: [cases(10, BULGUR), cases(5, OLIVES), cases(4, SOAP), cases(1, SCRAP)],
    isSentAgain: true,
  });
  await winsAnOrder(rep, day);

  // The sales and payments from here until he is online again pile up unsent, and the restart
  // among them must not lose any.
  await rep.goes('offline');
  await keepsCardsUpToDate(rep);
  await sellsAndThinksAgain(rep);
  await rep.restart();
  await takesMoney(rep, day);
  await sellsInOtherWays(rep);
  // Needs the customer card that keepsCardsUpToDate made, also offline, so it cannot move above
  // that step.
  await sells(rep, { kind: 'invoice', account: KIOSK, from: VAN, lines: [pieces(5, SOAP)] });

  await rep.goes('online');
  // Must come before the upload: followsServer waits for the warning that documents are still
  // unsent, and for the message that the new session has taken them over.
  if (day.trouble === 'newAddress') await rep.followsServer(SECOND_ADDRESS);
  // The back office books the documents but the phone never hears of it, so it has to send them
  // again later.
  await rep.losesAllReplies(() => upload(rep));
  // Without a second phone the other element is undefined, which Promise.all takes as already
  // done.
  await Promise.all([deliversAsThePhoneDies(rep), second?.signIn()]);
  if (second) await sellsFromBothPhones(rep, second);
  await handsOutPaper(rep, day);
  await movesGoods(rep, 'Araç Boşaltma', {
    kind: 'transfer',
    from: VAN,
    to: MAIN,
    lines: [pieces(24, BULGUR), pieces(7, SOAP)],
  });
}

async function readsOdometer({ page }: Person): Promise<void> {
  await page.getByLabel('Araç Kilometresi').fill(ODOMETER);
  await tap(page, 'Tamam');
}

async function movesGoods(rep: Person, type: string, deed: Deed): Promise<void> {
  await startTransfer(
    await open(rep, 'Depo', 'ekran_deposevk'),
    type,
    deed.from ?? '',
    deed.to ?? '',
  );
  await write(rep, deed);
}

/** A quotation becomes an order, and the order an invoice. */
async function winsAnOrder(rep: Person, day: Day): Promise<void> {
  const { page } = rep;
  // All three documents carry the same customer and goods, and each entry is what the next screen
  // calls up. Only the planned sale raises what the customer owes and takes stock from the van;
  // the quotation and the order have no "owed" rule and no warehouse.
  const wanted = { account: DINER, lines: [cases(1, OLIVES)] };
  await begin(await open(rep, 'Satış', 'ekran_teklif'), wanted);
  const quotation = await write(rep, { kind: 'quotation', ...wanted });

  await tap(await open(rep, 'Satış', 'ekran_siparis'), 'Teklif Çağır');
  await callOrder(page, day, quotation);
  await page.getByRole('button', { name: 'Teklif Çağrıldı!' }).waitFor();
  await tap(page, 'Başla');
  const order = await write(rep, { kind: 'order', ...wanted });

  await callOrder(await open(rep, 'Satış', 'ekran_satisplanli'), day, order);
  await tap(page, 'Başla');
  await write(rep, { kind: 'plannedSale', from: VAN, ...wanted });
}

/** A new customer with an address; the grocer's e-mail; one of his addresses moves, the other goes. */
async function keepsCardsUpToDate(rep: Person): Promise<void> {
  const page = await open(rep, 'Satış', 'ekran_cari');
  const save = async (said: string, then: string) => {
    await tap(page, 'Kaydet');
    await answer(page, said);
    await onPage(page, then);
  };
  const address = (text: string, action: string) =>
    page.locator('.page-current .address-card', { hasText: text }).getByText(action).click();

  await tap(page, 'Yeni Cari');
  await fill(page, 'cari_kodu', 'bufe');
  await fill(page, 'cari_adi', KIOSK.name);
  await save('Cari Başarıyla Eklendi', 'cari_duzenle');
  await tap(page, 'Yeni Adres Ekle');
  await fill(page, 'adres', 'iskele 3');
  await save('Adres Başarıyla Eklendi', 'cari_duzenle');

  await actOnCustomer(rep, GROCER, 'Cari Düzenle');
  await address('CARSI 1', 'Adres Duzenle');
  await fill(page, 'adres', 'meydan 8');
  await save('Adres Başarıyla Güncellendi', 'cari_duzenle');
  await address('CARSI 2', 'Adres Sil');
  await answer(page, 'Emin misiniz?');
  await answer(page, 'Adres silindi');
  await fill(page, 'eposta', 'bakkal@ornek.example');
  await save('Cari Başarıyla Güncellendi', 'cari');
}

export async function actOnCustomer(rep: Person, { name }: Account, action: string): Promise<void> {
  const page = await open(rep, 'Satış', 'ekran_cari');
  await page.getByPlaceholder('Cari Ara').fill(name);
  await page.keyboard.press('Enter');
  await actOn(page, name, action);
}

/**
 * Invoice, dispatch note and return share one screen and differ only in these two fields: an
 * invoice gives 0 and 0, a dispatch note 1 and 0, a return 0 and 1.
 */
async function beginSale(rep: Person, deed: Deed): Promise<void> {
  await begin(await open(rep, 'Satış', 'ekran_satis'), deed, {
    evrak_turu: deed.kind === 'dispatchNote' ? '1' : '0',
    normal_iade: deed.kind === 'salesReturn' ? '1' : '0',
  });
}

async function sells(rep: Person, deed: Deed): Promise<Entry> {
  await beginSale(rep, deed);
  return write(rep, deed);
}

/** One invoice grows and gets a note, one is deleted, and some goods come back. */
async function sellsAndThinksAgain(rep: Person): Promise<void> {
  const { page } = rep;
  const sale = { kind: 'invoice', account: GROCER, from: VAN } as const;
  const kept = await sells(rep, { ...sale, lines: [cases(2, BULGUR)] });
  await tap(page, 'Evrak Listesi');
  await noteOnNewest(page, kept, 'KAPIYA BIRAK');
  await addToNewest(rep, kept, pieces(3, OLIVES));

  const mistaken = await sells(rep, { ...sale, lines: [cases(1, SOAP)] });
  await tap(page, 'Evrak Listesi');
  await deleteNewest(rep, mistaken);

  await sells(rep, { kind: 'salesReturn', account: DINER, to: VAN, lines: [pieces(2, OLIVES)] });
}

const RECEIPT_PAGES = { collection: 'tahsilat', paymentOut: 'tediye' };

/**
 * The deed enters the ledger only once the selection page is back. The entry is a shallow copy, so
 * it shares its payments array with the deed passed in.
 */
async function writesReceipt(
  rep: Person,
  deed: Deed & { kind: keyof typeof RECEIPT_PAGES },
): Promise<Entry> {
  const name = RECEIPT_PAGES[deed.kind];
  const page = await open(rep, 'Satış', `ekran_${name}`);
  await begin(page, deed);
  await addPayments(page, deed.payments);
  await store(rep, () => tap(page, 'Tamamla'));
  await onPage(page, `${name}secim`);
  return rep.did(deed);
}

/**
 * With phoneDies, the first payment is entered before the restart and the others after it. For
 * cash 40 and card 200, the cash is not typed again: the resumed sale has to hold it still. The
 * code reads rep.page at each step because the restart puts another page in its place.
 */
async function sellsForMoney(rep: Person, deed: Deed, phoneDies = false): Promise<Entry> {
  await begin(await open(rep, 'Satış', 'ekran_tahsilatlisatis'), deed);
  await addLines(rep.page, deed.lines);
  await expectTotal(rep.page, deed);
  await tap(rep.page, 'Tahsilat');
  const [first, ...others] = deed.payments ?? [];
  await addPayments(rep.page, first && [first]);
  if (phoneDies) {
    await rep.restart();
    await answer(rep.page, deed.account?.name ?? '', 'Devam Et');
    await expectTotal(rep.page, deed);
    await tap(rep.page, 'Tahsilat');
  }
  await addPayments(rep.page, others);
  await store(rep, () => tap(rep.page, 'Tahsilat Tamamla'));
  await onPage(rep.page, 'tahsilatlisatissecim');
  return rep.did(deed);
}

/** One collection grows and gets a note, one is deleted; a payment out; a sale that is paid at once. */
async function takesMoney(rep: Person, { trouble }: Day): Promise<void> {
  const { page } = rep;
  const collection = { kind: 'collection', account: GROCER } as const;
  const kept = await writesReceipt(rep, { ...collection, payments: [cash(700), cheque(450.25)] });
  await tap(page, 'Evrak Listesi');
  await noteOnNewest(page, kept, 'EYLUL BORCU');
  await editNewest(page);
  await addPayments(page, [bill(300)]);
  // The ledger holds this same object, so the push also changes the expected figures: 700 + 450.25
  // + 300 makes 1450.25 off the grocer's debt.
  kept.payments?.push(bill(300));
  await tap(page, 'Tamamla');
  await onPage(page, 'tahsilatsecim');

  const mistaken = await writesReceipt(rep, { ...collection, payments: [cash(999)] });
  await tap(page, 'Evrak Listesi');
  await deleteNewest(rep, mistaken);

  // Money paid out counts the other way: it leaves the cash box and adds 52 to what the diner
  // owes.
  await writesReceipt(rep, { kind: 'paymentOut', account: DINER, payments: [cash(52)] });
  const paidAtOnce: Deed = {
    kind: 'collectedSale',
    account: DINER,
    from: VAN,
    lines: [pieces(10, SOAP)],
    payments: [cash(40), card(200)],
  };
  // This stays last here, since the restart would leave the page constant above pointing at the
  // dead page.
  await sellsForMoney(rep, paidAtOnce, trouble === 'deadPhone');
}

/** In dollars, on account and for cash in lira; and where the buyer withholds VAT. */
async function sellsInOtherWays(rep: Person): Promise<void> {
  const abroad = { account: EXPORTER, from: VAN };
  await sells(rep, { kind: 'invoice', ...abroad, lines: [cases(1, BULGUR)] });
  await sellsForMoney(rep, {
    kind: 'collectedSale',
    ...abroad,
    lines: [pieces(4, SOAP)],
    payments: [cash(96)],
  });
  // The ledger adds only the VAT that the buyer pays himself: at 20 per cent with half of it
  // withheld, the price grows by 10 per cent.
  await sells(rep, { kind: 'invoice', account: FOUNDRY, from: VAN, lines: [pieces(4, SCRAP)] });
}

/** The upload of step 17 takes along all the sales of the morning, and the phone dies without its reply. */
async function deliversAsThePhoneDies(rep: Person): Promise<void> {
  const deed: Deed = {
    kind: 'dispatchNote',
    account: DINER,
    from: VAN,
    lines: [cases(1, BULGUR)],
    isSentAgain: true,
  };
  await beginSale(rep, deed);
  await addLines(rep.page, deed.lines);
  // Only the request of this step is left without a reply; earlier steps of the same run get
  // theirs. The \b keeps numbers such as 170 from matching, and a request without a body has null
  // as its post data.
  await rep.diesBeforeReply(
    () => complete(rep.page),
    (request) => /"veri_tipi":17\b/.test(request.postData() ?? ''),
  );
  rep.did(deed);
}

/**
 * Numbers are given on the phone: two phones of one user repeat what they have not heard of. Both documents
 * are booked all the same, and a download brings the phones apart.
 */
async function sellsFromBothPhones(rep: Person, second: Person): Promise<void> {
  const sale = { kind: 'invoice', account: GROCER, from: VAN } as const;
  await readsOdometer(second);
  await download(second);
  // Whatever has got no answer would hold back the figures that the second phone changes.
  await upload(rep);
  await sells(second, { ...sale, lines: [pieces(2, SOAP)], isSentAgain: true });
  await writesReceipt(second, { kind: 'collection', account: GROCER, payments: [cash(75)] });
  // Must come before this phone's download, while it does not yet know of the second phone's
  // invoice. The sale after the download is expected to have a number of its own.
  await sells(rep, { ...sale, lines: [pieces(3, OLIVES)], repeatsNumber: true });
  await download(rep);
  await sells(rep, { ...sale, lines: [pieces(4, BULGUR)] });
}

/** One more of each kind, printed. */
async function handsOutPaper(rep: Person, { company, ledger }: Day): Promise<void> {
  const { page } = rep;
  for (const keys of ['fatura', 'makbuz', 'tsatis']) await bindPrinter(page, `yazici_${keys}`);

  // The entry must already be in the ledger, because the balance before it is found by taking its
  // own effect off the balance after it. If the account began at 100, earlier deeds added 50 and
  // this invoice adds 90, the paper must show 90, 150 and 240. The whole ledger counts, so the
  // second phone's deeds are in the balance too. Kinds without a price, such as collections, show
  // the sum of their payments in lira instead.
  async function prints(entry: Entry, said = 'Evrak Yazıcıya Gönderildi'): Promise<void> {
    await answer(page, 'Evrakı yazdırmak ister misiniz?');
    await answer(page, said);
    const { name = '', code = '', owes = 0 } = entry.account ?? {};
    const paper = company.printServer.papers().at(-1)?.text ?? '';
    // The label must start a line, so "Bakiye" does not find the "Onceki Bakiye" line. A label
    // that is not on the paper gives NaN, which fails the comparison.
    const figure = (label: string) =>
      Number(RegExp(`^${label} +\\*?(-?[\\d.]+)`, 'm').exec(paper)?.[1]);
    const after = sum([owes, owedBy(ledger, code)], Number);
    expect(paper).toContain(name);
    expect([figure('GENEL TOPLAM'), figure('Onceki Bakiye'), figure('Bakiye')], paper).toEqual([
      rulesOf(entry).price ? totalOf(entry) : sum(entry.payments ?? [], inLira),
      sum([after, -owedBy([entry], code)], Number),
      after,
    ]);
  }

  const invoice: Deed = {
    kind: 'invoice',
    account: GROCER,
    from: VAN,
    lines: [pieces(5, BULGUR), cases(1, SOAP)],
    discount: 10,
  };
  // Done step by step rather than through sells, because the discount has to be entered between
  // the lines and the completion. It takes 10 per cent off each line in the expected total.
  await beginSale(rep, invoice);
  await addLines(page, invoice.lines);
  await tap(page, 'Ara Toplam Iskonto');
  await page.locator('.dialog input').fill(String(invoice.discount));
  await confirmDialog(page);
  await expectTotal(page, invoice);
  await store(rep);
  await prints(rep.did(invoice));

  // The paper is expected to show these ten dollars converted to lira, in the total as in the
  // balances.
  await prints(
    await writesReceipt(rep, { kind: 'collection', account: DINER, payments: [dollars(10)] }),
  );
  await prints(
    await writesReceipt(rep, { kind: 'paymentOut', account: GROCER, payments: [cash(20.5)] }),
  );
  const paidAtOnce = await sellsForMoney(rep, {
    kind: 'collectedSale',
    account: GROCER,
    from: VAN,
    lines: [pieces(1, OLIVES)],
    payments: [cash(176)],
  });
  await prints(paidAtOnce, 'Yazdırma İşlemi Tamamlandı');
}
