/*
 * Lists sales terms in a paged table with a search field above it. Typing only stores the text; a
 * new search starts when the screen is created, when a change event bubbles up to the list head,
 * and when the text becomes empty. Each search hands the paged list a loader that fetches one
 * slice by its page index.
 */
import { html } from 'lit-html';
import { ceviriGetir } from '../../../languages';
import { words } from '../../../languages/words';
import { type SalesTerm, salesTerms } from '../../../store/reports/masterData';
import { texts } from '../../../templates/reports/texts';
import { navbar } from '../../../ui/navbar';
import { pagedList, sliceOf } from '../../../ui/pagedList';
import type { Screen } from '../../../ui/screen';
import { searchField } from '../../../ui/searchField';
import type { Column } from '../../../ui/table';
import { covered } from '../../../ui/waiting';

const satisSartiRaporu: Screen = (page) => {
  const columns: Column<SalesTerm>[] = [
    { title: words.customerName, cell: (row) => row.cari_adi },
    { title: words.stockName, cell: (row) => row.stok_adi },
    { title: words.price, cell: (row) => row.fiyat, isNumber: true },
    ...([1, 2, 3] as const).map(
      (n): Column<SalesTerm> => ({
        title: `${ceviriGetir(words.discount)}-${n}`,
        // Reads isk1, isk2 or isk3: n = 2 gives a title that ends in -2 and the value of isk2.
        cell: (row) => row[`isk${n}`],
        isNumber: true,
      }),
    ),
  ];
  const list = pagedList<SalesTerm>(page.redraw);
  let text = '';

  function CariSatisSartlariGetir(): void {
    // Fixed for this search, so that pages loaded later still match the text of the first page,
    // even if the user has typed on since.
    const sought = text;
    const load = (pageIndex: number) => salesTerms(sought, sliceOf(pageIndex));
    void covered(() => list.search(load), ceviriGetir(texts.loading));
  }
  CariSatisSartlariGetir();

  const typed = (value: string) => {
    text = value;
    // The field's own buttons empty it without a change event.
    if (text === '') CariSatisSartlariGetir();
  };

  return () => html`
    ${navbar({ title: ceviriGetir(texts.termsPage) })}
    <div class="page-content">
      <div class="list-head" @change=${CariSatisSartlariGetir}>
        ${searchField({ hint: ceviriGetir(texts.searchTerms), typed })}
      </div>
      ${list.drawTable({ columns }, ceviriGetir(texts.noTerms))}
    </div>
  `;
};

export default satisSartiRaporu;
