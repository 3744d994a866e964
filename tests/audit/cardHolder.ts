/*
 * Plays a device whose user keeps customers, addresses and items, sells to them, and exchanges
 * data with the office through the real download and upload. Opening it prepares the shared user
 * and a memory store, and the first download must succeed before anything else can be done. The
 * returned functions act through the app's own stores and flows, while the queries read the tables
 * directly. Each sale carries the marks its user saw, so that it can later be compared with what
 * became of the cards.
 */
import { stock } from '../../src/document/fixture';
import { TICARET_TURU } from '../../src/document/types';
import { generate_evrak_uuid } from '../../src/domain/evrak';
import { glbPelmorUser, layOver } from '../../src/domain/user';
import { checkPayAndStore } from '../../src/flow/complete';
import { closeDocument, openDocument, openEditor } from '../../src/flow/editor';
import { isRefusal } from '../../src/flow/kind';
import { deleteDocument } from '../../src/flow/remove';
import { sale } from '../../src/kinds/sales/sale';
import {
  addressesOf,
  changeAddress,
  deleteAddress,
  insertAddress,
} from '../../src/store/customers/addresses';
import { addCard, cardOf, changeCard } from '../../src/store/customers/cards';
import { db } from '../../src/store/databases';
import { OUTCOME } from '../../src/store/documents/row';
import { openMemoryStore } from '../../src/store/memoryStore';
import { loadCachedData } from '../../src/store/referenceCache';
import { addNumberedCard, addStockCard, changeStockCard } from '../../src/store/stock/cards';
import { table } from '../../src/store/tables';
import { downloadData } from '../../src/sync/download/download';
import { uploadAll } from '../../src/sync/upload/upload';

/*
 * A device whose user looks after customers, addresses and items. Each is marked in a field that nobody
 * changes, so that it is known under whatever code: the customer in his tax office, his address in its fax,
 * the item in its group.
 */

export interface SeenCustomer {
  /**
   * Stays the same when the code changes; customers, addresses and items are found and compared by
   * it.
   */
  mark: string;
  code: string;
  cari_adi: string;
  eposta: string;
}
export interface SeenAddress {
  mark: string;
  adres_no: number;
  adres: string;
}
export interface SeenItem {
  mark: string;
  code: string;
  stok_adi: string;
  /**
   * Null when the item has no price row.
   */
  fiyat: number | null;
}
/** What its user has had before his eyes. */
export interface Sold {
  customer: string;
  address: string;
  item: string;
}

const CARD = { vergi_numarasi: '', eposta: '' };
const ADDRESS = { tel: '', konumx: '0', konumy: '0' };

