/*
 * Lets the user download chosen groups of tables instead of everything. A tap on a row asks
 * whether to fetch only the changes or the whole, and the answer is itself the function that then
 * downloads the set. The rows are worked out once, at load: the named sets first, then one for all
 * the remaining types, so a type added to `ALL` gets a place here without a change to this list.
 */
import { html } from 'lit-html';
import { ALL, DB_TABLES as T } from '../../store/import/dataSets';
import { btn_veri_indir_nwo } from '../../templates/sync/download';
import { choose } from '../../ui/choose';
import { listButton } from '../../ui/listButton';
import { navbar } from '../../ui/navbar';
import type { Screen } from '../../ui/screen';

interface DataSet {
  /**
   * Shown on the row and again in the question about the kind of download.
   */
  title: string;
  /** Data types, in the order they are downloaded. */
  indices: readonly number[];
}

/**
 * A type belongs in one set only, or it would be offered under two rows. Naming it here also takes
 * it out of the last row.
 */
const named: readonly DataSet[] = [
  { title: 'YAZICI ŞABLONLARI', indices: [T.YAZICI_SABLONLARI, T.KULLANICI_YAZICISABLONLARI] },
  { title: 'KULLANICI YETKILERI', indices: [T.KULLANICI_YETKILERI] },
  {
    title: 'CARİ HESAPLAR',
    indices: [T.CARI_HESAPLAR, T.CARI_HESAP_ADRESLERI, T.CARI_STOK_TEMIN],
  },
  { title: 'CARİ HESAP TEMİNATLARI', indices: [T.CARI_HESAP_TEMINATLARI] },
  { title: 'STOKLAR', indices: [T.STOKLAR] },
  { title: 'STOK MİKTAR', indices: [T.stok_miktar] },
  { title: 'BARKOD TANIMLARI', indices: [T.BARKOD_TANIMLARI, T.terazi_barkod] },
  { title: 'SATIŞ FİYAT LİSTELERİ', indices: [T.STOK_SATIS_FIYAT_LISTELERI] },
  { title: 'SATIŞ ŞARTLARI', indices: [T.SATIS_SARTLARI] },
  { title: 'SATINALMA ŞARTLARI', indices: [T.SATINALMA_SARTLARI] },
  { title: 'STOK SON MALİYET FİYATLARI', indices: [T.STOK_SON_MALIYET_FIYATLARI] },
  { title: 'DEPO TANIMLARI', indices: [T.DEPOLAR, T.KULLANICI_DEPO] },
  { title: 'KASA TANIMLARI', indices: [T.KASA_TANIMLARI, T.KULLANICI_KASA_TANIMLARI] },
  { title: 'STOK DEPO DURUMLARI', indices: [T.STOK_DEPO_DETAYLARI, T.NAKLIYE_STOKLAR] },
  {
    title: 'PLASİYER BAZLI TANIMLAR',
    indices: [
      T.ROTA_TANIMLARI,
      T.KULLANICI_SORUMLULUKMERKEZI,
      T.SORUMLULUK_MERKEZLERI,
      T.PROJE_ALANLARI,
      T.KULLANICI_PROJEALANI,
      T.PLAKALAR,
      T.KULLANICI_PLAKALAR,
    ],
  },
  {
    title: 'ANA STOK TANIMLARI',
    indices: [
      T.STOK_ALT_GRUPLARI,
      T.STOK_ANA_GRUPLARI,
      T.STOK_BEDEN_TANIMLARI,
      T.STOK_RENK_TANIMLARI,
      T.STOK_REYONLARI,
      T.STOK_BIRIMLERI,
      T.STOK_DEPOZITO,
    ],
  },
  {
    title: 'ANA FİYAT TANIMLARI',
    indices: [T.DOVIZ, T.FIYAT_TANIMLARI, T.KULLANICI_FIYAT_TANIMLARI],
  },
];

/** They come with a full download alone. */
const NOT_BY_THEMSELVES: readonly number[] = [
  T.SILINEN_KAYITLAR,
  T.FIYATGOR_MEDIA,
  T.kampanya,
  T.kampanya_sartlar,
  T.kampanya_subeler,
  T.kampanya_urun_havuzu,
  T.kampanya_zaman_planlamasi,
];

/**
 * Types that the last row must leave out: those with a row of their own, and those that are not
 * offered at all. Dropping one from `NOT_BY_THEMSELVES` would make it appear under the last row.
 */
const listed = new Set([...named.flatMap(({ indices }) => indices), ...NOT_BY_THEMSELVES]);
/**
 * With `ALL` holding types 1 to 5, 1 and 2 named and 3 not offered by itself, the last set gets 4
 * and 5, in the order of `ALL`.
 */
const sets = [...named, { title: 'DİĞER', indices: ALL.filter((type) => !listed.has(type)) }];

/** What changed since the last download of these tables. */
const downloadPartial = ({ indices }: DataSet) => btn_veri_indir_nwo([...indices], true, false);

/** A full download. Balances are in the customers' rows, so they come along with those. */
const downloadAll = ({ indices }: DataSet) =>
  btn_veri_indir_nwo(
    indices.includes(T.CARI_HESAPLAR) ? [...indices, T.CARI_HESAP_TEMINATLARI] : [...indices],
    true,
    true,
  );

/**
 * Both downloads take the whole set and copy its `indices`, so the callee cannot change the table
 * above. They differ in the last argument, and in the balances that the full one adds for
 * customers.
 */
async function downloadDataSet(set: DataSet): Promise<void> {
  const download = await choose(
    [
      { icon: 'code-compare', text: 'YALNIZCA DEĞİŞENLER', answer: downloadPartial },
      { icon: 'arrows-rotate', text: 'TÜMÜ', answer: downloadAll },
    ],
    `${set.title}\u00a0İNDİRME ŞEKLİ?`,
  );
  // Without an answer there is no function to call, and nothing is downloaded.
  await download?.(set);
}

const ayarlar_ozel_veri: Screen = () => () =>
  html`
  ${navbar({ title: 'Özel Veri İndir' })}
  <div class="page-content">
    <div class="list list-strong inset">
      <ul>${sets.map((set) => listButton('gear', set.title, () => downloadDataSet(set)))}</ul>
    </div>
  </div>
`;

export default ayarlar_ozel_veri;
