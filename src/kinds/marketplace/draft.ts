import { PazaryeriDocument, type PazaryeriEvrak } from '../../document/marketplace';
import { documentOptions } from '../../document/options';
import { SALES_PRICES } from '../../document/prices';
import type { DocumentContext, EvrakGirdisi } from '../../document/types';
import { terazibarkodmu, withoutWeight } from '../../document/weighedBarcodes';
import { userNumber } from '../../domain/user';
import { PazaryeriService } from '../../services/marketplace/client';
import { showAlert } from '../../ui/dialogs';
import { covered } from '../../ui/waiting';
import { askReplacement } from './alternatives';
import { tellOffline } from './replies';

/** What the marketplace asks for an item; 0 when it does not say, so that the user types a price. */
async function panelPrice(barkod: string): Promise<number> {
  // The panel knows a weighed item by its digits alone.
  const known = terazibarkodmu(barkod) ? withoutWeight(barkod).slice(2) : barkod;
  const reply = await covered(
    () => PazaryeriService.pazaryeri_fiyat_getir(known),
    'Pazaryeri Panelinden Fiyat Bilgisi Getiriliyor...',
  );
  if (reply.data) return reply.data.fiyat;
  await tellOffline(reply);
  await showAlert("Fiyat bilgisi şu an getirilemiyor. Trendyol'da bir aksaklık yaşanıyor.");
  return 0;
}

/** The draft of a sale or a return. Neither moves stock or balance on the device. */
export const openDraft = (
  evrak: EvrakGirdisi<PazaryeriEvrak>,
  context?: DocumentContext,
): PazaryeriDocument =>
  new PazaryeriDocument(
    evrak,
    {
      options: documentOptions({
        depoMiktarKontrol: 'miktarkontrol_pazaryeri_satis',
        depoMiktarGoster: 'yetki_depomiktar_pazaryeri_satis',
        siparis: true,
        siparisAsim: 'sip_miktarasim_pazaryeri_satis',
        siparisDisi: 'sip_stokekler_pazaryeri_satis',
      }),
      // The user's own order of price sources does not hold here.
      prices: { standard: SALES_PRICES.standard },
      ...(userNumber('sip_alternatif_urun_fiyat_online') === 1 && { barcodePrice: panelPrice }),
      stoppedBy: 'satisdursun',
      checksZeroPrices: true,
      skipsFilledOrderLines: true,
      countsScans: true,
      asksPickedQuantity: true,
      knownBarcodesOnly: true,
      askReplacement,
    },
    context,
  );
