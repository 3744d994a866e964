import { type UserKey, userNumber } from '../domain/user';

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
export interface KindRights {
  depoMiktarKontrol?: UserKey;
  depoMiktarGoster: UserKey;
  rezerveGoster?: true;
  ayniKodlu?: UserKey;
  /** Its lines come from orders. */
  siparis?: boolean;
  /** May exceed the order, may take what is not on it; without a right it may not. */
  siparisAsim?: UserKey;
  siparisDisi?: UserKey;
  altIskonto?: false;
  fiyatGoster?: UserKey;
  sifirFiyat?: UserKey | true;
  depozito?: true;
}

/** A right that decides, an answer that is always the same, or what counts when there is neither. */
function allowed(right: UserKey | boolean | undefined, otherwise = false): boolean {
  return typeof right === 'string' ? userNumber(right) === 1 : (right ?? otherwise);
}

/** What the signed-in user's rights make of a document of this kind. */
export function documentOptions(rights: KindRights): Partial<DocumentOptions> {
  const is_siparis = rights.siparis === true;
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
    alt_iskonto_uygulanabilsin: rights.altIskonto !== false && allowed('yetki_iskonto_degistirme'),
    sifir_fiyat_girebilir: allowed(rights.sifirFiyat),
    depozito_islem_yap: rights.depozito === true,
  };
}
