import * as v from 'valibot';
import { openTestOffice } from '../../peers/backOffice/testOffice';
import { formatYYYYMMDD } from '../../src/base/dates';
import { BaseDocument } from '../../src/document/document';
import type { Draft } from '../../src/document/draft';
import { stock } from '../../src/document/fixture';
import { DEPOZITO_CINS_ID } from '../../src/document/lines';
import { TICARET_TURU } from '../../src/document/types';
import { SATIR_TIP } from '../../src/domain/enums';
import type { Header } from '../../src/domain/evrak';
import { PaymentEntry } from '../../src/domain/payments';
import { storedKinds } from '../../src/domain/storedKinds';
import { layOver } from '../../src/domain/user';
import { reopen } from '../../src/flow/edit';
import { complete } from '../../src/flow/fixture';
import { deleteDocument } from '../../src/flow/remove';
import { db } from '../../src/store/databases';
import { openMemoryStore } from '../../src/store/memoryStore';
import { loadCachedData } from '../../src/store/referenceCache';
import { downloadData } from '../../src/sync/download/download';
import { veri_gonder_tt } from '../../src/sync/upload/documentUpload';
import type { Deed, Line, Payment } from './deeds';
import { KINDS } from './kinds';
import { CONTAINER_PRICE } from './money';

/* The terminal without its screens, and the back office that it talks to. */

const VAT_IDS = { 1: 2, 10: 3, 20: 4 };
const CONTAINER = 'DEP1';

export async function openAudited() {
  const { office, wholesaler, signIn } = await openTestOffice();
  signIn();
  await openMemoryStore();
  await downloadData({ veri_tipleri: [], storeTime: true, starter: 'periodic' });
  await loadCachedData();
  layOver({
    yetki_risklimiti: 0,
    depozito_bakiye_kontrol: 0,
    yetki_tsat_tahsilat_serbest: 1,
    // What the server has accepted is deleted.
    gonderilen_evraklari_sakla: 0,
    tevkifat_bilgileri: JSON.stringify([20, 50].map((id) => ({ id, kod: id, tevkifat_oran: id }))),
  });
  const items = wholesaler
    .rows('STOKLAR')
    .filter(({ stok_cins_id }) => stok_cins_id !== DEPOZITO_CINS_ID)
    .map(({ stok_kodu }) => String(stok_kodu));
  const container = wholesaler.rows('BARKOD_TANIMLARI').find((it) => it.stok_kodu === CONTAINER);
  await db.run('DELETE FROM STOK_DEPOZITO');
  await db.run(
    'INSERT INTO STOK_DEPOZITO (id, ana_stok_kodu, depozito_barkod, ana_depozito) VALUES (1, ?, ?, 1)',
    [items[2] ?? '', Number(container?.bar_kodu)],
  );
  await db.run(
    `UPDATE STOK_SATIS_FIYAT_LISTELERI SET fiyat = ?, kdv_dahil = 'false' WHERE stok_kodu = ?`,
    [CONTAINER_PRICE, CONTAINER],
  );

  const prepared = ({ item, price, currency, today, rates, comesBack }: Line) =>
    stock({
      stok_kodu: items[item.no] ?? '',
      stok_adi: `Item ${item.no}`,
      tmp_girilen_fiyat: price,
      tmp_barkod: `A${item.no}`,
      vergi_pntr: VAT_IDS[item.vat],
      tevkifat: item.withheld,
      doviz_cinsi: currency.id,
      doviz_sembol: currency.symbol,
      doviz_kuru: today,
      tmp_iskonto1: rates[0] ?? 0,
      tmp_iskonto2: rates[1] ?? 0,
      satir_tip: comesBack ? SATIR_TIP.IADE : SATIR_TIP.NORMAL,
    });

  /** Brings a document to what is told of it, as its user would. */
  async function write(draft: Draft, { lines, discount, payments }: Deed): Promise<void> {
    if (draft instanceof BaseDocument) {
      const codes = lines.map(({ item }) => items[item.no]);
      const own = draft.stok_listesi.filter((line) => line.stok_kodu !== CONTAINER);
      for (const line of own) if (!codes.includes(line.stok_kodu)) draft.satirSil(line);
      for (const wanted of lines) {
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
      if (draft.dip_toplam.iskonto_oran !== discount) draft.araToplamIskontoUygula(discount);
    }
    const evrak: Header & { islem_listesi?: PaymentEntry[] } = draft.evrak;
    evrak.islem_listesi?.splice(0, Number.POSITIVE_INFINITY, ...payments.map(entryOf));
  }

  const entryOf = ({ means, box, amount, currency }: Payment) =>
    v.parse(PaymentEntry, {
      cinsi: means,
      kasa: box,
      meblag: String(amount),
      kur_carpani: currency.rate,
    });

  return {
    wholesaler,

    async openAccount(cari_kodu: string): Promise<void> {
      office.change({ change: 'newCustomer', cari_kodu, cari_adi: cari_kodu });
      await db.run(
        'INSERT INTO CARI_HESAPLAR (cari_kodu, cari_adi, bakiye, risklimiti) VALUES (?, ?, 0, 0)',
        [cari_kodu, cari_kodu],
      );
    },

    /** Answers with the id of its row. */
    async make(cari_kodu: string, deed: Deed): Promise<number> {
      const { kind } = KINDS[deed.kind];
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
        doviz_id: currency.id,
        doviz_sembol: currency.symbol,
        doviz_kuru: currency.rate,
        depoid: '4',
        evrak_tarihi: today,
        belge_tarihi: today,
      };
      const draft = kind.open(header, {});
      await write(draft, deed);
      return complete({ kind, draft });
    },

    async edit(deed: Deed): Promise<void> {
      const document = await reopen(KINDS[deed.kind].kind, deed.id ?? 0);
      await write(document.draft, deed);
      await complete(document);
    },

    async remove({ kind, id = 0 }: Deed): Promise<void> {
      const refusal = await deleteDocument(KINDS[kind].kind, id);
      if (refusal) throw new Error(refusal.refused);
    },

    async sendAll(): Promise<void> {
      for (const tip of storedKinds.keys()) await veri_gonder_tt(tip);
    },
  };
}
