/*
 * Builds the settings page for the warehouse transfer printer designs by handing `groupPage` its
 * groups, wording and fields. `sablon` is the one design field, and every `PRINTER_TYPE` value is
 * passed as a type.
 */
import { transferGroups } from '../../print/printers/bindings';
import { PRINTER_TYPE } from '../../print/printers/printer';
import { groupPage } from '../../templates/printers/groupPage';
import { texts as printerTexts } from '../../templates/printers/texts';
import { texts } from './yazici_deposevk.texts';

export default groupPage({
  groups: transferGroups,
  texts,
  tips: [4, 504],
  designs: [{ field: 'sablon', label: texts.design }],
  shown: [{ field: 'sablon', label: printerTexts.template }],
  blanks: { tasarim: '' },
  types: Object.values(PRINTER_TYPE),
  keepsType: true,
});
