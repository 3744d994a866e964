/** Rows as scripts read them: by index or by `item`. */
export const rowSet = <Row>(rows: readonly Row[]): Row[] & { item(n: number): Row | undefined } =>
  Object.defineProperty([...rows], 'item', { value: (n: number) => rows[n] }) as never;

/**
 * The first of the rows that a script answers with. They need not be a list: a count and an `item` will do. What is
 * neither is the row itself.
 */
export function firstRow(answer: unknown): unknown {
  if (Array.isArray(answer)) return answer[0];
  const rows = answer as Partial<ReturnType<typeof rowSet>> | null | undefined;
  if (typeof rows?.item !== 'function') return answer;
  return rows.length === 0 ? undefined : rows.item(0);
}
