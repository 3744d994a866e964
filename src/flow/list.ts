import { html, nothing, type TemplateResult } from 'lit-html';
import { ceviriGetir } from '../languages';
import { evraklari_getir } from '../store/documents/listing';
import { onPurged } from '../store/documents/purge';
import { EVRAK_AKTARIM_DURUM, OUTCOME } from '../store/documents/row';
import { onDownloadState } from '../sync/download/download';
import { onWaitingChanged } from '../sync/upload/documentUpload';
import { actionBar } from '../ui/actionBar';
import { oneAtATime } from '../ui/guard';
import { icon } from '../ui/icon';
import { navbar } from '../ui/navbar';
import { PAGE_SIZE, pagedList } from '../ui/pagedList';
import type { Screen } from '../ui/screen';
import { showFailure } from './failures';
import type { BaseKind, ListAction } from './kind';
import { reprint } from './listActions';
import type { ListRow } from './listLines';
import { onDocumentPrinted } from './print';
import { hasLostRight } from './rights';
import { missingTotal } from './store';
import { texts } from './texts';
import './list.less';

/** Nobody sends it for as long as its user doesn't, or the server fails on it. */
const waitsLong = (row: ListRow): boolean =>
  hasFailed(row) ||
  (row.durum === EVRAK_AKTARIM_DURUM.BEKLIYOR && row.reddedildi === OUTCOME.RESTORED);

/** It is on its way for as long as the server fails on it. */
const hasFailed = ({ durum, reddedildi }: ListRow): boolean =>
  durum === EVRAK_AKTARIM_DURUM.BEKLIYOR && reddedildi === OUTCOME.FAILED;

/** The stored documents of a kind, and what can be done to them: first those not sent yet. */
export const documentList =
  (kind: BaseKind): Screen =>
  (page) => {
    const { unsent, sent = unsent, actions, empty = texts.noDocuments, create, send } = kind.list;
    const tips = kind.list.tips ?? kind.stored.tip;
    const fields = [...new Set([...unsent, ...sent, ...actions].flatMap((it) => it.fields ?? []))];
    const opened = new Set<number>();
    const list = pagedList<ListRow>(page.redraw);
    /** Something in the list is not sent yet, as far as it has been read. */
    let waits = true;
    /** Taken by an upload that got no answer, they stand in no such list, but are not sent either. */
    const hidesWaiting = () => waits && !kind.list.sent;
    const load = () => {
      let after: ListRow | undefined;
      void list.search(async () => {
        try {
          const rows = await evraklari_getir(tips, { fields, after, limit: PAGE_SIZE });
          // What waits stands first.
          if (!after) waits = rows.some(({ durum }) => durum !== EVRAK_AKTARIM_DURUM.AKTARILDI);
          after = rows.at(-1);
          for (const row of rows) {
            if (row.tip === kind.stored.tip) row.yekun ??= await missingTotal(kind, row.id);
          }
          return kind.list.sent
            ? rows
            : rows.filter((it) => it.durum === EVRAK_AKTARIM_DURUM.AKTARILMADI || waitsLong(it));
        } catch (error) {
          await showFailure(error);
          return undefined;
        }
      }, list.place());
    };
    load();
    // Also when the print was offered after a completion, and ends while the list is already shown.
    onDocumentPrinted.subscribe(load, page.signal);
    onPurged.subscribe(load, page.signal);
    // What is sent can't be changed any more.
    onWaitingChanged.subscribe(() => waits && load(), page.signal);
    // It may have taken away the right to change them.
    onDownloadState.subscribe(({ running }) => running || page.redraw(), page.signal);

    const act = oneAtATime(async (action: Pick<ListAction, 'run'>, id: number) => {
      try {
        if (await action.run(kind, id)) load();
      } catch (error) {
        // It may have been sent or deleted meanwhile.
        load();
        await showFailure(error);
      }
    });
    const toggle = (id: number) => {
      if (!opened.delete(id)) opened.add(id);
      page.redraw();
    };

    const button = (id: number, action: ListAction) => html`
      <button type="button" class=${`button button-outline ${action.color ?? ''}`} @click=${() => act(action, id)}>
        ${icon(action.icon)}${ceviriGetir(action.text)}
      </button>
    `;
    const row = (document: ListRow): TemplateResult => {
      const { id, durum } = document;
      if (durum !== EVRAK_AKTARIM_DURUM.AKTARILMADI) {
        const state =
          durum === EVRAK_AKTARIM_DURUM.AKTARILDI ? texts.documentSent : texts.documentWaits;
        const face = html`
          ${sent.map((line) => line.draw(document))}
          <strong class="bad">${ceviriGetir(hasFailed(document) ? texts.documentFailed : state)}</strong>
        `;
        return html`
          <li class="stored-document sent">
            ${
              // Another kind in the same list has a print of its own, or none.
              kind.print && document.tip === kind.stored.tip
                ? html`<button type="button" class="document-face" @click=${() => act({ run: reprint }, id)}>
                    ${face}${icon('print')}
                  </button>`
                : html`<div class="document-face" tabindex="0">${face}</div>`
            }
          </li>
        `;
      }
      const face = [
        ...unsent.map((line) => line.draw(document)),
        document.reddedildi === OUTCOME.REFUSED
          ? html`<span class="bad">${ceviriGetir(texts.documentRefused)}</span>`
          : nothing,
      ];
      const allowed = actions.filter((action) => action.isOffered(document));
      if (allowed.length === 0) {
        return html`<li class="stored-document"><div class="document-face">${face}</div></li>`;
      }
      const isOpened = opened.has(id);
      return html`
        <li class="stored-document">
          <button
            type="button"
            class="document-face"
            aria-expanded=${isOpened}
            @click=${() => toggle(id)}
          >
            ${face}${icon(isOpened ? 'chevron-up' : 'chevron-down')}
          </button>
          ${
            isOpened
              ? html`<div class="document-actions">${allowed.map((it) => button(id, it))}</div>`
              : nothing
          }
        </li>
      `;
    };

    const begin = oneAtATime(async () => {
      // It may lead to several kinds, each with a right of its own.
      if (!(await hasLostRight({ pages: kind.pages }))) await create?.run();
    });
    const createBar = create
      ? actionBar(html`
          <button type="button" class="button button-fill button-large" @click=${begin}>
            ${icon('plus')}<span>${ceviriGetir(create.text)}</span>
          </button>
        `)
      : nothing;

    const sendBar =
      send &&
      actionBar(html`
        <button type="button" class="button button-fill button-large" @click=${oneAtATime(() => send().finally(load))}>
          ${icon('cloud-arrow-up')}<span>Veri Gönder</span>
        </button>
      `);

    const top = kind.list.button;
    const topButton =
      top &&
      html`
        <button type="button" class="button button-outline list-top-button" @click=${oneAtATime(top.run)}>
          ${icon(top.icon)}${ceviriGetir(top.text)}
        </button>
      `;

    return () => html`
      ${navbar({ title: ceviriGetir(kind.list.title ?? kind.title) })} ${createBar} ${sendBar}
      <div class="page-content">${topButton}${list.draw(row, ceviriGetir(hidesWaiting() ? texts.documentWaits : empty))}</div>
    `;
  };
