import { dovizSembolGetir } from '../../base/numbers';
import { asMarkup } from '../../base/text';
import { ODEME_CINSI } from '../../domain/enums';
import { cachedData } from '../../store/referenceCache';
import type { PrintJob } from '../job';
import { odemeTipiGetir, type PrintRecord, textOf } from '../record/values';
import type { Field, TemplateDesign } from './design';
import { marked } from './fields';
import { layOut } from './layout';

const ALIGNMENTS = ['left', 'center', 'right'];

export const LINE_FEED = '</br>';

/** With every blank, as on paper. */
export const asPrinted = (text: string): string => asMarkup(text).replace(/\s/g, '&nbsp;');

function paymentName({ odemetipi, kasa }: PrintRecord): string {
  const box =
    Number(odemetipi) === ODEME_CINSI['Yemek Çeki'] &&
    cachedData.KULLANICI_KASALAR.find(({ kasa_kodu }) => kasa_kodu === kasa);
  return odemeTipiGetir(odemetipi) + (box ? ` (${box.kasa_adi})` : '');
}

function blockText(field: Field, element: PrintRecord): string {
  if (field.type === 'odemetipi') return paymentName(element);
  if (field.type === 'tutar') return marked('*', field, element.tutar);
  return textOf(element[field.type]);
}

/** A template design for the screen. Only the text segments are markup; values in them are escaped. */
export const testprinthtml = (record: PrintRecord, design: TemplateDesign): PrintJob =>
  layOut(record, design, {
    opening: '',
    lineFeed: LINE_FEED,
    pageEnd: LINE_FEED.repeat(8),
    priceTag: dovizSembolGetir,
    blockText,
    write(field, spaces, value, alignment) {
      const style =
        (alignment === undefined ? '' : `text-align: ${ALIGNMENTS[alignment]};`) +
        (field.is_bold ? 'font-weight: bold;' : '');
      return `${'&nbsp;'.repeat(spaces)}<span style="${style}">${asPrinted(value)}</span>`;
    },
  });
