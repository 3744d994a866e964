import { html } from 'lit-html';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { LABEL_DESIGNS, storedGroups } from '../../print/labels/groups';
import { labelGroups } from '../../print/printers/bindings';
import { PRINTER_TYPE } from '../../print/printers/printer';
import {
  designsToPick,
  pickPrinter,
  typeName,
  yazici_tara,
} from '../../templates/printers/picking';
import { changeBar } from '../../templates/printers/printerPage';
import { texts as printerTexts } from '../../templates/printers/texts';
import { actionBar } from '../../ui/actionBar';
import { showAlert } from '../../ui/dialogs';
import { facts } from '../../ui/facts';
import { formFields, selectField, textField } from '../../ui/fields';
import { oneAtATime } from '../../ui/guard';
import { navbar } from '../../ui/navbar';
import { openPopup } from '../../ui/popup';
import type { Screen } from '../../ui/screen';
import { texts } from './yazici_etiket.texts';

const NEW_GROUP = '-1';
const LABEL_DESIGN = 3;
const TYPES = [PRINTER_TYPE.BLUETOOTH, PRINTER_TYPE.SERVER];

const currentGroup = (): string => String(labelGroups.record()?.etiketYaziciGrupAdi ?? '');

async function yazici_etiket_ayarla(group: string): Promise<void> {
  const designs = await designsToPick([LABEL_DESIGN]);
  const [first] = designs;
  if (!first) return;
  const isNew = group === NEW_GROUP;
  let name = isNew ? '' : group;
  let tipi: string = PRINTER_TYPE.BLUETOOTH;
  const entry = labelGroups.entry(group);
  const kinds = LABEL_DESIGNS.map((kind) => ({
    ...kind,
    design: designs.find(({ adi }) => adi === entry?.[`${kind.field}_adi`]) ?? first,
  }));

  async function etiket_kaydet(): Promise<boolean> {
    if (name === '') await showAlert('Etiket grubu için isim girmelisiniz!');
    const printers = name !== '' && (await yazici_tara(tipi));
    const picked = printers && (await pickPrinter(printers));
    if (!picked) return false;
    const fields = kinds.flatMap(({ field, design }) => [
      [`${field}_adi`, design.adi],
      [`${field}_id`, String(design.id)],
      [`${field}_tasarim`, ''],
      [`${field}_base64`, 0],
    ]);
    labelGroups.bind(name, picked.printer, Object.fromEntries(fields), {
      etiketYaziciGrupAdi: name,
    });
    if (tipi === PRINTER_TYPE.BLUETOOTH) labelGroups.makeCurrent(name);
    return true;
  }

  const designField = (kind: (typeof kinds)[number]) =>
    selectField({
      id: kind.field,
      label: kind.label,
      value: kind.design.id,
      options: designs.map(({ id, adi }) => ({ value: id, text: adi })),
      write(value) {
        kind.design = designs.find(({ id }) => String(id) === value) ?? first;
      },
    });

  await openPopup((popup) => {
    const save = oneAtATime(async () => (await etiket_kaydet()) && popup.close());
    return () => html`
      <div class="page">
        ${navbar({ title: ceviriGetir(texts.setUp) })}
        ${actionBar(html`
          <button type="button" class="button button-large" @click=${() => popup.close()}>
            ${ceviriGetir(words.cancel)}
          </button>
          <button type="button" class="button button-fill button-large" @click=${save}>
            ${ceviriGetir(texts.save)}
          </button>
        `)}
        <div class="page-content">
          ${formFields(
            textField({
              id: 'etiket_grup_adi_detay',
              label: ceviriGetir(texts.groupName),
              placeholder: ceviriGetir(texts.groupName),
              value: name,
              locked: !isNew,
              write(value) {
                name = value;
              },
            }),
            kinds.map(designField),
            selectField({
              id: 'prn_tip',
              label: ceviriGetir(printerTexts.printerType),
              value: tipi,
              options: TYPES.map((value) => ({ value, text: typeName(value) })),
              write(value) {
                tipi = value;
              },
            }),
          )}
        </div>
      </div>
    `;
  });
}

const yazici_etiket: Screen = (page) => {
  let chosen = currentGroup() || (storedGroups()[0] ?? NEW_GROUP);
  const change = oneAtATime(() => yazici_etiket_ayarla(chosen), page.redraw);
  return () => {
    const entry = labelGroups.entry(chosen === NEW_GROUP ? currentGroup() : chosen);
    const stored = (field: string) => String(entry?.[field] ?? '');
    return html`
      ${navbar({ title: ceviriGetir(texts.title) })} ${changeBar(change)}
      <div class="page-content">
        ${formFields(
          selectField({
            id: 'etiket_grup_adi',
            label: ceviriGetir(texts.group),
            value: chosen,
            options: [
              ...storedGroups().map((text) => ({ value: text, text })),
              { value: NEW_GROUP, text: ceviriGetir(texts.addGroup) },
            ],
            write(value) {
              chosen = value;
              page.redraw();
            },
          }),
        )}
        ${facts([
          {
            label: ceviriGetir(printerTexts.printerType),
            value: entry?.yazici_tipi ? typeName(entry.yazici_tipi) : '',
          },
          { label: ceviriGetir(printerTexts.printer), value: stored('yazici_adi') },
          { label: `ASCII ${ceviriGetir(texts.design)}`, value: stored('sablon_adi') },
          { label: `EAN8 ${ceviriGetir(texts.design)}`, value: stored('sablon_ean8_adi') },
          { label: `EAN13 ${ceviriGetir(texts.design)}`, value: stored('sablon_ean13_adi') },
        ])}
      </div>
    `;
  };
};

export default yazici_etiket;
