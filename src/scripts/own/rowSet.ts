/** Rows as scripts read them: by index or by `item`. */
export const rowSet = <Row>(rows: readonly Row[]): Row[] & { item(n: number): Row | undefined } =>
  Object.defineProperty([...rows], 'item', { value: (n: number) => rows[n] }) as never;
