import { render, type TemplateResult } from 'lit-html';
import { onNotice } from './notice';

/*
 * A screen's set-up runs once and returns what draws it. A list whose rows open pages keeps its place, since going
 * back builds a page anew. What a tap starts is wrapped in `oneAtATime`, and work that blocks the screen in
 * `covered`.
 */

/** What pages and popups have in common. */
export interface Surface {
  readonly el: HTMLElement;
  /** Aborted when it has gone: stops its requests, timers and subscriptions. */
  readonly signal: AbortSignal;
  /** Draws again; only what changed is touched. Does nothing during set-up or after it has gone. */
  redraw(): void;
  /** Runs once it has come into view, or at once if it is. */
  onShow(fn: () => unknown): void;
}

export type Draw = () => TemplateResult;

/** Made once. An error keeps what was at work when it was made: at the end of a screen, that is the next one. */
const GONE = new DOMException('The screen has gone', 'AbortError');

/** A surface, and the steps of its life for whoever opens it. */
export function createSurface(el: HTMLElement) {
  const gone = new AbortController();
  let draw: Draw | undefined;
  let waiting: (() => unknown)[] | undefined = [];
  const surface: Surface = {
    el,
    signal: gone.signal,
    redraw: () => {
      if (draw && !gone.signal.aborted) render(draw(), el);
    },
    onShow: (fn) => {
      if (waiting) waiting.push(fn);
      else if (!gone.signal.aborted) fn();
    },
  };
  onNotice.subscribe(surface.redraw, gone.signal);
  return {
    surface,
    drawWith(prepared: Draw): void {
      draw = prepared;
      surface.redraw();
    },
    shown(): void {
      const due = waiting ?? [];
      waiting = undefined;
      for (const fn of due) surface.onShow(fn);
    },
    end: (): void => gone.abort(GONE),
  };
}
