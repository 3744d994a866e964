import type { IncomingMessage, ServerResponse } from 'node:http';
import { setTimeout as wait } from 'node:timers/promises';
import { isRecord } from '../../src/base/payload';
import { DB_TABLES, TERMINAL_MESAJ_TIP } from '../../src/domain/enums';
import { type MasterTable, masterTables } from '../../src/store/schema/masterSchema';
import { createFaults, type Fault } from '../faults';
import { createBooks, type KeyedTable, timeText } from './books';
import { ANA_DEPO } from './data/company';
import { ean13 } from './data/numbers';
import type { BackOfficeUser } from './data/users';
import type { AnyRow, OpenOrder, Row, Wholesaler } from './data/wholesaler';
import { depositHistory } from './subjects/deposits';
import { createTerminalInvoices } from './subjects/terminalInvoices';
import { createUploads, type Json, type Received } from './uploads';

const SERVICE = '/pelmorapi.asmx/';
const DEMO = '/_demo/';
const PAGE = 5000;
/** From here on rows travel as lists of values under one list of columns. */
const MANY = 200;

const LOGIN = -1;
const FORBIDDEN = -2;
const WAITING = -3;
const BALANCES = DB_TABLES.CARI_HESAP_TEMINATLARI;
const DELETIONS = 21;
/** Their importers take rows only as records. */
const RECORDS_ONLY: readonly number[] = [
  DB_TABLES.YAZICI_SABLONLARI,
  DB_TABLES.ROTA_TANIMLARI,
  DB_TABLES.NAKLIYE_STOKLAR,
  31,
];

/** Data type to table. The enumeration and the schema write some names differently. */
const TABLES = new Map<number, MasterTable>([
  ...Object.entries(DB_TABLES).flatMap(([name, type]): [number, MasterTable][] => {
    const table = (Object.keys(masterTables) as MasterTable[]).find(
      (one) => one.toUpperCase() === name.toUpperCase(),
    );
    return table ? [[type, table]] : [];
  }),
  [31, 'FIYATGOR_MEDIA'],
  [51, 'EFATURA_EMUKELLEFCARI'],
]);

/** What may happen at the wholesaler between two downloads. */
export type DataChange =
  | { change: 'price'; stok_kodu: string; fiyat: number; sira_no?: number; depo_kodu?: string }
  | { change: 'item'; stok_kodu: string; stok_adi: string; fiyat?: number; bar_kodu?: string }
  | { change: 'delete-item'; stok_kodu: string }
  | { change: 'row'; table: KeyedTable; row: AnyRow }
  | { change: 'message'; metin: string; tip?: TERMINAL_MESAJ_TIP; kullanici_adi?: string }
  | { change: 'user'; kullanici_adi?: string; set: Partial<BackOfficeUser> }
  | { change: 'app-version'; version: string }
  | { change: 'forbidden'; veri_tipleri: number[] }
  | { change: 'waiting'; kullanici: boolean; herhangi: boolean };

export interface BackOffice {
  /** Serves the web service and the requests under /_demo/. */
  handle(request: IncomingMessage, response: ServerResponse): Promise<void>;
  misbehave(faults: readonly Fault[]): void;
  change(change: DataChange): void;
  /** The booked documents, and how often each arrived. */
  received(): Received[];
  reset(): void;
}

export interface BackOfficeOptions {
  wholesaler: Wholesaler;
  /** Tenant keys besides the address of the request: other names of this server. */
  tenants?: readonly string[];
}

interface Call {
  user: BackOfficeUser;
  /** The request's own members, those of its one record included. */
  body: Json;
  refuse: number;
}

const text = (value: unknown) => (value === undefined || value === null ? '' : String(value));

/**
 * Stands in for the web service that terminals talk to. It checks what it is sent as the real one
 * does, and can be told to misbehave and to change its data.
 */
