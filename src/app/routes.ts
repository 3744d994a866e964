/*
 * Builds the table that ties the paths of the terminal to the code that draws their screens. Each
 * entry of kinds yields a route for its list and, if it has a start page, one for that too; these
 * stand ahead of the routes written out by hand. Derived routes bring a function that loads their
 * screen, while the written ones have none and rely on modulePath to turn their path into a
 * module. Building the table calls none of those functions, so a screen's code is fetched when it
 * is asked for.
 */
import type { Screen } from '../ui/screen';
import { kinds } from './kinds';

/**
 * Every screen of the terminal. The module of a screen lies at the path of its route, without the
 * parameters: adding a screen is adding that file. Start pages and lists come from `kinds.ts`.
 */
export interface Route {
  /**
   * A part that begins with a colon is a parameter, and a question mark after it makes it
   * optional. For a route without its own screen, what stands before the first parameter has to
   * match the place of the file under zpages, upper and lower case included.
   */
  path: string;
  /** Lets code navigate by name instead of path. */
  name?: string;
  /** How the screen is known to the page life cycle and the back key. */
  page?: string;
  /** Opens over the current page. */
  popup?: boolean;
  /** Brings the screen, where no module lies at the path. */
  screen?(): Promise<Screen>;
}

/** Where the module of a route's screen lies. */
export const modulePath = ({ path }: Route): string => {
  // Cuts the path at its first parameter, so '/zpages/document_body/:doc_type/:doc_index?' leaves
  // '/zpages/document_body'. The expression below then strips the leading slash, with zpages/ if
  // it follows, and the closing slash; it needs its g flag to do both. '/zpages/ayarlar/ayarlar/'
  // becomes '../zpages/ayarlar/ayarlar.ts', and '/workgroup/' becomes '../zpages/workgroup.ts'.
  // Two paths that differ only in their parameters would lead to the same module. The default is
  // there for the type, as split gives at least one part.
  const [screen = ''] = path.split('/:');
  return `../zpages/${screen.replace(/^\/(zpages\/)?|\/$/g, '')}.ts`;
};

/**
 * A kind gives one route or two, which flatMap joins into one flat list in the order of kinds.
 */
const kindRoutes: readonly Route[] = kinds.flatMap((kind): Route[] => {
  // Uses the page as the last part of the path, as the name to navigate by and as the page name,
  // so the three can't drift apart. For a folder 'a/b' and the page 'b' the path is
  // '/zpages/a/b/b/'.
  const at = (page: string) => ({ path: `/zpages/${kind.folder}/${page}/`, name: page, page });
  // The list takes its name from the last part of the kind's folder. Renaming that folder
  // therefore changes the path, the name and the page name of the list together.
  const list: Route = {
    ...at(kind.folder.split('/').at(-1) ?? ''),
    // Both the shared list code and the kind are loaded when the screen is opened. One list module
    // serves all kinds, and what it shows depends on the kind handed to it.
    screen: async () => (await import('../flow/list')).documentList(await kind.load()),
  };
  if (!kind.start) return [list];
  // Taken out of the object, load is called without its kind as this, so it must not depend on it.
  const { start, load } = kind;
  const screen = async () => (await import('../flow/start')).startScreen(await load());
  // The start page needs a name other than the last part of the folder, or both routes would have
  // the same path.
  return [list, { ...at(start), screen }];
});

/**
 * A written route without a name can be reached by its path alone. The page name need not follow
 * the path: five document_body routes share 'document-body', so code that goes by the page treats
 * them alike, and 'document-stokekle' stands for both a full page and a popup. Changing a path
 * means moving its module as well, while changing a page name affects whatever looks the page up
 * by it, such as the life cycle and the back key.
 */
