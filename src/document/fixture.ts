/*
 * Builds ready-made inputs for a document: user settings, a prepared stock, a header, a payment,
 * master data lookups and sale rules. Apart from the payment, each builder spreads what the caller
 * gives over its defaults last, so a test names only the fields it is about. The spread is
 * shallow: a nested value replaces the default whole.
 */
import { MODUL_TIP } from '../domain/enums';
import type { PaymentEntry } from '../domain/payments';
import { IN_RETURNS_OUT, OUT_RETURNS_IN } from '../domain/stockMoves';
import { layOver } from '../domain/user';
import { SALES_PRICES } from './prices';
import type { SaleRules } from './sale';
import type { DocumentSources } from './sources';
import type { EvrakGirdisi, PreparedStock } from './types';

/*
 * What the tests and the benchmark of the open document share.
 */

/** Wholesale VAT 18 % has the id 4, an id without a rate is 9. */
export function setUpUser(rights: Readonly<Record<string, unknown>> = {}): void {
  // A test that gives `yetki_sart_iskonto_degistirme: 0` makes `newLine` set `iskonto_yapilamaz`
  // on a stock that brings a discount.
  layOver({
    vergi_bilgileri: { 1: 0, 2: 1, 3: 8, 4: 18, 5: 20 },
    ondalik_basamak_miktar: 2,
    ondalik_basamak_fiyat: 2,
    yetki_sart_iskonto_degistirme: 1,
    ...rights,
  });
}

/**
 * The price is text, which `newLine` parses: '100' becomes 100. No `tmp_iskonto` field is set, so
 * the line starts with all rates at 0.
 */
export const stock = (given: Partial<PreparedStock> = {}): PreparedStock => ({
  stok_kodu: 'S1',
  stok_adi: 'Su',
  tmp_birim: 'ADET',
  tmp_birim_pntr: 1,
  tmp_katsayi: 1,
  tmp_girilen_fiyat: '100',
  tmp_barkod: '869001',
  fiyat_liste_no: 1,
  vergi_pntr: 4,
  doviz_sembol: 'TL',
  doviz_cinsi: 1,
  doviz_kuru: 1,
  depodaki_miktar: 1000,
  renk_kodu: '',
  beden_kodu: '',
  ...given,
});

/**
 * Both dates are the same day; a test that moves one has to give the other too if they are to
 * agree.
 */
export const header = (given: Partial<EvrakGirdisi> = {}): EvrakGirdisi => ({
  modul_tip: MODUL_TIP.SATIS,
  ticaret_turu: 0,
  evrak_turu: 0,
  normal_iade: 0,
  depoid: '5',
  cari_kodu: 'C1',
  evrak_tarihi: '2024-05-01 00:00:00',
  belge_tarihi: '2024-05-01 00:00:00',
  ...given,
});

/**
 * The amount is stored as text: 12.5 becomes '12.5'.
 */
export const cash = (meblag: number): PaymentEntry => ({
  cinsi: 0,
  referans: '',
  vade: '2024-05-01',
  kasa: 'K1',
  meblag: String(meblag),
  aciklama: '',
  hesapno: '',
  cekno: '',
  kasideyeri: '',
});

/**
 * Resolves instead of rejecting, so a lookup counts as answered, without a result.
 */
const nothing = () => Promise.resolve(undefined);

/** Master data that knows nothing, but for what is given. */
export const sources = (given: Partial<DocumentSources> = {}): DocumentSources => ({
  satis_fiyati_getir: nothing,
  satis_sarti_fiyati_getir: nothing,
  satinalma_sarti_fiyati_getir: nothing,
  son_maliyet_fiyati_getir_islem_ve_ana_depo: nothing,
  son_maliyet_fiyati_getir_ana_depo: nothing,
  son_maliyet_fiyati_getir_islem_depo: nothing,
  son_maliyet_fiyati_getir_kaynak_ve_islem_depo: nothing,
  son_maliyet_fiyati_getir_kaynak_depo: nothing,
  depo_durum_kontrol_et: nothing,
  stok_miktari_getir: nothing,
  // Lookups of lists answer with an empty array, not undefined.
  depozitolar_getir: () => Promise.resolve([]),
  liste_fiyatlari_getir: () => Promise.resolve([]),
  ...given,
});

/** The rules of a plain sale, but for what is given. */
export const rules = (given: Partial<SaleRules> = {}): SaleRules => ({
  options: {},
  prices: SALES_PRICES,
  stock: OUT_RETURNS_IN,
  balance: IN_RETURNS_OUT,
  stoppedBy: 'satisdursun',
  checksZeroPrices: true,
  howManyDeposits: nothing,
  ...given,
});
