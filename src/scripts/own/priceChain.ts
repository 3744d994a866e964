import { type PriceRow, get_pricelist_priority_functions as stepsOf } from '../../document/prices';
import { db_templates } from './catalogue';
import { askScript, published } from './faces';
import { firstRow } from './rowSet';

/* How a price is found, for scripts that ask their own sources, or ask them in their own order. */

/** Takes a query, and answers with rows of which the first is the best. */
type Getter = Parameters<typeof askScript>[0];

/** The sources that a priority list names, and what each is asked. */
export function get_pricelist_priority_functions(list: readonly number[], query: object) {
  const steps = stepsOf(list);
  return {
    call_stack: steps.map(({ source }) => published(db_templates, source) as Getter),
    param_stack: steps.map(({ satis_fiyat_listesi }) => ({ ...query, satis_fiyat_listesi })),
  };
}

/** The first price that any of them finds. What is no source ends the search. */
export async function runPriceGetterQueue2(
  call_stack: readonly (Getter | undefined)[],
  param_stack: readonly object[],
): Promise<PriceRow | undefined> {
  for (const [n, getter] of call_stack.entries()) {
    if (!getter) return undefined;
    const row = firstRow(await askScript(getter, undefined, [param_stack[n]]));
    if (row) return row as PriceRow;
  }
  return undefined;
}

export const runPriceGetterQueue = (
  call_stack: readonly (Getter | undefined)[],
  params: object,
): Promise<PriceRow | undefined> =>
  runPriceGetterQueue2(
    call_stack,
    call_stack.map(() => params),
  );