export async function openHolder(user: Partial<typeof glbPelmorUser>) {
  // The user is one shared object. Fields that are not given keep their former values, and a
  // second holder in the same module graph would write over the first.
  Object.assign(glbPelmorUser, user);
  await openMemoryStore();

  const download = async (veri_tipleri: number[] = []): Promise<boolean> => {
    // The question that a download may ask is answered with yes, as nobody is there to tap.
    // Without types the request carries an empty list.
    const request = { veri_tipleri, storeTime: true, starter: 'periodic' } as const;
    return (await downloadData({ ...request, confirm: async () => true })).complete;
  };
  if (!(await download())) throw new Error('The first download has failed');
  // Needs the downloaded tables, so it comes after the check above.
  await loadCachedData();
  // Comes after the download, which can itself bring rights for the user.
  layOver({ yetki_risklimiti: 0, gonderilen_evraklari_sakla: 0, depo_miktarkontrol_satis: 0 });
  let number = 0;

  // Only customers whose tax office begins with C# belong to the test; others in the table are
  // passed over. The order by mark makes lists from different devices comparable.
  const customers = (): Promise<SeenCustomer[]> =>
    db.rows(
      `SELECT vergi_dairesi AS mark, cari_kodu AS code, cari_adi, eposta FROM CARI_HESAPLAR
       WHERE vergi_dairesi GLOB 'C#*' ORDER BY mark`,
    );
  // IS NOT 1 also keeps rows where is_delete is null; a plain <> would drop them.
  const addresses = (code: string): Promise<SeenAddress[]> =>
    db.rows(
      `SELECT fax AS mark, adres_no, adres FROM CARI_HESAP_ADRESLERI
       WHERE cari_kodu = ? AND is_delete IS NOT 1 ORDER BY mark`,
      [code],
    );
  // Joins the prices of all rows that the item has, so a doubled row shows up in the result:
  // integer prices 5 and 7 would read 5,7. The alias mark can be used in the condition because
  // SQLite allows it.
  const items = (): Promise<SeenItem[]> =>
    db.rows(
      `SELECT stok_ana_grup_kodu AS mark, stok_kodu AS code, stok_adi,
         (SELECT group_concat(fiyat) FROM ${table('STOK_SATIS_FIYAT_LISTELERI')} f WHERE f.stok_kodu = s.stok_kodu) AS fiyat
       FROM ${table('STOKLAR')} s WHERE mark GLOB 'I#*' ORDER BY mark`,
    );

  // Turns what the user sees into a full stock record with one unit, ADET, and fixed values for
  // the rest. An item without a price is written with 0.
  const itemRecord = ({ mark, code, stok_adi, fiyat }: SeenItem) => ({
    ...{ stok_kodu: code, stok_adi, stok_ana_grup_kodu: mark, stok_alt_grup_kodu: '' },
    ...{ doviz_kur_no: '1', fiyat: fiyat ?? 0, perakende_kdv: '2', toptan_kdv: '2', iskd: 0 },
    ...{ birim1_adi: 'ADET', birim2_adi: '', birim3_adi: '', birim4_adi: '' },
    ...{ birim1_katsayi: 1, birim2_katsayi: 0, birim3_katsayi: 0, birim4_katsayi: 0 },
    ...{ iskonto_yapilamaz: '0' },
  });

  return {
    customers,
    addresses,
    items,
    download,

    /** False: the code is taken here. */
    addCustomer: ({ mark, code, cari_adi }: SeenCustomer, address: string, vergi_numarasi = '') =>
      addCard(
        { ...CARD, cari_kodu: code, cari_adi, vergi_dairesi: mark, vergi_numarasi },
        { ...ADDRESS, adres: `AT ${address}`, fax: address },
      ),
    addAddress: (code: string, mark: string) =>
      insertAddress(db, code, { ...ADDRESS, adres: `AT ${mark}`, fax: mark }),
    // The store answers with undefined on success, so true means that the card was added.
    addItem: async (item: SeenItem) => (await addStockCard(itemRecord(item))) === undefined,
    /** Answers with the code that it gets: the next one of a series that other devices have too. */
    async addQuickItem(item: Omit<SeenItem, 'code'>): Promise<string> {
      // The code is taken out of the record, because addNumberedCard has to assign it.
      const { stok_kodu: _, ...record } = itemRecord({ ...item, code: '' });
      const added = await addNumberedCard(record);
      // A string is the answer of a failure; a stored card comes back as an object with its code.
      if (typeof added === 'string') throw new Error(`No quick item: ${added}`);
      return added.stok_kodu;
    },

    async changeCustomer(code: string, changes: Partial<SeenCustomer>): Promise<boolean> {
      // Read anew, so that fields which are not being changed keep what is stored now, not what
      // the caller saw earlier. An unknown code gives false.
      const card = await cardOf(code);
      if (!card) return false;
      // The names of the changed fields go along with the card. cari_adi and eposta are called the
      // same there, so changes can be laid over it as they are.
      const changed = new Set(Object.keys(changes));
      return (await changeCard({ ...card, ...changes }, changed)) === undefined;
    },
    async changeAddress(code: string, mark: string, adres: string): Promise<void> {
      // Looked for by its mark and not by its number. If the address has gone in the meantime,
      // nothing happens.
      const address = (await addressesOf(code)).find(({ fax }) => fax === mark);
      if (address) await changeAddress({ ...address, adres }, new Set(['adres']));
    },
    async deleteAddress(code: string, mark: string): Promise<void> {
      const address = (await addressesOf(code)).find(({ fax }) => fax === mark);
      if (address) await deleteAddress(address);
    },
    changeItem: async (item: SeenItem, changes: Partial<SeenItem>): Promise<boolean> =>
      (await changeStockCard(
        itemRecord({ ...item, ...changes }),
        new Set(Object.keys(changes)),
      )) === undefined,

    /** `meanwhile` comes while the sale stands in its editor. */
    async sell(
      { customer, address, item }: { customer: SeenCustomer; address: SeenAddress; item: SeenItem },
      meanwhile?: () => Promise<unknown>,
    ): Promise<void> {
      // Stored as the document's description and read back by waitingSales. It holds marks, so it
      // still tells whom and what the user meant after codes have changed.
      const seen: Sold = { customer: customer.mark, address: address.mark, item: item.mark };
      const day = '2026-01-05 00:00:00';
      // Code, name and address number come from what the caller saw earlier, not from the tables
      // as they are now. The running number keeps sales of this device apart, and it grows even
      // when the sale fails.
      const draft = sale.open(
        {
          ...{ modul_tip: 0, seri_no: glbPelmorUser.kullanici_adi, sira_no: ++number },
          ...{ ticaret_turu: TICARET_TURU.TOPTAN, evrak_turu: 0, normal_iade: 0, depoid: '4' },
          ...{
            doviz_id: 1,
            doviz_sembol: 'TL',
            doviz_kuru: 1,
            evrak_tarihi: day,
            belge_tarihi: day,
          },
          ...{ uuid: generate_evrak_uuid(), aciklama: JSON.stringify(seen) },
          ...{
            cari_kodu: customer.code,
            cari_adi: customer.cari_adi,
            cari_adres_no: address.adres_no,
          },
          cari_adres: address.adres,
        },
        {},
      );
      await openEditor({ kind: sale, draft });
      await draft.satirEkle(stock({ stok_kodu: item.code, stok_adi: item.stok_adi }), 1);
      // The draft already holds its customer and its line here, so a download or a changed card
      // now meets a sale that is half done.
      await meanwhile?.();
      // openDocument is read only now, as the import shows its current value. If meanwhile closed
      // the document, nothing is saved and the check below decides.
      const saved = openDocument && (await checkPayAndStore(openDocument));
      // Closed before the result is judged, so that a failed sale leaves no open document to the
      // next one.
      closeDocument();
      // Looks for the mark, so a customer who merely got another code is not taken for gone.
      const isGone = (await customers()).every(({ mark }) => mark !== customer.mark);
      // A sale that was not saved or was refused is accepted only if its customer has disappeared;
      // in any other case the test stops here.
      if ((!saved || isRefusal(saved)) && !isGone) throw new Error(`No sale: ${saved?.refused}`);
    },

    send: () => uploadAll(),

    /** The documents that the office has not accepted, with what their user had before his eyes. */
    async waitingSales(): Promise<(Sold & { id: number; isRefused: boolean })[]> {
      // Leaves out documents with transfer state 2. The description must be the JSON that sell
      // writes, since any other text would fail in the parsing below.
      const rows = await db.rows<{ id: number; reddedildi: number | null; aciklama: string }>(
        `SELECT id, reddedildi, evrakDetay ->> 'aciklama' AS aciklama FROM doc2 WHERE evrakAktarimDurum <> 2`,
      );
      return rows.map(({ id, reddedildi, aciklama }) => ({
        ...JSON.parse(aciklama),
        id,
        isRefused: reddedildi === OUTCOME.REFUSED,
      }));
    },
    discard: (id: number) => deleteDocument(sale, id),

    /** What else waits, as its queues hold it. */
    async waitingChanges(): Promise<unknown[]> {
      // An empty queue is stored as the text [] and is left out, so no rows here means that these
      // queues hold nothing.
      const rows = await db.rows<{ _id: string; _value: string }>(
        `SELECT _id, _value FROM doc WHERE _id IN ('yeni_cari_karti', 'guncelleme_cari_karti',
           'guncelleme_cari_adres', 'silme_cari_adres', 'yeni_stok_karti', 'guncelleme_stok_karti')
         AND _value <> '[]'`,
      );
      // Addresses with a negative id count as waiting as well, next to the queues. The result is
      // empty only when neither source has anything left.
      const unsent = await db.rows('SELECT * FROM CARI_HESAP_ADRESLERI WHERE id < 0');
      return [...rows, ...unsent];
    },
    // Undefined when no customer has this code, which differs from a balance of 0.
    balanceOf: async (code: string) =>
      (await db.row('SELECT bakiye FROM CARI_HESAPLAR WHERE cari_kodu = ?', [code]))?.bakiye,
    // Asks for depot 4, the one that sell writes into its documents. An item without a row there
    // counts as 0.
    stockOf: async (code: string) =>
      (
        await db.row(`SELECT miktar FROM stok_miktar WHERE stokkodu = ? AND depo_kodu = '4'`, [
          code,
        ])
      )?.miktar ?? 0,
  };
}
export type Holder = Awaited<ReturnType<typeof openHolder>>;
