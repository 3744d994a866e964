/*
 * Describes each type of unplanned transfer as data: its titles, list code, rights and header
 * layout. transfer.ts makes a kind from each entry and looks entries up by the islem_tipi of a
 * document, so what sets the types apart is mostly kept here.
 */
import type { KindRights } from '../../document/options';
import { DEPO_SEVK_ISLEM_TIPI } from '../../domain/enums';
import type { UserKey } from '../../domain/user';
import type { HeaderLayout } from '../../entry/header';
import { texts } from './texts';
import { ORDER_LABELS } from './transferHeader';

/** What tells loading, unloading and a plain transfer apart. */
export interface TransferType {
  islem_tipi: DEPO_SEVK_ISLEM_TIPI;
  title: { tr: string; en: string };
  icon: string;
  /** In the list. */
  code: string;
  /**
   * The user may begin this type when the value under this key is 1.
   */
  right: UserKey;
  /**
   * Names the user settings from which the document's options are made.
   */
  rights: KindRights;
  /**
   * `fields` is left out because transfer.ts adds the same list for each type.
   */
  layout: Omit<HeaderLayout, 'fields'>;
}

/**
 * Shared by loading and unloading, so a change here affects both.
 */
const VEHICLE_RIGHTS: KindRights = {
  depoMiktarKontrol: 'depo_miktarkontrol_aracyuklebosalt',
  depoMiktarGoster: 'yetki_depomiktar_aracyuklebosalt',
  ayniKodlu: 'aynikodlu_aracyb',
  altIskonto: false,
};

/**
 * Has a name of its own because it is also the fallback for documents whose islem_tipi matches no
 * type.
 */
export const PLAIN_TRANSFER: TransferType = {
  islem_tipi: DEPO_SEVK_ISLEM_TIPI.DEPO_SEVK,
  title: texts.transfer,
  icon: 'right-left',
  code: 'SVK',
  right: 'yetki_plansiz_deposevk',
  rights: {
    depoMiktarKontrol: 'depo_miktarkontrol_deposevk',
    depoMiktarGoster: 'yetki_depomiktar_deposevk',
    ayniKodlu: 'aynikodlu_deposevk',
    altIskonto: false,
  },
  layout: {
    seri_anahtari: 'seri_plansiz_deposevk',
    labels: ORDER_LABELS,
  },
};

/** In the order of the menu. */
export const TRANSFER_TYPES: readonly TransferType[] = [
  {
    islem_tipi: DEPO_SEVK_ISLEM_TIPI.ARAC_YUKLEME,
    title: texts.loading,
    icon: 'truck',
    code: 'ARY',
    right: 'yetki_arac_yukleme',
    rights: VEHICLE_RIGHTS,
    layout: {
      seri_anahtari: 'seri_aracyukle',
      pickers: {
        depoid_kaynak: { kaynak: true, arac: false },
        depoid_hedef: { kaynak: false, arac: true },
      },
      labels: { depoid_hedef: texts.vehicle },
    },
  },
  {
    islem_tipi: DEPO_SEVK_ISLEM_TIPI.ARAC_BOSALTMA,
    title: texts.unloading,
    icon: 'truck-ramp-box',
    code: 'ARB',
    right: 'yetki_arac_bosaltma',
    rights: VEHICLE_RIGHTS,
    layout: {
      seri_anahtari: 'seri_aracbosalt',
      pickers: {
        depoid_kaynak: { kaynak: true, arac: true },
        depoid_hedef: { kaynak: false, arac: false },
      },
      labels: { depoid_kaynak: texts.vehicle },
    },
  },
  PLAIN_TRANSFER,
];

/**
 * Number() lets a stored '2' match 2. Undefined becomes NaN, which equals nothing, so the result
 * is undefined and the caller chooses the fallback.
 */
export const transferType = (islem_tipi: unknown): TransferType | undefined =>
  TRANSFER_TYPES.find((type) => type.islem_tipi === Number(islem_tipi));
