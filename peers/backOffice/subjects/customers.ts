/*
 * Keeps customers' cards and addresses in step with what terminals send. Every incoming record
 * goes through a handler that either writes to the books or returns an objection; a wrapper logs
 * the outcome for the demo page and turns it into the reply. New rows are remembered with the user
 * who made them, which tells a repeated record from a clash with somebody else's. Balances go the
 * other way, as a data set that updates existing customers on the terminal.
 */
import * as v from 'valibot';
import { DB_TABLES } from '../../../src/store/import/dataSets';
import { html } from '../../demo/html';
import { button, note, sent, table, warning } from '../../demo/pieces';
import { action } from '../../standIn';
import type { Row } from '../data/rows';
import { type Call, type Office, recordStep, type Subject } from '../subject';
import { type Json, number, text } from '../values';

/** Rows on the demo's page: few, because it reloads every few seconds. */
const SHOWN = 30;

/** Takes a record, or gives its objection. */
type Take = (record: Json, call: Call) => string | undefined;

/** Customers' cards, addresses and balances. */
export function customers({ books, wholesaler }: Office) {
  wholesaler.addUser('Works through the route in its order; new customers need contact data', {
    kullanici_adi: 'rota',
    tam_adi: 'Kemal Yol',
    yetki_rota: 2,
    yeni_cari_vkn_zorunlu: 1,
    yeni_cari_iletisim_bilgileri_zorunlu: 1,
  });

  // Holds accepted and refused records in order of arrival. It only grows; the page shows the last
  // 30, newest first.
  const arrived: { what: string; record: Json; objection: string | undefined }[] = [];
  /** Who made a row. The same user may send it again, as the reply may have been lost; that changes nothing. */
  const makers = new Map<object, string>();
  // A row without a known maker, such as one opened on the demo page, also counts as another's.
  // The map is keyed by the row object itself, so this relies on find giving the same object that
  // put returned.
  const isAnothers = (row: object | undefined, { user }: Call) =>
    row !== undefined && makers.get(row) !== user.kullanici_adi;

  const customerOf = ({ cari_kodu }: Json) => books.find('CARI_HESAPLAR', text(cari_kodu));
  const addressOf = ({ cari_kodu, adres_no }: Json) =>
    books.find('CARI_HESAP_ADRESLERI', text(cari_kodu), text(adres_no));

  // Picks the only five columns that a change may touch; anything else in the record is dropped.
  const cardOf = (record: Json) => ({
    cari_kodu: text(record.cari_kodu),
    cari_adi: text(record.cari_adi),
    vergi_dairesi: text(record.vergi_dairesi),
    vergi_numarasi: text(record.vergi_numarasi),
    eposta: text(record.eposta),
  });

  const checkCard = (record: Json): string | undefined => {
    const { cari_kodu, cari_adi } = cardOf(record);
    return cari_kodu && cari_adi ? undefined : 'code or name missing';
  };

  // An existing code is settled first, so a repeat from its maker succeeds without a second write,
  // even if the card was changed in between.
  const addCustomer: Take = (record, call) => {
    const known = customerOf(record);
    if (known) return isAnothers(known, call) ? 'code taken' : undefined;
    const objection = checkCard(record);
    if (objection) return objection;
    // A new card keeps all that the record holds, unlike a change, but its currency id is set to 1
    // whatever was sent.
    const fresh = { ...(record as Row<'CARI_HESAPLAR'>), doviz_id: 1 };
    makers.set(books.put('CARI_HESAPLAR', fresh), call.user.kullanici_adi);
    return undefined;
  };

  const changeCustomer: Take = (record) => {
    const objection = customerOf(record) ? checkCard(record) : 'unknown customer';
    // Cards from terminals carry no money: what is owed stays.
    if (!objection) books.put('CARI_HESAPLAR', cardOf(record));
    return objection;
  };

  // Shared by adding and changing. The number of the address is stored as a number, though lookups
  // pass it as text.
  const putAddress = (record: Json) =>
    books.put('CARI_HESAP_ADRESLERI', {
      ...(record as Row<'CARI_HESAP_ADRESLERI'>),
      adres_no: number(record.adres_no),
    });

  // The customer has to exist first, so a terminal's new customer must be taken before that
  // customer's addresses.
  const addAddress: Take = (record, call) => {
    if (!customerOf(record)) return 'unknown customer';
    const known = addressOf(record);
    if (known) return isAnothers(known, call) ? 'address number taken' : undefined;
    if (!text(record.adres)) return 'address missing';
    makers.set(putAddress(record), call.user.kullanici_adi);
    return undefined;
  };

  // Makers aren't asked here: any user may change an address, as long as it exists and the new
  // text isn't empty.
  const changeAddress: Take = (record) => {
    if (!addressOf(record)) return 'unknown address';
    if (!text(record.adres)) return 'address missing';
    putAddress(record);
    return undefined;
  };

  // A deletion calls the address number cari_adres_no, so it is renamed for the lookup. A missing
  // row is no objection, which lets a repeated deletion succeed.
  const removeAddress: Take = ({ cari_kodu, cari_adres_no }) => {
    const row = addressOf({ cari_kodu, adres_no: cari_adres_no });
    if (row) books.remove('CARI_HESAP_ADRESLERI', row);
    return undefined;
  };

  const step = (what: string, take: Take) =>
    recordStep((record, call) => {
      const objection = take(record, call);
      // Logged after the handler, with its verdict, so refused records show on the page too.
      arrived.push({ what, record, objection });
      return !objection;
    });

  return {
    dataSets: {
      // Each entry is an update, not a row: `where` finds the customer on the terminal and `set`
      // overwrites just the balance and the risk limit.
      [DB_TABLES.CARI_HESAP_TEMINATLARI]: (_, since) =>
        books.since('CARI_HESAPLAR', since).map(({ cari_kodu, bakiye, risklimiti }) => ({
          where: { cari_kodu },
          set: { bakiye, risklimiti },
        })),
    },
    steps: {
      0: step('New customer', addCustomer),
      1: step('Changed customer', changeCustomer),
      2: step('New address', addAddress),
      3: step('Changed address', changeAddress),
      4: step('Deleted address', removeAddress),
    },
    changes: {
      newCustomer: action(v.object({ cari_kodu: v.string(), cari_adi: v.string() }), (card) => {
        // Spread after the card, and doviz_id after both, so these terms hold for every account
        // opened from the page.
        const terms = { cari_cari_kilitli_flg: 'false', cari_baglanti_tipi: 0, fiyat_liste_no: 1 };
        books.put('CARI_HESAPLAR', { ...card, ...terms, doviz_id: 1 });
      }),
      'delete-customer': action(v.object({ cari_kodu: v.string() }), (card) => {
        const row = customerOf(card);
        if (row) books.remove('CARI_HESAPLAR', row);
      }),
    },
    section: () => ({
      title: 'Customers',
      content: html`${table(
        arrived.slice(-SHOWN).reverse(),
        {
          Change: ({ what }) => what,
          Customer: ({ record }) => sent(text(record.cari_kodu), record),
          Result: ({ objection }) => (objection ? warning(objection) : 'taken'),
        },
        'Cards and addresses that are changed on the terminal appear here after "Veri Gönder".',
      )}${note(
        'A taken code is refused. Branches of a chain may share its tax number.',
      )}${button('Open an account', 'newCustomer', { asked: { cari_kodu: 'Code', cari_adi: 'Name' } })}`,
    }),
  } satisfies Subject;
}
