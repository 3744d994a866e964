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
