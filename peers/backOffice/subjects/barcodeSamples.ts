/*
 * Picks one example barcode for each way of scanning and shows them on the demo page. Each sample
 * is the first barcode row that passes a test, with the item's name looked up from its card. The
 * rows are searched again whenever the section is drawn, and a sort that has no fitting row is
 * left out.
 */
import { html } from '../../demo/html';
import { barcodes, note } from '../../demo/pieces';
import { birimId } from '../data/company';
import { BEDENLER, RENKLER } from '../data/items';
import { withCheckDigit } from '../data/numbers';
import type { Row } from '../data/rows';
import type { Office, Subject } from '../subject';
import { text } from '../values';

type Barcode = Row<'BARKOD_TANIMLARI'>;

/** One barcode of each sort, out of the books as they are now. */
export function barcodeSamples({ wholesaler, books }: Office) {
  // Gives a list of one or none, which lets the caller drop missing samples with flat().
  function sample(title: string, fits: (row: Barcode) => boolean, more = '', weight = '') {
    const row = wholesaler.rows('BARKOD_TANIMLARI').find(fits);
    if (!row) return [];
    const name = text(books.find('STOKLAR', text(row.stok_kodu))?.stok_adi);
    // A weighed article has seven stored digits, 27 and five more. The weight adds five, 01250 for
    // 1,250 kg, which makes twelve, and the check digit completes the thirteen of an EAN-13.
    const code = weight ? withCheckDigit(row.bar_kodu + weight) : text(row.bar_kodu);
    return { title, code, about: more ? `${name}, ${more}` : name };
  }

  function samples() {
    const deposits = wholesaler.rows('STOK_DEPOZITO');
    // Looks for the first deposit rule whose ana_depozito equals the argument, 1 or 0, and returns
    // a test for barcodes of that rule's item.
    const withDeposit = (always: number) => {
      const kod = deposits.find((rule) => rule.ana_depozito === always)?.ana_stok_kodu;
      return (row: Barcode) => row.stok_kodu === kod;
    };
    const isCase = (row: Barcode) => row.birim === birimId('KOLİ');
    return [
      sample('One piece', (row) => row.birim === birimId('ADET')),
      sample('With units', isCase, 'a case'),
      sample('Weighed', (row) => /^27\d{5}$/.test(text(row.bar_kodu)), '1,250 kg', '01250'),
      sample('With colours and sizes', (row) => row.renk === 1, `${RENKLER[0]} ${BEDENLER[0]}`),
      sample('With a deposit', withDeposit(1)),
      sample('With a deposit by quantity', (row) => withDeposit(0)(row) && isCase(row), 'a case'),
    ].flat();
  }

  return {
    section: () => ({
      title: 'Barcodes',
      content: html`
        ${note('Scan one from the screen, or type its digits into a document. By name, try mercimek, salça or pirinç.')}
        ${barcodes(samples())}`,
    }),
  } satisfies Subject;
}
