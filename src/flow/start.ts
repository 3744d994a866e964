import { html, nothing } from 'lit-html';
import { during } from '../base/channel';
import { application_name } from '../base/settings';
import type { Draft } from '../document/draft';
import {
  followDay,
  followDownload,
  type HeaderForm,
  headerFault,
  headerFields,
  newHeader,
  pointAt,
  refillHeader,
  SCANNED_PAST,
  scannedNumber,
  showFault,
} from '../entry/header';
import { isNumberScanned } from '../entry/header/fields';
import { pickForNextHeader, renumber } from '../entry/header/form';
import { collectBarcodes } from '../entry/scan/barcodes';
import { ceviriGetir } from '../languages';
import { words } from '../languages/words';
import { guarded } from '../platform/tab';
import { followCards } from '../store/cards/following';
import { nextNumber } from '../store/documents/counters';
import { evrak_belge_no_kontrol, isTaken } from '../store/documents/numbering';
import { onDownloadState } from '../sync/download/download';
import { actionBar, sideButton } from '../ui/actionBar';
import { ask } from '../ui/dialogs';
import { oneAtATime } from '../ui/guard';
import { icon } from '../ui/icon';
import { listButton } from '../ui/listButton';
import { navbar } from '../ui/navbar';
import { goBack, navigate, type Screen } from '../ui/screen';
import { covered } from '../ui/waiting';
import { acceptsClock } from './clock';
import { afterStoring } from './complete';
import { keepMeaning, onDocumentClosed, openEditor } from './editor';
import { showFailure, showRefusal } from './failures';
import { isRefusal, type Kind, type OpenDocument, type Refusal } from './kind';
import { hasLostRight } from './rights';
import { texts } from './texts';
import { visitOf, ziyaret } from './visit';

/** The header that was left for another page. */
let left: { kind: Kind; form: HeaderForm } | undefined;

/** Once a stored document is opened from the list, the start page begins anew. */
export function forgetHeader(): void {
  left = undefined;
}

/** For a page that a start page has led to, and that fills in a part of its header. */
export const leftHeader = (): HeaderForm | undefined => left?.form;

/** What the new documents have begun with. */
const headers = new WeakMap<Draft, HeaderForm>();

/** The start page goes on with the header of a document that was stored, unless it was made on a visit. */
function keepHeader({ kind, draft }: OpenDocument): void {
  const form = headers.get(draft);
  const keeps = 'start' in kind && (kind as Kind).start.keepsEntries;
  if (!form || !keeps || visitOf(kind, draft.evrak)) return;
  renumber(form);
  left = { kind: kind as Kind, form };
}
onDocumentClosed.subscribe((closed) => closed.draft.isClosed && keepHeader(closed));

/** The next document is made from the header of one that was stored, under the next number. */
export async function beginNext<D extends Draft>(kind: Kind<D>, stored: D): Promise<D | undefined> {
  const { cari_kodu = '', cari_adres_no } = stored.evrak;
  const form =
    headers.get(stored) ??
    (await newHeader(kind.start.layout, { cari_kodu, adres_no: cari_adres_no }));
  form.values.belge_no = '';
  renumber(form);
  await refillHeader(form);
  const draft = await newDocument(kind, form);
  if (isRefusal(draft)) return void (await showRefusal(draft));
  await openEditor({ kind, draft });
  return draft;
}

