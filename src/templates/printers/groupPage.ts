/*
 * Builds a settings page on which the user picks a printer group and sees its designs and printer.
 * One `GroupPage` description drives it all, so several kinds of group can share the code. The
 * page itself only reads; changes go through the `setUp` popup, which collects a name, designs and
 * a printer type, has the user pick a printer, and then binds everything in one step. Afterwards
 * the page is drawn again from the stored groups.
 */
import { html } from 'lit-html';
import { ceviriGetir, type Text } from '../../languages';
import type { PrinterGroups } from '../../print/printers/bindings';
import { PRINTER_TYPE } from '../../print/printers/printer';
import { confirmBar } from '../../ui/actionBar';
import { showAlert } from '../../ui/dialogs';
import { bound, formFields, selectField, textField } from '../../ui/fields';
import { oneAtATime } from '../../ui/guard';
import { navbar } from '../../ui/navbar';
import { openPopup } from '../../ui/popup';
import type { Screen } from '../../ui/screen';
import { texts as uiTexts } from '../../ui/texts';
import { designsToPick, pickPrinter, typeName, yazici_tara } from './picking';
import { changeBar, printerFacts } from './printerPage';
import { texts } from './texts';

/**
 * One design slot of a group, for instance a field 'x' that is stored as 'x_adi', 'x_id' and so
 * on.
 */
interface Design {
  /** How its stored fields begin. */
  field: string;
  label: Text;
}

/**
 * Everything in which one kind of group differs from another.
 */
interface GroupPage {
  groups: PrinterGroups;
  texts: Record<'title' | 'group' | 'add' | 'setUp' | 'name' | 'nameHint' | 'nameMissing', Text>;
  /** The `tip` codes of the designs to pick from. */
  tips: readonly number[];
  /** What the popup asks for, and what the page shows of it. */
  designs: readonly Design[];
  /**
   * Read from the stored entry by `field`, so each one needs a stored value ending in '_adi' to
   * show more than a blank.
   */
  shown: readonly Design[];
  /** Stored with each design besides its name and id. */
  blanks: Record<string, string | number>;
  types: readonly string[];
  /** The popup begins with the group's printer type, not with the first. */
  keepsType?: true;
  /** Saving a group with a printer of this type makes the page open on it. */
  currentWith?: string;
}

/**
 * Shares the select's values with the group names, so it has to differ from each real name.
 */
const NEW_GROUP = '-1';

const typeOption = (value: string) => ({
  value,
  text: value === PRINTER_TYPE.USB ? 'USB Yazıcısı' : typeName(value),
});

/** Sets designs and printer of a group, or of a new one, in a popup. */
async function setUp(kind: GroupPage, group: string): Promise<void> {
  const designs = await designsToPick(kind.tips);
  const [first] = designs;
  // Without a design there is nothing to bind, so the popup doesn't open. From here on `first` is
  // also the fallback for every slot.
  if (!first) return;
  const entry = kind.groups.entry(group);
  // Edited by the fields and read by `save`; nothing is stored before that.
  const form = {
    grup_adi: group === NEW_GROUP ? '' : group,
    prn_tip: (kind.keepsType && entry?.yazici_tipi) || PRINTER_TYPE.BLUETOOTH,
  };
  // Copies each slot, so that choosing a design doesn't change the shared `kind.designs`. A stored
  // design is found again by its name; if it is gone, the first one takes its place.
  const choices = kind.designs.map((it) => ({
    ...it,
    design: designs.find(({ adi }) => adi === entry?.[`${it.field}_adi`]) ?? first,
  }));

  // Stores only once a printer has been picked. A missing name or a cancelled choice returns early
  // and leaves the popup open with its values.
  async function save(close: () => void): Promise<void> {
    if (form.grup_adi === '') return showAlert(ceviriGetir(kind.texts.nameMissing));
    const printers = await yazici_tara(form.prn_tip);
    const picked = printers && (await pickPrinter(printers));
    if (!picked) return;
    // Flattens the slots into stored fields: 'x' with design A, id 5, and blanks { n: 0 } gives
    // x_adi 'A', x_id '5' and x_n 0. The id becomes a string, the blanks keep their type.
    const fields = choices.flatMap(({ field, design: { adi, id } }) =>
      Object.entries({ adi, id: String(id), ...kind.blanks }).map(([end, value]) => [
        `${field}_${end}`,
        value,
      ]),
    );
    // Asked before `bind`, so that the answer is about the groups as they were: the new group
    // becomes current if there was no current record, or if its printer type is the one in
    // `currentWith`.
    const isCurrent = !kind.groups.record() || form.prn_tip === kind.currentWith;
    kind.groups.bind(form.grup_adi, picked.printer, Object.fromEntries(fields));
    if (isCurrent) kind.groups.makeCurrent(form.grup_adi);
    close();
  }

  const designField = (choice: (typeof choices)[number]) =>
    selectField({
      id: choice.field,
      label: ceviriGetir(choice.label),
      value: choice.design.id,
      options: designs.map(({ id, adi }) => ({ value: id, text: adi })),
      write(value) {
        // The select hands back text, hence the comparison by string.
        choice.design = designs.find(({ id }) => String(id) === value) ?? first;
      },
    });

  await openPopup(
    (popup) => {
      const onSave = oneAtATime(() => save(popup.close));
      return () => html`
      <div class="page">
        ${navbar({ title: ceviriGetir(kind.texts.setUp) })}
        ${confirmBar(popup, uiTexts.save, onSave, { coloured: true })}
        <div class="page-content">
          ${formFields(
            textField({
              ...bound(form, 'grup_adi', ceviriGetir(kind.texts.name)),
              placeholder: ceviriGetir(kind.texts.nameHint),
              locked: group !== NEW_GROUP,
            }),
            choices.map(designField),
            selectField({
              ...bound(form, 'prn_tip', ceviriGetir(texts.printerType)),
              options: kind.types.map(typeOption),
            }),
          )}
        </div>
      </div>
    `;
    },
    { asksOnLeave: true },
  );
}

/** The page that binds designs and a printer to each group of one kind. */
export const groupPage =
  (kind: GroupPage): Screen =>
  (page) => {
    const { groups } = kind;
    // Begins with the current group, else the first, else the option to add one. It lives outside
    // the drawing function, so the choice survives redraws.
    let chosen = groups.current() ?? groups.names()[0] ?? NEW_GROUP;
    // `chosen` is read at the tap, so the popup is for the group selected then.
    const onChange = oneAtATime(() => setUp(kind, chosen), page.redraw);
    return () => {
      // While a new group is selected there is nothing of its own to show, so the facts below are
      // those of the current group, or blank if there is none.
      const shown = chosen === NEW_GROUP ? groups.current() : chosen;
      const entry = shown === undefined ? undefined : groups.entry(shown);
      return html`
        ${navbar({ title: ceviriGetir(kind.texts.title) })} ${changeBar(onChange)}
        <div class="page-content">
          ${formFields(
            selectField({
              id: 'printer-group',
              label: ceviriGetir(kind.texts.group),
              value: chosen,
              options: [
                ...groups.names().map((name) => ({ value: name, text: name })),
                { value: NEW_GROUP, text: ceviriGetir(kind.texts.add) },
              ],
              write(name) {
                chosen = name;
                page.redraw();
              },
            }),
          )}
          ${printerFacts(
            shown === undefined ? undefined : groups.printer(shown),
            kind.shown.map(({ field, label }) => ({
              label: ceviriGetir(label),
              value: String(entry?.[`${field}_adi`] ?? ''),
            })),
          )}
        </div>
      `;
    };
  };
