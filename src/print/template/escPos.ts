import { exact } from '../../base/rounding';
import { cari_stok_bakiyesi_indir } from '../../sync/online/balances';
import { type PrintJob, printable } from '../job';
import { odemeTipiGetir, type PrintRecord, textOf } from '../record/values';
import { PrintRefused } from '../refused';
import type { Field, TemplateDesign } from './design';
import { marked } from './fields';
import { layOut } from './layout';

const INITIALISE = '\x1b@';
const CUT = '\x1dV\x00';

const build_font_modifier = (field: Field): number =>
  (field.is_small_font_size ? 0x01 : 0) |
  (field.is_bold ? 0x08 : 0) |
  (field.is_dbl_height ? 0x10 : 0) |
  (field.is_dbl_width ? 0x20 : 0) |
  (field.is_underline ? 0x80 : 0);

function blockText(field: Field, element: PrintRecord): string {
  const member = element[field.type];
  switch (field.type) {
    case 'odemetipi':
      return odemeTipiGetir(element.evrak_cinsi);
    case 'tsatis_payments_type':
      return odemeTipiGetir(member);
    case 'tutar':
      return marked('*', field, element.meblag ?? 0);
    case 'prodtax':
      return marked('%', field, member);
    case 'prodprice':
    case 'proddiscount':
      return marked('*', field, member);
    default:
      return textOf(member);
  }
}

/** A template design as the bytes of an ESC/POS printer. */
export function testprint(record: PrintRecord, design: TemplateDesign): PrintJob {
  let font = 0;
  return layOut(record, design, {
    opening: INITIALISE,
    lineFeed: '\n',
    pageEnd: `\n\n\n\n\n${design.sayfa.sayfasonuislemi === 1 ? CUT : ''}`,
    priceTag: (currency) => ` ${printable(currency)}`,
    blockText,
    write(field, spaces, value, alignment) {
      const align = alignment === undefined ? '' : `\x1ba${String.fromCharCode(alignment)}`;
      const before = font;
      font = build_font_modifier(field);
      const style = font === before ? '' : `\x1b!${String.fromCharCode(font)}`;
      return align + ' '.repeat(spaces) + style + value;
    },
    reset() {
      font = 0;
    },
  });
}

/** The same for an invoice, whose design may show the containers that the customer holds. */
export async function testprint_decorator(
  record: PrintRecord,
  design: TemplateDesign,
): Promise<PrintJob> {
  if (!design.alanlar.some(({ type }) => type.startsWith('deposit_'))) {
    return testprint(record, design);
  }
  const balances = await cari_stok_bakiyesi_indir(String(record.customercode), false).catch(
    (cause: unknown) => {
      throw new PrintRefused('Depozito bakiyesi indirilirken bir hata ile karşılaşıldı!', {
        cause,
      });
    },
  );
  const deposit_prods = balances.map((balance) => ({
    deposit_prodcode: balance.stok_kodu,
    deposit_prodname: balance.stok_adi,
    deposit_prodcountout: balance.depozito_giden,
    deposit_prodcountin: balance.depozito_gelen,
    deposit_prodcountnet: exact(balance.depozito_giden - balance.depozito_gelen),
  }));
  return testprint({ ...record, deposit_prods }, design);
}