export function createBackOffice({ wholesaler, tenants = [] }: BackOfficeOptions): BackOffice {
  const faults = createFaults();
  let state = open();

  function open() {
    const books = createBooks(wholesaler);
    return {
      books,
      uploads: createUploads(books),
      invoices: createTerminalInvoices(books),
      messages: [] as {
        id: number;
        tip: number;
        metin: string;
        kullanici_adi?: string;
        read: Set<string>;
      }[],
      version: '0.0.0',
      forbidden: [] as number[],
      waiting: { kullanici: false, herhangi: false },
      /** What each terminal is in the middle of, so that changes meanwhile move no page. */
      paging: new Map<string, { of: string; rows: unknown[] }>(),
    };
  }

  function login(user: BackOfficeUser): Json {
    const { kullanici_adi, parola, tam_adi, kod_eki, plasiyer_kodu } = user;
    const { ondalik_basamak_fiyat, ondalik_basamak_miktar } = user;
    const { is_efatura, is_earsiv, is_eirsaliye } = user;
    return {
      status: 1,
      tum_veri_sil: text(user.tum_veri_sil),
      data: [{ kullanici_adi, parola, tam_adi, kod_eki, plasiyer_kodu }],
      vergi: user.vergi_bilgileri,
      ondalik_basamak_fiyat,
      ondalik_basamak_miktar,
      is_efatura,
      is_earsiv,
      is_eirsaliye,
    };
  }

  function rowsOf(type: number, since: string, user: BackOfficeUser): unknown[] | undefined {
    const { books } = state;
    if (type === DB_TABLES.KULLANICI_YETKILERI) return [user];
    if (type === DELETIONS) return books.deletedSince(since);
    if (type === BALANCES) {
      return books.since('CARI_HESAPLAR', since).map(({ cari_kodu, bakiye, risklimiti }) => ({
        where: { cari_kodu },
        set: { bakiye, risklimiti },
      }));
    }
    const table = TABLES.get(type);
    if (!table) return undefined;
    const rows = books.since(table, since);
    return 'kullanici_adi' in masterTables[table]
      ? rows.filter((row) => row.kullanici_adi === user.kullanici_adi)
      : rows;
  }

  function download({ user, body }: Call): Json {
    const type = Number(body.veri_tipi);
    if (type === LOGIN) return login(user);
    if (type === FORBIDDEN) return { status: 1, data: JSON.stringify(state.forbidden) };
    if (type === WAITING) {
      const { kullanici, herhangi } = state.waiting;
      const flags = {
        kullanici_bekleyen_evrak_var_mi: Number(kullanici),
        herhangi_bekleyen_evrak_var_mi: Number(herhangi),
      };
      return { status: 1, data: JSON.stringify([flags]) };
    }
    const since = text(body.son_veri_tarihi);
    const page = Number(body.sayfa_no) || 0;
    const serverTime = timeText();
    const terminal = `${user.kullanici_adi}|${text(body.terminal_uuid)}`;
    const of = `${type}|${since}`;
    const begun = state.paging.get(terminal);
    const rows = page > 0 && begun?.of === of ? begun.rows : rowsOf(type, since, user);
    if (!rows || state.forbidden.includes(type)) {
      return { status: 99, error_message: `veri_tipi ${type}` };
    }
    state.paging.set(terminal, { of, rows });
    const data = rows.slice(page * PAGE, (page + 1) * PAGE);
    if (data.length < MANY || RECORDS_ONLY.includes(type) || !TABLES.has(type)) {
      return { status: 1, data, serverTime };
    }
    const template = Object.keys(rows[0] as AnyRow);
    const values = (data as AnyRow[]).map((row) => template.map((column) => row[column] ?? null));
    return { status: 1, template, data: values, serverTime };
  }

  function upload({ user, body, refuse }: Call): Json {
    let contents: unknown;
    try {
      contents = JSON.parse(text(body.veri_icerigi));
    } catch {
      return { status: 99 };
    }
    return state.uploads.answer(user, Number(body.veri_tipi), contents, refuse);
  }

  /** Orders and quotations travel as lists; a quotation has no responsibility centre. */
  function orders(tip: OpenOrder['tip'], { body }: Call): Json {
    const day = (date: Date) => timeText(date).slice(0, 10);
    const cari_kodu = text(body.cari_kodu);
    const from = text(body.baslangic_tarihi);
    const to = text(body.bitis_tarihi) || '9999';
    const data = wholesaler.orders
      .filter((order) => order.tip === tip && order.depo_no === text(body.depo_no))
      .filter((order) => cari_kodu === '' || order.cari_kodu === cari_kodu)
      .filter((order) => day(order.tarih) >= from && day(order.tarih) <= to)
      .map((order) => [
        order.seri_no,
        order.sira_no,
        `/Date(${order.tarih.getTime()})/`,
        order.cari_kodu,
        state.books.find('CARI_HESAPLAR', order.cari_kodu)?.cari_adi ?? '',
        order.toptan ? 1 : 0,
        ...(tip === 'teklif' ? [] : [order.sorumluluk_merkezi]),
        order.doviz_id,
        state.books.find('DOVIZ', order.doviz_id)?.carpan ?? 1,
      ]);
    return { status: 1, data };
  }

  function newerVersion(installed: string): boolean {
    return state.version.localeCompare(installed, 'en', { numeric: true }) > 0;
  }

  /** Methods that answer with JSON text inside the JSON. */
  const texts: Record<string, (call: Call) => Json> = {
    pelmor_veri_indir: download,
    pelmor_veri_gonder_v2: upload,
    online_siparisler: (call) => orders(Number(call.body.sip_tipi) as 0 | 1 | 2, call),
    online_teklifler: (call) => orders('teklif', call),
  };

  /** Methods that answer with the payload itself; nothing: it failed. */
  const records: Record<string, (call: Call) => unknown> = {
    get_server_time: () => timeText(),
    check_app_version: ({ body }) => ({
      is_newer_version: newerVersion(text(body.app_version)),
      current_version: state.version,
    }),
    pelmor_terminal_mesajlari_getir: ({ user: { kullanici_adi } }) =>
      state.messages
        .filter((message) => (message.kullanici_adi ?? kullanici_adi) === kullanici_adi)
        .filter((message) => !message.read.has(kullanici_adi))
        .map((message) => [message.tip, message.id, message.metin]),
    pelmor_terminal_mesaj_okundu_isaretle({ user, body }) {
      const message = state.messages.find(({ id }) => id === Number(body.mesaj_id));
      message?.read.add(user.kullanici_adi);
      return message && true;
    },
    pelmor_pavopay_fatura_ekle: ({ body }) => state.invoices.put(body),
    pelmor_pavopay_fatura_tahsilat_ekle: ({ body }) => state.invoices.collect(body),
    pelmor_pavopay_faturalar_getir: ({ body }) => state.invoices.waiting(body),
    pelmor_pavopay_fatura_getir: ({ body }) => state.invoices.byUuid(body),
  };
  /** Methods that answer with rows and nothing around them. */
  const lists: Record<string, (call: Call) => unknown[]> = {
    cari_stok_bakiyesi_indir: ({ body }) =>
      depositHistory(state.books, state.uploads.received(), body),
  };
  const withoutPassword = /^pelmor_terminal_mesaj/;

  function userOf(method: string, body: Json, host: string): BackOfficeUser | undefined {
    const tenant = text(body.cloudUri).trim().toLowerCase();
    if (![host, ...tenants].some((known) => known.toLowerCase() === tenant)) return undefined;
    return wholesaler.users.find(
      (user) =>
        user.kullanici_adi === body.kullanici_adi &&
        (user.parola === body.parola || withoutPassword.test(method)) &&
        Number(user.durum) === 1,
    );
  }

  /** What stands in `d` of the reply; undefined: there is no such method. */
  function answer(method: string, body: Json, host: string, fault: Fault | undefined): unknown {
    const inText = texts[method];
    const inRecord = records[method] ?? lists[method];
    const user = userOf(method, body, host);
    const status = fault?.kind === 'status' ? (fault.status ?? 99) : user ? undefined : 0;
    const error_message = status === 0 ? 'Kullanıcı bulunamadı' : 'Sunucu hatası';
    const refuse = fault?.kind === 'refuse' ? (fault.count ?? Number.POSITIVE_INFINITY) : 0;
    if (inText) {
      return JSON.stringify(
        user && status === undefined ? inText({ user, body, refuse }) : { status, error_message },
      );
    }
    if (!inRecord) return undefined;
    if (!user || status !== undefined) return { status: false, error_message };
    const data = inRecord({ user, body, refuse });
    if (method in lists) return data;
    return data === undefined
      ? { status: false, error_message: 'Kayıt bulunamadı' }
      : { status: true, data };
  }

  async function serve(method: string, request: IncomingMessage, response: ServerResponse) {
    const sent = await readJson(request);
    if (!isRecord(sent)) return reply(response, 400, { Message: 'Invalid JSON' });
    // Most methods take one named record, some add defaults beside it.
    const body = { ...sent, ...Object.values(sent).find(isRecord) };
    const fault = faults.next(method, body.veri_tipi);
    if (fault?.kind === 'slow') await wait(fault.ms ?? 1000);
    if (fault?.kind === 'drop') return request.socket.destroy();
    if (fault?.kind === 'fail') return reply(response, fault.status ?? 500, { Message: 'Error' });
    if (fault?.kind === 'nonsense') return reply(response, 200, { d: '{"status":1,"data":[{"' });
    const d = answer(method, body, request.headers.host ?? '', fault);
    if (fault?.kind === 'drop-after') return request.socket.destroy();
    if (d === undefined) return reply(response, 404, { Message: `Unknown method ${method}` });
    return reply(response, 200, { d });
  }

  async function demo(what: string, request: IncomingMessage, response: ServerResponse) {
    if (request.method === 'GET' && what === 'received') {
      return reply(response, 200, state.uploads.received());
    }
    const sent = request.method === 'POST' ? await readJson(request) : undefined;
    const list = (Array.isArray(sent) ? sent : [sent]).filter(isRecord);
    if (what === 'reset') office.reset();
    else if (what === 'faults' && list.length) office.misbehave(list as unknown as Fault[]);
    else if (what === 'data' && list.length) {
      for (const change of list) office.change(change as unknown as DataChange);
    } else return reply(response, 400, { Message: 'POST faults, data or reset; GET received' });
    return reply(response, 200, { ok: true });
  }

  const office: BackOffice = {
    async handle(request, response) {
      // The terminal may have been served from another address, also from a public one.
      response.setHeader('Access-Control-Allow-Origin', '*');
      response.setHeader('Access-Control-Allow-Headers', 'Content-Type');
      response.setHeader('Access-Control-Allow-Private-Network', 'true');
      response.setHeader('Access-Control-Max-Age', '86400');
      const { pathname } = new URL(request.url ?? '/', 'http://localhost');
      try {
        if (request.method === 'OPTIONS') response.writeHead(204).end();
        else if (pathname.startsWith(DEMO)) {
          await demo(pathname.slice(DEMO.length), request, response);
        } else if (pathname.startsWith(SERVICE) && request.method === 'POST') {
          await serve(pathname.slice(SERVICE.length), request, response);
        } else reply(response, 404, { Message: 'Not found' });
      } catch (error) {
        if (request.socket.destroyed) return;
        console.error(error);
        reply(response, 500, { Message: 'Error' });
      }
    },

    misbehave: (more) => faults.add(more),

    change(change) {
      const { books } = state;
      switch (change.change) {
        case 'price': {
          const { stok_kodu, fiyat, sira_no = 1, depo_kodu = ANA_DEPO } = change;
          const row = { stok_kodu, fiyat, sira_no, depo_kodu, doviz_kur_no: 1 };
          books.put('STOK_SATIS_FIYAT_LISTELERI', row);
          break;
        }
        case 'item': {
          const { stok_kodu, stok_adi, fiyat = 10 } = change;
          const [pattern] = books.since('STOKLAR', '') as Row<'STOKLAR'>[];
          const bar_kodu = change.bar_kodu ?? ean13(21_000_000 + (Date.now() % 1_000_000));
          books.put('STOKLAR', { ...pattern, stok_kodu, stok_adi });
          books.put('BARKOD_TANIMLARI', { bar_kodu, stok_kodu, barkod_tipi: 0, birim: 1 });
          office.change({ change: 'price', stok_kodu, fiyat });
          break;
        }
        case 'delete-item': {
          const row = books.find('STOKLAR', change.stok_kodu);
          if (row) books.remove('STOKLAR', row);
          break;
        }
        case 'row':
          books.put(change.table, change.row);
          break;
        case 'message': {
          const { metin, kullanici_adi, tip = TERMINAL_MESAJ_TIP.YONETICI_MESAJ } = change;
          const id = state.messages.length + 1;
          state.messages.push({ id, tip, metin, kullanici_adi, read: new Set() });
          break;
        }
        case 'user': {
          const name = change.kullanici_adi ?? 'demo';
          const user = wholesaler.users.find(({ kullanici_adi }) => kullanici_adi === name);
          Object.assign(user ?? {}, change.set);
          break;
        }
        case 'app-version':
          state.version = change.version;
          break;
        case 'forbidden':
          state.forbidden = change.veri_tipleri;
          break;
        case 'waiting':
          state.waiting = { kullanici: change.kullanici, herhangi: change.herhangi };
      }
    },

    received: () => state.uploads.received(),

    reset() {
      wholesaler.reset();
      faults.clear();
      state = open();
    },
  };
  return office;
}

async function readJson(request: IncomingMessage): Promise<unknown> {
  const parts: Buffer[] = [];
  for await (const part of request) parts.push(part);
  try {
    return JSON.parse(Buffer.concat(parts).toString('utf8'));
  } catch {
    return undefined;
  }
}

function reply(response: ServerResponse, status: number, body: unknown): void {
  response.writeHead(status, { 'Content-Type': 'application/json; charset=utf-8' });
  response.end(JSON.stringify(body));
}