/** The page on which the documents of a kind begin. */
export const startScreen =
  (kind: Kind): Screen =>
  (page) => {
    let form = left?.kind === kind ? left.form : undefined;
    forgetHeader();

    const leaveFor = (route: string) => {
      left = form && { kind, form };
      navigate(route);
    };
    const showList = () => leaveFor(kind.pages.list);

    const prepare = async () => {
      const fault = kind.start.fault?.();
      if (fault) {
        pickForNextHeader(undefined);
        // Coming back from the list must not lead here again.
        return (await asksForList(fault)) ? navigate(kind.pages.list, { replace: true }) : goBack();
      }
      const unconnected = await kind.start.connect?.();
      if (unconnected) {
        pickForNextHeader(undefined);
        goBack();
        return showRefusal(unconnected);
      }
      try {
        if (form) await refillHeader(form);
        else form = await newHeader(kind.start.layout, ziyaret);
        // One who was picked meanwhile is no part of the visit.
        if (form.cari && form.cari.cari_kodu === ziyaret?.cari_kodu)
          form.locked.add('carisecim').add('cariadressecim');
        page.redraw();
      } catch (error) {
        await showFailure(error);
        goBack();
      }
    };
    page.onShow(prepare);
    followCards(() => form?.cari, page.signal);
    onDownloadState.subscribe(({ running }) => {
      if (form && !running) void refillHeader(form).then(page.redraw);
    }, page.signal);
    const take = (barkod: string) => {
      if (form && scannedNumber(form, barkod)) page.redraw();
    };
    collectBarcodes(page.signal, take, SCANNED_PAST);

    const start = oneAtATime(async () => {
      if (!form || (await hasLostRight(kind)) || !(await acceptsClock())) return;
      followDay(form);
      await followDownload(form);
      const draft = await newDocument(kind, form);
      if (page.signal.aborted) return;
      if (!isRefusal(draft)) {
        const completed = await during((signal) => {
          keepMeaning({ kind, draft }, signal);
          return covered(() => guarded(async () => kind.start.complete?.({ kind, draft })));
        });
        if (isRefusal(completed)) return showRefusal(completed);
        if (!completed) return openEditor({ kind, draft });
        keepHeader({ kind, draft });
        return afterStoring(completed);
      }
      await showRefusal(draft);
      showFault(form, page);
    });

    const { link } = kind.start;
    const otherWay = link
      ? html`<div class="list list-strong">
          <ul>${listButton(link.icon, ceviriGetir(link.text), () => navigate(link.page))}</ul>
        </div>`
      : nothing;
    const fields = () => {
      if (!form) return nothing;
      followDay(form);
      return [headerFields(form, page.redraw), kind.start.below?.(form, leaveFor)];
    };
    return () => html`
      ${navbar({ title: ceviriGetir(kind.start.title ?? kind.title) })}
      ${actionBar(html`
        ${sideButton('list', texts.documentList, showList)}
        <button type="button" class="button button-fill button-large" ?disabled=${!form} @click=${start}>
          ${icon('check')}<span>${ceviriGetir(texts.startDocument)}</span>
        </button>
      `)}
      <div class="page-content">${fields()}${otherWay}</div>
    `;
  };

/** No document can be started, but the list can still be opened. */
const asksForList = (fault: string): Promise<boolean | undefined> =>
  ask({
    title: application_name,
    text: fault,
    buttons: [
      { text: ceviriGetir(texts.documentList), answer: true },
      { text: ceviriGetir(words.ok), answer: false, strong: true },
    ],
  });

/** The draft of a filled-in header. */
export async function newDocument<D extends Draft>(
  { start, stored }: Kind<D>,
  form: HeaderForm,
): Promise<D | Refusal> {
  const fault = headerFault(form, start.checks);
  if (fault) return { refused: fault };
  const draft = await start.create(form);
  if (isRefusal(draft)) return draft;

  const { belge_no, seri_no, sira_no, numara_onerildi } = draft.evrak;
  if (!numara_onerildi && (await isTaken(stored, seri_no, sira_no))) {
    pointAt(form, 'sira_no');
    return { refused: await numberTaken(form, `${seri_no} ${sira_no}`) };
  }
  if (belge_no && (await isUsed(stored.tip, belge_no))) {
    pointAt(form, 'belge_no');
    return { refused: ceviriGetir(texts.documentNumberTaken) };
  }
  headers.set(draft, form);
  return (await start.prepare?.(draft)) ?? draft;
}

/** Names the number, and the next free one, which the typed one has replaced on the page. A printed form has its own. */
async function numberTaken({ layout }: HeaderForm, number: string): Promise<string> {
  const text = `${number}: ${ceviriGetir(texts.numberTaken)}`;
  if (!layout.seri_anahtari || isNumberScanned(layout)) return text;
  const { seri, sira } = await nextNumber(layout.seri_anahtari);
  return `${text}\n${ceviriGetir(texts.nextFree)}: ${seri} ${sira}`;
}

/** The server checks it too, so a failed lookup counts as free. */
const isUsed = (...number: Parameters<typeof evrak_belge_no_kontrol>): Promise<boolean> =>
  evrak_belge_no_kontrol(...number).catch((error: unknown) => {
    console.error(error);
    return false;
  });