export const app_routes: readonly Route[] = [
  ...kindRoutes,
  { path: '/workgroup/', page: 'workgroup' },
  { path: '/welcome/', page: 'welcome' },
  { path: '/zpages/ayarlar/ayarlar/', page: 'ayarlar' },
  { path: '/zpages/ayarlar/yazici_ayarlar/', name: 'yazici_ayarlar', page: 'yazici-ayarlar' },
  { path: '/zpages/ayarlar/terazi_ayarlar/', name: 'terazi_ayarlar', page: 'terazi-ayarlar' },
  { path: '/zpages/ayarlar/yazici_deposevk/', page: 'yazici_deposevk' },
  { path: '/zpages/ayarlar/yazici_ekstre/', page: 'yazici_ekstre' },
  { path: '/zpages/ayarlar/yazici_etiket/', page: 'yazici_etiket' },
  { path: '/zpages/ayarlar/yazici_evrak_etiket/', page: 'yazici_evrak_etiket' },
  { path: '/zpages/ayarlar/yazici_fatura/', page: 'yazici_fatura' },
  { path: '/zpages/ayarlar/yazici_gunluk_ozet/', page: 'yazici_gunluk_ozet' },
  { path: '/zpages/ayarlar/yazici_iade_fatura/', page: 'yazici_iade_fatura' },
  { path: '/zpages/ayarlar/yazici_iade_irsaliye/', page: 'yazici_iade_irsaliye' },
  { path: '/zpages/ayarlar/yazici_irsaliye/', page: 'yazici_irsaliye' },
  { path: '/zpages/ayarlar/yazici_makbuz/', page: 'yazici_makbuz' },
  { path: '/zpages/ayarlar/yazici_malkabul/', page: 'yazici_malkabul' },
  { path: '/zpages/ayarlar/yazici_siparis/', page: 'yazici_siparis' },
  { path: '/zpages/barkod_tanit/barkod_tanit/', page: 'barkod_tanit' },
  { path: '/zpages/barkod_tanit/barkod_tanit_stok_listesi/', page: 'barkod_tanit_stok_listesi' },
  { path: '/zpages/deposevk/deposevksecim/:islem_tipi?', page: 'deposevksecim' },
  { path: '/zpages/etiket/etiket/', page: 'etiket' },
  { path: '/zpages/etiket/etiket_stok_listesi/', page: 'etiket_stok_listesi' },
  { path: '/zpages/login/login/', page: 'login' },
  { path: '/zpages/login/register/', page: 'register' },
  { path: '/zpages/login/register_database/', page: 'register_database' },
  { path: '/zpages/login/register_genel1/', page: 'register_genel1' },
  { path: '/zpages/login/register_genel2/', page: 'register_genel2' },
  { path: '/zpages/mail/mail/', page: 'mail' },
  { path: '/zpages/raporlar/BirimStokRaporu/birimStokRaporu/', page: 'birimStokRaporu' },
  {
    path: '/zpages/raporlar/musteri_bazli_gun_sonu_raporu/musteri_bazli_gun_sonu_raporu/',
    page: 'musteri_bazli_gun_sonu_raporu',
  },
  { path: '/zpages/raporlar/satis_sartlari_raporu/cariSatisSartlari/', page: 'satisSartiRaporu' },
  {
    path: '/zpages/pelmor_depo/deposevkplanli/deposevkplanlionline/',
    page: 'deposevkplanlionline',
  },
  { path: '/zpages/pelmor_depo/deposevkteslim/deposevkteslim/', page: 'deposevkteslim' },
  { path: '/zpages/pelmor_depo/deposevkteslim/deposevkteslimsecim/', page: 'deposevkteslimsecim' },
  {
    path: '/zpages/pelmor_depo/deposevkteslim/deposevkteslimstokliste/',
    page: 'deposevkteslimstokliste',
  },
  { path: '/zpages/pelmor_depo/evrakkontrol/evrakkontrol/', page: 'evrakkontrol' },
  { path: '/zpages/pelmor_depo/evrakkontrol/evrakkontrolstokekle/', page: 'evrakkontrolstokekle' },
  {
    path: '/zpages/pelmor_depo/evrakkontrol/evrakkontrolstokliste/',
    page: 'evrakkontrolstokliste',
  },
  {
    path: '/zpages/pelmor_depo/malkabulplanli/malkabulplanlionline/',
    page: 'malkabulplanlionline',
  },
  { path: '/zpages/pelmor_depo/satisplanli/satisplanlionline/', page: 'satisplanlionline' },
  { path: '/zpages/pelmor_satis/cari/cari/', page: 'cari' },
  { path: '/zpages/pelmor_satis/cari/cari_adres_duzenle/', page: 'cari_adres_duzenle' },
  { path: '/zpages/pelmor_satis/cari/cari_adres_yeni/', page: 'cari_adres_yeni' },
  { path: '/zpages/pelmor_satis/cari/cari_duzenle/', page: 'cari_duzenle' },
  { path: '/zpages/pelmor_satis/cari/cari_yeni/', page: 'cari_yeni' },
  { path: '/zpages/pelmor_satis/carisec/cariadressec/', page: 'cariadressec' },
  { path: '/zpages/pelmor_satis/carisec/carisec/', page: 'carisec' },
  { path: '/zpages/pelmor_satis/firmasiparis/firmasiparisonline/', page: 'firmasiparisonline' },
  { path: '/zpages/pelmor_satis/fiyatgor/fiyatgor/', page: 'fiyatgor' },
  { path: '/zpages/pelmor_satis/rota/rota/', page: 'rota' },
  { path: '/zpages/pelmor_satis/satisv2/satisv2/', page: 'satisv2' },
  { path: '/zpages/pelmor_satis/stok/stok/', page: 'stok' },
  { path: '/zpages/pelmor_satis/stok/stok_duzenle/', page: 'stok_duzenle' },
  { path: '/zpages/pelmor_satis/stok/stok_yeni/', page: 'stok_yeni' },
  { path: '/zpages/pelmor_satis/stok/stok_yeni_v2/', page: 'stok_yeni_v2' },
  { path: '/zpages/pelmor_satis/stoksec/stoksec/', page: 'stoksec' },
  { path: '/zpages/pelmor_satis/tahsilat/tahsilatodemeliste/', page: 'tahsilatodemeliste' },
  { path: '/zpages/pelmor_satis/tediye/tediyeodemeliste/', page: 'tediyeodemeliste' },
  {
    path: '/zpages/pelmor_satis/tahsilatlisatis/tahsilatlisatisstokekle/',
    page: 'tahsilatlisatisstokekle',
  },
  {
    path: '/zpages/pelmor_satis/tahsilatlisatis/tahsilatlisatisstokliste/',
    name: 'tahsilatlisatisstokliste',
    page: 'tahsilatlisatisstokliste',
  },
  {
    path: '/zpages/document_body/:doc_type/:doc_index?',
    name: 'document_body',
    page: 'document-body',
  },
  {
    path: '/zpages/document_body_sevk/:doc_type/:doc_index?',
    name: 'document_body_sevk',
    page: 'document-body',
  },
  {
    path: '/zpages/document_body_ps/:doc_type/:doc_index?',
    name: 'document_body_ps',
    page: 'document-body',
  },
  {
    path: '/zpages/document_body_ps_iade/:doc_type/:doc_index?',
    name: 'document_body_ps_iade',
    page: 'document-body',
  },
  {
    path: '/zpages/document_body_deposayim/:doc_type/:doc_index?',
    name: 'document_body_deposayim',
    page: 'document-body',
  },
  {
    path: '/zpages/document_body_2/:doc_type/:doc_index?',
    name: 'document_body2',
    page: 'document-body2',
  },
  {
    path: '/zpages/document_body_2_basket/:doc_index?',
    name: 'document_body2_basket',
    page: 'document-body2-basket',
  },
  { path: '/zpages/document_stokekle', name: 'document_stokekle', page: 'document-stokekle' },
  {
    path: '/zpages/popups/document_stokekle_popup',
    name: 'document_stokekle_popup',
    page: 'document-stokekle',
    popup: true,
  },
  {
    path: '/zpages/pelmor_depo/satispazaryeri/satispazaryerionline/',
    name: 'satispazaryerionline',
    page: 'satispazaryerionline',
  },
  {
    path: '/zpages/pelmor_depo/satispazaryeri/satispazaryerifiltre/',
    name: 'satispazaryerifiltre',
    page: 'satispazaryerifiltre',
  },
  {
    path: '/zpages/ayarlar/barkod_okuyucu_tanimlama/',
    name: 'barkod_okuyucu_tanimlama',
    page: 'barkod-okuyucu-tanimlama',
  },
  {
    path: '/zpages/ayarlar/ayarlar_ozel_veri',
    name: 'ayarlar_ozel_veri',
    page: 'ayarlar_ozel_veri',
  },
  {
    path: '/zpages/deposayim/deposayim_yedekler',
    name: 'deposayim_yedekler',
    page: 'deposayim_yedekler',
  },
  { path: '/zpages/ayarlar/dev_console', name: 'dev_console' },
  { path: '/zpages/smart_select/:id', name: 'smart_select', popup: true },
  {
    path: '/zpages/popups/tartim_bilgisi/:barkod?',
    name: 'tartim_bilgisi',
    page: 'tartim_bilgisi',
    popup: true,
  },
  {
    path: '/zpages/pelmor_depo/satispazaryeri/pazaryeri_qr_view/:doc_id',
    name: 'pazaryeri_qr_view',
  },
  {
    path: '/zpages/popups/document_pavopay_fatura_menu/:cari_id/:cari_adres_id',
    name: 'document_pavopay_fatura_menu',
    page: 'document_pavopay_fatura_menu',
    popup: true,
  },
  {
    path: '/zpages/pelmor_depo/subeteslimonay/subeteslimonayonline/',
    page: 'subesiparisteslimonayonline',
  },
  { path: '/zpages/older_start/:name', page: 'older_start' },
  { path: '/zpages/deposayim/deposayimstokliste/', page: 'deposayimstokliste' },
  { path: '/zpages/deposayim/deposayimstokekle/', page: 'deposayimstokekle' },
  { path: '/zpages/hava_alani/arac/', page: 'havaalani_arac' },
  { path: '/zpages/hava_alani/cari/', page: 'havaalani_musteri_bilgileri' },
  { path: '/zpages/hava_alani/odeme/', page: 'havaalani_odeme' },
];
