/*
 * Drives the terminal's own flows against a test back office, with a `Deed` as the script for each
 * document. `openAudited` has to run first: it signs in, fills the store and settles which goods
 * an item number means. An account is then opened before documents are made for it. `make` and
 * `edit` both bring a draft to its deed through `write` and store it through `completed`. The id
 * that `make` answers with has to be kept in the deed, since `edit`, `remove` and `sendAll` find
 * the row by it.
 */
import * as v from 'valibot';
import { idFor } from '../../peers/backOffice/guids';
import { openTestOffice, type System } from '../../peers/backOffice/testOffice';
import { formatYYYYMMDD } from '../../src/base/dates';
import { setlocalstorage } from '../../src/base/storage';
import { BaseDocument } from '../../src/document/document';
import type { Draft } from '../../src/document/draft';
import { stock } from '../../src/document/fixture';
import { DEPOZITO_CINS_ID } from '../../src/document/lines';
import { TICARET_TURU } from '../../src/document/types';
import { SATIR_TIP } from '../../src/domain/enums';
import type { Header } from '../../src/domain/evrak';
import { PaymentEntry } from '../../src/domain/payments';
import { storedKinds } from '../../src/domain/storedKinds';
import { ASKIDA_FATURA } from '../../src/domain/suspendedInvoice';
import { glbPelmorUser, layOver } from '../../src/domain/user';
import { checkPayAndStore } from '../../src/flow/complete';
import { reopen } from '../../src/flow/edit';
import { resumeDraft } from '../../src/flow/interrupted';
import { type BaseKind, isRefusal, type Kind, type OpenDocument } from '../../src/flow/kind';
import { deleteDocument } from '../../src/flow/remove';
import { db } from '../../src/store/databases';
import { leaveEditor } from '../../src/store/documents/documents';
import { openMemoryStore } from '../../src/store/memoryStore';
import { loadCachedData } from '../../src/store/referenceCache';
import { table } from '../../src/store/tables';
import { downloadData } from '../../src/sync/download/download';
import { veri_gonder_tt } from '../../src/sync/upload/documentUpload';
import type { Currency, Deed, Line, Payment } from './deeds';
import { KINDS } from './kinds';
import { CONTAINER_PRICE } from './money';
import { withHalfBad } from './trouble';
import type { Walker } from './walk';

/* The terminal without its screens, and the back office that it talks to. */

const VAT_IDS = { 1: 2, 10: 3, 20: 4 };
const CONTAINER = 'DEP1';
/** A container that goes out by itself. */
const OTHER_CONTAINER = 'DEP2';

/**
 * The id depends on the user held in `glbPelmorUser` at the moment of the call.
 */
const idOf = ({ id }: Currency) => idFor(glbPelmorUser, 'DOVIZ', id);

