import type { Sqlite3Static, WasmPointer } from '@sqlite.org/sqlite-wasm';

const PIECE = 4 * 2 ** 20;

/** What was written to a file, in pieces that are let go one by one. */
class Contents {
  length = 0;
  readonly pieces: Uint8Array<ArrayBuffer>[] = [];

  /** Each part of a piece that these bytes take, and where it stands among them. */
  private *parts(from: number, size: number) {
    for (let at = 0; at < size; ) {
      const start = (from + at) % PIECE;
      const piece = this.pieces[Math.floor((from + at) / PIECE)];
      const part = piece?.subarray(start, start + size - at) ?? new Uint8Array();
      yield { part, at };
      at += PIECE - start;
    }
  }

  read(into: Uint8Array, from: number): number {
    const size = Math.max(0, Math.min(into.length, this.length - from));
    for (const { part, at } of this.parts(from, size)) into.set(part, at);
    into.fill(0, size);
    return size;
  }

  write(bytes: Uint8Array, to: number): void {
    const end = to + bytes.length;
    while (this.pieces.length * PIECE < end) this.pieces.push(new Uint8Array(PIECE));
    for (const { part, at } of this.parts(to, bytes.length)) {
      part.set(bytes.subarray(at, at + part.length));
    }
    this.length = Math.max(this.length, end);
  }
}

/**
 * Files in the memory of the script, for one new database at a time. In SQLite's own memory that would need
 * several times its size, of which nothing is given back; what is here can be handed on as it is.
 */
export function createCopyFile({ capi, wasm, vfs }: Sqlite3Static) {
  const OK = capi.SQLITE_OK;
  const open = new Map<WasmPointer, Contents>();
  let database = new Contents();
  const contents = (file: WasmPointer): Contents => open.get(file) ?? new Contents();
  const memory = (at: WasmPointer, size: number) =>
    wasm.heap8u().subarray(Number(at), Number(at) + size);

  const io = new capi.sqlite3_io_methods();
  const files = new capi.sqlite3_vfs();
  const handle = new capi.sqlite3_file();
  // The package's types lack the sign of the first.
  Object.assign(io, { $iVersion: 1 });
  Object.assign(files, { $iVersion: 1, $szOsFile: handle.structInfo.sizeof, $mxPathname: 64 });
  handle.dispose();
  const name = `copy-${files.pointer}`;

  // Of functions that stand for several methods the package would make one, with one signature.
  vfs.installVfs({
    io: {
      struct: io,
      methods: {
        xClose(file: WasmPointer) {
          open.delete(file);
          return OK;
        },
        xRead(file: WasmPointer, to: WasmPointer, size: number, from: number) {
          const read = contents(file).read(memory(to, size), Number(from));
          return read < size ? capi.SQLITE_IOERR_SHORT_READ : OK;
        },
        xWrite(file: WasmPointer, from: WasmPointer, size: number, at: number) {
          try {
            contents(file).write(memory(from, size), Number(at));
            return OK;
          } catch {
            // No memory is left. SQLite can't go on after an exception.
            return capi.SQLITE_IOERR_WRITE;
          }
        },
        xTruncate(file: WasmPointer, size: number) {
          contents(file).length = Number(size);
          return OK;
        },
        xSync: () => OK,
        xFileSize(file: WasmPointer, size: WasmPointer) {
          wasm.poke64(size, BigInt(contents(file).length));
          return OK;
        },
        xLock: () => OK,
        xUnlock: () => OK,
        xCheckReservedLock(_: WasmPointer, isReserved: WasmPointer) {
          wasm.poke32(isReserved, 0);
          return OK;
        },
        xFileControl: () => capi.SQLITE_NOTFOUND,
        // SQLite's own choice, and nothing special.
        xSectorSize: () => OK,
        xDeviceCharacteristics: () => OK,
      },
    },
    vfs: {
      struct: files,
      name,
      methods: {
        xOpen(_: WasmPointer, __: WasmPointer, file: WasmPointer, flags: number, out: WasmPointer) {
          const methods = new capi.sqlite3_file(file);
          methods.$pMethods = io.pointer;
          methods.dispose();
          const opened = new Contents();
          // The other is its journal.
          if (flags & capi.SQLITE_OPEN_MAIN_DB) database = opened;
          open.set(file, opened);
          if (out) wasm.poke32(out, flags);
          return OK;
        },
        xDelete: () => OK,
        xAccess(_: WasmPointer, __: WasmPointer, ___: number, exists: WasmPointer) {
          wasm.poke32(exists, 0);
          return OK;
        },
        xFullPathname(_: WasmPointer, path: WasmPointer, size: number, out: WasmPointer) {
          return wasm.cstrncpy(out, path, size) < size ? OK : capi.SQLITE_CANTOPEN;
        },
      },
    },
  });

  return {
    uri: `file:copy?vfs=${name}`,
    /** What was written to the database, which the browser then keeps. */
    take(): Blob {
      const { pieces, length } = database;
      database = new Contents();
      const handed = new Uint8Array(PIECE);
      const parts: Blob[] = [];
      for (let left = length; left > 0; left -= PIECE) {
        const piece = pieces.shift();
        if (!piece) break;
        // A buffer that the browser has seen would stay until the next garbage is collected.
        handed.set(piece);
        parts.push(new Blob([handed.subarray(0, left)]));
        if ('transfer' in piece.buffer) piece.buffer.transfer(0);
      }
      return new Blob(parts);
    },
  };
}
