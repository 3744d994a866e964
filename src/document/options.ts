import { DEPO_SEVK_ISLEM_TIPI } from '../domain/enums';
import { MODUL_TIP } from '../domain/storedKinds';
import { type UserKey, userNumber } from '../domain/user';
import type { EvrakGirdisi } from './types';

/** More than the warehouse holds. */
export const DEPOMIKTAR_KONTROL_TIP = { YOK: 0, UYAR_DEVAMET: 1, DURDUR: 2 } as const;
/** A stock that nobody ordered. */
export const SIPARISDISI_STOK_KONTROL_TIP = { EKLE: 0, EKLEME: 1 } as const;
/** More than was ordered. */
export const SIPARISMIKTAR_KONTROL_TIP = { YOK: 0, DURDUR: 1 } as const;
/** A stock that the document already holds: into its line, or a new one. */
export const AYNIKODLU_STOK_KONTROL_TIP = { EKLE: 0, YENI: 1 } as const;

type ValueOf<T> = T[keyof T];

export interface DocumentOptions {
  /** Its lines come from orders. */
  is_siparis: boolean;
  depo_miktar_kontrol_tip: ValueOf<typeof DEPOMIKTAR_KONTROL_TIP>;
  siparisdisi_stok_kontrol_tip: ValueOf<typeof SIPARISDISI_STOK_KONTROL_TIP>;
  siparismiktar_kontrol_tip: ValueOf<typeof SIPARISMIKTAR_KONTROL_TIP>;
  aynikodlu_stok_kontrol_tip: ValueOf<typeof AYNIKODLU_STOK_KONTROL_TIP>;
  depodaki_miktar_gosterilsin: boolean;
  rezerve_miktar_gosterilsin: boolean;
  fiyat_gosterilsin: boolean;
  /** The subtotal discount is offered. */
  alt_iskonto_uygulanabilsin: boolean;
  fiyat_degistirebilsin: boolean;
  sifir_fiyat_girebilir: boolean;
  /** Returnable containers follow the items sold in them. */
  depozito_islem_yap: boolean;
}

/** What a document does unless its options say otherwise. */
export function withDefaults(given: Partial<DocumentOptions>): DocumentOptions {
  const options: DocumentOptions = {
    is_siparis: false,
    depo_miktar_kontrol_tip: DEPOMIKTAR_KONTROL_TIP.YOK,
    siparisdisi_stok_kontrol_tip: SIPARISDISI_STOK_KONTROL_TIP.EKLE,
    siparismiktar_kontrol_tip: SIPARISMIKTAR_KONTROL_TIP.YOK,
    aynikodlu_stok_kontrol_tip: AYNIKODLU_STOK_KONTROL_TIP.EKLE,
    depodaki_miktar_gosterilsin: false,
    rezerve_miktar_gosterilsin: false,
    fiyat_gosterilsin: true,
    alt_iskonto_uygulanabilsin: true,
    fiyat_degistirebilsin: allowed('yetki_fiyat_degistirme'),
    sifir_fiyat_girebilir: false,
    depozito_islem_yap: false,
    ...given,
  };
  // Who may only deliver what was ordered may not change what was agreed for it either.
  const onlyOrdered = options.siparisdisi_stok_kontrol_tip !== SIPARISDISI_STOK_KONTROL_TIP.EKLE;
  if (options.is_siparis && onlyOrdered) options.fiyat_degistirebilsin = false;
  return options;
}

/** The rights and settings that a kind of document goes by. What is not named has its default. */
interface KindRights {
  depoMiktarKontrol?: UserKey;
  depoMiktarGoster: UserKey;
  rezerveGoster?: true;
  ayniKodlu?: UserKey;
  /** Always made from orders, or only while it holds order lines. */
  siparis?: 'always' | 'withOrderLines';
  /** May exceed the order, may take what is not on it; without a right it may not. */
  siparisAsim?: UserKey;
  siparisDisi?: UserKey;
  altIskonto?: UserKey | false;
  fiyatGoster?: UserKey;
  sifirFiyat?: UserKey | true;
  depozito?: true;
}

