/*
 * Creates the label queue and keeps a floating button in step with it. Every change of the queue
 * calls draw, which renders the button for the current state into a holder that is made on the
 * first call. A tap opens the queue popup or, once the queue is completed, says so and clears it.
 * Importing the module is enough to start this, since it subscribes at its end.
 */
import { html, nothing, render } from 'lit-html';
import { LabelQueue } from '../../print/labels/queue';
import { refill } from '../../print/labels/refill';
import { sendQueuedCopy } from '../../print/transports/send';
import { followCards } from '../../store/cards/following';
import { showAlert } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { icon } from '../../ui/icon';
import { myApp } from '../../ui/screen';
import { openQueuePopup, QUEUE_TITLE } from './queuePopup';
import './queueButton.less';

/** The application's label queue. Its button floats over every page for as long as there is one. */
export const labelQueue = new LabelQueue(async (item) => sendQueuedCopy(await refill(item)));

followCards(() => labelQueue.items);

/**
 * Keyed by the state of the queue; 'none' is missing because nothing is drawn for it. An empty
 * mark leaves out the second icon.
 */
const LOOKS = {
  held: { look: 'etiket-baski-on-pause', sign: 'print', mark: 'pause' },
  printing: { look: 'etiket-baski-on-resume', sign: 'print', mark: 'play' },
  error: { look: 'etiket-baski-on-error', sign: 'exclamation', mark: '' },
  completed: { look: 'etiket-baski-on-complete', sign: 'thumbs-up', mark: '' },
};

let holder: HTMLElement | undefined;
let shownItems = 0;

const fab_clicked = oneAtATime(async () => {
  if (labelQueue.state !== 'completed') return openQueuePopup(labelQueue);
  await showAlert('Yazdırma kuyruğu tamamlandı!');
  // The state is tested again because labels may have been added while the message was open, and
  // clearing would lose them.
  if (labelQueue.state === 'completed') await labelQueue.clear();
}, draw);

function button({ look, sign, mark }: (typeof LOOKS)['held'], count: number) {
  const name = count > 0 ? `${QUEUE_TITLE}: ${count}` : QUEUE_TITLE;
  return html`<button type="button" class="print-queue-fab ${look}" aria-label=${name} @click=${fab_clicked}>
    ${icon(sign)}${count > 0 ? html`<b>${count}</b>` : nothing}
    ${mark ? html`<span>${icon(mark)}</span>` : nothing}
  </button>`;
}

/** What an editor's document comes to. */
const TOTALS = ':is(.editor-foot, .receipt-sums)';

/** Over an editor it stands above the totals, whose height changes with them. */
function makeHolder(): HTMLElement {
  const made = myApp.el.appendChild(document.createElement('div'));
  // With the bottom of the application at 800 and the top of the totals at 680, --foot becomes
  // 120px.
  const place = (foot: Element) => {
    const height = myApp.el.getBoundingClientRect().bottom - foot.getBoundingClientRect().top;
    made.style.setProperty('--foot', `${height}px`);
  };
  const size = new ResizeObserver(([foot]) => foot && place(foot.target));
  // Lets go of the previous page's totals before looking for those of the current one. A
  // ResizeObserver also reports when it starts to observe, so the first height needs no call of
  // its own.
  const follow = () => {
    size.disconnect();
    made.style.removeProperty('--foot');
    const foot = document.querySelector(`.page-current ${TOTALS}`);
    if (foot) size.observe(foot);
  };
  document.addEventListener('page:afterin', follow);
  follow();
  return made;
}

function draw(): void {
  const { state, items } = labelQueue;
  holder ??= makeHolder();
  // Counts copies, not items: two items of 3 and 5 show 8.
  const count = items.reduce((sum, item) => sum + item.count, 0);
  render(state === 'none' || fab_clicked.running ? nothing : button(LOOKS[state], count), holder);
  // The button pulses only when the number of items has grown, not when one is removed or printed.
  if (items.length > shownItems) holder.firstElementChild?.animate({ scale: [1, 1.3, 1] }, 500);
  shownItems = items.length;
}

labelQueue.onChange.subscribe(draw);
labelQueue.onFailure.subscribe(console.error);
