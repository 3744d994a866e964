import { html, type TemplateResult } from 'lit-html';
import { userText } from '../../domain/user';
import { ceviriGetir, type Text } from '../../languages';
import { type CustomerListRow, cari_listele } from '../../store/customers/customerSearch';
import { db } from '../../store/databases';
import { matchesSql, searchPatterns } from '../../store/search/searchIndex';
import { showAlert } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { navbar } from '../../ui/navbar';
import { type ListPlace, type LoadPage, PAGE_SIZE, pagedList } from '../../ui/pagedList';
import { searchField } from '../../ui/searchField';
import { texts } from './texts';

/** The page or popup that shows a picker. */
interface Host {
  redraw(): void;
  readonly signal: AbortSignal;
}

interface Picker<Row> {
  hint: Text;
  /** Shown when nothing is found. */
  empty: Text;
  search(text: string): LoadPage<Row>;
  row(row: Row): string | TemplateResult;
  pick(row: Row): void | Promise<void>;
}

/** What was searched for in a list, and where it stood. */
export interface LeftList {
  text: string;
  place?: ListPlace | undefined;
}

/** A list that is searched, and one of whose rows is tapped. */
export function searchedList<Row>(
  host: Host,
  { hint, empty, search, row, pick }: Picker<Row>,
  { text: initial, place }: LeftList = { text: '' },
) {
  const list = pagedList<Row>(host.redraw, host.signal);
  let text = initial;
  const find = (from?: ListPlace) => void list.search(search(text), from);
  // As one types: a search that began when the field is left would replace the row that is being tapped.
  const typed = (value: string) => {
    text = value;
    find();
  };
  find(place);

  const tap = oneAtATime(pick);

  const draw = () => html`
    <div class="list-head">${searchField({ hint: ceviriGetir(hint), initial, typed })}</div>
    ${list.draw(
      (item) => html`<li>
        <button type="button" class="pick-row" @click=${() => tap(item)}>${row(item)}</button>
      </li>`,
      ceviriGetir(empty),
    )}
  `;
  return { draw, left: (): LeftList => ({ text, place: list.place() }) };
}

function picker<Row>(host: Host, { title, ...rows }: Picker<Row> & { title: Text }) {
  const list = searchedList(host, rows);
  return () =>
    html`${navbar({ title: ceviriGetir(title) })}<div class="page-content">${list.draw()}</div>`;
}

/** The customers that the user may work with. */
export const customerPicker: Omit<Picker<CustomerListRow>, 'row' | 'pick'> = {
  hint: texts.searchCustomer,
  empty: texts.noCustomers,
  search: (arama_text) => (pageIndex) =>
    cari_listele({ arama_text, pageIndex, pageSize: PAGE_SIZE }),
};

export const db_cari_liste = (host: Host, pick: (row: CustomerListRow) => void | Promise<void>) =>
  picker<CustomerListRow>(host, {
    ...customerPicker,
    title: texts.chooseCustomer,
    row: ({ cari_kodu, cari_adi }) =>
      html`<span class="quiet">(${cari_kodu})</span> <b>${cari_adi}</b>`,
    pick,
  });

export interface AddressRow {
  cari_kodu: string;
  cari_adres_id: number;
  adres_no: number;
  adres: string;
}

const ADDRESSES = 250;

/** The addresses of a customer that the user may visit. Without one there is nothing to pick. */
export const db_cari_adres_liste = (
  host: Host,
  cari_kodu: string,
  pick: (row: AddressRow) => void | Promise<void>,
  leave: () => void,
) =>
  picker<AddressRow>(host, {
    title: texts.chooseAddress,
    hint: 'Cari Adres Ara',
    empty: texts.noAddress,
    search: (text) => async (pageIndex) => {
      // All of them are one page.
      if (pageIndex > 0) return [];
      const plasiyer = userText('plasiyer_kodu');
      const match = searchPatterns(text)?.match;
      const rows = await db.rows<AddressRow>(
        `SELECT id AS cari_adres_id, cari_kodu, adres_no, IFNULL(adres, '') AS adres FROM CARI_HESAP_ADRESLERI
         WHERE cari_kodu = ?1 AND is_delete IS NOT 1 AND (?2 = '' OR IFNULL(plasiyer_kodu, '') IN ('', ?2))
           AND (?3 IS NULL OR ${matchesSql("IFNULL(adres, '')", '?3')})
         ORDER BY adres_no LIMIT ${ADDRESSES}`,
        [cari_kodu, plasiyer, match ?? null],
      );
      if (rows.length === 0 && !match) {
        await showAlert(ceviriGetir(texts.noAddress));
        leave();
      }
      return rows;
    },
    row: ({ adres }) => adres,
    pick,
  });