const sale: KindRights = {
  depoMiktarKontrol: 'depo_miktarkontrol_satis',
  depoMiktarGoster: 'yetki_depomiktar_satis',
  rezerveGoster: true,
  ayniKodlu: 'aynikodlu_satis',
  altIskonto: 'yetki_iskonto_degistirme',
};

const customerOrder: KindRights = {
  depoMiktarGoster: 'yetki_depomiktar_siparis',
  rezerveGoster: true,
  ayniKodlu: 'aynikodlu_siparis',
  siparis: 'withOrderLines',
  siparisAsim: 'sip_miktarasim_firma_siparis',
  siparisDisi: 'sip_stokekler_firma_siparis',
  altIskonto: 'yetki_iskonto_degistirme',
  sifirFiyat: 'yetki_firmasiparis_fiyat_sıfır',
};

const branchDelivery: KindRights = {
  depoMiktarKontrol: 'miktarkontrol_planli_deposevk',
  depoMiktarGoster: 'yetki_depomiktar_planli_deposevk',
  siparis: 'always',
};

const vehicle: KindRights = {
  depoMiktarKontrol: 'depo_miktarkontrol_aracyuklebosalt',
  depoMiktarGoster: 'yetki_depomiktar_aracyuklebosalt',
  ayniKodlu: 'aynikodlu_aracyb',
  altIskonto: false,
};

const kindRights: Readonly<Record<MODUL_TIP, KindRights>> = {
  [MODUL_TIP.SATIS]: { ...sale, depozito: true },
  [MODUL_TIP.TAHSILATLI_SATIS]: sale,
  [MODUL_TIP.PLANLI_SATIS]: {
    depoMiktarKontrol: 'miktarkontrol_planli_satis',
    depoMiktarGoster: 'yetki_depomiktar_planli_satis',
    siparis: 'always',
    siparisAsim: 'sip_miktarasim_planli_satis',
    siparisDisi: 'sip_stokekler_planli_satis',
    depozito: true,
  },
  [MODUL_TIP.PAZARYERI_SATIS]: {
    depoMiktarKontrol: 'miktarkontrol_pazaryeri_satis',
    depoMiktarGoster: 'yetki_depomiktar_pazaryeri_satis',
    siparis: 'always',
    siparisAsim: 'sip_miktarasim_pazaryeri_satis',
    siparisDisi: 'sip_stokekler_pazaryeri_satis',
  },
  [MODUL_TIP.TEKLIF]: {
    depoMiktarGoster: 'yetki_depomiktar_teklif',
    rezerveGoster: true,
    altIskonto: 'yetki_iskonto_degistirme',
    sifirFiyat: 'yetki_teklif_fiyat_sıfır',
  },
  [MODUL_TIP.FIRMA_SIPARIS]: customerOrder,
  [MODUL_TIP.PLANLI_SIPARIS]: { ...customerOrder, siparis: 'always' },
  [MODUL_TIP.SATINALMA_SIPARIS]: {
    depoMiktarGoster: 'yetki_depomiktar_satinalmasiparis',
    ayniKodlu: 'aynikodlu_satinalmasiparis',
    altIskonto: false,
    sifirFiyat: 'yetki_satinalmasiparis_fiyat_sıfır',
  },
  [MODUL_TIP.PLANLI_MALKABUL]: {
    depoMiktarGoster: 'yetki_depomiktar_planli_malkabul',
    siparis: 'always',
    siparisAsim: 'sip_miktarasim_planli_malkabul',
    siparisDisi: 'sip_stokekler_planli_malkabul',
    altIskonto: false,
    sifirFiyat: 'yetki_malkabulplanli_fiyat_sıfır',
  },
  [MODUL_TIP.PLANSIZ_MALKABUL]: {
    depoMiktarGoster: 'yetki_depomiktar_plansiz_malkabul',
    altIskonto: false,
    sifirFiyat: 'yetki_malkabul_fiyat_sıfır',
  },
  [MODUL_TIP.DEPO_SEVK]: {
    depoMiktarKontrol: 'depo_miktarkontrol_deposevk',
    depoMiktarGoster: 'yetki_depomiktar_deposevk',
    ayniKodlu: 'aynikodlu_deposevk',
    altIskonto: false,
  },
  [MODUL_TIP.PLANLI_DEPO_SEVK]: branchDelivery,
  [MODUL_TIP.SUBE_SIPARIS_TESLIM]: branchDelivery,
  [MODUL_TIP.SUBE_SIPARIS]: {
    depoMiktarGoster: 'yetki_depomiktar_subesiparis',
    ayniKodlu: 'aynikodlu_subesiparis',
    altIskonto: false,
    sifirFiyat: 'yetki_subesiparis_fiyat_sıfır',
  },
  [MODUL_TIP.DEPO_SAYIM]: {
    depoMiktarGoster: 'yetki_depomiktar_deposayim',
    ayniKodlu: 'aynikodlu_deposayim',
    altIskonto: false,
    fiyatGoster: 'yetki_deposayim_fiyat_gorsun',
    sifirFiyat: true,
  },
  [MODUL_TIP.SARF_EVRAK]: {
    depoMiktarGoster: 'yetki_depomiktar_sarfevrak',
    ayniKodlu: 'aynikodlu_sarfevrak',
    altIskonto: false,
    fiyatGoster: 'yetki_sarfevrak_fiyat_gorsun',
    sifirFiyat: true,
  },
};

