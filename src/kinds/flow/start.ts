import { html, nothing } from 'lit-html';
import { application_name } from '../../base/settings';
import { makeDocument } from '../../document/open';
import {
  followDay,
  type HeaderForm,
  headerFault,
  headerFields,
  headerRecord,
  newHeader,
  pointAt,
  scannedNumber,
  showFault,
} from '../../entry/header';
import { collectBarcodes } from '../../entry/scan/barcodes';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { evrak_belge_no_kontrol } from '../../store/documents/documents';
import { actionBar } from '../../ui/actionBar';
import { ask, showAlert } from '../../ui/dialogs';
import { icon } from '../../ui/icon';
import { navbar } from '../../ui/navbar';
import { goBack, navigate, type Screen } from '../../ui/screen';
import { openEditor } from './editor';
import { showFailure } from './failures';
import type { Kind } from './kind';
import { texts } from './texts';
import { ziyaret } from './visit';

/** The header that was being filled in when the user went to look at the list. */
let left: { kind: Kind; form: HeaderForm } | undefined;

/** Once a stored document is opened from the list, the start page begins anew. */
export function forgetHeader(): void {
  left = undefined;
}

/** The page on which the documents of a kind begin. */
export const startScreen =
  (kind: Kind): Screen =>
  (page) => {
    let form = left?.kind === kind ? left.form : undefined;
    forgetHeader();

    const showList = () => {
      left = form && { kind, form };
      navigate(kind.document.listPage);
    };

    const prepare = async () => {
      const fault = kind.startFault?.();
      if (fault) {
        // Coming back from the list must not lead here again.
        return (await asksForList(fault))
          ? navigate(kind.document.listPage, { replace: true })
          : goBack();
      }
      try {
        form ??= await newHeader(kind.header, ziyaret);
        if (ziyaret) form.locked.add('carisecim').add('cariadressecim');
        page.redraw();
      } catch (error) {
        await showFailure(error);
        goBack();
      }
    };
    // The page can't be drawn before it has been made.
    const prepared = Promise.resolve().then(prepare);
    if (kind.header.sira_no_okutulur) {
      collectBarcodes(page.signal, (barkod) => {
        if (form && scannedNumber(form, barkod)) page.redraw();
      });
    }

    let starting = false;
    const start = async () => {
      if (starting) return;
      starting = true;
      try {
        await prepared;
        if (form) followDay(form);
        const document = form && (await newDocument(kind, form));
        // This page goes: no second tap may start another document.
        if (document && !page.signal.aborted) return openEditor(document);
        if (form) showFault(form, page);
      } catch (error) {
        await showFailure(error);
      }
      starting = false;
    };

    const fields = () => {
      if (!form) return nothing;
      followDay(form);
      return headerFields(form, page.redraw);
    };
    return () => html`
      ${navbar({ title: ceviriGetir(kind.title) })}
      ${actionBar(html`
        <button type="button" class="button button-large icon-only" aria-label=${ceviriGetir(texts.documentList)} @click=${showList}>
          ${icon('list')}
        </button>
        <button type="button" class="button button-fill button-large" @click=${start}>
          ${icon('check')}<span>${ceviriGetir(texts.startDocument)}</span>
        </button>
      `)}
      <div class="page-content">${fields()}</div>
    `;
  };

/** Nothing can be started: all that is left are the documents there are. */
const asksForList = (fault: string): Promise<boolean | undefined> =>
  ask({
    title: application_name,
    text: fault,
    buttons: [
      { text: ceviriGetir(texts.documentList), answer: true },
      { text: ceviriGetir(words.ok), answer: false, strong: true },
    ],
  });

/** The document that a header stands for; nothing when it was refused, which the user has been told. */
export async function newDocument(kind: Kind, form: HeaderForm) {
  const refuse = async (text: string) => void (await showAlert(text));
  const fault = headerFault(form, kind.checks);
  if (fault) return refuse(fault);
  const particular = await kind.particulars(form);
  if ('refused' in particular) return refuse(particular.refused);

  const { modul_tip, tip } = kind.document;
  const evrak = { ...headerRecord(form), ...particular.evrak, modul_tip };
  if (evrak.belge_no && (await isUsed(tip, evrak.belge_no))) {
    pointAt(form, 'belge_no');
    return refuse('Daha önce girilmiş olan belge no tekrar kullanılamaz!');
  }
  const refusal = await kind.mayOpen?.(evrak);
  if (refusal) return refuse(refusal.refused);
  return makeDocument(evrak, { cari: form.cari });
}

/** The server looks again: a check that fails here stops nobody. */
const isUsed = (...number: Parameters<typeof evrak_belge_no_kontrol>): Promise<boolean> =>
  evrak_belge_no_kontrol(...number).catch((error: unknown) => {
    console.error(error);
    return false;
  });
