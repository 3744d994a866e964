/*
 * Uploads the marketplace's sales and returns and describes the list that shows them. Both
 * document types share one line layout, one send action and one message, because the two upload
 * results are judged together before anything is said. A run without failure in which something
 * was sent ends without a message.
 */
import { html, nothing } from 'lit-html';
import { O_EVRAK_TIPI } from '../../domain/enums';
import type { BaseKind } from '../../flow/kind';
import { print } from '../../flow/listActions';
import { listLine, siparisIcerigi, withTime } from '../../flow/listLines';
import { veri_gonder_tt } from '../../sync/upload/documentUpload';
import { GONDERIM_SONUCU } from '../../sync/upload/uploadSteps';
import { showAlert } from '../../ui/dialogs';
import { covered } from '../../ui/waiting';
import { platformMark } from './pieces';

const { PAZARYERI_SATIS, PAZARYERI_IADE } = O_EVRAK_TIPI;

/** Results of an upload, the worst first: only that one is shown. */
const FAILURES = [
  [GONDERIM_SONUCU.COK_BUYUK, 'Evrak Sunucu İçin Çok Büyük'],
  [GONDERIM_SONUCU.REDDEDILEN_VAR, 'Evrakların Tamamı Gönderilemedi'],
  [GONDERIM_SONUCU.HATA, 'Tanımlanamayan bir hata oluştu. Lütfen tekrar deneyiniz!'],
  [GONDERIM_SONUCU.BAGLANAMADI, 'Sunucuya bağlantı kurulamıyor.'],
] as const;

export async function veri_gonder_satis_pazaryeri(): Promise<void> {
  const results = await covered(
    async () => [await veri_gonder_tt(PAZARYERI_SATIS), await veri_gonder_tt(PAZARYERI_IADE)],
    'Evraklar Gönderiliyor...',
  );
  // The search follows the order of FAILURES, not that of the uploads: when sales end in
  // BAGLANAMADI and returns in REDDEDILEN_VAR, the user reads about the refused documents.
  const failure = FAILURES.find(([result]) => results.includes(result));
  if (failure) void showAlert(failure[1]);
  else if (results.every((result) => result === GONDERIM_SONUCU.EVRAK_YOK)) {
    // Both types must have had nothing to send; one empty type beside a successful one is no news.
    void showAlert('Gönderilecek evrak bulunamadı');
  }
}

/**
 * A sale closed by code shows no series and number, only its time.
 */
const order = listLine(
  ['sip_no', 'sip_kaynak', 'sira_no', 'is_qr_evrak'],
  ({ tip, tarih, seri, evrak }) => html`
    <strong>${tip === PAZARYERI_IADE ? html`<span class="mark red">İADE</span> ` : nothing}Sip NO: ${evrak.sip_no}</strong>
    ${platformMark(Number(evrak.sip_kaynak))}
    <span class="number-line">${withTime(tarih ?? '')}&nbsp; ${evrak.is_qr_evrak ? nothing : `Seri:${seri} Sira:${evrak.sira_no}`}</span>
  `,
);

/** Sales and returns stand in one list. */
export const list: BaseKind['list'] = {
  tips: [PAZARYERI_SATIS, PAZARYERI_IADE],
  unsent: [order, siparisIcerigi],
  sent: [order, siparisIcerigi],
  actions: [{ ...print, isOffered: ({ tip }) => tip === PAZARYERI_SATIS }],
  send: veri_gonder_satis_pazaryeri,
};
