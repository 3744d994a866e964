/*
 * Lists what the user can bind a printer to, as rows that hide where the binding is stored. The
 * query yields targets and groups, and `designRow` turns each into closures over either a target's
 * own keys or an entry in a group record. Rows keep no printer themselves: `printer` reads storage
 * on each call, so it sees later bindings.
 */
import { db } from '../../store/databases';
import { PRINT_TARGETS as T, TRANSFER_GROUPS } from '../targets';
import { bindPrinter, boundPrinter, DOCUMENT_LABEL, labelGroups, transferGroups } from './bindings';
import { PRINTER_TYPE, type Printer } from './printer';

/** A design target, or a group of designs, that the user binds a printer to. */
export interface DesignRow {
  label: string;
  takes(printer: Printer): boolean;
  printer(): Printer | undefined;
  bind(printer: Printer): void;
}

const SINGLES = [...Object.values(T), DOCUMENT_LABEL];

const SET = { SINGLE: 1, GROUP: 2, BUILT_IN: 3 };

interface Listed {
  kume: number;
  hedef_yazici: number;
  grup_adi: string;
}

const anyPrinter = () => true;
const printsLabels = ({ tipi }: Printer) => tipi !== PRINTER_TYPE.USB;

function designRow({ kume, hedef_yazici, grup_adi }: Listed): DesignRow {
  const single = SINGLES.find((it) => it.hedef_yazici === hedef_yazici);
  if (single) {
    return {
      label: single.label,
      takes: hedef_yazici === DOCUMENT_LABEL.hedef_yazici ? printsLabels : anyPrinter,
      printer: () => boundPrinter(single),
      bind: (printer) => bindPrinter(single, printer),
    };
  }
  // Any target outside `SINGLES` ends up here, even one the query listed as single: an unknown
  // number such as 999 is bound as a label group under its `grup_adi`.
  const isTransfer = hedef_yazici === TRANSFER_GROUPS.hedef_yazici;
  const groups = isTransfer ? transferGroups : labelGroups;
  const text = isTransfer ? 'Deposevk Grubu' : 'Etiket Grubu';
  return {
    label: kume === SET.GROUP ? `${grup_adi} (${text})` : text,
    takes: isTransfer ? anyPrinter : printsLabels,
    printer: () => groups.printer(grup_adi),
    bind: (printer) => groups.bind(grup_adi, printer),
  };
}

/** What the user has designs for. The targets from 7 to 13 are bound by group; 16 is never bound. */
export async function tasarimlariGetir(): Promise<DesignRow[]> {
  // Grouping also by `hedef_yazici = 7` keeps a transfer group apart from a label group of the
  // same name, while label targets 8 to 13 merge into one row per name. `UNION` drops duplicates
  // once NULL names have become empty.
  const listed = await db.rows<Listed>(
    `SELECT ? AS kume, hedef_yazici, IFNULL(grup_adi, '') AS grup_adi FROM KULLANICI_YAZICISABLONLARI
      WHERE hedef_yazici NOT BETWEEN 7 AND 13 AND hedef_yazici <> 16
    UNION SELECT ?, MIN(hedef_yazici), IFNULL(grup_adi, '') FROM KULLANICI_YAZICISABLONLARI
      WHERE hedef_yazici BETWEEN 7 AND 13 GROUP BY 3, hedef_yazici = 7
    UNION SELECT ?, ?, ''
    ORDER BY 1, 2, 3`,
    [SET.SINGLE, SET.GROUP, SET.BUILT_IN, T.sevkOnizleme.hedef_yazici],
  );
  return listed.map(designRow);
}
