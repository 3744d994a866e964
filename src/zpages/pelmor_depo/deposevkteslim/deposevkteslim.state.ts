/*
 * Keeps the one choice of direction and warehouses that the start, selection and stock pages
 * share. `beginTransit` must run before the selection page is built, because that page takes the
 * current object and fills it in place.
 */
import type { DepoSevkTeslim } from '../../../store/stock/transit';
import { texts } from './texts';

export const FOLDER = '/zpages/pelmor_depo/deposevkteslim';
export const KABUL = 0;
export const TESLIM = 1;
export const NOT_CHOSEN = '-1';

const unchosen = (islem_tipi: number): DepoSevkTeslim => ({
  islem_tipi,
  giris_depo_id: NOT_CHOSEN,
  nakliye_depo_id: NOT_CHOSEN,
  giris_depo_adi: '',
  nakliye_depo_adi: '',
});

/** What the three pages hand to each other. */
export let glb_depo_sevk_teslim = unchosen(KABUL);

export function beginTransit(islem_tipi: number): void {
  // Replaces the object instead of clearing it: importers see the new one through the live
  // binding, while a page that already holds the old one keeps it.
  glb_depo_sevk_teslim = unchosen(islem_tipi);
}

export const transitTitle = () =>
  glb_depo_sevk_teslim.islem_tipi === KABUL ? texts.acceptance : texts.delivery;
