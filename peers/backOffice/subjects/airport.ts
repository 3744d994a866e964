/*
 * Runs an airport desk on the ordinary books: vehicles are customer accounts and staff are stock
 * cards, so a hire is an open customer order whose account is a vehicle and whose first line is a
 * badge. The set-up action writes those cards; terminals then place orders through other subjects,
 * and this code only reads them back from the shared order book. One filter over that book answers
 * the terminal's question about what is out and fills the table on the demo page. A separate
 * recorded step locks or unlocks a vehicle's account.
 */
import * as v from 'valibot';
import { html } from '../../demo/html';
import { barcodes, button, note, table } from '../../demo/pieces';
import { action } from '../../standIn';
import { birimId } from '../data/company';
import { idFor } from '../guids';
import { isOpen, type Order } from '../orderBook';
import { tradeHead } from '../orderRows';
import { type Office, recordStep, type Subject, textMethod } from '../subject';
import { number, text } from '../values';

const VEHICLES = { APRON1: 'Apron Aracı 1', APRON2: 'Apron Aracı 2' };
const STAFF = { PRS1001: 'Selin Aydın', PRS1002: 'Murat Kaya' };
const CUSTOMER = 0;
const VAT = 4;
/** Where the id of a line's currency stands. */
const CURRENCY = 18;

/** The airport desk. A vehicle is out for as long as its customer's order is open. */
export function airport({ wholesaler, books, orderBook }: Office) {
  // Decides only what the page shows; the terminal methods look at the order book and don't ask
  // for it.
  let isSetUp = false;

  function setUp() {
    isSetUp = true;
    for (const [cari_kodu, cari_adi] of Object.entries(VEHICLES)) {
      books.put('CARI_HESAPLAR', {
        cari_kodu,
        cari_adi,
        cari_cari_kilitli_flg: 'false',
        bakiye: 0,
      });
    }
    for (const [stok_kodu, stok_adi] of Object.entries(STAFF)) {
      const unit = { birim1_adi: 'ADET', birim1_katsayi: 1 };
      books.put('STOKLAR', { stok_kodu, stok_adi, perakende_kdv: VAT, toptan_kdv: VAT, ...unit });
      // The badge's barcode is the stock code itself, so a scan of PRS1001 leads back to card
      // PRS1001.
      books.put('BARKOD_TANIMLARI', { bar_kodu: stok_kodu, stok_kodu, birim: birimId('ADET') });
    }
  }

  const staffOf = ({ lines }: Order) => text(lines[0]?.satir.stok_kodu);
  // An empty argument switches its filter off: openHires() gives every hire, openHires('APRON1')
  // only those of that vehicle. The staff member is read from an order's first line, so further
  // lines don't count.
  const openHires = (cari_kodu = '', stok_kodu = '') =>
    orderBook
      .all()
      .filter((it) => it.tip === CUSTOMER && it.cari_kodu in VEHICLES && isOpen(it))
      .filter((it) => !cari_kodu || it.cari_kodu === cari_kodu)
      .filter((it) => !stok_kodu || staffOf(it) === stok_kodu);

  const askedHires = textMethod(({ body }) => {
    const [vehicle, badge] = [text(body.cari_kodu), text(body.stok_kodu)];
    if (!vehicle && !badge) return { status: 99 };
    // A badge arrives as a barcode but orders hold stock codes, hence the lookup. With no badge
    // the value stays empty and only the vehicle filters.
    const staff = badge && text(books.find('BARKOD_TANIMLARI', badge)?.stok_kodu);
    const data = openHires(vehicle, staff).map(({ cari_kodu, seri_no, sira_no, depo_no }) => ({
      cari_adi: books.find('CARI_HESAPLAR', cari_kodu)?.cari_adi,
      cari_kodu,
      seri: seri_no,
      sira_no,
      depo_id: number(depo_no),
      depo_adi: books.find('DEPOLAR', depo_no)?.depo_adi,
    }));
    return { status: 1, data };
  });

  const lines = textMethod(({ body, user }) => {
    const data = orderBook.named([CUSTOMER], body.seri_no, body.sira_no).flatMap((order) =>
      order.lines.map((line) => {
        const doviz = wholesaler.rows('DOVIZ').find((it) => it.kur_no === line.satir.doviz_cinsi);
        // Array `with` gives a copy and throws when the index is out of range, so the head must
        // hold at least 19 values. The currency's id is put in the form that this user's terminal
        // gets.
        return tradeHead(books, order, line).with(CURRENCY, idFor(user, 'DOVIZ', doviz?.id));
      }),
    );
    return { status: 1, data };
  });

  const cards = (title: string, names: Record<string, string>) =>
    Object.entries(names).map(([code, about]) => ({ title, code, about }));
  const desk = () => html`
    ${barcodes([...cards('Vehicle', VEHICLES), ...cards('Badge', STAFF)])}
    ${table(openHires(), { Vehicle: (it) => it.cari_kodu, Badge: staffOf }, 'No vehicle is out.')}`;

  return {
    methods: { arac_islemde_mi: askedHires, online_siparis_detaylar: lines },
    steps: {
      14: recordStep(({ cari_kodu, cari_kilitli_flag }) => {
        const vehicle = text(cari_kodu);
        // Checked before the write, so that an unknown code is refused and doesn't become a new
        // account.
        if (!books.find('CARI_HESAPLAR', vehicle)) return false;
        // The flag is stored as text, as in the set-up: 1 gives 'true', anything else 'false'.
        const cari_cari_kilitli_flg = String(number(cari_kilitli_flag) === 1);
        books.put('CARI_HESAPLAR', { cari_kodu: vehicle, cari_cari_kilitli_flg });
        return true;
      }),
    },
    changes: { 'airport-set-up': action(v.object({}), setUp) },
    section: () => ({
      title: 'Airport desk',
      content: html`
        ${note('Add its vehicles and staff, download data in the terminal, and open "Araç İşlemleri" there.')}
        ${isSetUp ? desk() : button('Add vehicles and staff', 'airport-set-up')}`,
    }),
  } satisfies Subject;
}
