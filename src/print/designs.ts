import * as v from 'valibot';
import { db } from '../store/databases';
import { FixedDesign } from './fixed/render';
import { PrintRefused } from './refused';
import { TRANSFER_GROUPS } from './targets';
import { TemplateDesign } from './template/design';

/** A row of the design table. */
export interface StoredDesign {
  tip: number;
  /** JSON, or the raw text of a label. */
  tasarim: string;
}

export interface GroupDesign extends StoredDesign {
  grup_adi: string;
}

const BOUND = `SELECT d.tip, d.tasarim, IFNULL(b.grup_adi, '') AS grup_adi
  FROM KULLANICI_YAZICISABLONLARI b JOIN YAZICI_SABLONLARI d ON d.id = b.yazicisablon_id
  WHERE b.hedef_yazici = ? ORDER BY b.rowid`;

/** The design that the back office has bound to a target for this user. */
export async function tasarim_getir(hedef_yazici: number): Promise<StoredDesign> {
  const design = await db.row<StoredDesign>(BOUND, [hedef_yazici]);
  if (!design) throw new PrintRefused('Tasarım bulunamadı!');
  return design;
}

export const groupDesigns = (): Promise<GroupDesign[]> =>
  db.rows(BOUND, [TRANSFER_GROUPS.hedef_yazici]);

export type Design = { template: TemplateDesign } | { fixed: FixedDesign };

const FIRST_TEMPLATE_TIP = 100;

export function parseDesign({ tip, tasarim }: StoredDesign): Design {
  try {
    const design: unknown = JSON.parse(tasarim);
    return tip >= FIRST_TEMPLATE_TIP
      ? { template: v.parse(TemplateDesign, design) }
      : { fixed: v.parse(FixedDesign, design) };
  } catch (cause) {
    throw new PrintRefused('Tasarım Şablonunda Bir Hata İle Karşılaşıldı!', { cause });
  }
}
