/*
 * Builds the plain objects that the desk fills in and stores. A hire starts from newHire, gets its
 * line from staffLine once a badge is accepted, and has its blanks filled on payment. A return
 * starts from newReturn with the data of the open hire, and returnLine makes its lines from the
 * order rows when the vehicle is taken back.
 */
import type { Numeral } from '../../base/numbers';
import { exact } from '../../base/rounding';
import { glbPelmorUser } from '../../domain/user';
import type { Staff } from '../../store/airport';
import { cachedData } from '../../store/referenceCache';
import type { OpenHire } from '../../sync/online/hires';
import type { TradeLine } from '../../sync/online/orderLines';

/* A hire and its return, as they are stored. */

/** 2026-3-5 9:7:2 */
export function deskStamp(now = new Date()): string {
  // Months count from 0 in a Date, hence the 1. Nothing is padded, and the single space matters:
  // the receipt splits on it to get the time.
  const day = [now.getFullYear(), now.getMonth() + 1, now.getDate()];
  return `${day.join('-')} ${[now.getHours(), now.getMinutes(), now.getSeconds()].join(':')}`;
}

const NO_DISCOUNTS = { iskonto1: 0, iskonto2: 0, iskonto3: 0, iskonto4: 0, iskonto5: 0 };

/**
 * The article on the line is the member of staff, taken once. Fee, tax and currency are
 * placeholders until islemTamamla replaces them.
 */
export const staffLine = (staff: Staff) => ({
  stok_kodu: staff.stok_kodu ?? '',
  birim_id: 1,
  birimadi: staff.birim1_adi ?? '',
  stok_adi: staff.stok_adi ?? '',
  miktar: 1,
  depodaki_miktar: 0,
  fiyat: 0,
  doviz_sembol: 'TL',
  fiyat_liste_no: 1,
  vergi_id: staff.perakende_kdv ?? 0,
  doviz_cinsi: 'TL',
  doviz_kuru: 1 as Numeral,
  birim_katsayi: staff.birim1_katsayi,
  iskonto_oran1: 0,
  iskonto_oran2: 0,
  iskonto_oran3: 0,
  iskonto_oran4: 0,
  iskonto_oran5: 0,
  ...NO_DISCOUNTS,
  vergi_tutar: 0,
});
export type StaffLine = ReturnType<typeof staffLine>;

/**
 * The casts widen the blanks, so that a number or a text may take their place later. The type Hire
 * follows from this object, and a new field needs a start value here.
 */
export const newHire = (cari_kodu: string, cari_adi: string) => ({
  seri_no: '',
  sira_no: '',
  belge_no: '',
  evrak_tarihi: '',
  belge_tarihi: '',
  depoid: '',
  depoadi: '',
  cari_kodu,
  cari_adi,
  cari_adres_no: '' as Numeral,
  cari_adres: '',
  aciklama: '',
  sorumluluk_merkezi: '',
  temsilci_kodu: '',
  odeme_tipi: 0 as Numeral,
  stok_listesi: [] as StaffLine[],
  vergi_dairesi: '',
  VergiKimlikNo: '',
  PostBoxAlias: '',
  SenderBoxAlias: '',
  Tipi: '',
  Title: '',
});
export type Hire = ReturnType<typeof newHire>;

/** All that is open of an order line comes back. */
export function returnLine(row: TradeLine) {
  // With 5 ordered and 2 delivered, 3 come back. A fully delivered row gives 0, which aracTeslimAl
  // filters out.
  const miktar = exact(row.ordered - row.delivered);
  // The row may name its currency by id or by symbol. Both are compared as text, so 3 and "3"
  // match alike; without a match the symbol falls back to TL.
  const doviz = cachedData.DOVIZ.find((it) =>
    [it.id, it.sembol].map(String).includes(String(row.doviz_cinsi)),
  );
  return {
    sip_id: row.sip_id,
    sip_satir_no: row.sip_satir_no,
    stok_kodu: row.stok_kodu,
    stok_adi: row.stok_adi,
    birim_id: row.birim_id,
    birimadi: row.birimadi,
    birim_katsayi: row.birim_katsayi,
    sip_miktar: miktar,
    miktar,
    depodaki_miktar: row.depodaki_miktar,
    fiyat: row.fiyat,
    fiyat_liste_no: row.fiyat_liste_no,
    doviz_cinsi: row.doviz_cinsi,
    doviz_kuru: row.doviz_kuru,
    doviz_sembol: doviz?.sembol ?? 'TL',
    iskonto_oran1: row.iskonto_oran1,
    iskonto_oran2: row.iskonto_oran2,
    iskonto_oran3: row.iskonto_oran3,
    iskonto_oran4: row.iskonto_oran4,
    iskonto_oran5: row.iskonto_oran5,
    ...NO_DISCOUNTS,
    vergi_id: row.vergi_id,
    vergi_tutar: 0,
    ambar_adresi: row.ambar_adresi,
  };
}

/** A return is a retail invoice made from the hire's order. */
export const newReturn = (hire: OpenHire, stamp = deskStamp()) => ({
  ticaret_turu: 1,
  evrak_turu: 0,
  seri_no: '',
  sira_no: '',
  belge_no: '',
  evrak_tarihi: stamp,
  belge_tarihi: stamp,
  depoid: hire.depo_id,
  depoadi: hire.depo_adi,
  cari_kodu: hire.cari_kodu,
  cari_adi: hire.cari_adi,
  aciklama: glbPelmorUser.deviceUuid,
  sorumluluk_merkezi: '',
  temsilci_kodu: '',
  siparis_seri_no: [hire.seri],
  siparis_sira_no: [hire.sira_no],
  stok_listesi: [] as ReturnType<typeof returnLine>[],
  normal_iade: 0,
});
/**
 * While at the desk a return has no lines and no number. aracTeslimAl adds both to the copy it
 * stores and leaves this one as it was.
 */
export type VehicleReturn = ReturnType<typeof newReturn>;
