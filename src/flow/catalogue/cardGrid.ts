import { html, nothing, type TemplateResult } from 'lit-html';
import { ref } from 'lit-html/directives/ref.js';
import { repeat } from 'lit-html/directives/repeat.js';
import { ceviriGetir } from '../../languages';
import { icon } from '../../ui/icon';
import { type LoadPage, pagedList } from '../../ui/pagedList';
import type { Card } from './cards';
import { texts } from './texts';
import './cardGrid.less';

export interface CardGrid {
  /** Starts a new search. With `keepsCards` the old ones stay until its first page is there. */
  search(load: LoadPage<Card>, keepsCards?: boolean): void;
  /** Draws the content of a page: `head` stays in view above the cards. */
  draw(head: unknown, card: (card: Card) => unknown): TemplateResult;
  /** Notes where the user is, and answers with what takes him there again. */
  mark(): () => void;
}

/** The cards of a search: loaded page by page, and drawn only near the view. */
export function cardGrid(redraw: () => void, signal: AbortSignal, className = ''): CardGrid {
  let loading = false;
  let isFarDown = false;

  const list = pagedList<Card>(() => {
    loading = false;
    redraw();
  }, signal);
  const { drawn } = list;
  const content = () => drawn.list.value?.parentElement;

  const scrolled = ({ currentTarget }: Event) => {
    const { scrollTop, clientHeight } = currentTarget as Element;
    if (isFarDown === (drawn.first > 0 || scrollTop > 3 * clientHeight)) return;
    isFarDown = !isFarDown;
    redraw();
  };
  const toTop = () => {
    // Only the last stretch is seen to scroll: the cards on the way are not drawn.
    drawn.jump();
    content()?.scrollTo(0, innerHeight);
    content()?.scrollTo({ top: 0, behavior: 'smooth' });
  };

  const grid = (found: readonly Card[], card: (card: Card) => unknown) => {
    const cards = found.filter(({ birimler }) => birimler.length > 0);
    return drawn.draw(
      cards.length,
      (first, end) => html`
        <ul class="stock-cards" ${ref(drawn.list)}>
          ${
            // A card that a download changes keeps the quantity that is being typed into it.
            repeat(cards.slice(first, end), ({ stok_kodu }) => stok_kodu, card)
          }
        </ul>
      `,
    );
  };

  return {
    search(load, keepsCards = false) {
      loading ||= !keepsCards;
      isFarDown = false;
      void list.search(load);
      redraw();
    },
    draw: (head, card) => html`
      <div class="page-content catalogue ${className}" @scroll=${scrolled}>
        <div class="list-head">${head}</div>
        ${
          loading
            ? html`<div class="spinner"></div>`
            : list.drawAs((found) => grid(found, card), 'Stok Bulunamadı!')
        }
      </div>
      ${
        isFarDown
          ? html`<button type="button" class="to-top" aria-label=${ceviriGetir(texts.toTop)} @click=${toTop}>
              ${icon('arrow-up')}
            </button>`
          : nothing
      }
    `,
    mark() {
      const { first, end } = drawn;
      const top = content()?.scrollTop ?? 0;
      return () => {
        drawn.jump(first, end);
        content()?.scrollTo(0, top);
      };
    },
  };
}
