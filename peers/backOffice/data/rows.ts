import type { MasterRow, MasterTable } from '../../../src/store/schema/masterSchema';

/** A row in the making: any column may hold a text, as SQLite and the back office have it. */
export type Row<T extends MasterTable> = {
  [Column in keyof MasterRow<T>]?: string | number | null;
};
export type AnyRow = Record<string, string | number | null>;
