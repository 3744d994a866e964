import { formatYYYYMMDD } from '../../base/dates';
import { userNumber } from '../../domain/user';
import { db } from '../databases';
import { compose, _setup_where_clause as every } from '../sql';
import { usableCustomer } from './customerSearch';

/** A customer address that is due today. */
export interface Visit {
  /** Row of `ROTA_TANIMLARI`. */
  id: number;
  cari_kodu: string;
  cari_adi: string;
  adres_no: number;
  cari_adres_id: number;
  adres: string;
  /** Its place among all visits of the day, the hidden ones included. */
  position: number;
  isClosed: boolean;
  /** A document was saved on it today. */
  isVisited: boolean;
  /** It is open, and the route's order allows it. */
  isEnabled: boolean;
}

/** What a document has to know of the visit that it is made on. */
export type Ziyaret = Pick<Visit, 'id' | 'cari_kodu' | 'adres_no' | 'cari_adres_id'>;

/** The visits have to be made one after the other. */
export const isRouteStrict = (): boolean => userNumber('yetki_rota') === 2;

const DAY = 86_400_000;

/** The day code with which a visit of each period is due. Week 1 is 1 to 5 January. */
function dueCodes(today: Date) {
  const [year, day] = [today.getFullYear(), today.getDate()];
  const weekday = today.getDay() || 7;
  const dayOfYear = (Date.UTC(year, today.getMonth(), day) - Date.UTC(year, 0, 0)) / DAY;
  const week = Math.floor((dayOfYear + 1) / 7) + 1;
  const isThird = week % 2 === 1 && week % 3 === 0;
  const fortnightly = week % 2 === 0 ? weekday + 7 : weekday;
  const byPeriod = {
    2: weekday,
    3: isThird ? 0 : fortnightly,
    4: day,
    5: day,
    6: day,
    7: dayOfYear,
    8: isThird ? weekday + 14 : fortnightly,
  };
  return { weekday, byPeriod };
}

/** Of several rows for one address, that with the lowest value stands for it. */
const PRIORITY =
  'CASE WHEN r.ziyaretperyodu = 1 THEN 1 WHEN r.ziyaretperyodu BETWEEN 3 AND 8 THEN r.ziyaretperyodu - 1 ELSE 0 END';

type VisitRow = Omit<Visit, 'position' | 'isClosed' | 'isVisited' | 'isEnabled'> &
  Record<'closed' | 'visited' | 'usable', number | null>;

/** Today's route: open visits first, in the planned order. */
export async function todaysVisits(today = new Date()): Promise<Visit[]> {
  const { weekday, byPeriod } = dueCodes(today);
  const rows = await db.rows<VisitRow>(
    ...compose((bind) => {
      const date = bind(formatYYYYMMDD(today));
      const due = [
        'r.ziyaretperyodu = 1',
        ...Object.entries(byPeriod).map(
          ([period, code]) => `(r.ziyaretperyodu = ${period} AND r.ziyaretgunu = ${bind(code)})`,
        ),
        // Seven flags, Monday first. Stored as a number they have lost their leading zeros.
        `(r.ziyaretperyodu BETWEEN 9 AND 12
          AND substr(printf('%07d', r.ziyaretgunu), ${bind(weekday)}, 1) = '1')`,
      ];
      // A route row's `adres_no` is the id of the address.
      return `SELECT MIN(${PRIORITY}), r.id, r.cari_kodu, IFNULL(s.cari_adi, '') AS cari_adi,
          a.adres_no, a.id AS cari_adres_id, IFNULL(a.adres, '') AS adres, ${every(usableCustomer())} AS usable,
          substr(r.last_update, 1, 10) IS ${date} AS closed,
          substr(r.son_islem_tarih, 1, 10) IS ${date} AS visited
        FROM ROTA_TANIMLARI r CROSS JOIN CARI_HESAPLAR s ON s.cari_kodu = r.cari_kodu
          CROSS JOIN CARI_HESAP_ADRESLERI a ON a.id = r.adres_no AND a.cari_kodu = r.cari_kodu
            AND a.is_delete IS NOT 1
        WHERE ${due.join(' OR ')}
        GROUP BY r.cari_kodu, a.adres_no ORDER BY closed, r.sira, r.id`;
    }),
  );
  const isStrict = isRouteStrict();
  const next = rows.find(({ usable, closed }) => usable && !closed);
  return rows.flatMap((row, index) => {
    const { id, cari_kodu, cari_adi, adres_no, cari_adres_id, adres } = row;
    const state = {
      position: index + 1,
      isClosed: isStrict && row.closed === 1,
      isVisited: row.visited === 1,
      isEnabled: !isStrict || row === next,
    };
    const address = { adres_no, cari_adres_id, adres };
    return row.usable ? [{ id, cari_kodu, cari_adi, ...address, ...state }] : [];
  });
}

/** Closes a visit for today. */
export const rotaTamamla = (id: number): Promise<unknown> =>
  db.run('UPDATE ROTA_TANIMLARI SET last_update = ? WHERE id = ?', [
    formatYYYYMMDD(new Date()),
    id,
  ]);
