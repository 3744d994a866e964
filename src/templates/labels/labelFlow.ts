import { terazibarkodmu, withWeight } from '../../document/weighedBarcodes';
import { onEtiketPrintEvent } from '../../domain/events';
import { userNumber, userText } from '../../domain/user';
import { ceviriGetir } from '../../languages';
import { tasarim_getir } from '../../print/designs';
import { etiket_ayarla, fillDesign, labelText } from '../../print/labels/design';
import { designsOf, labelDesign } from '../../print/labels/groups';
import { labelValues } from '../../print/labels/lookup';
import { texts } from '../../print/labels/texts';
import { boundPrinter, DOCUMENT_LABEL, labelGroups } from '../../print/printers/bindings';
import type { Printer } from '../../print/printers/printer';
import { PrintRefused } from '../../print/refused';
import { labelTarget, sendLabels } from '../../print/transports/send';
import { askChoices } from '../../ui/askChoices';
import { askValues } from '../../ui/askValues';
import { showAlert } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { waitForPrinter } from '../printers/sending';
import { etiket_islem_ok } from './chooser';
import { type LabelForm, readCopies } from './labelForm';
import { labelQueue } from './queueButton';
import { showRefusal } from './refusals';
import { texts as labelTexts } from './texts';

/*
 * The one road of labels, one scan after the other: item and prices are looked up, the design is filled, and the
 * slots that waited for colour, size or unit get their choice. The label is a value all the way.
 */

/** For labels that are started away from the label screen. */
let glb_etiket_secili_grup_adi = '';

/** Says why an item was refused. Not waited for, and never two at once: the next can be scanned without a tap. */
const tell = oneAtATime(showAlert);

const NOT_A_NUMBER = 'Yazdırma işlemi için sayı girmelisiniz!';

interface LabelOptions {
  /** The label carries the barcode as it is given. */
  forced?: boolean;
  form?: Readonly<LabelForm>;
}

/** Prints or queues the label of an item, by barcode or else by stock code. False after showing why not. */
export async function scanbarcode_etiket_islem(
  barkod: string,
  stok_kodu = '',
  options: LabelOptions = {},
): Promise<boolean> {
  // A scan that comes while a label is under way waits for it, but not until it is saved.
  const made = await labelQueue.making.add(() =>
    makeLabel(barkod, stok_kodu, options).catch(showRefusal),
  );
  return typeof made === 'boolean' ? made : made.saved.then(() => true, showRefusal);
}

/** Prints a label whose barcode carries the quantity; the group is asked for every time. */
export async function printWeighedLabel(barkod: string, miktar: number): Promise<boolean> {
  const weighed = withWeight(barkod, miktar);
  if (!terazibarkodmu(barkod))
    return showRefusal(new PrintRefused(ceviriGetir(texts.noScaleBarcode)));
  if (!weighed || miktar <= 0)
    return showRefusal(new PrintRefused(ceviriGetir(texts.quantityDoesNotFit)));
  return (
    (await askGroup()) !== undefined && scanbarcode_etiket_islem(weighed, '', { forced: true })
  );
}

/** Remembers the group that the user picks, or the only one. Undefined when the user cancels. */
async function askGroup(): Promise<string | undefined> {
  const options = labelGroups.names();
  const [picked] =
    options.length > 1
      ? ((await askChoices([{ label: 'Etiket Grubu Seçiniz', options }])) ?? [])
      : [0];
  if (picked === undefined) return undefined;
  glb_etiket_secili_grup_adi = options[picked] ?? '';
  return glb_etiket_secili_grup_adi;
}

const noPrinter = (group: string) =>
  new PrintRefused(
    labelGroups.entry(group)
      ? 'Lütfen ayarlar menüsünden seçili etiket grubu ile bir yazıcı eşleştiriniz!'
      : ceviriGetir(texts.noPrinter),
  );

