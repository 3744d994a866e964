import type { PreparedStatement, Sqlite3Static } from '@sqlite.org/sqlite-wasm';

/** SQLite's own functions. The package's wrappers take longer than the inserts themselves. */
interface Exports {
  sqlite3_bind_null(statement: number, at: number): number;
  sqlite3_bind_int(statement: number, at: number, value: number): number;
  sqlite3_bind_int64(statement: number, at: number, value: bigint): number;
  sqlite3_bind_double(statement: number, at: number, value: number): number;
  sqlite3_bind_text(
    statement: number,
    at: number,
    text: number,
    bytes: number,
    free: number,
  ): number;
  sqlite3_step(statement: number): number;
  sqlite3_reset(statement: number): number;
}

/** Tells SQLite to copy a text, so that one buffer serves all of them. */
const COPY = -1;
const MAX_BYTES_PER_UNIT = 3;

/**
 * Returns a function that runs a statement with a row of JSON values and gives SQLite's result code.
 * Booleans, lists and records are bound as their JSON text.
 */
export function createRowBinder({ wasm }: Sqlite3Static) {
  const sqlite: Exports = wasm.exports;
  const encoder = new TextEncoder();
  let address = 0;
  let size = 0;
  let buffer: Uint8Array = new Uint8Array(0);

  function bindText(statement: number, at: number, text: string): number {
    if (text.length * MAX_BYTES_PER_UNIT >= size) {
      const needed = text.length * MAX_BYTES_PER_UNIT + 1024;
      const larger = wasm.alloc(needed);
      wasm.dealloc(address);
      [address, size] = [larger, needed];
    }
    // A view is emptied when the memory grows.
    if (buffer.length !== size) buffer = wasm.heap8u().subarray(address, address + size);
    // Most texts are short and ASCII: copying those is faster than calling the encoder.
    let bytes = 0;
    for (; bytes < text.length && text.charCodeAt(bytes) < 0x80; bytes++) {
      buffer[bytes] = text.charCodeAt(bytes);
    }
    if (bytes < text.length) bytes = encoder.encodeInto(text, buffer).written;
    return sqlite.sqlite3_bind_text(statement, at, address, bytes, COPY);
  }

  function bind(statement: number, at: number, value: unknown): number {
    if (typeof value === 'string') return bindText(statement, at, value);
    if (value === null || value === undefined) return sqlite.sqlite3_bind_null(statement, at);
    if (typeof value !== 'number') return bindText(statement, at, JSON.stringify(value));
    if ((value | 0) === value) return sqlite.sqlite3_bind_int(statement, at, value);
    return Number.isInteger(value) && Math.abs(value) < 2 ** 63
      ? sqlite.sqlite3_bind_int64(statement, at, BigInt(value))
      : sqlite.sqlite3_bind_double(statement, at, value);
  }

  return (prepared: PreparedStatement, row: readonly unknown[], positions: readonly number[]) => {
    const statement = Number(prepared.pointer);
    let at = 0;
    for (const position of positions) {
      const code = bind(statement, ++at, row[position]);
      if (code !== 0) return code;
    }
    sqlite.sqlite3_step(statement);
    // It reports what the step has met.
    return sqlite.sqlite3_reset(statement);
  };
}
