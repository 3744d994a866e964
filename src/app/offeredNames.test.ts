import { expect, test } from 'vitest';
import { header, setUpUser } from '../document/fixture';
import { setOpenDocument } from '../document/open';
import { quotation } from '../kinds/sales/quotation';
import { openMemoryStore } from '../store/memoryStore';
import { publishOperations } from './operations';

/** What the scripts of companies count on, by subject, with its type. */
const OFFERED: Record<string, string> = {
  // Documents, their lines and prices
  'AYNIKODLU_STOK_KONTROL_TIP.YENI': 'number',
  'DEPOMIKTAR_KONTROL_TIP.DURDUR': 'number',
  'EVRAK_TURU.IRSALIYE': 'number',
  'SIPARISDISI_STOK_KONTROL_TIP.EKLEME': 'number',
  'SIPARISMIKTAR_KONTROL_TIP.DURDUR': 'number',
  'TICARET_TURU.TAXFREE': 'number',
  'PazaryeriDocument.generateOrderString': 'function',
  'PazaryeriDocument.generateQR': 'function',
  'new CollectedSaleDocument({})': 'object',
  'new DepoSayimDocument({})': 'object',
  'new PazaryeriDocument({})': 'object',
  'glb_document.alt_iskonto_uygulanabilsin': 'boolean',
  'glb_document.aynikodlu_stok_kontrol_tip': 'number',
  'glb_document.depo_miktar_kontrol_tip': 'number',
  'glb_document.depodaki_miktar_gosterilsin': 'boolean',
  'glb_document.depozito_islem_yap': 'boolean',
  'glb_document.fiyat_degistirebilsin': 'boolean',
  'glb_document.fiyat_gosterilsin': 'boolean',
  'glb_document.getirBakiyeGuncellemeBatch': 'function',
  'glb_document.ilk_miktarlar': 'object',
  'glb_document.ilk_yekun': 'number',
  'glb_document.is_siparis': 'boolean',
  'glb_document.rezerve_miktar_gosterilsin': 'boolean',
  'glb_document.satirToplamHesapla': 'function',
  'glb_document.sifir_fiyat_girebilir': 'boolean',
  'glb_document.siparisdisi_stok_kontrol_tip': 'number',
  'glb_document.siparismiktar_kontrol_tip': 'number',
  'new CollectedSaleDocument({}).tahsilatEkraninaGec': 'function',
  askida_fatura_durum_guncelle: 'function',
  askida_fatura_ust_bilgi_guncelle: 'function',
  askida_fatura_var_mi: 'function',
  askidan_fatura_indir: 'function',
  cariadressec: 'function',
  dovizliSatirFiyat: 'function',
  f9MaliyetRaporGetir: 'function',
  fatura_askiya_al: 'function',
  faturaKesilmeyecekCariMi: 'function',
  get_pricelist_priority_array: 'function',
  get_pricelist_priority_functions: 'function',
  glb_depo_sevk_islem_tipi: 'number',
  glb_mevcut_evrak_seri: 'string',
  glb_tahsilat: 'object',
  glb_tediye: 'object',
  gunlukOzetEkle: 'function',
  gunlukOzetSil: 'function',
  kasa_hareket_detay_getir: 'function',
  runPriceGetterQueue: 'function',
  runPriceGetterQueue2: 'function',
  stokBarkodlariGetir: 'function',
  stokDepodakiMiktarGetir: 'function',
  tahsilattamamla: 'function',
  tahsilatyekunhesapla: 'function',
  tediyetamamla: 'function',
  tediyeyekunhesapla: 'function',

  // Customers, routes and stock cards

  // Printers, designs, labels and scales

  // The back office and the marketplace
};

test('scripts find each name, and what they expect behind it', async () => {
  await openMemoryStore();
  setUpUser({});
  publishOperations();
  setOpenDocument(quotation.open(header({}), {}));
  const sortOf = (name: string): unknown => {
    try {
      return new Function(`return typeof (${name})`)();
    } catch (error) {
      return String(error);
    }
  };
  expect(Object.fromEntries(Object.keys(OFFERED).map((name) => [name, sortOf(name)]))).toEqual(
    OFFERED,
  );
});
