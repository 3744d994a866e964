/*
 * Reads documents from `doc2` one page at a time, in a form ready for display. Most values come
 * from columns, while the flags and the requested header fields are taken from the stored JSON in
 * the same query. The last row of a page, given back as `after`, marks where the next one starts.
 */
import type { O_EVRAK_TIPI } from '../../domain/enums';
import { storedKinds } from '../../domain/storedKinds';
import { db } from '../databases';
import { type EVRAK_AKTARIM_DURUM, isPair, marks, type OUTCOME, READABLE_DETAIL } from './row';

/** What a list shows of a document. */
export interface ListedDocument<Field extends string = never> {
  id: number;
  tip: O_EVRAK_TIPI;
  durum: EVRAK_AKTARIM_DURUM;
  lckFlg: number;
  reddedildi: OUTCOME | null;
  seri: string | null;
  sira: number | string | null;
  belge_no: string | null;
  tarih: string | null;
  cari_kodu: string | null;
  yekun: number | null;
  /**
   * Null where the detail has no `stok_listesi`.
   */
  satir_sayisi: number | null;
  yazdir: boolean;
  isEditable: boolean;
  /** The fields of the header that were asked for. */
  evrak: Record<Field, unknown>;
}

/**
 * A page of the documents of some types: first those not sent, then those on their way, then the sent
 * ones, each newest first. `after` is the last document of the page before.
 */
export async function evraklari_getir<Field extends string = never>(
  tips: O_EVRAK_TIPI | readonly O_EVRAK_TIPI[],
  {
    fields = [],
    after,
    limit = 50,
  }: {
    fields?: readonly Field[];
    after?: Pick<ListedDocument, 'id' | 'durum'>;
    limit?: number;
  } = {},
): Promise<ListedDocument<Field>[]> {
  const types = typeof tips === 'string' ? [tips] : tips;
  // One path serves the whole call: a single pair among the types makes all header fields be read
  // from `$.satis`.
  const header = types.some((tip) => isPair(storedKinds.get(tip))) ? '$.satis' : '$';
  // The inner query picks the page's ids, so JSON is read for those rows only; `IN` keeps no
  // order, hence the second sort. After state 0 and id 12 come state 0 with ids below 12, then
  // higher states. Without `after`, the -1 lets every state from 0 up through.
  const rows = await db.rows<Omit<ListedDocument, 'evrak'> & { json: string }>(
    `SELECT id, evrakTipi AS tip, evrakAktarimDurum AS durum, lckFlg, reddedildi, evrakSeri1 AS seri,
       evrakSira1 AS sira, evrakBelgeNo AS belge_no, evrakTarih AS tarih, evrakCariKodu AS cari_kodu,
       CAST(ozelAlan1 AS REAL) AS yekun,
       json_array_length(${READABLE_DETAIL}, '$.stok_listesi') AS satir_sayisi,
       json_extract(${READABLE_DETAIL},
         '$.yazdir', ?${', ?'.repeat(fields.length)}) AS json
     FROM doc2 WHERE id IN (
       SELECT id FROM doc2 WHERE evrakTipi IN (${marks(types)}) AND evrakAktarimDurum >= ?
         AND (evrakAktarimDurum > ? OR id < ?)
       ORDER BY evrakAktarimDurum, id DESC LIMIT ?)
     ORDER BY evrakAktarimDurum, id DESC`,
    [
      ...['isEditable', ...fields].map((field) => `${header}.${field}`),
      ...types,
      after?.durum ?? 0,
      after?.durum ?? -1,
      after?.id ?? 0,
      limit,
    ],
  );
  return rows.map(({ json, ...row }) => {
    // Several paths make `json_extract` return one array in the order of the paths, with null for
    // what is missing. A document without `isEditable` therefore counts as editable, but one
    // without `yazdir` does not count as to be printed.
    const [yazdir, isEditable, ...values] = JSON.parse(json) as unknown[];
    const evrak = Object.fromEntries(fields.map((field, n) => [field, values[n]]));
    return {
      ...row,
      yazdir: yazdir === true,
      isEditable: isEditable !== false,
      evrak: evrak as Record<Field, unknown>,
    };
  });
}
