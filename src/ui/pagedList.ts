import { html, nothing, type TemplateResult } from 'lit-html';
import { createRef, ref } from 'lit-html/directives/ref.js';
import { repeat } from 'lit-html/directives/repeat.js';
import { GLOBAL_EVENTS } from '../domain/events';
import { followCards } from '../store/cards/following';
import { dbErrorHandler } from './dialogs';
import { type RowWindow, rowWindow } from './rowWindow';
import { type TableParts, table } from './table';
import './pagedList.less';

/** Rows that a list asks for at a time. */
export const PAGE_SIZE = 20;

/** The rows of a page, as a query asks for them. */
export const sliceOf = (pageIndex: number) => ({ limit: PAGE_SIZE, offset: pageIndex * PAGE_SIZE });

/** One page of results; undefined when the search failed and has shown its own error. */
export type LoadPage<Row> = (pageIndex: number) => Promise<readonly Row[] | undefined>;

/** Where a list stands: its first row in view, and how far that begins below the top. */
export interface ListPlace {
  row: number;
  top: number;
}

export interface PagedList<Row> {
  /** Starts a new search, at its first row or where a list stood. Late results of older ones are dropped. */
  search(load: LoadPage<Row>, from?: ListPlace): Promise<void>;
  /** For the way back from a page that one of its rows opens. */
  place(): ListPlace | undefined;
  /** Finds the rows that are shown anew, as the data have changed. The list stays where it is. */
  refresh(): Promise<void>;
  /** `empty` is shown when nothing was found. */
  draw(row: (row: Row) => unknown, empty: string): TemplateResult;
  /** Leaves it to `body` how the rows are laid out, and which of them are drawn. */
  drawAs(body: (rows: readonly Row[]) => unknown, empty: string): TemplateResult;
  drawTable(parts: TableParts<Row>, empty: string): TemplateResult;
  /** The rows near the view, which are all that `draw` and `drawTable` draw. */
  readonly drawn: RowWindow;
}

/**
 * A list that asks for its next rows when its end comes into view. With a signal, its rows are anew those of
 * the device after each download until then, and name their cards rightly while it runs: whoever taps one must
 * not get the card of before.
 */
export function pagedList<Row>(redraw: () => void, signal?: AbortSignal): PagedList<Row> {
  const drawn = rowWindow(PAGE_SIZE, () => redraw());
  let rows: readonly Row[] = [];
  let current: LoadPage<Row> | undefined;
  /** While it finds the rows anew, no further ones are asked for: a source may go on from its last page. */
  let refreshing: LoadPage<Row> | undefined;
  let pages = 0;
  let more = false;
  /** Tells the ends of older searches from that of the newest. */
  let round = 0;
  const root = createRef();

  const view = () => root.value?.closest('.page-content');
  const topInView = (row: Element) =>
    row.getBoundingClientRect().top - (view()?.getBoundingClientRect().top ?? 0);

  const showTop = () => {
    view()?.scrollTo(0, 0);
    drawn.jump();
  };

  const next = async (load: LoadPage<Row>) => {
    const page = await load(pages).catch(dbErrorHandler);
    if (load !== current) return;
    const isFirstPage = pages === 0;
    if (isFirstPage) rows = [];
    if (page) {
      rows = [...rows, ...page];
      pages += 1;
      more = page.length === PAGE_SIZE;
    }
    if (isFirstPage) showTop();
    else drawn.extend();
  };

  const observer = new IntersectionObserver((seen) => {
    if (!current || current === refreshing || !seen.some(({ isIntersecting }) => isIntersecting))
      return;
    observer.disconnect();
    void next(current);
  });
  const watch = (last: Element | undefined) => {
    observer.disconnect();
    if (last) observer.observe(last);
  };

  const end = (empty: string) => html`
    ${pages > 0 && rows.length === 0 ? html`<li class="no-rows">${empty}</li>` : nothing}
    ${
      // A new element for each page: one that is still in view asks for another.
      repeat(
        more ? [`${round}:${pages}`] : [],
        String,
        () =>
          html`<li class="more-rows"><div class="spinner"></div><span ${ref(watch)}></span></li>`,
      )
    }
  `;

  const foot = (empty: string) =>
    drawn.end < rows.length ? nothing : html`<ul>${end(empty)}</ul>`;

  const drawAs: PagedList<Row>['drawAs'] = (body, empty) => html`
    ${body(rows)}
    <div class="list paged-list" ${ref(root)}><ul>${end(empty)}</ul></div>
  `;

  const showAt = ({ row, top }: ListPlace) => {
    if (row >= rows.length) return;
    drawn.jump(Math.max(0, row - PAGE_SIZE), row + PAGE_SIZE);
    const element = drawn.list.value?.children[row - drawn.first];
    if (element) view()?.scrollBy(0, topInView(element) - top);
  };

  const list: PagedList<Row> = {
    async search(load, from) {
      current = load;
      pages = 0;
      more = false;
      round += 1;
      observer.disconnect();
      // The old rows stay until the new ones are there: a search begins when its field is left, and
      // it may be a tap on a row that leaves it.
      if (!from) return next(load);
      pages = Math.ceil(from.row / PAGE_SIZE) + 1;
      const found = list.refresh();
      const own = current;
      await found;
      if (current === own) showAt(from);
    },
    place() {
      const children = [...(drawn.list.value?.children ?? [])];
      const at = children.findIndex((it) => topInView(it) + it.clientHeight > 0);
      const row = children[at];
      return row && { row: drawn.first + at, top: topInView(row) };
    },
    async refresh() {
      const source = current;
      if (!source) return;
      // Drops what is still on its way for the old rows.
      const load: LoadPage<Row> = (pageIndex) => source(pageIndex);
      current = load;
      refreshing = load;
      const isFirstPage = pages === 0;
      const found: Row[] = [];
      let page: readonly Row[] | undefined;
      let loaded = 0;
      do {
        page = (await load(loaded).catch(dbErrorHandler)) ?? undefined;
        if (load !== current) return;
        found.push(...(page ?? []));
        loaded += 1;
      } while (page?.length === PAGE_SIZE && loaded < pages);
      refreshing = undefined;
      round += 1;
      if (page) {
        // A row that is as it was is not drawn again, and keeps the focus.
        const known = new Map(rows.map((row) => [JSON.stringify(row), row]));
        rows = found.map((row) => {
          const key = JSON.stringify(row);
          const same = known.get(key) ?? row;
          known.delete(key);
          return same;
        });
        pages = loaded;
        more = page.length === PAGE_SIZE;
      }
      if (isFirstPage) showTop();
      else redraw();
    },
    draw: (row, empty) => html`
      <div class="list list-strong paged-list" ${ref(root)}>
        ${drawn.draw(
          rows.length,
          (first, last) => html`
            <ul ${ref(drawn.list)}>${repeat(rows.slice(first, last), (item) => item, row)}</ul>
          `,
        )}
        ${foot(empty)}
      </div>
    `,
    drawn,
    drawAs,
    drawTable: (parts, empty) => html`
      ${table(rows, parts, drawn)}
      <div class="list paged-list" ${ref(root)}>${foot(empty)}</div>
    `,
  };
  if (signal) followCards(() => rows, signal);
  if (signal) GLOBAL_EVENTS.onDownloadComplete.subscribe(() => void list.refresh(), signal);
  return list;
}
