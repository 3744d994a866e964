/*
 * Prints labels for stocks that are scanned, typed or picked from a list. All these ways end in
 * `label`, which waits until warehouses and groups are loaded and then calls
 * `scanbarcode_etiket_islem`. The form is kept in `labelScreen` during the trip to the stock list;
 * that page puts the picked code beside it, and this one prints it on return. Warehouses and
 * groups are loaded again after a download.
 */
import { html } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { GLOBAL_EVENTS } from '../../domain/events';
import { userText } from '../../domain/user';
import { barcodeField } from '../../entry/scan/barcodeField';
import { scanWithCamera } from '../../entry/scan/barcodes';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { designedGroups } from '../../print/labels/groups';
import { depo_listesi_getir } from '../../store/stock/stockSearch';
import { scanbarcode_etiket_islem } from '../../templates/labels/labelFlow';
import { type LabelForm, labelScreen } from '../../templates/labels/labelForm';
import { texts as labelTexts } from '../../templates/labels/texts';
import { actionBar } from '../../ui/actionBar';
import { dbErrorHandler, showAlert } from '../../ui/dialogs';
import { formFields, numberField, selectField } from '../../ui/fields';
import { oneAtATime } from '../../ui/guard';
import { barButton, navbar } from '../../ui/navbar';
import { navigate, type Screen } from '../../ui/screen';
import type { Option } from '../../ui/select';
import { texts } from './texts';
import './etiket.less';

/** All the user's warehouses, by code. */
async function ownWarehouses() {
  const rows = (
    await Promise.all([true, false].map((kaynak) => depo_listesi_getir(kaynak)))
  ).flat();
  // A code found in both lists stays once, with the name from the second list. `numeric` compares
  // digits by value, so warehouse 2 comes before warehouse 10.
  return [...new Map(rows.map((row) => [String(row.depo_kodu), row.depo_adi]))]
    .sort(([a], [b]) => a.localeCompare(b, 'tr', { numeric: true }))
    .map(([value, text]) => ({ value, text }));
}

