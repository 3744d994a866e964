import { ENTEGRASYON_TIP } from '../../domain/enums';
import type { Header } from '../../domain/evrak';
import { type UserKey, userNumber, userText } from '../../domain/user';
import { ceviriGetir, type Text } from '../../languages';
import { emptyPicker, words } from '../../languages/words';
import { db } from '../../store/databases';
import { nextCountNumber } from '../../store/documents/counters';
import { cachedData } from '../../store/referenceCache';
import type { MasterRow } from '../../store/schema/masterSchema';
import { depo_listesi_getir } from '../../store/stock/stockSearch';
import { nakliye_depolari } from '../../store/stock/transit';
import { texts } from './texts';
import type {
  HeaderCheck,
  HeaderField,
  HeaderLayout,
  Option,
  StoredHeader,
  WarehouseChoice,
  WarehouseName,
} from './types';

/** What a field holds before anybody has touched it. */
interface Preset {
  value?: string;
  options?: readonly Option[];
  locked?: boolean;
}

interface FieldKind {
  label: Text;
  /** What is scanned while a text has the focus stays in it; a number is replaced. */
  input: 'select' | 'text' | 'number' | 'date' | 'customer' | 'address' | 'scan';
  /** Longest entry. A text ends there. A number needs a check: one that was cut short would pass for another. */
  limit?: number;
  /** Changed now and then only: out of view until asked for. */
  rare?: true;
  /** It belongs to the document's number, which comes from a counter or a scan. */
  ofNumber?: true;
  /** It begins with the day on which the document does. */
  today?: true;
  /** The right to change it. */
  right?: UserKey;
  /** There only with a right or a setting. */
  isShown?(): boolean;
  /** Whether it can only be scanned. */
  isScanned?(layout: HeaderLayout): boolean;
  /** What a stored document shows in it: there it can't be changed. */
  stored?(evrak: Header): unknown;
  /** A warehouse of the user's. It is stored with its name, and can be exchanged once the server has refused it. */
  warehouse?: { name: WarehouseName; check: HeaderCheck; storedAlsoAs?: HeaderField };
  /** Of a stored document: the warehouse that this one can't be, as goods don't go where they come from. */
  otherEnd?(evrak: StoredHeader, fields: readonly HeaderField[]): unknown;
  /** The link that searches the options, and what its search field says. */
  search?: readonly [id: string, hint: Text];
  preset?(layout: HeaderLayout): Preset | Promise<Preset>;
}

const option = (value: string, text: Text): Option => ({ value, text: ceviriGetir(text) });

function tradeTypes({ isPurchase }: HeaderLayout): Preset {
  if (isPurchase)
    return { value: '0', options: [option('0', texts.wholesale), option('1', texts.retail)] };
  const wholesale = ['0', texts.wholesale, userNumber('toptan_ticaret_tercihi')] as const;
  const preferences = [
    wholesale,
    ['1', texts.retail, userNumber('perakende_ticaret_tercihi')],
    ['2', texts.taxFree, userNumber('taxfree_ticaret_tercihi')],
  ] as const;
  const wanted = preferences.filter(([, , preference]) => preference !== 0);
  // With none at all the sale would go out without VAT.
  const offered = wanted.length > 0 ? wanted : [wholesale];
  const [value] = offered.find(([, , preference]) => preference === 2) ?? offered[0] ?? [];
  return { value, options: offered.map(([code, text]) => option(code, text)) };
}

function documentTypes({ evrak_turu_yetkisi }: HeaderLayout): Preset {
  const right = evrak_turu_yetkisi ? userNumber(evrak_turu_yetkisi) : 1;
  return {
    value: right === 2 || right === 3 ? '1' : '0',
    options: [option('0', texts.invoice), option('1', texts.dispatchNote)],
    locked: right === 0 || right === 2,
  };
}

export const warehouseOption = ({
  depo_kodu,
  depo_adi,
}: Pick<MasterRow<'DEPOLAR'>, 'depo_kodu' | 'depo_adi'>): Option => ({
  value: String(depo_kodu),
  text: depo_adi?.trim() || String(depo_kodu),
});

