/*
 * Checks that names which scripts use from outside the modules can be reached globally, and that
 * each leads to the expected sort of value. The keys of the table are pieces of JavaScript, from a
 * bare name to a call or a constructor, and the values are what typeof says of them. The test
 * prepares a store, a user and an open document, publishes the operations, evaluates each key and
 * compares the outcome with the table. Renaming or dropping a published name, or a member that is
 * listed here, therefore fails the test even where no module uses it.
 */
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
  carisec: 'function',
  cari_stok_bakiyesi_indir: 'function',
  'getIlIlceMap().get': 'function',
  glb_rota_islem_id: 'number',
  glb_rota_islemi_mi: 'boolean',
  rotaTamamla: 'function',
  validate_cari_hesap_adresleri: 'function',
  validate_cari_hesaplar: 'function',
  'vergiDaireleriGetir().length': 'number',
  vknBilgileriGetir: 'function',

  // Printers, designs, labels and scales
  clearTurkishChar: 'function',
  deposevk_print: 'function',
  deposevkplanli_print: 'function',
  etiket_evrak_gonder: 'function',
  exportIt: 'function',
  firmasiparis_print: 'function',
  getLabelPrintDoc: 'function',
  getPrintQrCommand: 'function',
  gunlukOzetGoster: 'function',
  htmlToPlainText: 'function',
  kayitliYazicilariGetir: 'function',
  malkabulplanli_print: 'function',
  malkabulplansiz_print: 'function',
  'new Terazi().liveScaleResult.subscribe': 'function',
  openModal: 'function',
  prepareQrData: 'function',
  satinalmasiparis_print: 'function',
  satispazaryeri_print: 'function',
  satisplanli_print: 'function',
  satisv2_print: 'function',
  sayiyiYaziyaCevir: 'function',
  subesiparis_print: 'function',
  tahsilat_print: 'function',
  tahsilatli_satis_print: 'function',
  tasarim_getir: 'function',
  tediye_print: 'function',
  teklif_print: 'function',
  testprint_decorator: 'function',
  testprinthtml: 'function',
  yazicilariKaydet: 'function',

  // The back office and the marketplace
  'DB_TABLES.terazi_barkod': 'number',
  'PAZARYERI_SERVICE_RESPONSE.OK': 'number',
  'PAZARYERI_SOCKET_MSG_TYPES.PANEL_DATA': 'number',
  'PazaryeriService.musteri_arama': 'function',
  'PazaryeriService.pazaryeri_fiyat_getir': 'function',
  'PazaryeriService.siparis_detaylar_getir': 'function',
  'PazaryeriService.siparisler_getir': 'function',
  'app_routes[0].path': 'string',
  dilCevir: 'function',
  glb_veri_gonder_status: 'string',
  glb_veri_indir_status: 'string',
  ss_local_getir: 'function',
  'onDremlakFilterAppliedEvent.subscribe': 'function',
  'terminal_bekleyen_mesajlar.length': 'number',
};

// More than a lookup: a key such as 'vergiDaireleriGetir().length' really calls the function, 'new
// DepoSayimDocument({})' really constructs, and 'app_routes[0].path' needs a first route. What
// they touch has to work in this setup too.
test('scripts find each name, and what they expect behind it', async () => {
  // Opened first and awaited, so that the steps after it and the evaluated calls find a store.
  await openMemoryStore();
  setUpUser({});
  publishOperations();
  // Opened after the names were published, so glb_document is expected to lead to the document
  // that is open when it is read. Without one, a key such as 'glb_document.ilk_yekun' would throw
  // instead of giving a type.
  setOpenDocument(quotation.open(header({}), {}));
  const sortOf = (name: string): unknown => {
    try {
      // A function made from a string sees the global scope, but neither this module's imports nor
      // its variables, so a name is found only if it has been published. For a bare name that
      // doesn't exist typeof gives 'undefined' without throwing. It gives 'object' for null as
      // well, so such an entry doesn't tell whether anything is held there.
      return new Function(`return typeof (${name})`)();
    } catch (error) {
      // A key that goes through a missing name throws, as 'new Terazi().liveScaleResult.subscribe'
      // does with a ReferenceError if Terazi is not there. The error's text then stands as the
      // outcome for that key, and the remaining ones are still evaluated.
      return String(error);
    }
  };
  // Compared as one object, so a failure shows all names that differ at once, each with what was
  // found in place of its type.
  expect(Object.fromEntries(Object.keys(OFFERED).map((name) => [name, sortOf(name)]))).toEqual(
    OFFERED,
  );
});