const etiket: Screen = (page) => {
  // `left` is taken and then cleared, so the kept form serves one return from the stock list. A
  // later visit starts with the blank form.
  const { left } = labelScreen;
  const form: LabelForm = left?.form ?? {
    group: '',
    depo: '',
    eskiDepo: '',
    copies: '1',
    isQueued: false,
  };
  labelScreen.left = undefined;
  labelScreen.open = form;
  // The comparison matters when a newer page has already set its own form: the end of this page
  // must not clear that one.
  page.signal.addEventListener('abort', () => {
    if (labelScreen.open === form) labelScreen.open = undefined;
  });
  let warehouses: Option[] = [];
  let groups: string[] = [];

  async function db_depo_sec_listesi_etiket(): Promise<void> {
    const own = await ownWarehouses();
    if (own.length === 0) return showAlert(ceviriGetir(texts.noWarehouse));
    // Gives a code back only if it is among the listed warehouses. With warehouses 1 and 2 and the
    // setting 5 for both fields, `depo` falls back to 1 and `eskiDepo` to empty, which is shown as
    // none.
    const among = (code: string) => own.find(({ value }) => value === code)?.value;
    form.depo = among(userText('etiket_fiyat_depo')) ?? own[0]?.value ?? '';
    form.eskiDepo = among(userText('etiket_eski_fiyat_depo')) ?? '';
    warehouses = own;
    groups = await designedGroups();
    // A group that is not among the designed ones gives way to the first of them, or to an empty
    // name if there are none.
    if (!groups.includes(form.group)) form.group = groups[0] ?? '';
    page.redraw();
  }
  // Holds the most recent load. `label` waits for it, so that a scan right after opening, or
  // during a reload, does not run with an empty warehouse or group.
  let loaded: Promise<unknown>;
  const load = () => {
    loaded = db_depo_sec_listesi_etiket().catch(dbErrorHandler);
  };
  load();
  // The prices may come from another warehouse now.
  GLOBAL_EVENTS.onDownloadComplete.subscribe(load, page.signal);

  async function label(barkod: string, stok_kodu = ''): Promise<void> {
    // Taken at once: the next scan may be typed into that field before this label is made.
    const { copies } = form;
    form.copies = '1';
    page.redraw();
    await loaded;
    // The number of copies is the one taken at the start, while the other fields are read now,
    // after loading may have changed them.
    const isMade = await scanbarcode_etiket_islem(barkod, stok_kodu, { form: { ...form, copies } });
    // If no label was made, the number is put back, but just while the field still says 1. With 5
    // copies it goes from 5 to 1 and back to 5; if the user has typed 3 meanwhile, the 3 stays.
    if (!isMade && form.copies === '1') form.copies = copies;
    page.redraw();
    await field.focus();
  }
  const field = barcodeField(page, (barkod) => void label(barkod));
  // Coming back with a picked stock prints it by its code, with an empty barcode.
  page.onShow(() => (left?.stok_kodu ? label('', left.stok_kodu) : field.focus()));

  // Reading and emptying belong together, so that the same text is not taken a second time. A
  // change of group calls this just for the emptying, which drops text typed before it.
  function takeTyped(): string {
    const input = page.el.querySelector<HTMLInputElement>('.barcode-field');
    const typed = input?.value.trim() ?? '';
    if (input) input.value = '';
    return typed;
  }
  const printTyped = oneAtATime(() => label(takeTyped()));
  const scanbarcode_etiket = async () => {
    const barkod = await scanWithCamera();
    if (barkod) await label(barkod);
  };
  const pickStock = () => {
    // Hands over the form object itself, not a copy. The list page needs `left` to be set, because
    // it writes the picked `stok_kodu` into it.
    labelScreen.left = { form };
    navigate('/zpages/etiket/etiket_stok_listesi/');
  };
  // These selects are for display only: they are locked and write nothing, since both warehouses
  // come from the user's settings.
  const warehouse = (id: string, label: string, value: string, options: Option[]) =>
    selectField({ id, label, value, options, locked: true, write: () => {} });

  return () => html`
    ${navbar({
      title: ceviriGetir(texts.title),
      right: barButton('print', ceviriGetir(words.print), printTyped),
    })}
    ${actionBar(html`
      <button type="button" class="button button-outline button-large" @click=${pickStock}>
        ${ceviriGetir(texts.pickStock)}
      </button>
      <button type="button" class="button button-fill button-large" @click=${scanbarcode_etiket}>
        ${ceviriGetir(texts.useCamera)}
      </button>
    `)}
    <div class="page-content label-screen">
      <label class="queue-switch">
        <input
          type="checkbox"
          id="is-kuyruk-islem"
          .checked=${live(form.isQueued)}
          @change=${({ target }: Event) => {
            form.isQueued = (target as HTMLInputElement).checked;
            void field.focus();
          }}
        />
        Etiket Basım Kuyruğu Aktif
      </label>
      <label class="scan">${ceviriGetir(texts.scan)}${field.draw()}</label>
      <div class="scanned-past">
        ${formFields(
          selectField({
            id: 'etiketgrupliste',
            label: ceviriGetir(texts.group),
            value: form.group,
            options: groups.map((text) => ({ value: text, text })),
            write(group) {
              form.group = group;
              takeTyped();
              void field.focus();
            },
          }),
          numberField({
            id: 'etiket_yazdir_yazdirma_sayisi',
            label: ceviriGetir(labelTexts.copies),
            value: form.copies,
            write(copies) {
              form.copies = copies;
            },
          }),
          warehouse('etiketdepo1', ceviriGetir(texts.warehouse), form.depo, warehouses),
          warehouse('etiketdepo2', ceviriGetir(texts.oldWarehouse), form.eskiDepo, [
            { value: '', text: ceviriGetir(texts.none) },
            ...warehouses,
          ]),
        )}
      </div>
    </div>
  `;
};

export default etiket;