async function warehouses({ kaynak, arac }: WarehouseChoice, standard: UserKey): Promise<Preset> {
  const rows = await depo_listesi_getir(kaynak, arac).catch((error: unknown) => {
    console.error(error);
    return [];
  });
  return preselected(rows.map(warehouseOption), userText(standard));
}

/** The `depoid_nakliye` of goods that pass through no transit warehouse. */
export const DIRECT_DELIVERY = '-1';

const transitWarehouses = (): Preset =>
  preselected(
    [option(DIRECT_DELIVERY, texts.directDelivery), ...nakliye_depolari().map(warehouseOption)],
    userText('varsayilan_kaynak_depo_kodu'),
  );

const preselected = (options: readonly Option[], wanted: string | undefined): Preset => ({
  options,
  value: (options.find(({ value }) => value === wanted) ?? options[0])?.value,
});

/** Responsibility centres and projects: those assigned to the user, one of them as his default. */
async function assigned(sql: string): Promise<Preset> {
  const rows = await db
    .rows<{ value: string; text: string | null; is_varsayilan: number }>(sql, [
      userText('kullanici_adi'),
    ])
    .catch((error: unknown) => {
      console.error(error);
      return [];
    });
  const options = rows.map(({ value, text }) => ({ value, text: text ?? value }));
  const standard = rows.find(({ is_varsayilan }) => is_varsayilan === 1);
  return preselected([option('', texts.none), ...options], standard?.value);
}

const db_sm_sec_listesi = (): Promise<Preset> =>
  assigned(
    `SELECT s.sm_kodu AS value, s.sm_adi AS text, k.is_varsayilan FROM SORUMLULUK_MERKEZLERI s
     JOIN KULLANICI_SORUMLULUKMERKEZI k ON k.sorumluluk_merkezi = s.sm_kodu WHERE k.kullanici_adi = ?`,
  );

const db_pro_sec_listesi = (): Promise<Preset> =>
  assigned(
    `SELECT p.pro_kodu AS value, p.pro_adi AS text, k.is_varsayilan FROM PROJE_ALANLARI p
     JOIN KULLANICI_PROJEALANI k ON k.proje_alani = p.pro_kodu WHERE k.kullanici_adi = ?`,
  );

const db_doviz_liste = (): Preset => ({
  value: '-1',
  options: [
    { value: '-1', text: emptyPicker() },
    ...cachedData.DOVIZ.map(({ id, sembol }) => ({ value: String(id), text: sembol ?? '' })),
  ],
});

const countRounds = (): Option[] =>
  ['1', '2', '3', '4', '5'].map((value) => ({
    value,
    text: `${value}.${ceviriGetir(texts.count)}`,
  }));

/** Whether the number comes from a pre-printed form, by scanning it. */
export const isNumberScanned = ({ sira_no_okutulur }: HeaderLayout): boolean =>
  sira_no_okutulur === true && userNumber('yetki_fatura_sirano_barkod_okut') === 1;

