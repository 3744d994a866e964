import { formatNumeric } from '../../base/numbers';
import { exact } from '../../base/rounding';
import { asMarkup } from '../../base/text';
import {
  type PazaryeriDocument,
  type PazaryeriSatir,
  packOf,
  type SiparisDurumu,
} from '../../document/marketplace';
import { PAZARYERI_SIPARIS_IPTAL_TIP, SIP_KAYNAK } from '../../domain/enums';
import { userText } from '../../domain/user';
import { evrakIptal } from '../../flow/editor';
import type { OpenDocument } from '../../flow/kind';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { cancelLines } from '../../services/marketplace/answers';
import {
  isOk,
  PAZARYERI_SERVICE_RESPONSE,
  PazaryeriService,
  type PazaryeriServiceReply,
} from '../../services/marketplace/client';
import { kickPelmorUser } from '../../sync/account/account';
import { texts as accountTexts } from '../../templates/account/texts';
import { type Choice, choose } from '../../ui/choose';
import { askConfirm, showAlert } from '../../ui/dialogs';
import { covered } from '../../ui/waiting';
import { cancelPolicy, mayCancel } from './approval';
import { forgetClosing, openClosingOf } from './closing';
import { askPackQuantity, isWholePacks } from './packQuantity';
import { refreshFailure, showFailedReply, tellOffline } from './replies';

/* What a picker asks of the marketplace while an order is open. */

type Picked = OpenDocument<PazaryeriDocument>;

const CANCELLING = 'İptal İsteği Gerçekleştiriliyor. Lütfen Bekleyiniz...';
const NOT_CANCELLED = 'Sipariş İptal Edilemedi!';
const PERHAPS_CANCELLED =
  'Yanıt alınamadığı için iptalin yapılıp yapılmadığı belli değil. Yeniden denemeden önce siparişi yenileyiniz.';
const MORE_LINES =
  'Siparişte bu listede olmayan satırlar var. Toplamak için siparişten çıkıp yeniden giriniz.';
const DROPPED = 'Topladığınız bu ürünler siparişten iptal edilmiş; sepetten ve listeden çıkarınız:';
const TAKEN = 'Siparişi artık başka bir kullanıcı topluyor.';

export const offersCancel = ({ evrak: { sip_kaynak } }: PazaryeriDocument): boolean =>
  (sip_kaynak === SIP_KAYNAK.TRENDYOL_HM || sip_kaynak === SIP_KAYNAK.TRENDYOL_MP) &&
  cancelPolicy() !== PAZARYERI_SIPARIS_IPTAL_TIP.KAPALI;

const bold = (text: string): string => `<b>${asMarkup(text)}</b>`;

const forPanel = ({ evrak }: PazaryeriDocument, what: string): string =>
  `${bold(userText('tam_adi'))} , ${bold(evrak.sip_no)} No'lu ${what} İptal Etmek İstiyor. Onaylıyor Musunuz?`;

const orderState = ({ evrak }: PazaryeriDocument) =>
  covered(() => PazaryeriService.siparis_yenile(evrak), 'Yükleniyor...');

/** Whatever changes an order may take it from its picker. Nobody else loses it by this. */
async function keepClaim({ evrak }: PazaryeriDocument): Promise<boolean> {
  const { status } = await covered(() => PazaryeriService.siparis_topla(evrak, false));
  const isTaken = status === PAZARYERI_SERVICE_RESPONSE.ADMIN_PERMISSION_NEEDED;
  if (isTaken) await showAlert(TAKEN);
  return !isTaken;
}

/** What was picked of an order line beyond what the order still wants. */
const tooMany = ({ sip_miktar, miktar }: PazaryeriSatir): number =>
  Math.max(0, exact(miktar - (sip_miktar ?? 0)));

/** Brings the open quantities up to date. */
export async function sipYenile(draft: PazaryeriDocument): Promise<void> {
  const { data, ...reply } = await orderState(draft);
  if (reply.status === PAZARYERI_SERVICE_RESPONSE.NOT_AUTHENTICATED) {
    // The sign-out waits for this document.
    await kickPelmorUser(true);
    await showAlert(ceviriGetir(accountTexts.userDisabled), ceviriGetir(words.information));
  } else if (!data) {
    await showAlert(refreshFailure(reply), ceviriGetir(words.information));
  } else if (data.satir_sayisi === 0) {
    await showAlert('Sipariş numarasına bağlı herhangi bir bilgi bulunamadı!');
  } else {
    const before = draft.stok_listesi.map(tooMany);
    const hasChanged = draft.siparisDurumuUygula(data);
    const dropped = draft.stok_listesi.flatMap((line, n) => {
      const more = exact(tooMany(line) - (before[n] ?? 0));
      return more > 0 ? `${formatNumeric(more)} ${line.birimadi} ${line.stok_adi}` : [];
    });
    // Also without a change: the claim after the last one may have failed.
    if (!(await keepClaim(draft))) return;
    if (!hasChanged) await showAlert('Siparişte değişen bir içerik bulunamadı!');
    if (dropped.length > 0) await showAlert(`${DROPPED}\n${dropped.join('\n')}`);
    if (hasChanged && draft.hasMore(data)) await showAlert(MORE_LINES);
  }
}

