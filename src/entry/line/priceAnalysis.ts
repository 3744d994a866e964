/*
 * Fetches a stock's analysis rows from the server, shows them and lets a user with the right take
 * one as a price. showPriceAnalysis turns a document into an Analysis and analyse runs it:
 * fetchRows resolves the codes to ids and asks the server behind a waiting dialog, analysisLines
 * filters and formats the rows, and a second dialog shows them. Undefined comes back whenever no
 * price is taken, so a caller can't tell a failure from a close.
 */
import { html, nothing } from 'lit-html';
import type { Numeral } from '../../base/numbers';
import { fixed } from '../../base/numbers';
import type { BaseDocument } from '../../document/document';
import { userNumber } from '../../domain/user';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { db } from '../../store/databases';
import { cachedData } from '../../store/referenceCache';
import { stockCardOf } from '../../store/stock/cardRecord';
import { type AnalysisRow, f9MaliyetRaporGetir } from '../../sync/online/stock';
import { ask, showAlert } from '../../ui/dialogs';
import type { Currency } from './lineForm';
import { texts } from './texts';
import './priceAnalysis.less';

const TITLE = 'Fiyat Analiz Raporu';

interface Analysis {
  stok_kodu: string;
  cari_kodu: string | undefined;
  depo_id: Numeral | undefined;
  /** The user may take a price. */
  mayPick: boolean;
  titles: readonly [waiting: string, result: string];
}

export interface AnalysisLine {
  adi: string;
  /** As it is shown and taken. */
  fiyat: string;
  doviz: Currency;
}

/** The rows that the user may see, in currencies that the device knows. */
export function analysisLines(rows: readonly AnalysisRow[]): AnalysisLine[] {
  const places = userNumber('ondalik_basamak_fiyat');
  return rows.flatMap(({ f9_idx, adi, fiyat, doviz_id }) => {
    // doviz_id is the id of the currency as text, not its kur_no, which goes into the result.
    const currency = cachedData.DOVIZ.find(({ id }) => String(id) === doviz_id);
    // A row is allowed by the bit at its f9_idx: a right of 4 (binary 100) shows a row with f9_idx
    // 2 but not one with 1. The test is against 0 because bit 31 makes the result negative. A
    // currency without a rate is dropped too.
    if (!currency?.carpan || (userNumber('yetki_f9_fiyatlar') & (1 << f9_idx)) === 0) return [];
    const { sembol, kur_no, carpan } = currency;
    return {
      adi,
      fiyat: fixed(fiyat, places),
      doviz: { sembol: sembol ?? '', doviz_cinsi: kur_no ?? doviz_id, doviz_kuru: carpan },
    };
  });
}

/** Undefined after a failure, which the user has been told of. */
async function fetchRows({ stok_kodu, cari_kodu, depo_id, titles: [title] }: Analysis) {
  // The server is asked by id, so both codes are looked up here first; if either record is absent,
  // no request is made.
  const [cari, stok] = await Promise.all([
    db.row<{ id: number }>('SELECT id FROM CARI_HESAPLAR WHERE cari_kodu = ?', [cari_kodu ?? '']),
    stockCardOf(stok_kodu),
  ]);
  if (!cari || !stok) {
    await showAlert('Fiyat Analiz Raporu Getirirken Bir Hata İle Karşılaşıldı!');
    return undefined;
  }
  const answered = new AbortController();
  // Not awaited, since the request has to run while it is open.
  void ask({
    title,
    text: '',
    content: html`<div class="spinner"></div>`,
    buttons: [{ text: 'VAZGEÇ', answer: undefined }],
    signal: answered.signal,
  });
  try {
    const request = f9MaliyetRaporGetir(stok.id ?? 0, cari.id, depo_id ?? '');
    // The await keeps a rejection inside this try. The abort comes first in either case, so the
    // waiting dialog gets its signal before the result or the alert.
    return await request.finally(() => answered.abort());
  } catch {
    await showAlert(ceviriGetir(texts.noConnection), ceviriGetir(words.error));
    return undefined;
  }
}

/** Shows the server's prices and costs of a stock, and answers with the one that the user takes. */
export async function analyse(analysis: Analysis): Promise<AnalysisLine | undefined> {
  const {
    mayPick,
    titles: [, title],
  } = analysis;
  const rows = await fetchRows(analysis);
  if (!rows) return undefined;
  // Set by the radio buttons, but answered only if the user then confirms with the second button.
  let picked: AnalysisLine | undefined;
  const draw = (line: AnalysisLine) => {
    const pick = () => {
      picked = line;
    };
    return html`<label>
      ${mayPick ? html`<input type="radio" name="analysis" @change=${pick} />` : nothing}
      <b>${line.adi}:</b> <span class="number">${line.fiyat} ${line.doviz.sembol}</span>
    </label>`;
  };
  const takes = await ask({
    title,
    text: '',
    content:
      rows.length > 0
        ? html`<div class="price-analysis">${analysisLines(rows).map(draw)}</div>`
        : html`<p><b>${ceviriGetir(words.noResult)}</b></p>`,
    buttons: [
      { text: 'KAPAT', answer: false },
      ...(mayPick ? [{ text: 'FİYAT SEÇ', answer: true, strong: true }] : []),
    ],
  });
  if (takes && !picked) await showAlert('Öncelikle fiyat satırı seçilmelidir!');
  return takes ? picked : undefined;
}

/** Whether the user may see any of it. It is made for a customer. */
export const hasPriceAnalysis = ({ rules }: BaseDocument): boolean =>
  userNumber('yetki_f9_fiyatlar') !== 0 && !rules.prices.withoutCari;

/** The analysis for the customer and the warehouse of a document. */
export const showPriceAnalysis = (
  { evrak, options }: BaseDocument,
  stok_kodu: string,
  mayPick = options.fiyat_degistirebilsin,
): Promise<AnalysisLine | undefined> =>
  analyse({
    stok_kodu,
    cari_kodu: evrak.cari_kodu,
    depo_id: evrak.depoid,
    mayPick,
    titles: [TITLE, TITLE],
  });
