/*
 * Adds two users with narrow rights and provides the steps that move goods between warehouses or
 * use them up, along with counts and odometer readings. Documents pass an objection first and then
 * move stock in the books; records are accepted or turned down by a boolean. The readings live
 * only in this closure, where the page section finds them.
 */
import { DEPO_SEVK_ISLEM_TIPI, O_EVRAK_TIPI } from '../../../src/domain/enums';
import { table } from '../../demo/pieces';
import { checkLines, checkWarehouse, documentStep, moveLines, moveStock } from '../booking';
import { ANA_DEPO, ARAC_DEPO } from '../data/company';
import { NO_RIGHTS } from '../data/users';
import { type Office, recordStep, type Subject } from '../subject';
import { type Json, number, text } from '../values';

const VEHICLE = 4;
/** The `sarf_evrak_tip` of goods that leave. */
const USED_UP = 1;

/** Transfers, vehicles, goods in transit, counts and consumption. */
export function warehouses({ wholesaler, books, journal }: Office) {
  wholesaler.addUser('Works in the main warehouse and may do little: the menu is short', {
    ...NO_RIGHTS,
    kullanici_adi: 'depo',
    tam_adi: 'Gülşen Işık',
    plasiyer_kodu: 'P02',
    varsayilan_kaynak_depo_kodu: ANA_DEPO,
    yetki_stok: 1,
    yetki_fiyat_gor: 1,
    yetki_depo_sayim: 1,
    yetki_plansiz_deposevk: 1,
    yetki_etiket: 1,
  });
  wholesaler.addUser('May load and unload the vehicle once a day', {
    kullanici_adi: 'sofor',
    tam_adi: 'Şükrü Balcı',
    varsayilan_kaynak_depo_kodu: ANA_DEPO,
    varsayilan_hedef_depo_kodu: ARAC_DEPO,
    yetki_limitli_aracyb: 1,
  });

  function checkWay({ depoid_kaynak: source, depoid_hedef: target, islem_tipi }: Json) {
    // False for a warehouse that the books don't know, which is why `checkWay` makes sure of both
    // warehouses before it asks.
    const isVehicle = (depo: unknown) => books.find('DEPOLAR', text(depo))?.tipi === VEHICLE;
    const unknown = checkWarehouse(books, source) ?? checkWarehouse(books, target);
    if (unknown) return unknown;
    if (text(source) === text(target)) return 'source is target';
    // Loading must go from a warehouse to a vehicle and unloading the other way. Other kinds of
    // transfer may join any two different warehouses.
    switch (number(islem_tipi)) {
      case DEPO_SEVK_ISLEM_TIPI.ARAC_YUKLEME:
        return !isVehicle(source) && isVehicle(target)
          ? undefined
          : 'not from warehouse to vehicle';
      case DEPO_SEVK_ISLEM_TIPI.ARAC_BOSALTMA:
        return isVehicle(source) && !isVehicle(target)
          ? undefined
          : 'not from vehicle to warehouse';
      default:
        return undefined;
    }
  }

  const transfer = documentStep(journal, {
    tip: O_EVRAK_TIPI.DEPO_SEVK,
    objection: (evrak) => checkLines(books, evrak) ?? checkWay(evrak),
    book(evrak) {
      // Both calls take the same lines, so what leaves the source arrives at the target and the
      // total stays the same.
      moveLines(books, evrak, evrak.depoid_kaynak, -1);
      moveLines(books, evrak, evrak.depoid_hedef, 1);
    },
  });

  /** It is filed: what follows from a difference is the accountant's decision. */
  const count = documentStep(journal, {
    tip: O_EVRAK_TIPI.DEPO_SAYIM,
    objection: (evrak) => checkLines(books, evrak),
  });

  const consumption = documentStep(journal, {
    tip: O_EVRAK_TIPI.SARF_EVRAK,
    objection: (evrak) => checkLines(books, evrak) ?? checkWarehouse(books, evrak.depoid),
    // Any type other than `USED_UP` brings goods in.
    book: (evrak) =>
      moveLines(books, evrak, evrak.depoid, number(evrak.sarf_evrak_tip) === USED_UP ? -1 : 1),
  });

  /** One for each driver and day. */
  const readings = new Map<string, Json>();

  function takeReading(record: Json): boolean {
    // Digits alone pass: "48210" is taken, while "48210.5", "-3" and an empty text are turned
    // down, as is a reading without a date.
    if (!/^\d+$/.test(text(record.km_bilgi)) || text(record.tarih) === '') return false;
    // A second reading of the same driver and day replaces the first, so sending it again adds no
    // row.
    readings.set(`${text(record.kullanici)}|${text(record.tarih)}`, record);
    return true;
  }

  function endTransit(record: Json): boolean {
    const row = books.find('NAKLIYE_STOKLAR', text(record.id));
    // The row is the proof that the goods are still on their way. Removing it makes a repeated
    // record harmless: nothing is found, nothing moves, and the terminal still hears that all is
    // well.
    if (row) {
      // With a `miktar` of 5, the transit warehouse loses 5 and the receiving one gains 5.
      moveStock(books, text(row.stok_kodu), row.nakliye_depo_no, -number(row.miktar));
      moveStock(books, text(row.stok_kodu), row.giris_depo_no, number(row.miktar));
      books.remove('NAKLIYE_STOKLAR', row);
    }
    return true;
  }

  return {
    steps: {
      9: recordStep(endTransit),
      15: transfer,
      21: count,
      23: recordStep(takeReading),
      26: consumption,
    },
    section: () => ({
      title: 'Odometer readings',
      content: table(
        [...readings.values()],
        {
          Driver: ({ kullanici }) => text(kullanici),
          Plate: ({ plaka }) => text(plaka),
          Kilometres: ({ km_bilgi }) => text(km_bilgi),
        },
        'None has arrived yet.',
      ),
    }),
  } satisfies Subject;
}