/**
 * Without a reply, or after a refusal, which may be that of a copy, the order itself tells what has become of a
 * cancel; `isDone` is undefined where it can't. False: the user knows why.
 */
async function isCancelled(
  { evrak }: PazaryeriDocument,
  cancel: () => Promise<PazaryeriServiceReply>,
  isDone: (order: SiparisDurumu) => boolean | undefined,
): Promise<boolean> {
  const reply = await covered(async () => {
    const reply = await cancel();
    if (isOk(reply) || reply.status === PAZARYERI_SERVICE_RESPONSE.NO_CONNECTION) return reply;
    const { data } = await PazaryeriService.siparis_yenile(evrak);
    const done = data && isDone(data);
    if (done === undefined) return { message: PERHAPS_CANCELLED, ...reply };
    return done ? { status: PAZARYERI_SERVICE_RESPONSE.OK } : reply;
  }, CANCELLING);
  if (!isOk(reply)) await showFailedReply(reply, NOT_CANCELLED);
  return isOk(reply);
}

async function cancelOrder(open: Picked): Promise<void> {
  const { draft } = open;
  const cancel = () => PazaryeriService.pazaryeri_siparis_iptal(draft.evrak, []);
  // An order that was perhaps closed is gone as well, and its sale is still to be stored.
  const whenGone = (await openClosingOf(draft.evrak)) ? undefined : true;
  const isDone = ({ satir_sayisi }: SiparisDurumu) => (satir_sayisi === 0 ? whenGone : false);
  if (!(await isCancelled(draft, cancel, isDone))) return;
  await forgetClosing(draft.evrak).catch(console.error);
  evrakIptal(open);
  await showAlert('Sipariş Başarıyla İptal Edildi!');
}

export async function satirIptal(open: Picked, line: PazaryeriSatir): Promise<void> {
  const { draft } = open;
  if (!(await mayCancel(forPanel(draft, `Siparişte ${bold(line.stok_adi)} Satırını`)))) return;
  const ordered = line.sip_miktar ?? 0;
  const miktar = await askPackQuantity(line, 'İptal Etmek İstediğiniz Miktarı Giriniz', (typed) => {
    if (typed > ordered) return 'İptal edilebilecek miktardan daha büyük iptal miktarı girilemez!';
    return isWholePacks(line, typed)
      ? undefined
      : `İptal adeti ${packOf(line)} ve katları olacak şekilde girilmelidir!`;
  });
  if (miktar === undefined) return;

  // What is given as another item is still on the order.
  const remains = (other: PazaryeriSatir) =>
    other.sip_id && (other.alt_miktar || (other.sip_miktar ?? 0) > (other === line ? miktar : 0));
  const isLast = () => !draft.stok_listesi.some(remains);
  if (isLast()) {
    // The order may have lines that are not here, and they are not to go with this one.
    const { data, ...reply } = await orderState(draft);
    if (!data) return showFailedReply(reply, NOT_CANCELLED);
    draft.siparisDurumuUygula(data);
    if (!(await keepClaim(draft))) return;
    if (isLast() && !draft.hasMore(data)) return cancelOrder(open);
  }

  const change = {
    itemBarkod: line.sip_barkod ?? '',
    itemIptalMiktar: exact(miktar / packOf(line)),
    itemAlternatifMiktar: 0,
  };
  const cancel = () => cancelLines(draft.evrak, change);
  // The cancel of a line leaves others: an order that is gone has ended otherwise.
  const isDone = (order: SiparisDurumu) =>
    order.satir_sayisi === 0 ? undefined : draft.isCancelled(order, line, miktar);
  if (!(await isCancelled(draft, cancel, isDone))) return;
  await draft.satirIptal(line, miktar);
  await sipYenile(draft);
}

async function askAndCancel(open: Picked): Promise<void> {
  if (!(await askConfirm('Siparişi İptal Etmek İstediğinize Emin Misiniz?'))) return;
  if (await mayCancel(forPanel(open.draft, 'Siparişi'))) await cancelOrder(open);
}

async function callCustomer({ draft }: Picked): Promise<void> {
  const reply = await covered(
    () => PazaryeriService.musteri_arama(userText('sip_picker_tel'), draft.evrak.sip_no),
    'Müşteri Aranıyor...',
  );
  await tellOffline(reply);
  await showAlert(isOk(reply) ? 'Müşteri Araması Başarılı!' : 'Müşteri Araması Başarısız Oldu!');
}

export async function onIslemlerClicked(open: Picked): Promise<void> {
  const choices: Choice<(open: Picked) => Promise<void>>[] = [];
  if (offersCancel(open.draft))
    choices.push({ icon: 'ban', text: 'Siparişi İptal Et', answer: askAndCancel });
  if (open.draft.evrak.sip_kaynak === SIP_KAYNAK.TRENDYOL_HM && userText('sip_picker_tel')) {
    choices.push({ icon: 'phone', text: 'Müşteri Arama', answer: callCustomer });
  }
  await (await choose(choices, choices.length === 0 ? 'İşlem Yok' : ''))?.(open);
}
