/*
 * Settles the state of an order when goods are shipped or accepted. Each step looks for
 * shortfalls, asks the user where there is a choice, and passes the state to `decide`, which
 * writes it into dsevk_siparis_kontrol_flg. Both steps return undefined to go on and CANCELLED
 * when no choice was made. For a planned transfer the user's right also settles whether there is a
 * question at all.
 */
import { exact } from '../../base/rounding';
import { SUBE_SIPARIS_ONAY_DURUM } from '../../domain/enums';
import { userNumber } from '../../domain/user';
import { CANCELLED, type Refusal } from '../../flow/kind';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { ask } from '../../ui/dialogs';
import { texts } from './texts';
import type { SevkDocument } from './transferHeader';

/* Check steps that write into the header what becomes of the branch orders behind a document. */

const { SEVK_BEKLIYOR, SEVK_ONAYLI_TMM, SUBE_ONAYLI_SUNUM, SUBE_ONAYLI_TMM } =
  SUBE_SIPARIS_ONAY_DURUM;

/** The values of `yetki_pdsevk_siparis_kapatma` that have a say. */
const MAY_CLOSE = 1;
const BRANCH_DECIDES = 2;

function decide(
  { evrak }: SevkDocument,
  state: SUBE_SIPARIS_ONAY_DURUM | undefined,
): Refusal | undefined {
  // Compared with undefined and not tested for truth, because SEVK_BEKLIYOR is 0 and a valid
  // answer. The header is left as it is when the user cancels.
  if (state === undefined) return CANCELLED;
  evrak.dsevk_siparis_kontrol_flg = state;
  return undefined;
}

/** For a planned transfer. */
export async function closeShippedOrders(document: SevkDocument): Promise<Refusal | undefined> {
  const right = userNumber('yetki_pdsevk_siparis_kapatma');
  // An earlier answer was about other quantities.
  delete document.evrak.dsevk_siparis_kontrol_flg;
  // Nothing is short here. With right 2 the document is still put before the branch; otherwise the
  // flag stays deleted.
  if (!document.eksikSiparisSatirVarMi()) {
    return right === BRANCH_DECIDES ? decide(document, SUBE_ONAYLI_SUNUM) : undefined;
  }
  // Without either right, a short shipment goes on with no question and no flag.
  if (right !== BRANCH_DECIDES && right !== MAY_CLOSE) return undefined;
  // Right 2 can only go on or cancel, while right 1 picks the state. With 3 of 5 shipped, right 1
  // and 'Sipariş Açık Kalsın' write 0.
  const state = await ask<SUBE_SIPARIS_ONAY_DURUM | undefined>(
    right === BRANCH_DECIDES
      ? {
          title: ceviriGetir(words.notice),
          text: 'Sipariş Eksik Satırlar Var. Şube Onayına Sunulacaktır. Devam Edilsin Mi?',
          buttons: [
            { text: ceviriGetir(texts.cancel), answer: undefined },
            { text: 'Kaydet', answer: SUBE_ONAYLI_SUNUM, strong: true },
          ],
        }
      : {
          text: 'Siparişte Eksik Satırlar Var. Siparişe Evrak Durumu Nasıl Güncellensin?',
          vertical: true,
          buttons: [
            { text: 'Siparişi Kapat', answer: SEVK_ONAYLI_TMM, color: 'red' },
            { text: 'Sipariş Açık Kalsın', answer: SEVK_BEKLIYOR },
          ],
        },
  );
  return decide(document, state);
}

/** For a branch's delivery confirmation. */
export async function closeDeliveredOrders(document: SevkDocument): Promise<Refusal | undefined> {
  // Compares what was ordered with what was shipped, not with what is accepted now. A missing
  // quantity counts as 0.
  const isShippedShort = document.stok_listesi.some(
    ({ asil_sip_miktar, sip_miktar }) => exact(asil_sip_miktar ?? 0) > exact(sip_miktar ?? 0),
  );
  // Keeps only the shortfalls that apply. Ordered 5, shipped 4 and accepted 0 gives both sentences
  // joined by ' ve '; 5, 5 and 5 gives an empty text, and the order is then approved without
  // asking.
  const text = [
    isShippedShort && 'Sipariş Edilen Miktardan Az Gönderim Yapılmış',
    document.eksikSiparisSatirVarMi() && 'Gönderilen Miktardan Az Miktarda Stok Kabul Edilmiş',
  ]
    .filter(Boolean)
    .join(' ve ');
  if (!text) return decide(document, SUBE_ONAYLI_TMM);
  const state = await ask({
    text,
    vertical: true,
    buttons: [
      { text: 'Siparişi Onayla', answer: SUBE_ONAYLI_TMM, color: 'green' },
      { text: 'Siparişi Yeniden Aç', answer: SEVK_BEKLIYOR },
    ],
  });
  return decide(document, state);
}
