import * as v from 'valibot';
import { asText } from '../../base/schemas';
import { listOfEntries, place, wholeNumber } from '../designSchemas';

const flag = v.optional(
  v.pipe(
    v.unknown(),
    v.transform((value) => ['true', '1'].includes(String(value))),
  ),
  false,
);
const raster = v.fallback(v.optional(v.array(v.number())), undefined);

const Field = v.object({
  type: asText,
  text: asText,
  row: place,
  col: place,
  /** Of the whole line: 0 left, 1 centre, 2 right. */
  alignment: wholeNumber,
  is_small_font_size: flag,
  is_bold: flag,
  is_dbl_height: flag,
  is_dbl_width: flag,
  is_underline: flag,
  /** In characters; of a QR code, the size of its modules. */
  field_length: wholeNumber,
  /** The value is not cut. Nothing is wrapped, though. */
  is_word_wrap: flag,
  /** 1: to the right within its length. */
  word_alignment: wholeNumber,
  bounded_rule_id: wholeNumber,
  bounded_decorator_id: wholeNumber,
  with_price_tag: flag,
  img: raster,
  imgEarsiv: raster,
  imgEfatura: raster,
  imgW: place,
  imgH: place,
});
export type Field = v.InferOutput<typeof Field>;

const Rule = v.object({
  target_field: asText,
  op: asText,
  check_field: v.optional(v.unknown()),
  result: asText,
  result_text: asText,
});
export type Rule = v.InferOutput<typeof Rule>;

/** Fields placed by row and column on a roll, with the rules and patterns that they point to. */
export const TemplateDesign = v.object({
  sayfa: v.nullish(v.object({ sayfasonuislemi: wholeNumber }), {}),
  alanlar: v.array(Field),
  kurallar: listOfEntries(v.nullable(Rule)),
  oruntuler: listOfEntries(v.nullable(v.object({ decorator: asText }))),
});
export type TemplateDesign = v.InferOutput<typeof TemplateDesign>;