export async function openAudited(system: System) {
  const { office, wholesaler, signIn } = await openTestOffice();
  signIn(system);
  await openMemoryStore();
  await downloadData({ veri_tipleri: [], storeTime: true, starter: 'periodic' });
  await loadCachedData();
  // Id, code and percentage of a withholding are one and the same number here, so `prepared` can
  // hand over an item's 50 percent as it stands.
  layOver({
    yetki_risklimiti: 1,
    depozito_bakiye_kontrol: 0,
    yetki_tsat_tahsilat_serbest: 1,
    // What the server has accepted is deleted.
    gonderilen_evraklari_sakla: 0,
    tevkifat_bilgileri: JSON.stringify([20, 50].map((id) => ({ id, kod: id, tevkifat_oran: id }))),
  });
  // The position in this list is the item's number in a deed, so its order must not change once
  // documents exist. Containers are left out, and place 5 is then given to one on purpose.
  const items = wholesaler
    .rows('STOKLAR')
    .filter(({ stok_cins_id }) => stok_cins_id !== DEPOZITO_CINS_ID)
    .map(({ stok_kodu }) => String(stok_kodu));
  items[5] = OTHER_CONTAINER;
  const container = wholesaler.rows('BARKOD_TANIMLARI').find((it) => it.stok_kodu === CONTAINER);
  // With the table emptied first, item 2 is the only one that goes out in a container.
  await db.run('DELETE FROM STOK_DEPOZITO');
  await db.run(
    'INSERT INTO STOK_DEPOZITO (id, ana_stok_kodu, depozito_barkod, ana_depozito) VALUES (1, ?, ?, 1)',
    [items[2] ?? '', Number(container?.bar_kodu)],
  );
  // `partsOf` counts a container at this price and without VAT. The terminal's price lists must
  // say the same, or the two counts drift apart.
  await db.run(
    `UPDATE ${table('STOK_SATIS_FIYAT_LISTELERI')} SET fiyat = ?, kdv_dahil = 'false' WHERE stok_kodu = ?`,
    [CONTAINER_PRICE, CONTAINER],
  );

  // The line carries no quantity: `write` passes it separately, negative for what comes back.
  // Goods and containers have different row types for a return, so both facts decide `satir_tip`.
  const prepared = ({ item, price, currency, today, rates, comesBack }: Line) =>
    stock({
      stok_kodu: items[item.no] ?? '',
      stok_adi: `Item ${item.no}`,
      tmp_girilen_fiyat: price,
      tmp_barkod: `A${item.no}`,
      vergi_pntr: VAT_IDS[item.vat],
      tevkifat: item.withheld,
      doviz_cinsi: idOf(currency),
      doviz_sembol: currency.symbol,
      doviz_kuru: today,
      tmp_iskonto1: rates[0] ?? 0,
      tmp_iskonto2: rates[1] ?? 0,
      ...(item.isContainer
        ? {
            stok_cins_id: DEPOZITO_CINS_ID,
            satir_tip: comesBack ? SATIR_TIP.DEPOZITO_IADE : SATIR_TIP.DEPOZITO,
          }
        : { satir_tip: comesBack ? SATIR_TIP.IADE : SATIR_TIP.NORMAL }),
    });

  /** Brings a document to what is told of it, as its user would. */
  async function write(draft: Draft, deed: Deed): Promise<void> {
    const { lines, payments } = deed;
    if (draft instanceof BaseDocument) {
      // Some begin with it, some end with it.
      const discount = () => {
        // An unchanged discount is not applied again, so the second call does nothing for a
        // document that already has it.
        if (draft.dip_toplam.iskonto_oran !== deed.discount)
          draft.araToplamIskontoUygula(deed.discount);
      };
      // Even numbers get the discount before their lines change, odd ones only afterwards. Both
      // orders must lead to the same sums.
      if (deed.no % 2 === 0) discount();
      const codes = lines.map(({ item }) => items[item.no]);
      // Container lines are kept out of this list, so the loop below neither deletes them nor sets
      // their quantity. The filter also makes a new array, so deleting lines from the draft cannot
      // make the loop skip one.
      const own = draft.stok_listesi.filter((line) => line.stok_kodu !== CONTAINER);
      for (const line of own) if (!codes.includes(line.stok_kodu)) draft.satirSil(line);
      for (const wanted of lines) {
        // A line that is already there keeps its price and discounts; only its quantity is brought
        // up to the deed.
        const there = own.find((line) => line.stok_kodu === items[wanted.item.no]);
        if (!there) {
          await draft.satirEkle(
            prepared(wanted),
            wanted.comesBack ? -wanted.pieces : wanted.pieces,
          );
        } else if (Math.abs(there.miktar) !== wanted.pieces) {
          await draft.satirMiktarDegistir(there, wanted.pieces);
        }
      }
      discount();
    }
    const evrak: Header & { islem_listesi?: PaymentEntry[] } = draft.evrak;
    // The list is replaced in place, so writing the same deed twice does not double its payments.
    // Drafts without such a list are passed over.
    evrak.islem_listesi?.splice(0, Number.POSITIVE_INFINITY, ...payments.map(entryOf));
  }

  // The schema checks the entry, and `parse` throws if a field does not fit.
  const entryOf = ({ means, box, amount, currency }: Payment) =>
    v.parse(PaymentEntry, {
      cinsi: means,
      kasa: box,
      meblag: String(amount),
      kur_carpani: currency.rate,
    });

  /** An edit that the end of the page has cut off, with more pieces and another discount on the way. */
  async function interrupted(kind: BaseKind, deed: Deed) {
    const id = deed.id ?? 0;
    const { draft } = await reopen(kind, id);
    // Three pieces become four here and the discount becomes 10. Nothing is stored: `edit` writes
    // the real deed over the resumed draft, which has to bring it back to three. Without lines
    // there is nothing to discount, so it stays 0.
    const lines = deed.lines.map((line) => ({ ...line, pieces: line.pieces + 1 }));
    await write(draft, { ...deed, lines, discount: lines.length > 0 ? 10 : 0 });
    leaveEditor(id);
    return resumeDraft(kind, {
      tip: kind.stored.tip,
      id,
      backup: 0,
      evrak: structuredClone(draft.evrak),
    });
  }

  // A refusal becomes undefined, which `make` passes on and `edit` turns into false.
  const completed = async (document: OpenDocument): Promise<number | undefined> => {
    const saved = await checkPayAndStore(document);
    return isRefusal(saved) ? undefined : saved.id;
  };

  return {
    wholesaler,

    async openAccount(cari_kodu: string, limit: number): Promise<void> {
      setlocalstorage(ASKIDA_FATURA, '');
      // Name and code are the same, because `moneyOf` looks the account up in reports and cash
      // statements by its name.
      office.change({ change: 'newCustomer', cari_kodu, cari_adi: cari_kodu });
      await db.run(
        'INSERT INTO CARI_HESAPLAR (cari_kodu, cari_adi, bakiye, risklimiti) VALUES (?, ?, 0, ?)',
        [cari_kodu, cari_kodu, limit],
      );
    },

    /** Answers with the id of its row, unless it is refused. */
    async make(cari_kodu: string, deed: Deed): Promise<number | undefined> {
      const kind: BaseKind & Partial<Pick<Kind, 'start'>> = KINDS[deed.kind].kind;
      // A kind that may not be started is refused before any draft is opened.
      if (kind.start?.fault?.()) return undefined;
      const { currency, trade } = deed;
      const today = `${formatYYYYMMDD(new Date())} 00:00:00`;
      const ticaret_turu = {
        wholesale: 'TOPTAN',
        retail: 'PERAKENDE',
        taxFree: 'TAXFREE',
      } as const;
      const header = {
        modul_tip: 0,
        seri_no: 'A',
        sira_no: deed.no,
        cari_kodu,
        cari_adi: cari_kodu,
        ticaret_turu: TICARET_TURU[ticaret_turu[trade]],
        evrak_turu: deed.isDispatchNote ? 1 : 0,
        normal_iade: deed.isReturn ? 1 : 0,
        doviz_id: idOf(currency),
        doviz_sembol: currency.symbol,
        doviz_kuru: currency.rate,
        depoid: '4',
        evrak_tarihi: today,
        belge_tarihi: today,
      };
      const draft = kind.open(header, {});
      await write(draft, deed);
      const { moved } = deed;
      // A deed with `moved` stands for a document whose movement was counted differently when it
      // was stored. It is stored in the usual way first and its figures are changed afterwards.
      if (moved === undefined) return completed({ kind, draft });

      layOver({ yetki_risklimiti: 0 });
      const id = await completed({ kind, draft });
      // Back to the value that `openAudited` has set, so that later documents meet the limit
      // again.
      layOver({ yetki_risklimiti: 1 });
      // The balance is corrected by the difference: if 4000 was stored and `moved` is 100, it
      // changes by 100 - 4000. This must come before the next update, which overwrites the
      // movement that the subquery reads.
      await db.run(
        `UPDATE CARI_HESAPLAR SET bakiye = ROUND(bakiye + ? - (SELECT cariHareket FROM doc2 WHERE id = ?), 8)
         WHERE cari_kodu = ?`,
        [moved, id ?? 0, cari_kodu],
      );
      await db.run('UPDATE doc2 SET cariHareket = ? WHERE id = ?', [moved, id ?? 0]);
      return id;
    },

    /** False: it is refused. */
    async edit(deed: Deed): Promise<boolean> {
      const { kind } = KINDS[deed.kind];
      if (kind.editor.fault?.()) return false;
      // Even numbers take the way through an interrupted edit, odd ones are simply reopened. Both
      // must end in the same document.
      const isCutOff = deed.no % 2 === 0;
      const document = await (isCutOff ? interrupted(kind, deed) : reopen(kind, deed.id ?? 0));
      await write(document.draft, deed);
      const isDone = (await completed(document)) !== undefined;
      // The editor is left after a refusal too, so the document does not stay open.
      leaveEditor(deed.id ?? 0);
      return isDone;
    },

    /** False: it is refused. */
    remove: async ({ kind, id = 0 }: Deed): Promise<boolean> =>
      (await deleteDocument(KINDS[kind].kind, id)) === undefined,

    /** Sends all, half of which upsets the office. Answers with what has become of these. */
    async sendAll(walker: Walker, deeds: readonly Deed[]): Promise<Deed[]> {
      // Read before sending, because accepted documents are deleted from `doc2` and their ids
      // could no longer be matched to a UUID.
      const rows = await db.rows<{ id: number; uuid: string }>(
        'SELECT id, evrakUUID AS uuid FROM doc2',
      );
      const uuidOf = (deed: Deed) => rows.find(({ id }) => id === deed.id)?.uuid ?? '';
      const waiting = deeds.filter(({ id }) => id !== undefined).map(uuidOf);
      const good = await withHalfBad(office, walker, waiting, async () => {
        for (const tip of storedKinds.keys()) await veri_gonder_tt(tip);
      });
      const received = office.received().map(({ uuid }) => uuid);
      // A deed that was accepted, or had no row to begin with, loses its id, which `moneyAfter`
      // takes as booked. The others keep theirs and are marked with whether the office has
      // received them nonetheless. An earlier `inDoubt` is dropped first, so no old answer
      // survives.
      return deeds.map(({ inDoubt: _, ...deed }) => {
        const uuid = uuidOf(deed);
        return uuid === '' || good.includes(uuid)
          ? { ...deed, id: undefined }
          : { ...deed, inDoubt: { isBooked: received.includes(uuid) } };
      });
    },
  };
}
