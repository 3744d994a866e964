import { formatNumeric } from '../../base/numbers';
import {
  PazaryeriDocument,
  type PazaryeriEvrak,
  type PazaryeriSatir,
} from '../../document/marketplace';
import { EVRAK_SERI_TIP } from '../../domain/enums';
import { onDocumentClosed } from '../../flow/editor';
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
  closingSettled,
  noteClosing,
  noteLeft,
  openClosings,
} from '../../store/documents/closings';
import { choose } from '../../ui/choose';
import { confirmationDialog } from '../../ui/dialogs';
import { openDraft } from './draft';
import { loadFailure, tellOffline } from './replies';
import { texts } from './texts';

const { SERVER_ERROR, NO_CONNECTION } = PAZARYERI_SERVICE_RESPONSE;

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

/** The order was closed as it was sent. What its picker has made of it since, he sees beside that. */
async function chooseVersion(sent: PazaryeriEvrak, last: PazaryeriEvrak) {
  if (lookAlike(sent, last)) return sent;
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

const messageOf = ({ message }: PazaryeriServiceReply): string =>
  message || 'Tanımlanamayan bir hata oluştu!';

/** An order that is gone may have been closed by an attempt without an answer: only a person can find out. */
const wasClosed = ({ sip_no }: PazaryeriEvrak, reply: PazaryeriServiceReply): Promise<boolean> =>
  confirmationDialog(
    `${messageOf(reply)}\n#${sip_no} artık beklemiyor: yanıtı alınamayan denemenizle kapanmış ya da iptal edilmiş olabilir. Yalnız kapandıysa kaydedilmelidir. Evrak kaydedilsin mi?`,
  );

/**
 * Has the back office close the order. The document is noted on the device first, and stays noted until it
 * is stored or the order is known not to be closed by it.
 */
export async function closeOrder(
  draft: PazaryeriDocument,
  tur: Way,
): Promise<NonNullable<StepResult>> {
  const { evrak } = draft;
  const siparis = keyOf(evrak);
  const closed = () => ({ statements: [closingSettled(siparis)] });
  /** It was closed as it was sent first, which may not be as it looks now. */
  const closedAs = async (sent: PazaryeriEvrak) => {
    const kept = await chooseVersion(sent, evrak);
    if (!kept) return CANCELLED;
    if (kept !== evrak) draft.takeBack(kept.stok_listesi);
    return closed;
  };
  const earlier = await openClosingOf(evrak);
  const isOther = earlier !== undefined && !areAlike(earlier.evrak, evrak);
  if (isOther) {
    const list = await PazaryeriService.siparisler_getir();
    if (!list.data) return { refused: loadFailure(list) };
    // The same request again is answered as it was the first time.
    const again = stillWaits(evrak, list.data)
      ? undefined
      : await askToClose(openDraft(structuredClone(earlier.evrak)));
    // The note has to stay as it is: nothing else tells what the order was closed with.
    if (again && [SERVER_ERROR, NO_CONNECTION].some((it) => it === again.status)) {
      await tellOffline(again);
      return { refused: PERHAPS_CLOSED };
    }
    if (again) {
      // Refused, it may have been closed by the first request all the same.
      if (!isOk(again) && !(await wasClosed(evrak, again))) {
        await forgetClosing(evrak);
        return CANCELLED;
      }
      return closedAs(earlier.evrak);
    }
  }

  await noteClosing({ siparis, tur, evrak });
  const reply = await askToClose(draft);
  if (isOk(reply)) return closed;

  await tellOffline(reply);
  if (reply.status === SERVER_ERROR) {
    return { refused: [reply.message, PERHAPS_CLOSED].filter(Boolean).join('\n') };
  }
  const refusal = { refused: messageOf(reply) };
  const orders =
    reply.status === NO_CONNECTION ? undefined : (await PazaryeriService.siparisler_getir()).data;
  if (!orders && earlier) return refusal;
  const waits = !orders || stillWaits(evrak, orders);

  if (earlier && !waits && (await wasClosed(evrak, reply)))
    return isOther ? closedAs(earlier.evrak) : closed;
  await forgetClosing(evrak);
  if (waits) return refusal;
  if (earlier) return CANCELLED;
  return { refused: `${refusal.refused}\n#${evrak.sip_no} ${ceviriGetir(texts.endedByOthers)}` };
}
