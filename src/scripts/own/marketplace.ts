/*
 * Adapts the marketplace client to calls with positional arguments, gathering an order's members
 * into the object that the client takes. Each request passes through `tellingOffline`, which hands
 * the reply to `tellOffline` and returns it unchanged. The two detail requests go through `rows`
 * instead of a client method, and the order list gets extra fields before it is returned.
 */
import * as v from 'valibot';
import type { Numeral } from '../../base/numbers';
import { ENTEGRASYON_TIP } from '../../domain/enums';
import { userNumber } from '../../domain/user';
import { tellOffline } from '../../kinds/marketplace/replies';
import { cancelLines } from '../../services/marketplace/answers';
import {
  call,
  PazaryeriService as client,
  isOk,
  type LineChange,
  PAZARYERI_SERVICE_RESPONSE,
  type PazaryeriServiceReply,
} from '../../services/marketplace/client';
import { PAZARYERI_SOCKET_MSG_TYPES } from '../../services/marketplace/socket';

/** A request that says so when there is no connection. The script goes on meanwhile. */
async function tellingOffline<Reply extends PazaryeriServiceReply>(
  request: Promise<Reply>,
): Promise<Reply> {
  const reply = await request;
  // Not awaited, so the script gets its reply without waiting for whatever is shown to the user.
  void tellOffline(reply);
  return reply;
}

/** Lines as the back office writes them. A failure has its status alone. */
async function rows(method: string, fields: object): Promise<PazaryeriServiceReply> {
  // `v.unknown()` accepts any value, so the shape of these lines is not checked here and scripts
  // get them as they came.
  const reply = await tellingOffline(call(method, { ...fields }, v.unknown()));
  return isOk(reply) ? reply : { status: reply.status };
}

/** The marketplace's requests as scripts make them: an order is named by its members. */
export const PazaryeriService = {
  PAZARYERI_SERVICE_RESPONSE,
  PAZARYERI_SOCKET_MSG_TYPES,

  async siparisler_getir() {
    // `data` is taken out first, so a reply without it is returned with no `data` key instead of
    // an undefined one. The extra fields are spread after the order's own and replace fields of
    // the same name. They are worked out once, so all orders of a reply share the same values.
    const { data, ...reply } = await tellingOffline(client.siparisler_getir());
    // The platforms' logos are not shipped.
    const more = {
      sip_src_img: '',
      sip_kdv_dahil: userNumber('entegrasyon_tipi') === ENTEGRASYON_TIP.KX4,
    };
    return data ? { ...reply, data: data.map((order) => ({ ...order, ...more })) } : reply;
  },
  siparis_topla: (sip_no: string, sip_kaynak: number, is_forced: boolean) =>
    tellingOffline(client.siparis_topla({ sip_no, sip_kaynak }, is_forced)),
  siparis_detaylar_getir: (sip_no: string, sip_kaynak: number) =>
    rows('siparis_detaylar', { sip_no, sip_kaynak }),
  // `sip_guid` belongs to the order object here, while the amount and the line changes follow as
  // separate arguments. Swapping the positional parameters would break the scripts that call this.
  siparis_tamamla: (
    sip_no: string,
    sip_kaynak: number,
    sip_guid: string,
    sip_tutar: number,
    alternatif_barkodlar: readonly LineChange[],
  ) =>
    tellingOffline(
      client.siparis_tamamla({ sip_no, sip_kaynak, sip_guid }, sip_tutar, alternatif_barkodlar),
    ),
  /** Without a line, the whole order. */
  pazaryeri_siparis_iptal(
    sip_id: number | string,
    sip_no: string,
    sip_kaynak: number,
    barkod_miktar_listesi: readonly LineChange[],
  ) {
    // Scripts may pass these as text or as numbers, so '3' as `sip_kaynak` becomes 3 and 15 as
    // `sip_no` becomes '15'. `sip_id` is passed on as it came.
    const order = { sip_id, sip_no: String(sip_no), sip_kaynak: Number(sip_kaynak) };
    // An empty list must not reach `cancelLines`, since here it means the whole order. Two changes
    // become two separate arguments after the order.
    return tellingOffline(
      barkod_miktar_listesi.length > 0
        ? cancelLines(order, ...barkod_miktar_listesi)
        : client.pazaryeri_siparis_iptal(order, []),
    );
  },

  iade_topla: (iad_guid: string, is_forced: boolean) =>
    tellingOffline(client.iade_topla(iad_guid, is_forced)),
  iade_detaylar_getir: (iad_guid: string) => rows('iade_detaylar', { iad_guid }),
  iade_tamamla: (iad_guid: string, accepted_lines: Numeral[], declined_lines: Numeral[]) =>
    tellingOffline(client.iade_tamamla(iad_guid, accepted_lines, declined_lines)),

  yonetici_parola_kontrol: (parola: string) =>
    tellingOffline(client.yonetici_parola_kontrol(parola)),
  dremlak_onay: (message: string, messageUUID: string) =>
    tellingOffline(client.dremlak_onay(message, messageUUID)),
  musteri_arama: (pickerPhone: string, trendyolOrderNumber: string) =>
    tellingOffline(client.musteri_arama(pickerPhone, trendyolOrderNumber)),
  pazaryeri_fiyat_getir: (barkod: string) => tellingOffline(client.pazaryeri_fiyat_getir(barkod)),
};
