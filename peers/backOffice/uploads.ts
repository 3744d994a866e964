/*
 * Decides what becomes of an upload and books it. `answer` looks the step number up among the
 * document kinds and then among the master data records, and hands over each entry in turn. A
 * document goes through `take`, which recognises repeats, asks for an objection, books stock and
 * balance and moves the user's number series on. Received documents and used numbers are kept in
 * memory for as long as the closure lives, while stock, balances and cards go to the books that
 * were passed in.
 */
import { isRecord } from '../../src/base/payload';
import { O_EVRAK_TIPI } from '../../src/domain/enums';
import type { Books } from './books';
import { ANA_DEPO } from './data/company';
import { round } from './data/numbers';
import type { BackOfficeUser } from './data/users';
import type { Row } from './data/wholesaler';

export type Json = Record<string, unknown>;

const text = (value: unknown) =>
  value === undefined || value === null ? '' : String(value).trim();
/**
 * Missing or blank gives NaN rather than 0, so that a forgotten quantity can be told from a real
 * zero. Callers that want a default write `|| 0` or `|| 1`.
 */
const number = (value: unknown) => (text(value) === '' ? Number.NaN : Number(value));
/**
 * Entries that aren't records are dropped, and anything but an array counts as empty.
 */
const list = (value: unknown) => (Array.isArray(value) ? value.filter(isRecord) : []);

/** A document that the back office has booked. */
export interface Received {
  uuid: string;
  tip: string;
  kullanici_adi: string;
  /** How often it was sent. It is booked once. */
  arrivals: number;
  /** Sent again with other contents: something the terminal must never do. */
  altered: boolean;
  /** Another document of its kind already had its series and number. */
  sameNumber: boolean;
  evrak: Json;
}

/**
 * Describes a kind of document by what must be checked and which way it moves things. `objection`
 * and `book` read these flags, so a new kind needs only a row in `KINDS`, as long as the flags can
 * express it.
 */
interface Kind {
  tip: O_EVRAK_TIPI;
  /** Needs a known customer or supplier. */
  cari?: true;
  /** What a normal document does to the stock of its warehouse. */
  stok?: 1 | -1;
  /** What an invoice or a payment does to the customer's balance. */
  bakiye?: 1 | -1;
  /** Returns do the opposite. */
  iade?: true;
  sevk?: true;
  odeme?: true;
  /** May come without quantities. */
  bos?: true;
}

const T = O_EVRAK_TIPI;
/**
 * The key is the step number of the upload. Kinds without `stok`, `sevk` or `bakiye`, such as
 * orders and counts, are checked and filed but change neither stock nor balance.
 */
const KINDS: Readonly<Record<number, Kind>> = {
  8: { tip: T.SUBE_SIPARIS },
  10: { tip: T.PLANSIZ_MALKABUL, cari: true, stok: 1, bakiye: -1, iade: true },
  11: { tip: T.PLANLI_MALKABUL, cari: true, stok: 1, bakiye: -1 },
  12: { tip: T.PLANLI_SATIS, cari: true, stok: -1, bakiye: 1 },
  13: { tip: T.SATINALMA_SIPARIS, cari: true },
  15: { tip: T.DEPO_SEVK, sevk: true },
  16: { tip: T.PLANLI_DEPO_SEVK, sevk: true },
  17: { tip: T.SATIS, cari: true, stok: -1, bakiye: 1, iade: true },
  18: { tip: T.FIRMA_SIPARIS, cari: true },
  19: { tip: T.TAHSILAT, cari: true, odeme: true, bakiye: -1 },
  20: { tip: T.TEDIYE, cari: true, odeme: true, bakiye: 1 },
  21: { tip: T.DEPO_SAYIM },
  22: { tip: T.TAHSILATLI_SATIS, cari: true, stok: -1, bakiye: 1, iade: true },
  24: { tip: T.TEKLIF, cari: true },
  25: { tip: T.PAZARYERI_SATIS },
  26: { tip: T.SARF_EVRAK },
  27: { tip: T.SUBE_SIPARIS_TESLIM_ONAY, bos: true },
  28: { tip: T.PAZARYERI_IADE },
};

const LABELS = 200;

