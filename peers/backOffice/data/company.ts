import { KASA_TIPI, type KasaAdi, ODEME_CINSI } from '../../../src/domain/enums';
import type { Row } from './rows';

/** What the wholesaler is: its places, its money, its paper. Small tables that no size changes. */

export const ANA_DEPO = '1';
export const SUBE_DEPO = '2';
export const ARAC_DEPO = '4';
export const NAKLIYE_DEPO = '9';

/** Their ids are not their codes: only the codes stand in other tables. */
export const DEPOLAR = (
  [
    ['1', 'MERKEZ DEPO', 0, 'Keresteciler Sitesi 14. Sok. No:7 Ümraniye'],
    ['2', 'KADIKÖY ŞUBE', 1, 'Söğütlüçeşme Cad. No:112 Kadıköy'],
    ['3', 'BAKIRKÖY ŞUBE', 1, 'İncirli Cad. No:48 Bakırköy'],
    ['4', 'ARAÇ 34 KRV 101', 4, ''],
    ['5', 'ARAÇ 34 KRV 102', 4, ''],
    ['9', 'NAKLİYE DEPOSU', 15, ''],
  ] as const
).map(([depo_kodu, depo_adi, tipi, depo_adres], i) => ({
  id: 11 + i,
  depo_kodu,
  depo_adi,
  tipi,
  depo_adres,
}));

export const BIRIMLER = ['ADET', 'KOLİ', 'KİLOGRAM', 'PALET', 'PAKET', 'KASA'].map(
  (birim_adi, i) => ({
    id: i + 1,
    birim_adi,
    tipi: 0,
    birim_kodu: birim_adi,
  }),
);

export function birimId(birim_adi: string): number {
  return BIRIMLER.find((birim) => birim.birim_adi === birim_adi)?.id ?? 1;
}

export const DOLAR = 22;

/** A price row names a currency by its number, a document by its id: they are not the same. */
export const DOVIZLER: Row<'DOVIZ'>[] = [
  { id: 1, kur_no: 1, sembol: 'TL', kur_adi: 'Türk Lirası', carpan: 1, ana_doviz: 1 },
  { id: DOLAR, kur_no: 2, sembol: 'USD', kur_adi: 'ABD Doları', carpan: 41.85, ana_doviz: 0 },
  { id: 23, kur_no: 3, sembol: 'EUR', kur_adi: 'Avro', carpan: 48.6, ana_doviz: 0 },
];

/** Flags of the back office are the texts true and false. */
export const FIYAT_TANIMLARI = (
  [
    ['TOPTAN', false, true, null],
    ['PERAKENDE', true, false, ODEME_CINSI['Kredi Kartı']],
    ['MARKET ÖZEL', false, false, ODEME_CINSI.Nakit],
    ['DÖVİZLİ', false, false, null],
  ] as const
).map(([adi, kdv_dahil, varsayilan, odeme], i) => ({
  id: i + 1,
  adi,
  kod: i + 1,
  kdv_dahil: String(kdv_dahil),
  formul: '',
  default_fiyat: String(varsayilan),
  fiyat_tanim_eslestirme: odeme,
  sira: i + 1,
}));

const KASA_KODLARI: Record<KasaAdi, string> = {
  Nakit: 'NK01',
  Çek: 'CK01',
  Senet: 'SN01',
  'Havale Sözü': 'HV01',
  'Kredi Kartı': 'KK01',
  'Yemek Çeki': 'YC01',
};
/** One box of each kind, then a second one for cash and for cards, so that there is a choice. */
export const KASALAR = [
  ...(Object.keys(KASA_KODLARI) as KasaAdi[]).map((ad) => ({
    kasa_adi: `${ad.toLocaleUpperCase('tr')} KASASI`,
    kasa_kodu: KASA_KODLARI[ad],
    kasa_tipi: KASA_TIPI[ad],
    vade: ad === 'Kredi Kartı' ? 30 : 0,
  })),
  { kasa_adi: 'DÖVİZ KASASI', kasa_kodu: 'NK02', kasa_tipi: KASA_TIPI.Nakit, vade: 0 },
  {
    kasa_adi: 'TAKSİTLİ KART KASASI',
    kasa_kodu: 'KK02',
    kasa_tipi: KASA_TIPI['Kredi Kartı'],
    vade: 90,
  },
].map((kasa, i) => ({ id: i + 1, ...kasa }));

export const SORUMLULUK_MERKEZLERI = [
  { id: 1, sm_kodu: 'ANADOLU', sm_adi: 'ANADOLU YAKASI SATIŞ' },
  { id: 2, sm_kodu: 'AVRUPA', sm_adi: 'AVRUPA YAKASI SATIŞ' },
  { id: 3, sm_kodu: 'HORECA', sm_adi: 'OTEL, KAFE VE LOKANTA' },
];

export const PROJE_ALANLARI = [
  { id: 1, pro_kodu: 'GENEL', pro_adi: 'GENEL SATIŞLAR' },
  { id: 2, pro_kodu: 'RAMAZAN', pro_adi: 'RAMAZAN KOLİSİ' },
];

export const PLAKALAR = [
  { id: 1, plaka: '34KRV101' },
  { id: 2, plaka: '34KRV102' },
];

/** Layout 19: five digits of article, five of weight in grams. Layout 23: six and four. */
export const TERAZI_BARKODLARI = [
  { id: 1, barkod_tip: 19, icerik_tipi: 2, baslangic_degeri: '27' },
  { id: 2, barkod_tip: 23, icerik_tipi: 2, baslangic_degeri: '28' },
];
