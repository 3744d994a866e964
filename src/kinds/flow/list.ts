/*
 * Builds the page that lists the stored documents of a kind and offers actions on those that can
 * still be changed. documentList puts the actions together and hands them to listScreen, which
 * makes the page's own state once and returns the function that draws it. Rows come page by page
 * through pagedList; a tap on an open row shows its buttons, and a button runs its action through
 * act. An action that reports a change, or fails, makes the list load anew from its first page.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { userNumber } from '../../domain/user';
import { ceviriGetir, type Text } from '../../languages';
import { EVRAK_AKTARIM_DURUM, evraklari_getir } from '../../store/documents/documents';
import { icon } from '../../ui/icon';
import { navbar } from '../../ui/navbar';
import { PAGE_SIZE, pagedList } from '../../ui/pagedList';
import type { Screen } from '../../ui/screen';
import { evrak_duzenle, evrak_duzenle_ust_bilgi } from './edit';
import { showFailure } from './failures';
import type { Kind, ListedKind } from './kind';
import { LISTED_FIELDS, type ListRow } from './listLines';
import { askAndDelete } from './remove';
import { texts } from './texts';
import './list.less';

interface Action {
  icon: string;
  text: Text;
  right: 'yetki_evrak_duzenleme' | 'yetki_evrak_silme';
  color?: 'red';
  /** True: the list has changed. */
  run(id: number): Promise<unknown>;
}

/** The stored documents of a kind. */
export function documentList(kind: Kind): Screen {
  // Offered only if the kind has a headerEdit; without one, evrak_duzenle_ust_bilgi would just
  // answer false.
  const editHeader: Action = {
    icon: 'file-lines',
    text: texts.editHeader,
    right: 'yetki_evrak_duzenleme',
    run: (id) => evrak_duzenle_ust_bilgi(kind, id),
  };
  return listScreen(kind, [
    {
      icon: 'pen',
      text: texts.editDocument,
      right: 'yetki_evrak_duzenleme',
      // Gives no value when it has opened the editor, so act does not reload a list that the user
      // is leaving.
      run: (id) => evrak_duzenle(kind, id),
    },
    ...(kind.headerEdit ? [editHeader] : []),
    {
      icon: 'trash',
      text: texts.removeDocument,
      right: 'yetki_evrak_silme',
      color: 'red',
      run: (id) => askAndDelete(kind, id),
    },
  ]);
}

/** Whether a document that is not sent yet can still be changed. */
function isOpen({ evrak, yazdir, isEditable }: ListRow): boolean {
  // Both must hold: a document with yazdir set stays open to changes as long as the user's setting
  // is not 1.
  const locked = yazdir && userNumber('yetki_yazdirilan_evrak_kilitle') === 1;
  // What the payment terminal has completed it would have to cancel first.
  return isEditable && !locked && !evrak.pavopay_sale_number;
}

/** What is stored of a kind, and what can be done to it: first what is not sent yet. */
export const listScreen =
  ({ document: { tip }, title, lines }: ListedKind, actions: readonly Action[]): Screen =>
  (page) => {
    // Read once when the page is made, whereas isOpen reads its setting again for each row that is
    // drawn.
    const allowed = actions.filter(({ right }) => userNumber(right) === 1);
    const opened = new Set<number>();
    const list = pagedList<ListRow>(page.redraw);
    const load = () => {
      // Belongs to one load, so a reload starts at the top. If a page ends with row 40, the next
      // call asks for what follows row 40; after a failure it is unchanged, and the same page is
      // asked for again.
      let after: ListRow | undefined;
      void list.search(async () => {
        try {
          const rows = await evraklari_getir(tip, {
            fields: LISTED_FIELDS,
            after,
            limit: PAGE_SIZE,
          });
          after = rows.at(-1);
          return rows;
        } catch (error) {
          await showFailure(error);
          // Undefined, and not an empty array, keeps a failed page apart from a list that has
          // ended.
          return undefined;
        }
      });
    };
    // The page can't be drawn before it has been made.
    queueMicrotask(load);

    // One lock for all rows: while an action runs, for instance with its popup open, taps on any
    // other button are ignored.
    let acting = false;
    const act = async ({ run }: Action, id: number) => {
      if (acting) return;
      acting = true;
      try {
        if (await run(id)) load();
      } catch (error) {
        // It may have been sent or deleted meanwhile.
        load();
        await showFailure(error);
      }
      acting = false;
    };
    const toggle = (id: number) => {
      // `delete` answers whether the id was there. With 7 in the set, a tap on row 7 takes it out;
      // the next tap finds nothing to delete and adds it. A reload leaves the set alone, so opened
      // rows stay open.
      if (!opened.delete(id)) opened.add(id);
      page.redraw();
    };

    const button = (id: number, action: Action) => html`
      <button type="button" class=${`button button-outline ${action.color ?? ''}`} @click=${() => act(action, id)}>
        ${icon(action.icon)}${ceviriGetir(action.text)}
      </button>
    `;
    const row = (document: ListRow): TemplateResult => {
      const { id, durum } = document;
      // Whatever is no longer unsent gets a face without actions, and any state other than
      // AKTARILDI is shown as waiting.
      if (durum !== EVRAK_AKTARIM_DURUM.AKTARILMADI) {
        const state =
          durum === EVRAK_AKTARIM_DURUM.AKTARILDI ? texts.documentSent : texts.documentWaits;
        return html`
          <li class="stored-document sent">
            <div class="document-face">
              ${lines.sent.map((line) => line(document))}
              <strong class="bad">${ceviriGetir(state)}</strong>
            </div>
          </li>
        `;
      }
      const face = lines.unsent.map((line) => line(document));
      // With nothing to offer, the face is no button, even if the id is still in `opened` from
      // before.
      if (allowed.length === 0 || !isOpen(document)) {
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

    return () => html`
      ${navbar({ title: ceviriGetir(title) })}
      <div class="page-content">${list.draw(row, ceviriGetir(texts.noDocuments))}</div>
    `;
  };
