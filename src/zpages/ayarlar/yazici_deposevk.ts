import { html } from 'lit-html';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { transferGroups } from '../../print/printers/bindings';
import { PRINTER_TYPE } from '../../print/printers/printer';
import {
  designsToPick,
  pickPrinter,
  typeName,
  yazici_tara,
} from '../../templates/printers/picking';
import { changeBar, printerFacts } from '../../templates/printers/printerPage';
import { texts as printerTexts } from '../../templates/printers/texts';
import { actionBar } from '../../ui/actionBar';
import { showAlert } from '../../ui/dialogs';
import { formFields, selectField, textField } from '../../ui/fields';
import { oneAtATime } from '../../ui/guard';
import { navbar } from '../../ui/navbar';
import { openPopup } from '../../ui/popup';
import type { Screen } from '../../ui/screen';
import { texts } from './yazici_deposevk.texts';

const TRANSFER_DESIGNS = [4, 504];
const NEW_GROUP = '-1';

const typeOption = (value: string) => ({
  value,
  text: value === PRINTER_TYPE.USB ? 'USB Yazıcısı' : typeName(value),
});

/** Sets design and printer of a group, or of a new one, in a popup. */
async function yazici_deposevk_ayarla(group: string): Promise<void> {
  const designs = await designsToPick(TRANSFER_DESIGNS);
  const entry = transferGroups.entry(group);
  const first = designs.find(({ adi }) => adi === entry?.sablon_adi) ?? designs[0];
  if (!first) return;
  const form = {
    name: group === NEW_GROUP ? '' : group,
    design: String(first.id),
    tipi: entry?.yazici_tipi || PRINTER_TYPE.BLUETOOTH,
  };
  const bound = (field: keyof typeof form) => ({
    id: `deposevk-${field}`,
    value: form[field],
    write: (value: string) => {
      form[field] = value;
    },
  });

  await openPopup((popup) => {
    const deposevk_kaydet = oneAtATime(async () => {
      if (!form.name) return showAlert(ceviriGetir(texts.nameMissing));
      const printers = await yazici_tara(form.tipi);
      const picked = printers && (await pickPrinter(printers));
      if (!picked) return;
      const { adi } = designs.find(({ id }) => String(id) === form.design) ?? first;
      const design = { sablon_adi: adi, sablon_tasarim: '', sablon_id: form.design };
      transferGroups.bind(form.name, picked.printer, design, { deposevk_adi: form.name });
      popup.close();
    });
    return () => html`
      <div class="page">
        ${navbar({ title: ceviriGetir(texts.popupTitle) })}
        ${actionBar(html`
          <button type="button" class="button button-outline button-large color-red" @click=${() => popup.close()}>
            ${ceviriGetir(words.cancel)}
          </button>
          <button type="button" class="button button-fill button-large color-green" @click=${deposevk_kaydet}>
            ${ceviriGetir(texts.save)}
          </button>
        `)}
        <div class="page-content">
          ${formFields(
            textField({
              ...bound('name'),
              label: ceviriGetir(texts.name),
              placeholder: ceviriGetir(texts.nameHint),
              locked: group !== NEW_GROUP,
            }),
            selectField({
              ...bound('design'),
              label: ceviriGetir(texts.design),
              options: designs.map(({ id, adi }) => ({ value: id, text: adi })),
            }),
            selectField({
              ...bound('tipi'),
              label: ceviriGetir(printerTexts.printerType),
              options: Object.values(PRINTER_TYPE).map(typeOption),
            }),
          )}
        </div>
      </div>
    `;
  });
}

const groupNames = (): string[] =>
  transferGroups.record()?.items.map(({ deposevk_adi }) => String(deposevk_adi)) ?? [];

/** The group that the record was begun with, if this page began it. */
const firstGroup = (): string | undefined =>
  groupNames().find((name) => name === transferGroups.record()?.deposevk_adi);

const yazici_deposevk: Screen = (page) => {
  let chosen = firstGroup();
  const selected = () => chosen ?? groupNames()[0] ?? NEW_GROUP;
  const onChange = oneAtATime(async () => {
    chosen = selected();
    await yazici_deposevk_ayarla(chosen);
    page.redraw();
  });

  return () => {
    const shown = chosen === NEW_GROUP ? firstGroup() : chosen;
    const entry = shown === undefined ? undefined : transferGroups.entry(shown);
    return html`
      ${navbar({ title: ceviriGetir(texts.title) })} ${changeBar(onChange)}
      <div class="page-content">
        ${formFields(
          selectField({
            id: 'deposevk-group',
            label: ceviriGetir(texts.designName),
            value: selected(),
            options: [
              ...groupNames().map((name) => ({ value: name, text: name })),
              { value: NEW_GROUP, text: ceviriGetir(texts.newDesign) },
            ],
            write(name) {
              chosen = name;
              page.redraw();
            },
          }),
        )}
        ${printerFacts(entry ? typeName(entry.yazici_tipi) : '', entry?.yazici_adi ?? '', String(entry?.sablon_adi ?? ''))}
      </div>
    `;
  };
};

export default yazici_deposevk;
