import { formatYYYYMMDD } from '../../base/dates';
import { getlocalstorage } from '../../base/storage';
import { type UserKey, userNumber, userText } from '../../domain/user';
import { ceviriGetir, emptyPicker, type TextKey } from '../../languages';
import { db } from '../../store/databases';
import { cachedData } from '../../store/referenceCache';
import { depo_listesi_getir } from '../../store/stock/stockSearch';
import type { HeaderField, HeaderLayout, Option } from './types';

/** What a field holds before anybody has touched it. */
interface Preset {
  value?: string;
  options?: readonly Option[];
  locked?: boolean;
}

interface FieldKind {
  label: TextKey;
  input: 'select' | 'text' | 'number' | 'date' | 'customer' | 'address' | 'scan';
  /** Longest entry. */
  limit?: number;
  /** Changed now and then only: out of view until asked for. */
  rare?: true;
  /** The link that searches the options, and what its search field says. */
  search?: readonly [id: string, hint: TextKey];
  preset?(layout: HeaderLayout): Preset | Promise<Preset>;
}

const option = (value: string, text: TextKey): Option => ({ value, text: ceviriGetir(text) });
const today = (): string => formatYYYYMMDD(new Date());

function tradeTypes(): Preset {
  const preferences = [
    ['0', 'wholesale', userNumber('toptan_ticaret_tercihi')],
    ['1', 'retail', userNumber('perakende_ticaret_tercihi')],
    ['2', 'taxFree', userNumber('taxfree_ticaret_tercihi')],
  ] as const;
  const offered = preferences.filter(([, , preference]) => preference !== 0);
  const [value] = offered.find(([, , preference]) => preference === 2) ?? offered[0] ?? [];
  return { value, options: offered.map(([code, text]) => option(code, text)) };
}

function documentTypes({ evrak_turu_yetkisi }: HeaderLayout): Preset {
  const right = evrak_turu_yetkisi ? userNumber(evrak_turu_yetkisi) : 1;
  return {
    value: right === 2 || right === 3 ? '1' : '0',
    options: [option('0', 'invoice'), option('1', 'dispatchNote')],
    locked: right === 0 || right === 2,
  };
}

async function warehouses(kaynak: boolean, standard: UserKey): Promise<Preset> {
  const rows = await depo_listesi_getir(kaynak).catch((error: unknown) => {
    console.error(error);
    return [];
  });
  return preselected(
    rows.map(({ depo_kodu, depo_adi }) => ({
      value: String(depo_kodu),
      text: depo_adi ?? String(depo_kodu),
    })),
    userText(standard),
  );
}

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
  return preselected([option('', 'none'), ...options], standard?.value);
}

export const db_sm_sec_listesi = (): Promise<Preset> =>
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

const locked = (right: UserKey): Preset => ({ locked: userNumber(right) === 0 });

/** Everything that a header can ask for. */
export const fieldKinds: Readonly<Record<HeaderField, FieldKind>> = {
  evrak_giris_barkodu: { label: 'scanEntryBarcode', input: 'scan' },
  ticaret_turu: { label: 'tradeType', input: 'select', preset: tradeTypes },
  evrak_turu: { label: 'documentType', input: 'select', preset: documentTypes },
  normal_iade: {
    label: 'normalOrReturn',
    input: 'select',
    preset: () => ({
      value: '0',
      options: [option('0', 'normalDocument'), option('1', 'returnDocument')],
    }),
  },
  carisecim: { label: 'customer', input: 'customer' },
  cariadressecim: { label: 'customerAddress', input: 'address' },
  dovizlistesecim: {
    label: 'documentCurrency',
    input: 'select',
    search: ['doviz-smart-selector', 'searchCurrency'],
    preset: db_doviz_liste,
  },
  depoid: {
    label: 'documentWarehouse',
    input: 'select',
    search: ['depo-smart-selector', 'searchWarehouse'],
    preset: ({ depo = 'kaynak' }) => warehouses(true, `varsayilan_${depo}_depo_kodu`),
  },
  depoid_kaynak: {
    label: 'sourceWarehouse',
    input: 'select',
    search: ['depo-kaynak-smart-selector', 'searchWarehouse'],
    preset: () => warehouses(true, 'varsayilan_kaynak_depo_kodu'),
  },
  depoid_hedef: {
    label: 'targetWarehouse',
    input: 'select',
    search: ['depo-hedef-smart-selector', 'searchWarehouse'],
    preset: () => warehouses(false, 'varsayilan_hedef_depo_kodu'),
  },
  seri_no: {
    label: 'series',
    input: 'text',
    limit: 10,
    rare: true,
    preset: () => locked('yetki_seri_degisebilir'),
  },
  sira_no: {
    label: 'sequence',
    input: 'number',
    limit: 10,
    rare: true,
    preset: () => locked('yetki_sira_degisebilir'),
  },
  evrak_tarihi: {
    label: 'documentDate',
    input: 'date',
    rare: true,
    preset: () => ({ value: today(), ...locked('yetki_tarih_degistirebilir') }),
  },
  belge_no: { label: 'documentNumber', input: 'text', limit: 20, rare: true },
  belge_tarihi: {
    label: 'documentNumberDate',
    input: 'date',
    rare: true,
    preset: () => ({ value: today() }),
  },
  aciklama: { label: 'explanation', input: 'text', rare: true },
  sorumluluk_merkezi: {
    label: 'centre',
    input: 'select',
    rare: true,
    search: ['som-smart-selector', 'searchCentre'],
    preset: db_sm_sec_listesi,
  },
  proje_alani: {
    label: 'project',
    input: 'select',
    rare: true,
    search: ['pro-smart-selector', 'searchProject'],
    preset: db_pro_sec_listesi,
  },
  sayim_evrak_no: {
    label: 'countNumber',
    input: 'number',
    preset: () => ({
      value: String((Number.parseInt(getlocalstorage('hafiza_sayim_evrak_no'), 10) || 0) + 1),
    }),
  },
};
