import * as v from 'valibot';
import { formatYYYYMMDDTIME } from '../../base/dates';
import { anyList, asNumber, asText, numberOrText } from '../../base/schemas';
import type { SiparisDurumu } from '../../document/marketplace';
import { ENTEGRASYON_TIP } from '../../domain/enums';
import { userNumber } from '../../domain/user';

/* The marketplace methods send each row as a list of values. These schemas name the columns. */

const Rows = v.array(anyList);
const text = (value: unknown) => v.parse(asText, value);
const number = (value: unknown) => v.parse(asNumber, value);
const id = (value: unknown) => v.parse(numberOrText, value);

/** /Date(1700000000000+0300)/ as the time that it is here; the time zone in it changes nothing. */
const localTime = (value: unknown): string =>
  formatYYYYMMDDTIME(new Date(number(/\d+/.exec(text(value))?.[0])));

const waitingOrder = (row: unknown[]) => ({
  siparis_seri_no: [text(row[0])],
  siparis_sira_no: [id(row[1])],
  sip_tarih: localTime(row[2]),
  cari_kodu: text(row[3]),
  cari_adi: text(row[4]),
  sip_kaynak: number(row[5]),
  /** Of an order its version, of a return its id. */
  sip_guid: text(row[6]),
  sip_no: text(row[7]),
  sip_tutar: number(row[8]),
  sip_toplayan_adi: text(row[9]) || null,
  sip_id: id(row[10]),
  is_iade: number(row[12]) === 1,
  sip_kdv_dahil: userNumber('entegrasyon_tipi') === ENTEGRASYON_TIP.KX4,
});

/** An order or a return that waits at the back office. */
export type SiparisBilgileri = ReturnType<typeof waitingOrder>;

export const WaitingOrders = v.pipe(
  Rows,
  v.transform((rows) => rows.map(waitingOrder).sort((a, b) => Number(a.sip_no) - Number(b.sip_no))),
);

function orderRow(row: unknown[]) {
  const birim_id = number(row[4]);
  const [birimadi, katsayi] = [1, 2, 3, 4].includes(birim_id) ? row.slice(3 + 2 * birim_id) : [];
  return {
    siparis_miktar: number(row[13]),
    teslim_miktar: number(row[14]),
    /** Of a base unit. */
    birim_fiyat: number(row[16]),
    claimItemId: id(row[45]),
    /** What a line takes over as it is. */
    line: {
      sip_id: id(row[0]),
      sip_satir_no: id(row[1]),
      stok_kodu: text(row[2]),
      stok_adi: text(row[3]),
      birim_id,
      birimadi: text(birimadi),
      // Some servers send factors below zero: only their size counts.
      birim_katsayi: Math.abs(number(katsayi)) || 1,
      depodaki_miktar: number(row[15]),
      fiyat_liste_no: number(row[17]),
      doviz_cinsi: id(row[18]),
      doviz_kuru: number(row[19]) || 1,
      iskonto_oran1: number(row[20]),
      iskonto_oran2: number(row[21]),
      iskonto_oran3: number(row[22]),
      iskonto_oran4: number(row[23]),
      iskonto_oran5: number(row[24]),
      vergi_id: id(row[30]),
      ambar_adresi: text(row[32]),
      barkod: text(row[33]),
      sip_barkod: text(row[33]),
      beden_kodu: text(row[34]),
      beden_id: number(row[35]),
      renk_kodu: text(row[36]),
      renk_id: number(row[37]),
      resim_yolu: text(row[38]),
      pazaryeri_katsayi: number(row[39]) || 1,
      kategori_adi: text(row[40]),
      kategori_id: id(row[41]),
    },
  };
}

/** A line of an order, or an item that a customer wants to return. */
export type OrderRow = ReturnType<typeof orderRow>;

export const OrderRows = v.pipe(
  Rows,
  v.transform((rows) => rows.map(orderRow)),
);

export const OrderState = v.pipe(
  Rows,
  v.transform(
    (rows): SiparisDurumu => ({
      sip_guid: text(rows[0]?.[0]),
      sip_tutar: number(rows[0]?.[1]),
      satirlar: rows.map((row) => ({
        stok_kodu: text(row[2]),
        birim_id: number(row[3]),
        miktar: number(row[4]),
        teslim_miktar: number(row[5]),
        sip_id: id(row[6]),
        sip_barkod: text(row[7]),
      })),
    }),
  ),
);
