/*
 * Builds the label printer settings page through `groupPage`. The design fields come from
 * `LABEL_DESIGNS` and take the text of the same name as their label, while `shown` names three
 * templates with labels of their own. Bluetooth and server are the printer types passed.
 */
import { LABEL_DESIGNS } from '../../print/labels/groups';
import { labelGroups } from '../../print/printers/bindings';
import { PRINTER_TYPE } from '../../print/printers/printer';
import { groupPage } from '../../templates/printers/groupPage';
import { texts } from './yazici_etiket.texts';

export default groupPage({
  groups: labelGroups,
  texts: { ...texts, nameHint: texts.name, nameMissing: 'Etiket grubu için isim girmelisiniz!' },
  tips: [3],
  designs: LABEL_DESIGNS.map(({ field }) => ({ field, label: texts[field] })),
  shown: [
    { field: 'sablon', label: texts.plainTemplate },
    { field: 'sablon_ean8', label: texts.ean8Template },
    { field: 'sablon_ean13', label: texts.ean13Template },
  ],
  blanks: { tasarim: '', base64: 0 },
  types: [PRINTER_TYPE.BLUETOOTH, PRINTER_TYPE.SERVER],
  currentWith: PRINTER_TYPE.BLUETOOTH,
});
