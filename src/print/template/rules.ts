import { memberOf, type PrintRecord, textOf } from '../record/values';
import type { Rule } from './design';

/** Two texts compare as texts, all else as numbers. NaN: they can't be compared. */
function order(left: unknown, right: unknown): number {
  if (typeof left !== 'string' || typeof right !== 'string') {
    return Number(left) - Number(right ?? Number.NaN);
  }
  return left === right ? 0 : left < right ? -1 : 1;
}

const OPERATORS = new Map<string, (order: number) => boolean>([
  ['==', (order) => order === 0],
  ['!=', (order) => order !== 0],
  ['>', (order) => order > 0],
  ['>=', (order) => order >= 0],
  ['<', (order) => order < 0],
  ['<=', (order) => order <= 0],
]);

/** What the rule leaves of a value: itself, another text, or nothing. */
export function run_rule(rule: Rule, context: PrintRecord, value: string): string {
  const tested = memberOf(context, rule.target_field);
  if (tested === undefined || tested === null) return '';
  const holds = OPERATORS.get(rule.op)?.(order(tested, rule.check_field)) ?? false;
  switch (rule.result) {
    case 'print':
      return holds ? value : '';
    case 'dont_print':
      return holds ? '' : value;
    case 'print_instead':
      if (holds) return rule.result_text;
      if (typeof tested === 'string') return textOf(tested);
      return tested === false ? '' : value;
    default:
      return value;
  }
}

/** Puts the value in place of every star; `\*` is a star. */
export const run_decorator = (decorator: string, value: string): string =>
  decorator.replace(/\\?\*/g, (star) => (star === '*' ? value : '*'));

/** Puts members of the record in place of `$name`; `$$` starts no name. */
export const get_special_field_tokens = (text: string, record: PrintRecord): string =>
  text.replace(/\$\$|\$(\w+)/g, (token, name?: string) =>
    name === undefined ? token : textOf(memberOf(record, name)),
  );
