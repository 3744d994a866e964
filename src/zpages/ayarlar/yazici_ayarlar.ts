/*
 * Manages the saved printers and decides which of them each print design goes to. The designs are
 * loaded behind a wait when the screen is shown and kept in `designs`, while the printers are read
 * from storage at each draw. Adding searches for printers and stores a new one; editing applies
 * one printer to the designs or deletes it. A design refers to its printer by position in the
 * saved list, so the options and the write must use the same list.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { hasUsb } from '../../platform/usbPrinter';
import { type DesignRow, tasarimlariGetir } from '../../print/printers/designRows';
import { NO_PRINTER, PRINTER_TYPE, type Printer } from '../../print/printers/printer';
import {
  deletePrinter,
  kayitliYazicilariGetir,
  seciliYaziciIdxGetir,
  yazicilariKaydet,
} from '../../print/printers/savedPrinters';
import { pickPrinter, yazici_tara } from '../../templates/printers/picking';
import { previewDesign } from '../../templates/printers/preview';
import { choose } from '../../ui/choose';
import { askConfirm, showAlert } from '../../ui/dialogs';
import { formFields, selectField } from '../../ui/fields';
import { oneAtATime } from '../../ui/guard';
import { icon } from '../../ui/icon';
import { navbar } from '../../ui/navbar';
import type { Screen } from '../../ui/screen';
import { covered } from '../../ui/waiting';
import './yazici_ayarlar.less';

const TYPES = [
  { icon: 'tower-broadcast', text: 'Bluetooth Yazıcısı', answer: PRINTER_TYPE.BLUETOOTH },
  { icon: 'network-wired', text: 'Ağ Yazıcısı', answer: PRINTER_TYPE.SERVER },
  { icon: 'plug', text: 'USB Yazıcısı', answer: PRINTER_TYPE.USB },
];

async function yaziciEkle(): Promise<void> {
  // USB is offered only where the platform has it.
  const types = TYPES.filter(({ answer }) => answer !== PRINTER_TYPE.USB || hasUsb());
  const tipi = await choose<string>(types, 'Yazıcı Ekle');
  // If no type is chosen, `tipi` is falsy and no search starts; either way, nothing found to work
  // with ends here.
  const found = tipi && (await yazici_tara(tipi));
  if (!found) return;
  const saved = kayitliYazicilariGetir();
  // Printers are told apart by address. With A and B saved and B and C found, only C is offered.
  // An empty search and one that finds only saved printers end in the same message.
  const others = found.filter(({ adresi }) => !saved.some((it) => it.adresi === adresi));
  if (others.length === 0) return showAlert('Yeni yazıcı bulunamadı');
  const picked = await pickPrinter(others);
  // The new printer goes last, so the positions of those already saved stay as they were.
  if (picked) yazicilariKaydet([...saved, picked.printer]);
}

const OPTIONS = [
  {
    icon: 'check-double',
    text: 'Bütün Tasarımlara Uygula',
    question:
      'Bu yazıcıyı bütün kayıtlı tasarımların hedef yazıcısı yapmak istediğinize emin misiniz?',
    run(printer: Printer, rows: readonly DesignRow[]) {
      // Designs that do not take this printer keep the one they have.
      for (const row of rows) if (row.takes(printer)) row.bind(printer);
    },
  },
  {
    icon: 'trash',
    text: 'Yazıcıyı Sil',
    question:
      'Bu yazıcıyla eşleştirilmiş tasarımlarda da yeniden eşleştirme yapılması gerekmektedir. Yazıcıyı silmek istediğinize emin misiniz?',
    run: deletePrinter,
  },
];

async function yaziciConfig(printer: Printer, rows: readonly DesignRow[]): Promise<void> {
  // Each option is its own answer, so the choice brings back the question and the action together.
  const choices = OPTIONS.map((option) => ({ ...option, answer: option }));
  const option = await choose(choices, `${printer.adi} Yazıcı Seçenekleri`);
  if (option && (await askConfirm(option.question))) option.run(printer, rows);
}

/** Of the sections that share a name, the browser keeps one open at most. */
const section = (title: string, count: number, content: TemplateResult) => html`
  <details name="printer-settings" class="printer-section">
    <summary>${title} (${count})${icon('chevron-down')}</summary>
    ${content}
  </details>
`;

const yazici_ayarlar: Screen = (page) => {
  let designs: DesignRow[] = [];
  const add = oneAtATime(yaziciEkle, page.redraw);
  // The arrow function reads `designs` at the tap. Loading replaces the array, so a reference
  // taken here would stay the empty one.
  const edit = oneAtATime((printer: Printer) => yaziciConfig(printer, designs), page.redraw);
  const preview = oneAtATime(previewDesign);
  // If loading fails, the assignment is not reached and the former designs stay, while `covered`
  // still removes its wait.
  const load = async () => {
    designs = await covered(tasarimlariGetir);
  };
  page.onShow(oneAtATime(load, page.redraw));

  const printerRow = (printer: Printer) => html`
    <li>
      ${icon('print')}<span>${printer.adi}</span>
      <button type="button" class="button button-outline button-large" @click=${() => edit(printer)}>
        Düzenle
      </button>
    </li>
  `;

  // Each option's value is the position in the full list, not among the printers offered. With A,
  // B and C saved and a design that takes A and C, the values are -1, 0 and 2.
  const designRow = (printers: readonly Printer[]) => (row: DesignRow, n: number) =>
    selectField({
      id: `design-${n}`,
      label: row.label,
      value: seciliYaziciIdxGetir(row),
      options: [
        { value: -1, text: 'YOK' },
        ...printers.flatMap((it, value) => (row.takes(it) ? [{ value, text: it.adi }] : [])),
      ],
      write(position) {
        // Choosing C above gives `printers[2]`. For -1 there is no such element, so the design is
        // bound to `NO_PRINTER`.
        row.bind(printers[Number(position)] ?? NO_PRINTER);
        // Two rows may stand for one target.
        page.redraw();
      },
    });

  return () => {
    // Read once for each draw and shared by both sections, so the options match the printers
    // listed above them.
    const printers = kayitliYazicilariGetir();
    return html`
      ${navbar({ title: 'Yazıcı Ayarları' })}
      <div class="page-content">
        ${section(
          'Yazıcılar',
          printers.length,
          html`
            ${printers.length > 0 ? html`<ul>${printers.map(printerRow)}</ul>` : nothing}
            <button type="button" class="button button-fill button-large" @click=${add}>Yeni Ekle</button>
          `,
        )}
        ${section(
          'Tasarımlar',
          designs.length,
          designs.length > 0
            ? html`
                ${formFields(designs.map(designRow(printers)))}
                <button type="button" class="button button-outline button-large" @click=${preview}>
                  Tasarım Ön İzleme
                </button>
              `
            : html`<p>Tasarım Bulunamadı! Lütfen sistem yöneticinize danışınız!</p>`,
        )}
      </div>
    `;
  };
};

export default yazici_ayarlar;
