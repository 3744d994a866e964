import { formatNumeric } from '../../base/numbers';
import {
  PazaryeriDocument,
  type PazaryeriEvrak,
  type PazaryeriSatir,
} from '../../document/marketplace';
import { EVRAK_SERI_TIP } from '../../domain/enums';
import { evrakIptal, onDocumentClosed, openDocument } from '../../flow/editor';
import { CANCELLED, type StepResult } from '../../flow/kind';
import { ceviriGetir } from '../../languages';
import {
  isOk,
  PAZARYERI_SERVICE_RESPONSE,
  PazaryeriService,
  type PazaryeriServiceReply,
} from '../../services/marketplace/client';
import type { SiparisBilgileri } from '../../services/marketplace/rows';
import { db } from '../../store/databases';
import {
  type Closing,
  closingSettled,
  noteClosing,
  noteLeft,
  openClosings,
} from '../../store/documents/closings';
import { forgetInterrupted } from '../../store/documents/draftBackups';
import { choose } from '../../ui/choose';
import { ask } from '../../ui/dialogs';
import { openDraft } from './draft';
import { loadFailure, tellOffline } from './replies';
import { texts } from './texts';

const { OK, SERVER_ERROR, NO_CONNECTION } = PAZARYERI_SERVICE_RESPONSE;

/** How an order ends: a sale that is uploaded, one that a till reads, or a return. */
export type Way = 'upload' | 'code' | 'return';

const isReturn = ({ seri_kaynak }: PazaryeriEvrak): boolean =>
  seri_kaynak === EVRAK_SERI_TIP.SERI_IADE;

const keyOf = (evrak: PazaryeriEvrak): string =>
  isReturn(evrak) ? evrak.sip_guid : `${evrak.sip_kaynak}/${evrak.sip_no}`;

/** What the order was asked to be closed with, while nobody knows whether it was. */
export const openClosingOf = async (evrak: PazaryeriEvrak) =>
  (await openClosings<PazaryeriEvrak>()).find(({ siparis }) => siparis === keyOf(evrak));

/** The order has ended without a document. */
export async function forgetClosing(evrak: PazaryeriEvrak): Promise<void> {
  await db.batch([closingSettled(keyOf(evrak))]);
}

function askToClose({
  evrak,
  stok_listesi,
  payable,
}: PazaryeriDocument): Promise<PazaryeriServiceReply> {
  if (isReturn(evrak)) {
    const decided = (isAccepted: boolean) =>
      stok_listesi
        .filter((line) => line.is_accepted === isAccepted)
        .map((line) => line.claimItemId ?? '');
    return PazaryeriService.iade_tamamla(evrak.sip_guid, decided(true), decided(false));
  }
  const alternatives = stok_listesi.flatMap(({ sip_barkod = '', alt_miktar }) =>
    alt_miktar
      ? { itemBarkod: sip_barkod, itemAlternatifMiktar: alt_miktar, itemIptalMiktar: 0 }
      : [],
  );
  // To the kuruş: VAT on a rounded net price leaves a trace, by which the total would exceed the order's.
  return PazaryeriService.siparis_tamamla(evrak, payable, alternatives);
}

export const stillWaits = (evrak: PazaryeriEvrak, orders: readonly SiparisBilgileri[]): boolean =>
  orders.some(({ is_iade, sip_guid, sip_no, sip_kaynak }) =>
    isReturn(evrak)
      ? sip_guid === evrak.sip_guid
      : !is_iade && sip_no === evrak.sip_no && sip_kaynak === evrak.sip_kaynak,
  );

/** What a picker has decided about an item of an order. */
const decided = ({ stok_adi, birimadi, miktar, fiyat, alt_miktar = 0 }: PazaryeriSatir): string =>
  `${formatNumeric(miktar)} ${birimadi} ${stok_adi} x ${formatNumeric(fiyat)}${alt_miktar ? ` (Alt. ${alt_miktar})` : ''}`;

