/*
 * Checks searching, sorting, paging and ticking of an `OrderList`, with plain strings as orders,
 * whose columns are split at the bar.
 */
import { expect, test } from 'vitest';
import { type Column, OrderList } from './orderList';

const ORDERS = ['A-120|Şahin Gıda', 'A-9|Gıda Şahin', 'A-12|Öz Market'];
const column = (n: number): Column<string> => ({
  title: '',
  text: (order) => order.split('|')[n] ?? '',
});
const [number, name] = [column(0), column(1)];

// Words may stand in any order and in different columns; a quoted phrase must match as it stands.
test.each([
  ['Şahin', [0, 1]],
  ['gida SAHIN', [0, 1]],
  ['"sahin gida"', [0]],
  ['a-12', [0, 2]],
  ['a-12 oz', [2]],
])('searching %s', (text, found) => {
  const list = new OrderList(ORDERS, [number, name]);
  list.search(text);
  expect(list.shown).toEqual(found.map((n) => ORDERS[n]));
});

test('ticks last through pages and searches, and come in the order of the table', () => {
  const list = new OrderList(ORDERS, [number, name], 2);
  // Numeric order is A-9, A-12, A-120, so with two rows a page the second holds A-120 alone.
  list.sortBy(number);
  list.page = 2;
  expect([list.shown, list.counts]).toEqual([
    [ORDERS[0]],
    { all: 3, found: 3, pages: 2, first: 3, last: 3 },
  ]);
  for (const order of ORDERS.slice(0, 2)) list.toggle(order);
  list.search('nothing');
  expect(list.counts).toMatchObject({ found: 0, first: 0, last: 0 });
  expect(list.ticked).toEqual([ORDERS[1], ORDERS[0]]);
  // The same column again, so descending now.
  list.sortBy(number);
  expect(list.ticked).toEqual([ORDERS[0], ORDERS[1]]);
});
