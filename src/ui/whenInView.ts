import { html } from 'lit-html';
import { keyed } from 'lit-html/directives/keyed.js';
import { ref } from 'lit-html/directives/ref.js';
import './whenInView.less';

/** Draws an end of the rows that calls when it is scrolled to; with another key it calls again. */
export function whenInView(reached: () => void): (key: number) => unknown {
  const observer = new IntersectionObserver((seen) => {
    if (seen.at(-1)?.isIntersecting) reached();
  });
  const watch = (element: Element | undefined) => {
    observer.disconnect();
    if (element) observer.observe(element);
  };
  return (key) => keyed(key, html`<div class="more-lines" ${ref(watch)}></div>`);
}