const changes = (evrak: PazaryeriEvrak, from: PazaryeriEvrak): string[] => {
  const known = from.stok_listesi.map(decided);
  return evrak.stok_listesi.map(decided).filter((it) => {
    const n = known.indexOf(it);
    if (n >= 0) known.splice(n, 1);
    return n < 0;
  });
};
const lookAlike = (a: PazaryeriEvrak, b: PazaryeriEvrak): boolean =>
  changes(a, b).length + changes(b, a).length === 0;

/** Two pieces of one item look alike, but a customer returns each by itself. */
const areAlike = (a: PazaryeriEvrak, b: PazaryeriEvrak): boolean =>
  lookAlike(a, b) &&
  a.stok_listesi.every((line, n) => line.is_accepted === b.stok_listesi[n]?.is_accepted);

const PERHAPS_CLOSED =
  'Yanıt alınamadığı için siparişin kapanıp kapanmadığı belli değil. Yeniden "Tamamla"ya dokunursanız önce bu öğrenilir.';

/** So many changes fit on a small screen. */
const SHOWN = 3;

/** Nobody could send an invoice of nothing, or delete it. A return without any item has no document. */
const isEmptied = (evrak: PazaryeriEvrak): boolean =>
  !isReturn(evrak) && evrak.stok_listesi.every(({ miktar }) => miktar === 0);

/** The order was closed as it was sent. What its picker has made of it since, he sees beside that. */
async function chooseVersion(sent: PazaryeriEvrak, last: PazaryeriEvrak) {
  if (lookAlike(sent, last) || isEmptied(last)) return sent;
  const version = (text: string, sign: string, evrak: PazaryeriEvrak, other: PazaryeriEvrak) => {
    const { total } = openDraft(structuredClone(evrak));
    const own = changes(evrak, other);
    const more = own.length > SHOWN ? [`+${own.length - SHOWN}`] : [];
    const note = [`${formatNumeric(total)} TL`, ...own.slice(0, SHOWN), ...more].join(' · ');
    return { icon: sign, text, note, answer: evrak };
  };
  return choose(
    [
      version('Gönderildiği Haliyle Kaydet', 'paper-plane', sent, last),
      version('Son Haliyle Kaydet', 'pen', last, sent),
    ],
    `#${sent.sip_no} ilk gönderdiğiniz haliyle kapanmış, siz sonra değiştirdiniz.`,
  );
}

// "Çık" can't take back what the back office may have done already.
onDocumentClosed.subscribe(({ draft }) => {
  if (draft instanceof PazaryeriDocument) {
    noteLeft(keyOf(draft.evrak), draft.evrak).catch(console.error);
  }
});

type Ended = NonNullable<StepResult>;

/** It was closed as it was `sent`, which may not be as it looks now. */
async function closedAs(draft: PazaryeriDocument, sent: PazaryeriEvrak): Promise<Ended> {
  const kept = await chooseVersion(sent, draft.evrak);
  if (!kept) return CANCELLED;
  if (kept !== draft.evrak) draft.takeBack(kept.stok_listesi);
  return () => ({ statements: [closingSettled(keyOf(draft.evrak))] });
}

/** Others may have ended an order that is gone, or an attempt of its picker: only a person can find out. */
async function askWhoEnded(
  draft: PazaryeriDocument,
  sent: PazaryeriEvrak,
  { message }: PazaryeriServiceReply,
): Promise<Ended> {
  const open = openDocument?.draft === draft ? openDocument : undefined;
  const wasHe = await ask({
    title: `#${sent.sip_no}`,
    text: [message, ceviriGetir(texts.whoEnded)].filter(Boolean).join('\n\n'),
    // Back leads to the document: a list that lags may lack an order that still waits.
    protect: !open,
    unasked: !open,
    vertical: true,
    buttons: [
      { text: ceviriGetir(texts.wasMe), answer: true },
      { text: ceviriGetir(texts.leave), answer: false, strong: true },
    ],
  });
  if (wasHe === undefined) return CANCELLED;
  if (wasHe) return closedAs(draft, sent);
  await db.batch([closingSettled(keyOf(sent)), ...forgetInterrupted(sent.uuid ?? '')]);
  if (open) evrakIptal(open);
  return CANCELLED;
}

