import type { MasterTable } from '../schema/masterSchema';

/*
 * Customers, their addresses and items are changed here, on other devices and at the office at once. Whatever
 * names them does so by a code, which is the office's to give.
 */

export interface Register {
  readonly table: MasterTable;
  /** The column with the code. */
  readonly code: string;
  readonly name: string;
  /** The member in which documents have the name. */
  readonly nameInDocuments: string;
  /** The columns that tell two cards of one code apart; the name comes first. */
  readonly facts: readonly string[];
  /** Where the code stands: columns of other tables, and members of documents and queued changes. */
  readonly members: readonly string[];
  /** A customer's addresses are numbered for themselves. */
  readonly within?: 'cari_kodu';
}

/** The column that keeps the facts as the office has given them, once they are changed here. */
export const GIVEN = 'merkezdeki_bilgiler';

export const registers = {
  customers: {
    table: 'CARI_HESAPLAR',
    code: 'cari_kodu',
    name: 'cari_adi',
    nameInDocuments: 'cari_adi',
    facts: ['cari_adi', 'vergi_numarasi', 'vergi_dairesi'],
    members: ['cari_kodu'],
  },
  addresses: {
    table: 'CARI_HESAP_ADRESLERI',
    code: 'adres_no',
    name: 'adres',
    nameInDocuments: 'cari_adres',
    facts: ['adres'],
    members: ['adres_no', 'cari_adres_no'],
    within: 'cari_kodu',
  },
  items: {
    table: 'STOKLAR',
    code: 'stok_kodu',
    name: 'stok_adi',
    nameInDocuments: 'stok_adi',
    facts: ['stok_adi'],
    members: ['stok_kodu', 'stokkodu', 'bar_stok_kodu', 'ana_stok_kodu'],
  },
} as const satisfies Record<string, Register>;
export type RegisterName = keyof typeof registers;

export const registerNames = Object.keys(registers) as RegisterName[];

/** The register that a table, or its twin, holds. */
export const registerOf = (table: string): RegisterName | undefined =>
  registerNames.find((name) => registers[name].table === table.replace(/_Guid$/, ''));
