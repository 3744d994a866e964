import { fold } from '../../base/text';
import type { Text } from '../../languages';

export interface Column<O> {
  title: Text;
  text(order: O): string;
}

interface Row<O> {
  order: O;
  /** All its columns, folded once. */
  searched: string;
}

/** A-9 comes before A-10. */
const { compare } = new Intl.Collator('tr', { numeric: true });

/** Words, and phrases in double quotes. */
const wordsOf = (text: string): string[] =>
  [...fold(text).matchAll(/"([^"]+)"|[^\s"]+/g)].map(([word, phrase]) => phrase ?? word);

/** The orders that a query has found. Searching and sorting go over all; turning a page and ticking don't. */
export class OrderList<O> {
  /** Whatever page they are on, and whether the search shows them or not. */
  readonly ticks = new Set<O>();
  sorted: { column: Column<O>; descending: boolean } | undefined;
  searchText = '';
  /** From 1. */
  page = 1;
  private rows: Row<O>[];
  private found: Row<O>[];

  constructor(
    orders: readonly O[],
    columns: readonly Column<O>[],
    public pageSize = orders.length,
  ) {
    this.rows = orders.map((order) => ({
      order,
      searched: fold(columns.map(({ text }) => text(order)).join('\n')),
    }));
    this.found = this.rows;
  }

  get counts() {
    const { page, pageSize } = this;
    const found = this.found.length;
    return {
      all: this.rows.length,
      found,
      pages: Math.max(Math.ceil(found / pageSize), 1),
      first: Math.min((page - 1) * pageSize + 1, found),
      last: Math.min(page * pageSize, found),
    };
  }

  get shown(): O[] {
    const end = this.page * this.pageSize;
    return this.found.slice(end - this.pageSize, end).map(({ order }) => order);
  }

  /** In the order of the list. */
  get ticked(): O[] {
    return this.rows.map(({ order }) => order).filter((order) => this.ticks.has(order));
  }

  toggle(order: O): void {
    if (!this.ticks.delete(order)) this.ticks.add(order);
  }

  search(text: string): void {
    const words = wordsOf(text);
    this.searchText = text;
    this.found = this.rows.filter(({ searched }) => words.every((word) => searched.includes(word)));
    this.page = 1;
  }

  /** The same column again turns the order round. */
  sortBy(column: Column<O>): void {
    const descending = this.sorted?.column === column && !this.sorted.descending;
    this.sorted = { column, descending };
    this.rows = this.rows.toSorted(
      (a, b) => compare(column.text(a.order), column.text(b.order)) * (descending ? -1 : 1),
    );
    this.search(this.searchText);
  }

  /** The first row in view stays in view. */
  resize(pageSize: number): void {
    this.page = Math.floor(((this.page - 1) * this.pageSize) / pageSize) + 1;
    this.pageSize = pageSize;
  }
}
