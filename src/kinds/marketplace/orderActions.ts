import { asMarkup } from '../../base/text';
import { type PazaryeriDocument, type PazaryeriSatir, packOf } from '../../document/marketplace';
import { exact } from '../../document/totals';
import { PAZARYERI_SIPARIS_IPTAL_TIP, SIP_KAYNAK } from '../../domain/enums';
import { userText } from '../../domain/user';
import { evrakIptal } from '../../flow/editor';
import type { OpenDocument } from '../../flow/kind';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { cancelLine } from '../../services/marketplace/answers';
import {
  isOk,
  PAZARYERI_SERVICE_RESPONSE,
  PazaryeriService,
} from '../../services/marketplace/client';
import { kickPelmorUser } from '../../sync/account/account';
import { type Choice, choose } from '../../ui/choose';
import { askConfirm, showAlert } from '../../ui/dialogs';
import { covered } from '../../ui/waiting';
import { cancelPolicy, mayCancel } from './approval';
import { forgetClosing } from './closing';
import { askPackQuantity, isWholePacks } from './packQuantity';
import { refreshFailure, showFailedReply, tellOffline } from './replies';

/* What a picker asks of the marketplace while an order is open. */

type Picked = OpenDocument<PazaryeriDocument>;

const CANCELLING = 'İptal İsteği Gerçekleştiriliyor. Lütfen Bekleyiniz...';
const NOT_CANCELLED = 'Sipariş İptal Edilemedi!';

export const offersCancel = ({ evrak: { sip_kaynak } }: PazaryeriDocument): boolean =>
  (sip_kaynak === SIP_KAYNAK.TRENDYOL_HM || sip_kaynak === SIP_KAYNAK.TRENDYOL_MP) &&
  cancelPolicy() !== PAZARYERI_SIPARIS_IPTAL_TIP.KAPALI;

const bold = (text: string): string => `<b>${asMarkup(text)}</b>`;

const forPanel = ({ evrak }: PazaryeriDocument, what: string): string =>
  `${bold(userText('tam_adi'))} , ${bold(evrak.sip_no)} No'lu ${what} İptal Etmek İstiyor. Onaylıyor Musunuz?`;

/** Brings the open quantities up to date. */
export async function sipYenile(draft: PazaryeriDocument): Promise<void> {
  const reply = await covered(() => PazaryeriService.siparis_yenile(draft.evrak), 'Yükleniyor...');
  if (reply.status === PAZARYERI_SERVICE_RESPONSE.NOT_AUTHENTICATED) {
    await kickPelmorUser(true);
  } else if (!reply.data) {
    await showAlert(refreshFailure(reply), ceviriGetir(words.information));
  } else if (reply.data.satirlar.length === 0) {
    await showAlert('Sipariş numarasına bağlı herhangi bir bilgi bulunamadı!');
  } else if (!draft.siparisDurumuUygula(reply.data)) {
    await showAlert('Siparişte değişen bir içerik bulunamadı!');
  }
}

async function cancelOrder(open: Picked): Promise<void> {
  const { evrak } = open.draft;
  const reply = await covered(
    () => PazaryeriService.pazaryeri_siparis_iptal(evrak, []),
    CANCELLING,
  );
  if (!isOk(reply)) return showFailedReply(reply, NOT_CANCELLED);
  await forgetClosing(evrak).catch(console.error);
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
  if (!draft.stok_listesi.some(remains)) return cancelOrder(open);

  const change = {
    itemBarkod: line.sip_barkod ?? '',
    itemIptalMiktar: exact(miktar / packOf(line)),
    itemAlternatifMiktar: 0,
  };
  const reply = await covered(() => cancelLine(draft.evrak, change), CANCELLING);
  if (!isOk(reply)) return showFailedReply(reply, NOT_CANCELLED);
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
