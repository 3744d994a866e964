import * as v from 'valibot';
import { asNumber, asRate, asText, numberOrText } from '../../base/schemas';
import { ISKONTO_NUMBERS } from '../../document/types';
import { HEADER_FIELDS } from '../../domain/evrak';

/* What printing reads of a stored document. Reading copies, so the document itself is never touched. */

/** A member that stays missing where the document lacks it. */
const asStored = v.nullish(v.union([v.string(), v.number()]));
const Line = v.object({
  stok_kodu: asText,
  stok_adi: asText,
  birimadi: asText,
  birim_katsayi: asRate,
  barkod: asText,
  aciklama: asText,
  miktar: asNumber,
  fiyat: asNumber,
  doviz_sembol: asText,
  doviz_kuru: asRate,
  vergi_id: asText,
  kdv_oran: v.optional(asNumber),
  vergi_tutar: asNumber,
  tevkifat_oran: asNumber,
  stok_sayac: asNumber,
  iskonto_cari: asNumber,
  iskonto_araToplam: asNumber,
  ...v.entriesFromList(
    ISKONTO_NUMBERS.flatMap((n) => [`iskonto${n}`, `iskonto_oran${n}`] as const),
    asNumber,
  ),
});
export type Line = v.InferOutput<typeof Line>;

const Payments = v.optional(
  v.array(
    v.object({
      cinsi: asNumber,
      meblag: numberOrText,
      cekno: asText,
      aciklama: asText,
      doviz_sembol: asStored,
      kur_carpani: asRate,
    }),
  ),
  [],
);

const Stored = v.object({
  ...v.entriesFromList(HEADER_FIELDS, asStored),
  cari_kodu: asText,
  cari_adi: asText,
  cari_adres: asText,
  belge_no: asText,
  seri_no: asText,
  sira_no: numberOrText,
  seri_kaynak: asText,
  evrak_tarihi: asText,
  evrak_saat: asText,
  ticaret_turu: asNumber,
  doviz_sembol: asText,
  doviz_kuru: asRate,
  aciklama: asText,
  depoadi: asText,
  depoadi_hedef: asStored,
  depoadi_kaynak: asStored,
  edoc_type: asNumber,
  ettn: asStored,
  sip_no: asText,
  is_qr_evrak: v.optional(v.unknown()),
  stok_listesi: v.optional(v.array(Line), []),
  islem_listesi: Payments,
  tahsilat: v.nullish(v.object({ islem_listesi: Payments })),
});
export type Printed = v.InferOutput<typeof Stored>;

/** A sale with collection is stored as a pair; it is read as its sale, with the collection inside. */
export function readPrinted(evrak: object): Printed {
  const isPair = 'satis' in evrak && 'tahsilat' in evrak;
  return isPair
    ? v.parse(Stored, { ...v.parse(v.looseObject({}), evrak.satis), tahsilat: evrak.tahsilat })
    : v.parse(Stored, evrak);
}
