/*
 * Renews the currency rates outside a full download: fetches one page, has the `storePage` job
 * store its text, then reloads the cached reference data. A failed fetch or store ends in an
 * alert.
 */
import { showAlert } from '../common/dialogs';
import { DB_TABLES } from '../common/enums';
import { ceviriGetir } from '../languages';
import { db } from '../store/databases';
import type { PageJob, StoredPage } from '../store/import';
import { loadCachedData } from '../store/referenceCache';
import { tablo_adi_getir } from '../store/tables';
import { kickPelmorUser } from './account';
import { downloadState, fetchPage, veri_tablo_adi_nwo } from './download';

/**
 * Milliseconds, far below the 180_000 that `fetchPage` allows by default.
 */
const TIMEOUT = 20_000;

/** Brings the currency rates alone. A download that is under way brings them anyway. */
export async function refreshCurrencies(): Promise<void> {
  if (downloadState.running) return showAlert(ceviriGetir('downloadRunning'));
  const veri_tipi = DB_TABLES.DOVIZ;
  try {
    // The early date asks for all rates, not just those changed lately.
    const text = await fetchPage(veri_tipi, 0, '1900-01-01', TIMEOUT);
    const { status, failure } = await db.job<StoredPage>('storePage', {
      text,
      veri_tipi,
      table: tablo_adi_getir(veri_tipi),
      first: true,
      twins: false,
      keepBalances: true,
    } satisfies PageJob);
    if (status === 0) return kickPelmorUser(true);
    // Status 1 alone is not success: the reply can still carry a `failure` from storing.
    if (status !== 1 || failure) throw new Error(failure ?? `Status ${status}`);
    await loadCachedData();
  } catch (error) {
    console.error(error);
    await showAlert(
      ceviriGetir('downloadError') + veri_tablo_adi_nwo(veri_tipi),
      ceviriGetir('error'),
    );
  }
}
