import { base64Decode } from '../../base/text';
import { type BoundDesign, boundDesigns } from '../designs';
import { PrintRefused } from '../refused';

/** The six designs of a label group: how their stored fields begin, and the target each is bound to. */
export const LABEL_DESIGNS = [
  { field: 'sablon', hedef_yazici: 8 },
  { field: 'sablon_yerli', hedef_yazici: 9 },
  { field: 'sablon_ean13', hedef_yazici: 11 },
  { field: 'sablon_ean13_yerli', hedef_yazici: 10 },
  { field: 'sablon_ean8', hedef_yazici: 12 },
  { field: 'sablon_ean8_yerli', hedef_yazici: 13 },
] as const;

export type GroupDesigns = Partial<Record<(typeof LABEL_DESIGNS)[number]['field'], string>>;

/** A label's design in the printer's own language. */
export const labelDesign = ({ tasarim, base64_prn }: BoundDesign): string =>
  base64_prn === 1 ? base64Decode(tasarim ?? '') : (tasarim ?? '');

const labelDesigns = () => boundDesigns(...LABEL_DESIGNS.map((it) => it.hedef_yazici));

/** The groups that the back office has bound designs to. */
export async function designedGroups(): Promise<string[]> {
  const names = (await labelDesigns()).map(({ grup_adi }) => grup_adi);
  return [...new Set(names)].filter(Boolean).sort();
}

export async function designsOf(group: string): Promise<GroupDesigns> {
  const bound = await labelDesigns();
  const designs: GroupDesigns = {};
  for (const { field, hedef_yazici } of LABEL_DESIGNS) {
    const design = bound.find((it) => it.grup_adi === group && it.hedef_yazici === hedef_yazici);
    if (!design) {
      throw new PrintRefused(
        'Etiket Grubunda Eksik Tasarımlar Var! Lütfen Seçili Etiket Grubunu Güncelleyiniz.',
      );
    }
    designs[field] = labelDesign(design);
  }
  return designs;
}