/** A right that decides, an answer that is always the same, or what counts when there is neither. */
function allowed(right: UserKey | boolean | undefined, otherwise = false): boolean {
  return typeof right === 'string' ? userNumber(right) === 1 : (right ?? otherwise);
}

/** What the signed-in user's rights make of a document of this kind. */
export function documentOptions(evrak: EvrakGirdisi): Partial<DocumentOptions> {
  const kind = Number(evrak.modul_tip) as MODUL_TIP;
  const isVehicle =
    kind === MODUL_TIP.DEPO_SEVK && Number(evrak.islem_tipi) !== DEPO_SEVK_ISLEM_TIPI.DEPO_SEVK;
  const rights = isVehicle ? vehicle : kindRights[kind];
  const is_siparis =
    rights.siparis === 'always' ||
    (rights.siparis === 'withOrderLines' &&
      (evrak.stok_listesi ?? []).some((line) => (line.sip_id ?? null) !== null));

  const check = rights.depoMiktarKontrol ? userNumber(rights.depoMiktarKontrol) : 0;
  return {
    is_siparis,
    depo_miktar_kontrol_tip:
      Object.values(DEPOMIKTAR_KONTROL_TIP).find((tip) => tip === check) ??
      DEPOMIKTAR_KONTROL_TIP.YOK,
    siparismiktar_kontrol_tip:
      !is_siparis || allowed(rights.siparisAsim)
        ? SIPARISMIKTAR_KONTROL_TIP.YOK
        : SIPARISMIKTAR_KONTROL_TIP.DURDUR,
    siparisdisi_stok_kontrol_tip:
      !is_siparis || allowed(rights.siparisDisi)
        ? SIPARISDISI_STOK_KONTROL_TIP.EKLE
        : SIPARISDISI_STOK_KONTROL_TIP.EKLEME,
    aynikodlu_stok_kontrol_tip:
      rights.ayniKodlu && userNumber(rights.ayniKodlu) !== 0
        ? AYNIKODLU_STOK_KONTROL_TIP.YENI
        : AYNIKODLU_STOK_KONTROL_TIP.EKLE,
    depodaki_miktar_gosterilsin: allowed(rights.depoMiktarGoster),
    rezerve_miktar_gosterilsin: rights.rezerveGoster === true && allowed('yetki_rezmiktar'),
    fiyat_gosterilsin: allowed(rights.fiyatGoster, true),
    alt_iskonto_uygulanabilsin: allowed(rights.altIskonto, true),
    sifir_fiyat_girebilir: allowed(rights.sifirFiyat),
    depozito_islem_yap: rights.depozito === true,
  };
}