/** Everything that a header can ask for. */
export const fieldKinds: Readonly<Record<HeaderField, FieldKind>> = {
  evrak_giris_barkodu: {
    label: 'Evrak Giriş Barkodu Okut',
    input: 'scan',
    isShown: () => userNumber('yetki_satis_evrak_giris_barkod') !== 0,
  },
  ticaret_turu: { label: texts.tradeType, input: 'select', preset: tradeTypes },
  evrak_turu: { label: texts.documentType, input: 'select', preset: documentTypes },
  normal_iade: {
    label: 'Normal/İade',
    input: 'select',
    preset: ({ iadesiz }) => ({
      value: '0',
      options: [option('0', texts.normalDocument), option('1', texts.returnDocument)],
      locked: iadesiz === true,
    }),
  },
  carisecim: {
    label: words.customer,
    input: 'customer',
    stored: ({ cari_kodu, cari_adi }) => [cari_kodu, cari_adi].filter(Boolean).join(' '),
  },
  cariadressecim: {
    label: texts.customerAddress,
    input: 'address',
    stored: ({ cari_adres }) => cari_adres,
  },
  dovizlistesecim: {
    label: 'Döviz Cinsi',
    input: 'select',
    search: ['doviz-smart-selector', 'Döviz Ara'],
    isShown: () => userNumber('entegrasyon_tipi') === ENTEGRASYON_TIP.KX4,
    preset: db_doviz_liste,
  },
  depoid: {
    label: words.warehouse,
    input: 'select',
    search: ['depo-smart-selector', texts.searchWarehouse],
    warehouse: { name: 'depoadi', check: 'depo' },
    preset: ({ depo = 'kaynak' }) => warehouses({ kaynak: true }, `varsayilan_${depo}_depo_kodu`),
  },
  depoid_kaynak: {
    label: texts.sourceWarehouse,
    input: 'select',
    search: ['depo-kaynak-smart-selector', texts.searchWarehouse],
    // A transfer's own warehouse is its source.
    warehouse: { name: 'depoadi_kaynak', check: 'kaynak_depo', storedAlsoAs: 'depoid' },
    otherEnd: ({ depoid_hedef }, fields) =>
      fields.includes('depoid_hedef') ? undefined : depoid_hedef,
    preset: ({ pickers }) =>
      warehouses(pickers?.depoid_kaynak ?? { kaynak: true }, 'varsayilan_kaynak_depo_kodu'),
  },
  depoid_hedef: {
    label: texts.targetWarehouse,
    input: 'select',
    search: ['depo-hedef-smart-selector', texts.searchWarehouse],
    warehouse: { name: 'depoadi_hedef', check: 'hedef_depo' },
    preset: ({ pickers }) =>
      warehouses(pickers?.depoid_hedef ?? { kaynak: false }, 'varsayilan_hedef_depo_kodu'),
  },
  depoid_nakliye: {
    label: words.transitWarehouse,
    input: 'select',
    otherEnd: ({ depoid_kaynak }) => depoid_kaynak,
    preset: transitWarehouses,
  },
  baslangic_tarihi: {
    label: texts.firstDay,
    input: 'date',
    preset: () => ({ value: '2023-01-01' }),
  },
  bitis_tarihi: { label: texts.lastDay, input: 'date', today: true },
  seri_no: {
    label: texts.series,
    input: 'text',
    limit: 10,
    rare: true,
    ofNumber: true,
    right: 'yetki_seri_degisebilir',
  },
  sira_no: {
    label: texts.sequence,
    input: 'number',
    limit: 10,
    rare: true,
    ofNumber: true,
    right: 'yetki_sira_degisebilir',
    isScanned: isNumberScanned,
  },
  evrak_tarihi: {
    label: texts.documentDate,
    input: 'date',
    rare: true,
    today: true,
    right: 'yetki_tarih_degistirebilir',
  },
  belge_no: { label: texts.documentNumber, input: 'text', rare: true },
  belge_tarihi: { label: texts.documentNumberDate, input: 'date', rare: true, today: true },
  aciklama: { label: words.explanation, input: 'text', rare: true },
  sorumluluk_merkezi: {
    label: texts.centre,
    input: 'select',
    rare: true,
    search: ['som-smart-selector', 'Sorumluluk Merkezi Ara'],
    preset: db_sm_sec_listesi,
  },
  proje_alani: {
    label: 'Proje Alanı',
    input: 'select',
    rare: true,
    search: ['pro-smart-selector', 'Proje Alanı Ara'],
    preset: db_pro_sec_listesi,
  },
  sayim_evrak_no: {
    label: texts.countNumber,
    input: 'number',
    limit: 10,
    preset: async () => ({ value: String(await nextCountNumber()) }),
  },
  sayim_sira_no: {
    label: texts.countRound,
    input: 'select',
    preset: () => ({ value: '1', options: countRounds() }),
  },
  sayim_tanim: { label: 'Tanım', input: 'text', preset: () => ({ value: 'PELMOR' }) },
  sarf_evrak_tip: {
    label: 'Sarf Evrak Giriş/Çıkış Tipi',
    input: 'select',
    preset: () => ({ value: '0', options: [option('0', 'Giriş'), option('1', 'Çıkış')] }),
  },
};
