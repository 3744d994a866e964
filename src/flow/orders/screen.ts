/*
 * Builds the screen on which orders are searched, ticked and taken into a document, for whatever
 * `OrderPage` it is given. A search turns the header form into an `OrderList`, shown on the second
 * tab; the ticked orders then go to `islem_siparis_sec` or to the preview. Form, list, scroll
 * place and tab sit in one state object that outlives the page, so that the user finds them again
 * on return. Closing a document or pressing the back key drops it. The form is loaded when the
 * page is shown, and until then the actions do nothing.
 */
import { html, nothing } from 'lit-html';
import {
  followDay,
  type HeaderForm,
  headerFields,
  newHeader,
  refillHeader,
} from '../../entry/header';
import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import { onDownloadState } from '../../sync/download/download';
import { waitForRows } from '../../templates/sync/onlineOrders';
import { actionBar, sideButton } from '../../ui/actionBar';
import { oneAtATime } from '../../ui/guard';
import { icon } from '../../ui/icon';
import { navbar } from '../../ui/navbar';
import { type ListPlace, PAGE_SIZE, pagedList } from '../../ui/pagedList';
import { goBack, navigate, type Screen } from '../../ui/screen';
import { tabs } from '../../ui/tabs';
import { onDocumentClosed } from '../editor';
import { showFailure } from '../failures';
import { texts as flowTexts } from '../texts';
import { ziyaret } from '../visit';
import { orderTable, plainList } from './listView';
import { OrderList } from './orderList';
import { combined, islem_siparis_sec, type OrderPage } from './orderPage';
import type { Order } from './selection';
import { texts } from './texts';
import './screen.less';

const TABLE_ROWS = 10;
const WAREHOUSES = ['depoid', 'depoid_kaynak', 'depoid_hedef'] as const;

interface State<O> {
  filter?: HeaderForm;
  list?: OrderList<O>;
  /** Where the list was left. */
  place?: ListPlace | undefined;
  tab: 'search' | 'list';
}

/**
 * Belongs to the page shown last; undefined when there is none, and the exported function then
 * does nothing.
 */
let searchInView: (() => Promise<void>) | undefined;

/** Runs the search of the order page in view, as its button does. */
export const online_siparis_getir = async (): Promise<void> => searchInView?.();

