/*
 * Serves the lines of a document so that a terminal can check the goods against it. The documents
 * are one made-up dispatch note and everything the journal has received, searched by series and
 * number. The same made-up lines appear as barcodes on the demo page, so there is something to
 * scan without booking a document first.
 */
import { html } from '../../demo/html';
import { barcodes, note } from '../../demo/pieces';
import { birimId } from '../data/company';
import { headerOf } from '../journal';
import { type Office, type Subject, textMethod } from '../subject';
import { type Json, list, number, text } from '../values';

/** A dispatch note that waits at the ramp: its number, and how many of which unit. */
const AT_THE_RAMP = { seri_no: 'IRS', sira_no: 1 };
const LOAD = [
  { birim: 'ADET', birim_id: 1, miktar: 2 },
  { birim: 'KOLİ', birim_id: 2, miktar: 1 },
];

/** The lines of documents, against which terminals count the goods. */
export function documentLines({ wholesaler, books, journal }: Office) {
  // Gives each line the first barcode of its unit and that barcode's item. This is looked up at
  // every call, so the page and the terminal both follow the books as they stand.
  const load = () =>
    LOAD.map((line) => {
      const row = wholesaler
        .rows('BARKOD_TANIMLARI')
        .find(({ birim }) => birim === birimId(line.birim));
      return { ...line, stok_kodu: text(row?.stok_kodu), barkod: text(row?.bar_kodu) };
    });

  // Lays out twelve values by position: code, name, unit number, four pairs of unit name and
  // factor, and the amount in base units.
  function rowOf({ stok_kodu, birim_id, miktar }: Json) {
    const card: Json = { ...books.find('STOKLAR', text(stok_kodu)) };
    const units = [1, 2, 3, 4].flatMap((n) => [card[`birim${n}_adi`], card[`birim${n}_katsayi`]]);
    // Factors of larger units are stored as negative numbers, so the sign is dropped; a missing
    // one counts as 1. One case with factor -12 gives 12 pieces.
    const factor = Math.abs(number(card[`birim${birim_id}_katsayi`])) || 1;
    return [stok_kodu, card.stok_adi, birim_id, ...units, number(miktar) * factor];
  }

  return {
    methods: {
      online_evrak_detaylar: textMethod(({ body }) => {
        const documents: Json[] = [
          { ...AT_THE_RAMP, stok_listesi: load() },
          ...journal.received().map(({ evrak }) => headerOf(evrak)),
        ];
        // The series must match exactly, while numbers are compared as numbers, so '1' finds 1.
        // The first match wins, which puts the dispatch note before a received document of the
        // same name.
        const found = documents.find(
          ({ seri_no, sira_no }) =>
            seri_no === body.seri_no && number(sira_no) === number(body.sira_no),
        );
        return { status: 1, data: list(found?.stok_listesi).map(rowOf) };
      }),
    },
    section: () => ({
      title: 'Control count',
      content: html`
        ${note(`Under Kontrol Sayım, ask for any document that was booked, or for ${AT_THE_RAMP.seri_no} ${AT_THE_RAMP.sira_no}, which holds these.`)}
        ${barcodes(
          load().map(({ miktar, birim, barkod, stok_kodu }) => ({
            title: `${miktar} ${birim}`,
            code: barkod,
            about: text(books.find('STOKLAR', stok_kodu)?.stok_adi),
          })),
        )}`,
    }),
  } satisfies Subject;
}
