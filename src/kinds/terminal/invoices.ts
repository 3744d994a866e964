import { formatTurkishDateTimeString, formatYYYYMMDD } from '../../base/dates';
import { handover } from '../../base/handover';
import { sumOf } from '../../base/numbers';
import { roundToKurus } from '../../base/rounding';
import { onPavopayFaturaSelected } from '../../domain/events';
import type { PavoFatura } from '../../domain/evrak';
import type { Refusal } from '../../flow/kind';
import { PelmorAPI, type WaitingInvoice } from '../../sync/online/api';
import { sendNotices } from '../../sync/online/terminalNotices';
import { askRoutePopup } from '../../ui/routePopup';
import { covered } from '../../ui/waiting';

const asInvoice = (row: WaitingInvoice): PavoFatura => ({
  fatura_tarih: formatYYYYMMDD(row.fatura_tarih),
  fatura_tarih_str: formatTurkishDateTimeString(row.fatura_tarih),
  kalan_tahsilat: roundToKurus(row.fatura_toplam - row.odeme_toplam),
  id: row.id,
  uuid: row.uuid,
  belge_no: row.belge_no,
  adr_adres: row.adr_adres,
  seri: row.seri,
  sira_no: row.sira_no,
});

export const openTotal = (invoices: readonly PavoFatura[]): number =>
  roundToKurus(sumOf(invoices, ({ kalan_tahsilat }) => kalan_tahsilat));

interface Waiting {
  invoices: PavoFatura[];
  /** A collection that the back office still holds open. */
  unfinished?: { uuid: string; pavo_faturalar: PavoFatura[] };
}

export const NOTHING_TO_COLLECT: Refusal = {
  refused: 'Seçili Cari İçin Ödemesi Bekleyen Fatura Bulunamadı!',
};

/** What a customer has to pay on the terminal: the invoices of this address first, the oldest on top. */
export async function waitingInvoices(
  cari_id: number,
  cari_adres_id: number,
): Promise<Waiting | Refusal> {
  const reply = await covered(async () => {
    // The open amounts are right only once the back office knows of all that was collected.
    await sendNotices();
    return PelmorAPI.GetPelmorPavopayTahsilatBekleyenFaturalar(cari_id, cari_adres_id).catch(
      () => undefined,
    );
  }, 'Cari Faturaları Kontrol Ediliyor...');
  if (reply?.status === false) {
    return { refused: 'Ödeme Bekleyen Faturalar Getirilemedi! Lütfen tekrar deneyiniz.' };
  }
  if (!reply?.data) {
    return {
      refused: 'Fatura Tanımları Getirilirken Bir Sorunla Karşılaşıldı! Lütfen Tekrar Deneyiniz.',
    };
  }
  const { faturalar, tahsilat_kontrol_uuid: uuid } = reply.data;
  if (faturalar.length === 0 && !uuid) return NOTHING_TO_COLLECT;
  const elsewhere = (row: WaitingInvoice) => Number(row.cari_adres_id !== cari_adres_id);
  const sorted = faturalar.toSorted((a, b) => elsewhere(a) - elsewhere(b) || a.id - b.id);
  return {
    invoices: sorted.map(asInvoice),
    ...(uuid && { unfinished: { uuid, pavo_faturalar: faturalar.map(asInvoice) } }),
  };
}

/** Saves the popup from asking the back office once more. */
export const offeredInvoices = handover<Waiting>();

/** Lets the user tick the invoices to collect; nothing when the user leaves. */
export async function chooseInvoices(
  cari_id: number,
  cari_adres_id: number,
  invoices: PavoFatura[],
): Promise<PavoFatura[] | undefined> {
  offeredInvoices.give({ invoices });
  const name = 'document_pavopay_fatura_menu';
  const path = `/zpages/popups/${name}/${cari_id}/${cari_adres_id}`;
  return (await askRoutePopup(path, name, onPavopayFaturaSelected))?.invoices;
}
