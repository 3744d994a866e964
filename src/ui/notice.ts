import { html, nothing, type TemplateResult } from 'lit-html';
import { makePubSubContext } from '../base/channel';
import { announce } from './announce';
import { icon } from './icon';
import './notice.less';

/** How something has ended that nobody waits for. */
export interface Notice {
  /** What it is about: news of the same takes its place. */
  about: string;
  state: string;
  look: 'good' | 'quiet' | 'bad';
}

const ICONS = { good: 'circle-check', quiet: 'clock', bad: 'circle-exclamation' } as const;
const SECONDS = { good: 6, quiet: 6, bad: 15 } as const;

let shown: Notice | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;

/** The notice in the bars has changed. */
export const onNotice = makePubSubContext();

function change(notice: Notice | undefined): void {
  shown = notice;
  onNotice.publish();
}

/** Shows it for a while in the bar of whichever page or popup is in view, where it covers nothing. */
export function showNotice(notice: Notice): void {
  announce(`${notice.about}: ${notice.state}`);
  // Bad news stays until it has been read.
  if (shown?.look === 'bad' && notice.look !== 'bad' && notice.about !== shown.about) return;
  clearTimeout(timer);
  timer = setTimeout(() => change(undefined), SECONDS[notice.look] * 1000);
  change(notice);
}

/** Takes back what is no longer true. */
export function dropNotice(about: string): void {
  if (shown?.about === about) change(undefined);
}

/** Whether there is one to show. */
export const isNoticed = (): boolean => shown !== undefined;

export const noticeInBar = (): TemplateResult | typeof nothing =>
  shown
    ? html`<div class="notice">
        <b><bdi>${shown.about}</bdi></b><span class=${shown.look}>${icon(ICONS[shown.look])} ${shown.state}</span>
      </div>`
    : nothing;
