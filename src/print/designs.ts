import * as v from 'valibot';
import { db } from '../store/databases';
import { FixedDesign } from './fixed/render';
import { PrintRefused } from './refused';
import { PRINT_TARGETS, TRANSFER_GROUPS } from './targets';
import { TemplateDesign } from './template/design';

/** A row of the design table. */
export interface StoredDesign {
  tip: number;
  /** JSON, or the raw text of a label. */
  tasarim: string;
}

/** A design that the back office has bound to a target for this user. */
export interface BoundDesign extends StoredDesign {
  adi: string;
  /** 1: `tasarim` is the Base64 of a label's bytes. */
  base64_prn: number | null;
  hedef_yazici: number;
  grup_adi: string;
}

export const boundDesigns = (...targets: number[]): Promise<BoundDesign[]> =>
  db.rows(
    `SELECT d.tip, d.tasarim, d.base64_prn, IFNULL(d.adi, '') AS adi, b.hedef_yazici, IFNULL(b.grup_adi, '') AS grup_adi
     FROM KULLANICI_YAZICISABLONLARI b JOIN YAZICI_SABLONLARI d ON d.id = b.yazicisablon_id
     WHERE b.hedef_yazici IN (SELECT value FROM json_each(?)) ORDER BY b.rowid`,
    [JSON.stringify(targets)],
  );

export async function tasarim_getir(hedef_yazici: number): Promise<BoundDesign> {
  const [design] = await boundDesigns(hedef_yazici);
  if (!design) throw new PrintRefused('Tasarım bulunamadı!');
  return design;
}

export const groupDesigns = () => boundDesigns(TRANSFER_GROUPS.hedef_yazici);

/** All but those of labels. */
export const documentDesigns = () =>
  boundDesigns(...[...Object.values(PRINT_TARGETS), TRANSFER_GROUPS].map((it) => it.hedef_yazici));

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
