/** Rows that came as lists of values, beside one list of their column names, as records. */
export function debug_decompress(
  template: readonly string[],
  parsed_data: readonly (readonly unknown[])[],
): Record<string, unknown>[] {
  return parsed_data.map((values) => {
    const row: Record<string, unknown> = {};
    for (let i = 0; i < template.length; i++) row[template[i] as string] = values[i];
    return row;
  });
}

/** The items that agree in a field, each group where its first item stood. */
export const groupBy = <Item>(list: readonly Item[], field: keyof Item): Item[][] => {
  const groups = new Map<unknown, Item[]>();
  for (const item of list) {
    const group = groups.get(item[field]);
    if (group) group.push(item);
    else groups.set(item[field], [item]);
  }
  return [...groups.values()];
};