/** The screen on which orders are found and ticked. */
export function orderScreen<O extends Order>(source: OrderPage<O>): Screen {
  const { kind, columns, isTable, preview } = source;
  /** Back from the list or the start page, all is as it was. After a document it is out of date. */
  let left: State<O> | undefined;
  // Subscribed once per screen and not per page, since a document closes while another page may be
  // in view.
  onDocumentClosed.subscribe(() => {
    left = undefined;
  });

  function listOf(orders: readonly O[]): OrderList<O> {
    // Without `isTable` the size is undefined, and `OrderList` then takes all orders as one page.
    // `showOrders` relies on that: it reads `shown` and cuts it into pages itself.
    const list = new OrderList(orders, columns, isTable && TABLE_ROWS);
    // A new list has no sorting yet, so this first call sorts ascending.
    if (isTable && columns[0]) list.sortBy(columns[0]);
    return list;
  }

  return (page) => {
    const state: State<O> = left ?? { tab: 'search' };
    // The same object and not a copy: whatever the page changes in `state` is there at the next
    // visit.
    left = state;
    const scrolled = pagedList<O>(page.redraw);
    const showOrders = async ({ list, place }: State<O>) => {
      const rows = list?.shown ?? [];
      await scrolled.search(async (n) => rows.slice(n * PAGE_SIZE, (n + 1) * PAGE_SIZE), place);
    };
    page.onShow(() => showOrders(state));
    /** Where a download has taken a warehouse from the user, its orders are no longer his to deliver. */
    const follow = async (filter: HeaderForm) => {
      // Joined to one string, so that the choices before and after the refill can be compared by
      // value.
      const warehouses = () => WAREHOUSES.map((field) => filter.values[field]).join();
      const before = warehouses();
      await refillHeader(filter);
      // The ticks are part of the list and go with it. While the warehouses stay the same, list
      // and ticks are kept.
      if (warehouses() !== before) Object.assign(state, { list: undefined, tab: 'search' });
    };
    page.onBackKey(() => {
      // Leaving by the back key gives up the search; the next visit starts with an empty state.
      left = undefined;
      goBack();
    });
    page.onShow(async () => {
      try {
        const visit = kind.stampsVisit && ziyaret;
        // A form kept from an earlier visit may be out of date, so it is refilled before it is
        // shown; a new one is made only where there is none.
        if (state.filter) await follow(state.filter);
        state.filter ??= await newHeader(source.layout, visit);
        // Keeps the customer to the one being visited, and hides the button that would call up
        // everybody's orders.
        if (visit) state.filter.locked.add('carisecim');
        page.redraw();
      } catch (error) {
        await showFailure(error);
        // Without a form there is nothing to search with, so the page closes once the failure has
        // been told.
        goBack();
      }
    });

    onDownloadState.subscribe(({ running }) => {
      // Only when a download has ended, as the warehouses may differ from then on. The
      // subscription ends with the page.
      if (state.filter && !running) void follow(state.filter).then(page.redraw);
    }, page.signal);

    // Searching, going on and the preview all pass through this one guard, so they share its limit
    // of one at a time. Each gets the form, and none starts before it is loaded.
    const run = oneAtATime(async (action: (filter: HeaderForm) => Promise<void>) => {
      if (state.filter) await action(state.filter);
    }, page.redraw);
    const search = async (filter: HeaderForm) => {
      followDay(filter);
      const orders = await waitForRows(() => source.search(filter));
      // Without an answer the earlier list, its ticks and the tab stay as they were.
      if (!orders) return;
      // The old place belongs to the old list; a new one starts at its top.
      Object.assign(state, { list: listOf(orders), place: undefined, tab: 'list' });
      await showOrders(state);
    };
    const searchThis = async () => run(search);
    page.onShow(() => {
      searchInView = searchThis;
    });
    page.signal.addEventListener('abort', () => {
      // Another page may have registered its own search by now, and that one must stay.
      if (searchInView === searchThis) searchInView = undefined;
    });
    const goOn = (filter: HeaderForm) => {
      // Saved before leaving, so that the list can be shown where it was left.
      state.place = scrolled.place();
      return islem_siparis_sec(source, state.list?.ticked ?? [], filter);
    };
    const showDocuments = () => {
      state.place = scrolled.place();
      navigate(kind.pages.list);
    };
    const showPreview = async (filter: HeaderForm) => {
      const orders = await combined(source, state.list?.ticked ?? []);
      // `combined` has told the user of any fault; with nothing ticked it gives undefined as well.
      if (orders) await preview?.show(orders, filter);
    };

    const tabNames = [
      ['search', ceviriGetir(texts.searchPanel)],
      ['list', ceviriGetir(source.listTitle ?? texts.orderList)],
    ] as const;
    const show = (tab: State<O>['tab']) => {
      state.tab = tab;
      // Also draws the page: at its top, where the first orders belong.
      scrolled.drawn.jump();
    };
    const main = (sign: string, text: Text, action: typeof search) => html`
      <button type="button" class="button button-fill button-large" ?disabled=${!state.filter} @click=${() => run(action)}>
        ${icon(sign)}<span>${ceviriGetir(text)}</span>
      </button>
    `;
    const searchPanel = (filter: HeaderForm) => {
      followDay(filter);
      // Without a customer in the form, a filter such as `customerFilter` sends an empty code.
      const forAll = () => {
        filter.cari = undefined;
        page.redraw();
      };
      return [
        headerFields(filter, page.redraw),
        filter.cari && !filter.locked.has('carisecim')
          ? html`<button type="button" class="button button-outline call-orders" @click=${forAll}>
              ${icon('users')}${ceviriGetir(words.allCustomers)}
            </button>`
          : nothing,
      ];
    };
    // The search tab stays empty until the form is loaded. A table needs a list, so before the
    // first search `plainList` stands in and asks for one; it has room for the first three columns
    // only.
    const content = ({ tab, filter, list }: State<O>) => {
      if (tab === 'search') return filter && searchPanel(filter);
      return isTable && list
        ? orderTable(list, columns, page.redraw)
        : plainList(list, scrolled, columns.slice(0, 3), page.redraw);
    };

    return () => html`
      ${navbar({ title: ceviriGetir(kind.title) })}
      ${actionBar(html`
        ${sideButton('list', flowTexts.documentList, showDocuments)}
        ${preview && state.tab === 'list' ? sideButton('eye', preview.text, () => run(showPreview)) : nothing}
        ${state.tab === 'search' ? main('magnifying-glass', texts.query, search) : main('check', texts.goOn, goOn)}
      `)}
      <div class="page-content">
        ${tabs(tabNames, state.tab, show)} ${content(state)}
      </div>
    `;
  };
}
