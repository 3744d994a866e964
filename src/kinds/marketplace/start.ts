import { formatYYYYMMDDTIME } from '../../base/dates';
import { NO_DISCOUNTS, NO_RATES } from '../../document/document';
import type { PazaryeriDocument, PazaryeriSatir } from '../../document/marketplace';
import { exact, fiyatOlustur } from '../../document/totals';
import { EVRAK_TURU, TICARET_TURU } from '../../document/types';
import { DB_TABLES, EVRAK_SERI_TIP, MODUL_TIP } from '../../domain/enums';
import { userNumber, userText } from '../../domain/user';
import { secilen_cari_getir } from '../../entry/header';
import type { SecilenCari } from '../../entry/header/types';
import { renk_beden_bilgileri_getir } from '../../entry/line/variants';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { connectionType } from '../../platform/device';
import { PazaryeriService } from '../../services/marketplace/client';
import type { OrderRow, SiparisBilgileri } from '../../services/marketplace/rows';
import { db } from '../../store/databases';
import { btn_veri_indir_nwo } from '../../templates/sync/download';
import { suspendWaits } from '../../ui/waiting';
import { isRefusal, type OpenDocument, type Refusal } from '../flow/kind';
import { nextOf, numberedBy } from '../sales/eDocuments';
import { openDraft } from './draft';
import { tellOffline, UNKNOWN_FAILURE } from './replies';
import { marketplaceReturn } from './return';
import { checkoutSale, marketplaceSale } from './sale';

const depo = () => userText('varsayilan_kaynak_depo_kodu');

async function linesOf(
  rows: readonly OrderRow[],
  siparis: SiparisBilgileri,
): Promise<PazaryeriSatir[]> {
  const currencies = await db.rows<{ kur_no: number; sembol: string }>(
    'SELECT kur_no, sembol FROM DOVIZ',
  );
  // Unlike the server's figures, these know of the documents made on this device.
  const inStock = await db.rows<{ stokkodu: string; miktar: number }>(
    'SELECT stokkodu, miktar FROM STOK_MIKTAR WHERE depo_kodu = ? AND stokkodu IN (SELECT value FROM json_each(?))',
    [depo(), JSON.stringify(rows.map(({ line }) => line.stok_kodu))],
  );
  const lines = rows.map(({ line, birim_fiyat, siparis_miktar, teslim_miktar, claimItemId }) => ({
    ...NO_RATES,
    ...NO_DISCOUNTS,
    ...line,
    ...renk_beden_bilgileri_getir(line.renk_kodu, line.beden_kodu, line.renk_id, line.beden_id),
    ...(siparis.is_iade && { uuid: crypto.randomUUID(), claimItemId }),
    miktar: 0,
    sip_miktar: exact(siparis_miktar - teslim_miktar),
    sip_seri_no: siparis.siparis_seri_no,
    sip_sira_no: siparis.siparis_sira_no,
    fiyat: exact(
      fiyatOlustur(
        siparis.sip_kdv_dahil,
        TICARET_TURU.PERAKENDE,
        birim_fiyat * line.birim_katsayi,
        0,
        line.vergi_id,
      ),
    ),
    doviz_sembol:
      currencies.find(({ kur_no }) => Number(kur_no) === Number(line.doviz_cinsi))?.sembol ?? 'TL',
    depodaki_miktar:
      inStock.find(({ stokkodu }) => stokkodu === line.stok_kodu)?.miktar ?? line.depodaki_miktar,
    iskonto_oranAraToplam: 0,
    iskonto_araToplam: 0,
    vergi_tutar: 0,
    cha_vade: 0,
    aciklama: '',
  }));
  // By character codes, not by the alphabet.
  return lines.sort(
    (a, b) => Number(a.kategori_adi > b.kategori_adi) - Number(a.kategori_adi < b.kategori_adi),
  );
}

/** The lines of an order or a return, none of them picked yet. */
export async function fetchLines(siparis: SiparisBilgileri): Promise<PazaryeriSatir[] | Refusal> {
  const reply = await (siparis.is_iade
    ? PazaryeriService.iade_detaylar_getir(siparis.sip_guid)
    : PazaryeriService.siparis_detaylar_getir(siparis));
  if (reply.data) return linesOf(reply.data, siparis);
  await tellOffline(reply);
  return { refused: UNKNOWN_FAILURE };
}

/** The customer of an order is often newer than the last download. */
async function customerOf({
  cari_kodu,
  is_iade,
}: SiparisBilgileri): Promise<SecilenCari | undefined> {
  const known = await secilen_cari_getir(cari_kodu);
  if (known || is_iade) return known;
  // The download shows its own progress.
  await btn_veri_indir_nwo(
    [DB_TABLES.CARI_HESAPLAR, DB_TABLES.CARI_HESAP_ADRESLERI],
    false,
  ).finally(suspendWaits());
  return secilen_cari_getir(cari_kodu);
}

function counterOf({ is_iade }: SiparisBilgileri, cari: SecilenCari | undefined): EVRAK_SERI_TIP {
  if (is_iade) return EVRAK_SERI_TIP.SERI_IADE;
  if (userNumber('is_efatura') === 1 && Number(cari?.is_efatura) === 1)
    return EVRAK_SERI_TIP.SERI_EFATURA;
  return userNumber('is_earsiv') === 1
    ? EVRAK_SERI_TIP.SERI_EARSIV
    : EVRAK_SERI_TIP.SERI_PAZARYERI_SATIS;
}

/** What each open return was made from, so that it can be fetched again. */
export const claimOf = new WeakMap<PazaryeriDocument, SiparisBilgileri>();

/** The document of an order or a return that the user has claimed. */
export async function satispazaryeribasla(
  siparis: SiparisBilgileri,
): Promise<OpenDocument<PazaryeriDocument> | Refusal> {
  if (connectionType() === 'none') return { refused: ceviriGetir(words.noInternet) };
  const now = formatYYYYMMDDTIME(new Date());
  const cari = await customerOf(siparis);
  if (!cari && !siparis.is_iade) {
    return { refused: 'Cari Bilgilerine Ulaşılamadı! Lütfen sistem yönetinicinize danışınız.' };
  }
  const counter = counterOf(siparis, cari);
  const number = await nextOf(counter);
  if (isRefusal(number)) return number;
  const stok_listesi = await fetchLines(siparis);
  if (isRefusal(stok_listesi)) return stok_listesi;

  const { is_iade, sip_tarih, sip_toplayan_adi, sip_kdv_dahil, ...order } = siparis;
  const draft = openDraft(
    {
      belge_no: '',
      ...number,
      ...(is_iade ? { seri_kaynak: counter } : numberedBy(counter)),
      ...order,
      evrak_tarihi: now,
      belge_tarihi: now,
      depoid: depo(),
      depoadi: '',
      cari_adres_no: cari?.adres_no ?? '',
      cari_adres: cari?.adres ?? '',
      aciklama: '',
      sorumluluk_merkezi: '',
      proje_alani: '',
      temsilci_kodu: userText('plasiyer_kodu'),
      modul_tip: MODUL_TIP.PAZARYERI_SATIS,
      evrak_turu: EVRAK_TURU.FATURA,
      ticaret_turu: TICARET_TURU.PERAKENDE,
      normal_iade: 0,
      stok_listesi,
    },
    { cari },
  );
  claimOf.set(draft, siparis);
  const sale = userNumber('qr_kapat_pazaryeri_satis') === 1 ? checkoutSale : marketplaceSale;
  return { kind: is_iade ? marketplaceReturn : sale, draft };
}
