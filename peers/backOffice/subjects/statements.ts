/*
 * Computes account statements and answers lookups by tax number from the tables of the wholesaler
 * and the books, and stores nothing itself. A statement joins invented earlier moves with those
 * booked since, works back from today's balance to the opening one, and then runs forward again
 * row by row. A lookup finds the customer with that number and returns name and address as JSON
 * text.
 */
import { formatTurkishDateString } from '../../../src/base/dates';
import { timeText } from '../books';
import { UNREADABLE_MOVE } from '../data/inherited';
import { createChance, round } from '../data/numbers';
import { headerOf } from '../journal';
import { listMethod, type Office, type Subject, textMethod } from '../subject';
import { type Json, text } from '../values';

const DAY = 86_400_000;
/** Days ago of what happened before the terminals: an invoice and its collection in turn. */
const EARLIER = [45, 38, 31, 24, 17, 10, 3];

/**
 * `day` is the first ten characters of a timestamp, year first, so comparing it as text gives the
 * order of dates.
 */
interface Move {
  day: string;
  evrak_tipi: string;
  evrak_seri?: string;
  evrak_sira?: string;
  /** Of what the customer owes. */
  change: number;
}

/** Account statements, and the tax register. */
export function statements({ books, journal, wholesaler }: Office) {
  function movesOf(id: number, cari_kodu: string, hasPast: boolean): Move[] {
    const chance = createChance(id);
    // Even positions are invoices that raise the debt, odd ones collections that lower it: an
    // invoice 45 days ago, a collection 38 days ago. Without a past the list is empty.
    const earlier = (hasPast ? EARLIER : []).map((days, n) => ({
      day: timeText(new Date(Date.now() - days * DAY)).slice(0, 10),
      evrak_tipi: n % 2 ? 'Tahsilat Makbuzu' : 'Satış Faturası',
      change: round((n % 2 ? -1 : 1) * (200 + 2000 * chance(0, n))),
    }));
    // The key is the header object itself, so a kind is found only if `balanceMoves` holds the
    // very object that `headerOf` returns; a copy would leave the kind empty.
    const kinds = new Map(journal.received().map(({ evrak, tip }) => [headerOf(evrak), tip]));
    const booked = books.balanceMoves
      .filter(({ evrak }) => evrak.cari_kodu === cari_kodu)
      .map(({ evrak, change }) => ({
        day: text(evrak.evrak_tarihi).slice(0, 10),
        evrak_tipi: kinds.get(evrak) ?? '',
        evrak_seri: text(evrak.seri_no),
        evrak_sira: text(evrak.sira_no),
        change: round(change),
      }));
    // Sorting is stable, so moves of the same day keep their order, the invented before the
    // booked.
    return [...earlier, ...booked].sort((a, b) => a.day.localeCompare(b.day));
  }

  function statement({ cari_kodu, baslangic_tarihi, bitis_tarihi }: Json) {
    const cari = books.find('CARI_HESAPLAR', text(cari_kodu));
    if (!cari) return [];
    const first = text(baslangic_tarihi);
    // Only the start date cuts here. The opening balance needs every move since then, even those
    // after the end date, which are dropped further down.
    const moves = movesOf(Number(cari.id), text(cari_kodu), cari.firma_no !== null).filter(
      ({ day }) => day >= first,
    );
    // Takes the moves off today's balance: with 500 owed now and moves of +300 and -100 since the
    // start, 300 was carried over. If that comes to 0, there is no opening row.
    const carried = round(moves.reduce((owed, { change }) => owed - change, Number(cari.bakiye)));
    const opening = carried ? [{ day: first, evrak_tipi: 'Devir', change: carried }] : [];
    let bakiye = 0;
    const told = [...opening, ...moves]
      .filter(({ day }) => day <= text(bitis_tarihi))
      .map(({ day, change, ...document }) => {
        // The column has the opposite sign of the debt: the example above runs -300, -600, -500.
        // Rounding at each row keeps fractions from piling up.
        bakiye = round(bakiye - change);
        return {
          tarih: formatTurkishDateString(day),
          ...document,
          islem_tipi: change > 0 ? 'Borç' : 'Alacak',
          borc: Math.max(change, 0),
          alacak: Math.max(-change, 0),
          bakiye,
        };
      });
    // The first customer in the table gets one more row in front, which takes no part in the
    // running balance.
    const isFirst = cari.cari_kodu === wholesaler.rows('CARI_HESAPLAR')[0]?.cari_kodu;
    return isFirst
      ? [{ tarih: formatTurkishDateString(first), ...UNREADABLE_MOVE }, ...told]
      : told;
  }

  /** The register knows the wholesaler's customers: companies by ten digits, persons by eleven. */
  function taxpayer(number: string): Json {
    const cari = wholesaler.rows('CARI_HESAPLAR').find((it) => it.vergi_numarasi === number);
    if (!cari) return { status: false };
    const address = books.find('CARI_HESAP_ADRESLERI', text(cari.cari_kodu), 1);
    // `Street No:5` becomes `Street` and `5`. Without ` No:` the number stays undefined, and
    // `JSON.stringify` leaves it out.
    const [CaddeSokak, KapiNO] = text(address?.adres).split(' No:');
    const place = { CaddeSokak, KapiNO, IlceAdi: address?.adres_ilce, IlAdi: address?.adres_il };
    // The first word is the given name and all others form the surname: `A B C` gives `A` and `B
    // C`.
    const [Adi, ...surnames] = text(cari.cari_adi).split(' ');
    const found =
      number.length === 10
        ? { Unvan: cari.cari_adi, IkametgahAdresi: null, IsAdresi: place }
        : { Adi, Soyadi: surnames.join(' '), IkametgahAdresi: place };
    const returnvalue = JSON.stringify({ ...found, VergiDairesiAdi: cari.vergi_dairesi });
    return { status: true, returnvalue };
  }

  return {
    methods: {
      cari_hesap_ekstresi_indir: listMethod(({ body }) => statement(body)),
      vknTcknSorgulamaNBS: {
        ...textMethod(({ body }) => taxpayer(text(body.sorgulanacak_tckn_vkn))),
        withoutUser: true,
      },
    },
  } satisfies Subject;
}