async function meansOf(group: string, isQueued = false) {
  const printer = labelGroups.printer(group);
  if (printer) return { printer, designs: await designsOf(group) };
  // The queue can still collect items for the back office.
  if (isQueued && userNumber('yetki_etiket_evrak_gonder') === 1) return { designs: {} };
  throw noPrinter(group);
}

async function makeLabel(
  barkod: string,
  stok_kodu: string,
  { forced, form }: LabelOptions,
): Promise<boolean | { saved: Promise<void> }> {
  const group = form?.group || glb_etiket_secili_grup_adi || (await askGroup());
  if (group === undefined) return false;
  const { printer, designs } = await meansOf(group, form?.isQueued).catch((error: unknown) => {
    // The next label may go to another group.
    glb_etiket_secili_grup_adi = '';
    throw error;
  });
  const set = readCopies(form?.copies.trim() || '1', NOT_A_NUMBER);

  const depo = form?.depo || userText('etiket_fiyat_depo');
  const eskiDepo = form?.eskiDepo || undefined;
  const values = await labelValues({ barkod, stok_kodu, forced, depo, eskiDepo });
  const labels = await etiket_islem_ok(values, designs);
  if (!labels) return false;

  labelQueue.admit();
  if (printer && !form?.isQueued) {
    const copies = set === 1 ? await askCopies(values.stok.stok_adi) : set;
    return copies !== undefined && print(printer, labels.data, copies);
  }
  const { choice, ...label } = labels;
  const item = {
    ...label,
    stok_adi: values.stok.stok_adi ?? '',
    stok_kodu: values.stok.stok_kodu ?? '',
    count: set,
    depo,
    ...(printer
      ? {
          ...labelTarget(printer),
          origin: { grup_adi: group, barkod, stok_kodu, eskiDepo, choice },
        }
      : { url: '', bluetoothAddr: '' }),
  };
  return { saved: labelQueue.add(item) };
}

/** Asks until it can be one; undefined when the user cancels. A number that was set on the label screen needs no question. */
async function askCopies(stok_adi: string | null): Promise<number | undefined> {
  if (userNumber('etiket_baski_miktar_sor') !== 1) return 1;
  const [typed] =
    (await askValues({
      title: ceviriGetir(labelTexts.copies),
      text: stok_adi ?? '',
      fields: [{ value: 1, number: true, decimals: 0 }],
    })) ?? [];
  if (typed === undefined) return undefined;
  try {
    return readCopies(typed, NOT_A_NUMBER);
  } catch (error) {
    await showRefusal(error);
    return askCopies(stok_adi);
  }
}

async function print(printer: Printer, labels: readonly string[], copies: number): Promise<true> {
  const sent = sendLabels(printer, labels, copies);
  const tellEnd = (status: boolean) => () => onEtiketPrintEvent.publish({ status });
  sent.then(tellEnd(true), tellEnd(false));
  const ended = await waitForPrinter(sent, ceviriGetir(texts.printing));
  if (ended?.result) void tell(ended.result);
  return true;
}

/** Prints the label by which a warehouse document is found again when it is checked. */
export async function evrak_etiket_yazdir(seri: string, sira: string | number): Promise<void> {
  const design = await tasarim_getir(DOCUMENT_LABEL.hedef_yazici).catch(() => undefined);
  if (!design) {
    return showAlert(
      'Evrak Etiket için yazıcı tasarımı seçimi yapılmamış. Lütfen yöneticinizle iletişime geçiniz!',
    );
  }
  const printer = boundPrinter(DOCUMENT_LABEL);
  if (!printer) return showAlert(ceviriGetir(texts.noPrinter));
  const label = fillDesign(labelDesign(design), (name, length) =>
    name === 'BARKOD' ? etiket_ayarla(`${seri}@${sira}`, length) : '',
  );
  try {
    await print(printer, [labelText(label)], 1);
  } catch (error) {
    await showRefusal(error);
  }
}