/** What the back office does with what terminals send. Refused documents or records come back. */
export function createUploads(books: Books) {
  const received = new Map<string, Received>();
  const numbers = new Set<string>();

  /** Why an accountant would not book it; nothing when all is well. */
  function objection(kind: Kind, evrak: Json): string | undefined {
    if (kind.cari && !books.find('CARI_HESAPLAR', text(evrak.cari_kodu))) return 'unknown customer';
    // Payments have no item lines, so they leave here before the checks on lines would refuse
    // them.
    if (kind.odeme) {
      const payments = list(evrak.islem_listesi);
      if (payments.length === 0) return 'no payment';
      return payments.every((payment) => number(payment.meblag) > 0) ? undefined : 'amount missing';
    }
    const lines = list(evrak.stok_listesi);
    if (lines.length === 0) return 'no lines';
    if (lines.some((line) => !books.find('STOKLAR', text(line.stok_kodu)))) return 'unknown item';
    if (lines.some((line) => Number.isNaN(number(line.miktar)))) return 'quantity missing';
    // Single lines of zero are fine as long as one line has a quantity.
    if (!kind.bos && lines.every((line) => number(line.miktar) === 0)) return 'no quantity';
    // A transfer names two warehouses and a stock document one; for the others this is undefined
    // and the check is skipped.
    const warehouses = kind.sevk
      ? [evrak.depoid_kaynak, evrak.depoid_hedef]
      : kind.stok && [evrak.depoid];
    if (warehouses && !warehouses.every((depo) => books.find('DEPOLAR', text(depo)))) {
      return 'unknown warehouse';
    }
    return kind.sevk && text(evrak.depoid_kaynak) === text(evrak.depoid_hedef)
      ? 'source is target'
      : undefined;
  }

  // A missing row counts as 0 and is created by the first movement. Nothing stops the stock from
  // falling below zero.
  function moveStock(stokkodu: string, depo: unknown, change: number) {
    const depo_kodu = text(depo);
    const miktar = Number(books.find('stok_miktar', stokkodu, depo_kodu)?.miktar ?? 0);
    books.put('stok_miktar', { stokkodu, depo_kodu, miktar: round(miktar + change, 4) });
  }

  function moveBalance(cari_kodu: string, change: number) {
    const bakiye = Number(books.find('CARI_HESAPLAR', cari_kodu)?.bakiye ?? 0);
    books.put('CARI_HESAPLAR', { cari_kodu, bakiye: round(bakiye + change) });
  }

  // Takes anything, because a sale without a collection has no `tahsilat`: the sum is then 0.
  const paid = (evrak: unknown) =>
    list(isRecord(evrak) ? evrak.islem_listesi : [])
      .filter((payment) => number(payment.cinsi) !== -2) // on account: not paid
      .reduce((sum, payment) => sum + number(payment.meblag), 0);

  function totalOf(evrak: Json): number {
    // Only in this trade is VAT added on top of the line price; otherwise the line price is used
    // as it stands.
    const wholesale = number(evrak.ticaret_turu) === 0;
    return list(evrak.stok_listesi).reduce((sum, line) => {
      const vat = number(line.vergi_tutar) || 0;
      // The withheld share is a percentage of the VAT. A wholesale line of 100 with VAT of 20 and
      // a rate of 50 comes to 100 + 20 - 10 = 110.
      const withheld = (vat * (number(line.tevkifat_oran) || 0)) / 100;
      return sum + (number(line.satir_fiyati) || 0) + (wholesale ? vat : 0) - withheld;
    }, 0);
  }

  // `evrak` holds the lines and the header, `whole` the collection that may have come beside them;
  // for a plain document both are the same object.
  function book(kind: Kind, evrak: Json, whole: Json) {
    const sign = kind.iade && number(evrak.normal_iade) !== 0 ? -1 : 1;
    for (const line of list(evrak.stok_listesi)) {
      // Stock is counted in the base unit: 3 pieces of a unit with factor 12 move 36. A missing or
      // zero factor counts as 1.
      const amount = number(line.miktar) * (number(line.birim_katsayi) || 1);
      const code = text(line.stok_kodu);
      if (kind.stok) moveStock(code, evrak.depoid, sign * kind.stok * amount);
      if (kind.sevk) {
        moveStock(code, evrak.depoid_kaynak, -amount);
        moveStock(code, evrak.depoid_hedef, amount);
      }
    }
    if (!kind.bakiye) return;
    const cari_kodu = text(evrak.cari_kodu);
    if (kind.odeme) moveBalance(cari_kodu, kind.bakiye * paid(evrak));
    else if (number(evrak.evrak_turu) === 0) {
      // A sale invoice of 110 with 60 collected adds 50 to the balance, and its return takes 50
      // off. Documents of another `evrak_turu` move stock alone.
      moveBalance(cari_kodu, sign * (kind.bakiye * totalOf(evrak) - paid(whole.tahsilat)));
    }
  }

  /** The next terminal that signs in goes on after the last number. */
  function advanceSeries(user: BackOfficeUser, evrak: Json) {
    // A copy typed as plain JSON, so that columns can be read by a computed name; the new numbers
    // are written to `user` itself.
    const record: Json = { ...user };
    const seri = text(evrak.seri_no);
    for (const key of Object.keys(record)) {
      // A series sits under a key such as `seri_x` and its last number under `seri_x1`. The
      // counters themselves and empty series are passed over.
      if (!key.startsWith('seri_') || key.endsWith('1') || !text(record[key])) continue;
      // For document numbers the series is a prefix: with "ABC", "ABC0000012" yields 12. Other
      // series must equal `seri_no`, and then `sira_no` counts.
      const used = key.endsWith('_belgeno')
        ? text(evrak.belge_no).startsWith(text(record[key])) &&
          number(text(evrak.belge_no).slice(text(record[key]).length))
        : seri === record[key] && number(evrak.sira_no);
      // Counters only rise, so a document that arrives late with a lower number doesn't make later
      // ones be given out again.
      if (used && used > number(record[`${key}1`])) Object.assign(user, { [`${key}1`]: used });
    }
  }

  /** True: the terminal may forget it. */
  function take(kind: Kind, user: BackOfficeUser, whole: Json): boolean {
    // These two members are left out of what is stored and compared, so a difference in them alone
    // doesn't mark a document as altered.
    const { pelmor_evrak_id: _, aktarim_durum: __, ...contents } = whole;
    const uuid = text(whole.uuid);
    // Without a uuid a repeat could not be recognised and would be booked twice.
    if (uuid === '') return false;
    // This comes before the checks and the booking: a terminal that missed the reply sends again,
    // and must hear yes without the stock moving a second time.
    const known = received.get(uuid);
    if (known) {
      known.arrivals++;
      // The comparison is with the first arrival, which is kept, and once set the mark stays.
      known.altered ||= JSON.stringify(known.evrak) !== JSON.stringify(contents);
      return true;
    }
    // A sale with collection holds its sale one level down.
    const evrak = isRecord(whole.satis) ? whole.satis : whole;
    // Refused before anything is recorded, so the same uuid can be sent again once corrected.
    if (objection(kind, evrak)) return false;
    // The kind is part of the key: an order and a sale may share a series and number. A number
    // used twice is only marked; the document is booked all the same.
    const inSeries = `${kind.tip}|${text(evrak.seri_no)}|${text(evrak.sira_no)}`;
    const sameNumber = numbers.has(inSeries);
    numbers.add(inSeries);
    book(kind, evrak, whole);
    advanceSeries(user, evrak);
    received.set(uuid, {
      uuid,
      tip: kind.tip,
      kullanici_adi: user.kullanici_adi,
      arrivals: 1,
      altered: false,
      sameNumber,
      evrak: contents,
    });
    return true;
  }

  /** Changes of master data by step. A record that comes twice does no harm. */
  const records: Readonly<Record<number, (record: Json) => boolean>> = {
    0: (record) => putCustomer(record, false),
    1: (record) => putCustomer(record, true),
    2: putAddress,
    3: putAddress,
    4(record) {
      const row = books.find(
        'CARI_HESAP_ADRESLERI',
        text(record.cari_kodu),
        text(record.cari_adres_no),
      );
      if (row) books.remove('CARI_HESAP_ADRESLERI', row);
      return true;
    },
    5: (record) => putItem(record, false),
    6: (record) => putItem(record, true),
    7(record) {
      const bar_kodu = text(record.bar_barkod);
      const stok_kodu = text(record.bar_stok_kodu);
      // A barcode belongs to one item. An unknown one passes, and so does a repeat for the same
      // item, but one that another item holds is refused.
      const owner = books.find('BARKOD_TANIMLARI', bar_kodu)?.stok_kodu ?? stok_kodu;
      if (!bar_kodu || owner !== stok_kodu || !books.find('STOKLAR', stok_kodu)) return false;
      const birim = number(record.bar_birim_pntr) || 1;
      const barkod_tipi = number(record.bar_tipi) || 0;
      books.put('BARKOD_TANIMLARI', { bar_kodu, stok_kodu, barkod_tipi, birim, beden: 0, renk: 0 });
      return true;
    },
    9(record) {
      // The row is removed together with the movement, so a repeated record finds nothing and
      // moves nothing.
      const row = books.find('NAKLIYE_STOKLAR', text(record.id));
      if (row) {
        const amount = Number(row.miktar);
        moveStock(text(row.stok_kodu), row.nakliye_depo_no, -amount);
        moveStock(text(row.stok_kodu), row.giris_depo_no, amount);
        books.remove('NAKLIYE_STOKLAR', row);
      }
      return true;
    },
    // Only checked here; the reading itself is not stored.
    23: (record) => /^\d+$/.test(text(record.km_bilgi)) && text(record.tarih) !== '',
  };

  function putCustomer(record: Json, known: boolean): boolean {
    const cari_kodu = text(record.cari_kodu);
    const row = books.find('CARI_HESAPLAR', cari_kodu);
    // A change needs an existing customer. A new card whose code is already known is treated as a
    // change, which makes a repeat harmless.
    if (!cari_kodu || !text(record.cari_adi) || (known && !row)) return false;
    // Cards from terminals carry no money: what is owed stays.
    const { cari_adi, vergi_dairesi, vergi_numarasi, eposta } = record as Row<'CARI_HESAPLAR'>;
    const change = { cari_kodu, cari_adi, vergi_dairesi, vergi_numarasi, eposta };
    // The terminal's own id is dropped, so it can't reach the books as the row's id.
    const { id: _, ...fresh } = record as Row<'CARI_HESAPLAR'>;
    books.put('CARI_HESAPLAR', row ? change : { ...fresh, doviz_id: 1, is_acikhesap: 1 });
    return true;
  }

  function putAddress(record: Json): boolean {
    const cari_kodu = text(record.cari_kodu);
    if (!books.find('CARI_HESAPLAR', cari_kodu) || !text(record.adres)) return false;
    const { id: _, ...row } = record as Row<'CARI_HESAP_ADRESLERI'>;
    books.put('CARI_HESAP_ADRESLERI', { ...row, cari_kodu, adres_no: number(record.adres_no) });
    return true;
  }

  /** Unit factors come positive and are kept negative. */
  function putItem(record: Json, known: boolean): boolean {
    const stok_kodu = text(record.stok_kodu);
    if (!stok_kodu || !text(record.stok_adi)) return false;
    if (known && !books.find('STOKLAR', stok_kodu)) return false;
    // A factor sent as 12 is kept as -12; a missing one counts as zero.
    const units = [2, 3, 4].map((n) => [
      `birim${n}_katsayi`,
      -(number(record[`birim${n}_katsayi`]) || 0),
    ]);
    // Only columns that match are taken from the record. The price is not among them, as it has a
    // table of its own.
    const columns = Object.entries(record).filter(([column]) =>
      /^(stok_|birim\d_adi|perakende_kdv|toptan_kdv|doviz_kur_no)/.test(column),
    );
    // The fixed members come last so that they win over columns of the same name from the record.
    books.put('STOKLAR', {
      ...Object.fromEntries(columns),
      ...Object.fromEntries(units),
      stok_kodu,
      birim1_katsayi: 1,
      iskonto_yapilamaz: String(number(record.iskonto_yapilamaz) === 1),
      sto_pasif_fl: 'false',
    });
    // A missing or zero price leaves the price list as it is.
    if (number(record.fiyat) > 0) {
      books.put('STOK_SATIS_FIYAT_LISTELERI', {
        stok_kodu,
        sira_no: 1,
        depo_kodu: ANA_DEPO,
        doviz_kur_no: number(record.doviz_kur_no) || 1,
        fiyat: number(record.fiyat),
        kdv_dahil: 'true',
      });
    }
    return true;
  }

  return {
    received: () => [...received.values()],

    /** The reply to an upload; the first `refuse` documents or records are sent back whatever they are. */
    answer(user: BackOfficeUser, step: number, contents: unknown, refuse = 0): Json {
      const kind = KINDS[step];
      // Labels come as a single record, so they are answered before the check that demands an
      // array.
      if (step === LABELS) return { status: isRecord(contents) ? 1 : 99 };
      if (!Array.isArray(contents) || !contents.every(isRecord)) return { status: 99 };
      if (kind) {
        // An entry within `refuse` never reaches `take`, so it leaves no trace and can be booked
        // when it is sent again. The entries are judged one by one: a bad one doesn't hold up the
        // rest.
        const refused = contents.filter((evrak, i) => i < refuse || !take(kind, user, evrak));
        return { status: 1, errorList: refused.map((evrak) => evrak.pelmor_evrak_id) };
      }
      const put = records[step];
      if (!put) return { status: 99 };
      // Records go back whole, whereas documents are named by their `pelmor_evrak_id`.
      return { status: 1, itemList: contents.filter((record, i) => i < refuse || !put(record)) };
    },
  };
}