/*
 * A document is noted on the device before the back office is asked to close its order:
 *
 * | the closing is | the order    | then                                                                |
 * | -------------- | ------------ | ------------------------------------------------------------------- |
 * | accepted       |              | the document is stored, and the note goes with that                 |
 * | refused        | still waits  | its picker is told why; the note goes                               |
 * | refused        | is gone      | it is settled as below: a browser repeats a request by itself, and  |
 * |                |              | hears only of the copy                                              |
 * | refused        | nobody knows | he is told why; the note stays                                      |
 * | not sent       | nobody knows | he is told so; only the note of an earlier attempt stays            |
 * | not answered   | nobody knows | he is told so; the note stays                                       |
 *
 * If it stayed, and the document has changed since, that attempt comes first: an order that still waits is closed as
 * it is now, one that is gone is settled, and where nobody knows, its picker is told so.
 *
 * To settle it, the same request goes again, and is answered as it was the first time. Of two that differ the earlier
 * one goes first, and the other if that is refused:
 *
 * | the closing is            | then                                                                     |
 * | ------------------------- | ------------------------------------------------------------------------ |
 * | accepted                  | what was sent is stored, or what its picker has made of it since         |
 * | refused                   | he is asked who has ended the order                                      |
 * | not sent, or not answered | he is told so; the note stays                                            |
 */

const isRefused = ({ status }: PazaryeriServiceReply): boolean =>
  status !== OK && status !== SERVER_ERROR && status !== NO_CONNECTION;

/** `changed`: so it was sent too, after an earlier attempt that had not closed it by then. */
async function settleGone(
  draft: PazaryeriDocument,
  sent: PazaryeriEvrak,
  changed?: PazaryeriEvrak,
): Promise<Ended> {
  const again = (evrak: PazaryeriEvrak) => askToClose(openDraft(structuredClone(evrak)));
  let closed = sent;
  let reply = await again(sent);
  if (changed && isRefused(reply)) {
    closed = changed;
    reply = await again(changed);
  }
  if (isOk(reply)) return closedAs(draft, closed);
  if (isRefused(reply)) return askWhoEnded(draft, sent, reply);
  await tellOffline(reply);
  return { refused: PERHAPS_CLOSED };
}

/** Undefined: the order still waits. */
async function settleEarlier(
  draft: PazaryeriDocument,
  sent: PazaryeriEvrak,
): Promise<Ended | undefined> {
  const list = await PazaryeriService.siparisler_getir();
  if (!list.data) return { refused: loadFailure(list) };
  return stillWaits(sent, list.data) ? undefined : settleGone(draft, sent);
}

async function close(
  draft: PazaryeriDocument,
  tur: Way,
  earlier: Closing<PazaryeriEvrak> | undefined,
): Promise<Ended> {
  const { evrak } = draft;
  await noteClosing({ siparis: keyOf(evrak), tur, evrak });
  const reply = await askToClose(draft);
  if (isOk(reply)) return closedAs(draft, evrak);
  await tellOffline(reply);
  if (reply.status === SERVER_ERROR) {
    return { refused: [reply.message, PERHAPS_CLOSED].filter(Boolean).join('\n') };
  }
  const refusal = { refused: reply.message || 'Tanımlanamayan bir hata oluştu!' };
  const wasSent = reply.status !== NO_CONNECTION;
  const orders = wasSent ? (await PazaryeriService.siparisler_getir()).data : undefined;
  if (orders ? stillWaits(evrak, orders) : !wasSent && !earlier) {
    await forgetClosing(evrak);
    return refusal;
  }
  // Nothing else tells what the first attempt may have closed it with.
  if (earlier) await noteClosing(earlier);
  if (!orders) return refusal;
  const sent = earlier?.evrak ?? evrak;
  return settleGone(draft, sent, areAlike(sent, evrak) ? undefined : evrak);
}

/** Has the back office close the order. */
export async function closeOrder(draft: PazaryeriDocument, tur: Way): Promise<Ended> {
  const earlier = await openClosingOf(draft.evrak);
  const hasChanged = earlier && !areAlike(earlier.evrak, draft.evrak);
  const settled = hasChanged && (await settleEarlier(draft, earlier.evrak));
  return settled || close(draft, tur, earlier);
}
