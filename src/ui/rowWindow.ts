import { html, nothing, type TemplateResult } from 'lit-html';
import { createRef, type Ref } from 'lit-html/directives/ref.js';
import { whenInView } from './whenInView';

/** Rows that lie more heights of the view than this above or below it are dropped. */
const KEPT = 2;

export interface RowWindow {
  /** For the element that has one child for each row. */
  readonly list: Ref<HTMLElement>;
  /** The drawn rows are those from `first` up to, but without, `end`. */
  readonly first: number;
  readonly end: number;
  /** Draws the list, and an end on each side where more of the `count` rows follow. */
  draw(count: number, list: (first: number, end: number) => unknown): TemplateResult;
  /** Draws other rows, by default the first ones. Scrolling to them is up to the caller. */
  jump(first?: number, end?: number): void;
  /** Draws the rows that follow the view. */
  extend(): void;
}

/**
 * Keeps a long list or grid cheap: only its rows near the view are drawn. Where the user comes to an end
 * of them, `step` rows are added there and the distant ones go, while what he sees stays in its place.
 */
export function rowWindow(step: number, redraw: () => void): RowWindow {
  const list = createRef<HTMLElement>();
  let [first, end] = [0, step];

  const move = (towards: 'start' | 'end') => {
    const content = list.value?.closest('.editor-lines, .page-content');
    if (!list.value || !content) return redraw();
    const view = content.getBoundingClientRect();
    const isNear = (row: Element) => {
      const { top, bottom } = row.getBoundingClientRect();
      return bottom >= view.top - KEPT * view.height && top <= view.bottom + KEPT * view.height;
    };
    const rows = [...list.value.children];
    const near = rows.filter(isNear);
    const [anchor] = near;
    if (!anchor) return redraw();

    first += rows.indexOf(anchor);
    end = first + near.length;
    // Whole rows of a grid, or every card would change its column.
    const columns = getComputedStyle(list.value).gridTemplateColumns.split(' ').length;
    if (towards === 'start') first = Math.max(0, first - Math.ceil(step / columns) * columns);
    else end += step;

    // By a row that is seen: those above it may get another height, as the columns of a table do a width.
    const seen = near.find((row) => row.getBoundingClientRect().bottom > view.top) ?? anchor;
    const before = seen.getBoundingClientRect().top;
    redraw();
    const moved = seen.getBoundingClientRect().top - before;
    // Mostly the browser has held it in place itself, and scrolling would stop a fling.
    if (Math.abs(moved) >= 1) content.scrollBy(0, moved);
  };
  const above = whenInView(() => move('start'));
  const below = whenInView(() => move('end'));

  return {
    list,
    get first() {
      return first;
    },
    get end() {
      return end;
    },
    draw(count, rows) {
      // Rows were deleted or filtered out.
      if (first >= count) [first, end] = [0, step];
      return html`
        ${first > 0 ? above(first) : nothing} ${rows(first, end)} ${end < count ? below(end) : nothing}
      `;
    },
    jump(from = 0, to = from + step) {
      [first, end] = [from, to];
      redraw();
    },
    extend: () => move('end'),
  };
}
