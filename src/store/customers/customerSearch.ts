import { userNumber } from '../../domain/user';
import { db } from '../databases';
import type { MasterRow } from '../schema/masterSchema';
import { findRows } from '../search/findRows';
import { indexSearch } from '../search/searchIndex';
import { alphabetical, _setup_where_clause as every } from '../sql';

const COLUMNS = [
  'cari_kodu',
  'cari_adi',
  'iskonto_kodu',
  'cari_cari_kilitli_flg',
  'cari_baglanti_tipi',
  'fiyat_liste_no',
  'cari_odemeplan_no',
  'vergi_numarasi',
  'is_efatura',
  'doviz_id',
  'cari_iskonto_oran',
  'cari_iskonto_oran1',
  'cari_iskonto_oran2',
  'cari_iskonto_oran3',
  'cari_iskonto_oran4',
  'cari_iskonto_oran5',
  'cari_iskonto_oran6',
  'cari_iskonto_oran7',
] as const;

export type CustomerListRow = Pick<MasterRow<'CARI_HESAPLAR'>, (typeof COLUMNS)[number]> & {
  cari_id: number;
};

/** The conditions under which the user may work with the customer `s`. */
export const usableCustomer = (): string[] => [
  `s.cari_cari_kilitli_flg = 'false'`,
  userNumber('yetki_satici_carileri_yoksay') === 1 ? 's.cari_baglanti_tipi = 0' : '',
];

/** Whether the user may still work with a customer: a download may have locked him. */
export const isUsableCustomer = async (cari_kodu: string): Promise<boolean> =>
  (await db.row(
    `SELECT 1 FROM CARI_HESAPLAR s WHERE s.cari_kodu = ? AND ${every(usableCustomer())}`,
    [cari_kodu],
  )) !== undefined;

/** A page of the customers that the user may work with, found by code or name, in the order of names. */
export async function cari_listele(request: {
  arama_text?: string;
  pageIndex?: number;
  pageSize?: number;
}): Promise<CustomerListRow[]> {
  const ids = await findRows({
    table: 'CARI_HESAPLAR',
    search: indexSearch('cari', request.arama_text),
    conditions: usableCustomer,
    order: alphabetical('s.cari_adi'),
    pageIndex: request.pageIndex ?? 0,
    pageSize: request.pageSize ?? 20,
  });
  return db.rows(
    `SELECT s.id AS cari_id, ${COLUMNS.map((column) => `s.${column}`).join(', ')}
     FROM json_each(?) i CROSS JOIN CARI_HESAPLAR s ON s.id = i.value ORDER BY i.key`,
    [JSON.stringify(ids)],
  );
}
