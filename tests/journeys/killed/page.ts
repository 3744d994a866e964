import { getlocalstorage, loadStorage } from '../../../src/base/storage';
import { header, setUpUser, stock } from '../../../src/document/fixture';
import { O_EVRAK_TIPI } from '../../../src/domain/enums';
import { reopen } from '../../../src/flow/edit';
import { complete } from '../../../src/flow/fixture';
import { sale } from '../../../src/kinds/sales/sale';
import { openDatabase } from '../../../src/platform/database';
import { db, openDatabases } from '../../../src/store/databases';
import { type DlReport, GUNLUK_OZET } from '../../../src/store/documents/dailySummary';
import { DocumentRefused } from '../../../src/store/documents/documents';
import { setUpDatabases } from '../../../src/store/schema/setUp';
import { veri_gonder_tt } from '../../../src/sync/upload/documentUpload';

/*
 * The terminal without its screens, for the test that kills it: the store behind its real worker, and
 * the whole road of a sale from the document to the back office.
 */

const PRICE = 10;

/** What is sold, to whom, and by whom. */
export interface Trade {
  parola: string;
  cari_kodu: string;
  stok_kodu: string;
  depoid: string;
  seri_no: string;
}

/** Everything that a sale changes. */
interface Books {
  stok: number;
  bakiye: number;
  sayac: number;
  ozet: { sira: number; tutar: number }[];
}

async function open({ parola, cari_kodu, stok_kodu, depoid }: Trade): Promise<void> {
  const worker = new Worker(new URL('../../../src/app/databaseWorker.ts', import.meta.url), {
    type: 'module',
  });
  const connection = await openDatabase(worker, '/terminal.db');
  await loadStorage(connection);
  await openDatabases(connection, 'test');
  await setUpDatabases();
  setUpUser({ kullanici_adi: 'demo', parola, yerel_sunucu_adresi: location.host });
  await db.batch([
    {
      sql: 'INSERT OR IGNORE INTO CARI_HESAPLAR (id, cari_kodu, bakiye) VALUES (1, ?, 0)',
      args: [cari_kodu],
    },
    {
      sql: 'INSERT OR IGNORE INTO stok_miktar (stokkodu, depo_kodu, miktar) VALUES (?, ?, 0)',
      args: [stok_kodu, depoid],
    },
  ]);
}

/** The stored sales, the books as they are, and as these sales alone would have made them. */
async function read() {
  const sales = await db.rows<{ uuid: string; sira: number; durum: number; miktar: number }>(
    `SELECT evrakUUID AS uuid, evrakSira1 AS sira, evrakAktarimDurum AS durum,
       evrakDetay ->> '$.stok_listesi[0].miktar' AS miktar FROM doc2 ORDER BY id`,
  );
  const figures = await db.row<Omit<Books, 'ozet'>>(
    `SELECT (SELECT miktar FROM stok_miktar) AS stok, (SELECT bakiye FROM CARI_HESAPLAR) AS bakiye,
       ifnull((SELECT CAST(sira AS INTEGER) FROM KODYONETIMI WHERE kod = 'seri_satis'), 0) AS sayac`,
  );
  const ozet: DlReport[] = JSON.parse(getlocalstorage(GUNLUK_OZET) || '[]');
  const sold = sales.reduce((sum, { miktar }) => sum + miktar, 0);
  return {
    sales,
    books: { ...figures, ozet: ozet.map(({ sira, tutar }) => ({ sira, tutar })) },
    expected: {
      stok: 0 - sold,
      bakiye: sold * PRICE,
      sayac: sales.at(-1)?.sira ?? 0,
      ozet: sales.map(({ sira, miktar }) => ({ sira, tutar: miktar * PRICE })),
    },
  };
}

async function change(id: number): Promise<void> {
  const document = await reopen(sale, id);
  const { draft } = document;
  for (const line of draft.stok_listesi) await draft.satirMiktarDegistir(line, 3);
  await complete(document);
}

/** Stores sale after sale, changes each and stores it again; now and then all of them are sent. */
async function sellForEver({ cari_kodu, stok_kodu, depoid, seri_no }: Trade, first: number) {
  for (let sira_no = first; ; sira_no++) {
    const draft = sale.open(header({ cari_kodu, depoid, seri_no, sira_no, ticaret_turu: 1 }), {});
    await draft.satirEkle(stock({ stok_kodu, tmp_girilen_fiyat: PRICE }), 2);
    const id = await complete({ kind: sale, draft });
    console.debug(sira_no);

    await change(id).catch((error: unknown) => {
      // The upload was faster.
      if (!(error instanceof DocumentRefused)) throw error;
    });
    if (sira_no % 5 === 0) void send();
  }
}

const send = () => veri_gonder_tt(O_EVRAK_TIPI.SATIS);

const operations = { open, read, sellForEver, send };
declare global {
  var terminal: typeof operations;
}
globalThis.terminal = operations;
