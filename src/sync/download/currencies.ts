/*
 * Brings the exchange rates alone, in one request for their first page from the start date. The
 * reply goes through two database jobs, `readPage` and then `storePage`, linked by the id that the
 * first returns, before the cached reference data are loaded again. Errors on the way are logged
 * and turned into a failure text in the result.
 */
import { ceviriGetir } from '../../languages';
import { db } from '../../store/databases';
import { DB_TABLES } from '../../store/import/dataSets';
import { loadCachedData } from '../../store/referenceCache';
import { tablo_adi_getir, veri_tablo_adi_nwo } from '../../store/tables';
import { kickPelmorUser } from '../account/account';
import { START } from './checkpoint';
import { type DownloadResult, downloadState, fetchPage } from './download';
import { texts } from './texts';

const TIMEOUT = 20_000;

/** Downloads only the currency rates. Refused while a download runs. */
export async function downloadCurrencies(): Promise<DownloadResult> {
  if (downloadState.running) {
    return { complete: false, failure: ceviriGetir(texts.downloadRunning), begun: false };
  }
  const veri_tipi = DB_TABLES.DOVIZ;
  try {
    const reply = await fetchPage(veri_tipi, 0, START, TIMEOUT);
    const { id, status, userRefused } = await db.job('readPage', { reply, veri_tipi });
    if (userRefused) {
      await kickPelmorUser(true);
      return { complete: false, failure: '', begun: true };
    }
    // A refused user has been dealt with above. Another status than 1 ends in the catch below,
    // before `storePage` runs, so the stored rates stay as they are.
    if (status !== 1) throw new Error(`Status ${status}`);
    await db.job('storePage', {
      id,
      veri_tipi,
      table: tablo_adi_getir(veri_tipi),
      page: 0,
      last: true,
      // The company may have given its currencies other ids, which customers here don't have yet.
      updatesBy: 'kur_no',
      twins: false,
      statements: [],
    });
    await loadCachedData();
    return { complete: true, failure: '', begun: true };
  } catch (error) {
    console.error(error);
    const failure = ceviriGetir(texts.downloadError) + veri_tablo_adi_nwo(veri_tipi);
    return { complete: false, failure, begun: true };
  }
}
