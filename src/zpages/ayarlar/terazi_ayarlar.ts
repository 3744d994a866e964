/*
 * Lists the saved scales and lets the user add or delete them. Adding runs from the Bluetooth
 * check through the list of devices to a dialog, whose form becomes a `Scale`; deleting asks
 * twice. Both read the stored list, build a new one and store it whole. The screen keeps no copy:
 * it reads the settings at each draw, so a change shows after a redraw.
 */
import { html, nothing } from 'lit-html';
import { CONNECTION_TYPE, TERAZI_MODEL } from '../../domain/enums';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { bluetoothDevices, requestBluetoothPermission } from '../../platform/bluetooth';
import { failWith } from '../../platform/deviceError';
import { texts as transportTexts } from '../../print/transports/texts';
import { getTeraziSettings, type Scale, storeScales } from '../../services/scale/settings';
import { checkBluetooth, showDeviceError } from '../../templates/printers/sending';
import { choose } from '../../ui/choose';
import { ask, askConfirm, showAlert } from '../../ui/dialogs';
import { bound, formFields, selectField, textField } from '../../ui/fields';
import { oneAtATime } from '../../ui/guard';
import { icon } from '../../ui/icon';
import { navbar } from '../../ui/navbar';
import type { Screen } from '../../ui/screen';
import './yazici_ayarlar.less';

const MODELS = [
  { value: TERAZI_MODEL.CAS_ER_JR, text: 'Cas ER-JR' },
  { value: TERAZI_MODEL.CAS_SW_II, text: 'Cas SW-II' },
  { value: TERAZI_MODEL.DENSI_PSW, text: 'DENSI PS-W' },
  { value: TERAZI_MODEL.BERTER_80X90, text: 'BERTER 80X90' },
  { value: TERAZI_MODEL.CI_200A, text: 'CI-200A' },
  { value: TERAZI_MODEL.SERBEST, text: 'SERBEST' },
];

/**
 * Permission is asked for before the devices are read. Devices without a name are left out, since
 * the name is all that the user sees in the choice.
 */
async function namedDevices() {
  await requestBluetoothPermission();
  const devices = await bluetoothDevices().catch(
    failWith(ceviriGetir(transportTexts.bluetoothUnreachable)),
  );
  return devices.filter(({ name }) => name !== '');
}

/** Asks for a new scale; nothing when the user cancels or there is no device to pick. */
async function teraziAyarla(): Promise<Scale | undefined> {
  // A failed check or a failed reading gives nothing to go on with and ends quietly here, the
  // error having gone to `showDeviceError`. An empty list is truthy, so it passes on to its own
  // message below.
  const devices = (await checkBluetooth()) && (await namedDevices().catch(showDeviceError));
  if (!devices) return undefined;
  if (devices.length === 0) return void (await showAlert('Bağlı cihaz bulunamadı!'));

  // Made once, outside the loop, so that what was entered is still there when the dialog opens
  // again. The numeric codes are kept as strings for the select fields and turned back with
  // `Number` on saving.
  const form = {
    name: '',
    link: `${CONNECTION_TYPE.BLUETOOTH}`,
    model: `${TERAZI_MODEL.CAS_ER_JR}`,
    device: '',
  };
  const paired = devices.map(({ address, name }) => ({ value: address, text: name }));
  const content = () => html`<div class="dialog-choices">
    ${formFields(
      textField(bound(form, 'name', 'Cihaz İsmi')),
      selectField({
        ...bound(form, 'link', 'Bağlantı Birimi'),
        options: [{ value: form.link, text: 'Bluetooth' }],
      }),
      selectField({ ...bound(form, 'model', 'Terazi Model'), options: MODELS }),
      selectField({
        ...bound(form, 'device', 'Terazi Seçim'),
        options: [{ value: '', text: 'Terazi Seçimi Yapınız' }, ...paired],
      }),
    )}
  </div>`;
  const buttons = [
    { text: ceviriGetir(words.cancel), answer: false },
    { text: 'KAYDET', answer: true, strong: true },
  ];
  // Cancelling ends the loop. Saving with no device chosen finds none, shows the alert and asks
  // again.
  while (await ask({ title: 'Terazi Ayarla', text: '', content, buttons })) {
    const device = devices.find(({ address }) => address === form.device);
    if (device) {
      // The `uuid` marks this entry, not the device, so one device saved twice can still be
      // deleted singly. With the name left blank and a device called `SCALE1`, both names become
      // `SCALE1` and the row reads `SCALE1 [SCALE1]`.
      return {
        uuid: crypto.randomUUID(),
        deviceName: form.name || device.name,
        productName: device.name,
        connection_type: Number(form.link),
        terazi_addr: device.address,
        terazi_pid: '',
        terazi_vid: '',
        terazi_model_id: Number(form.model),
      };
    }
    await showAlert('Terazi seçimi yapılmalıdır!');
  }
  return undefined;
}

async function teraziEkle(): Promise<void> {
  const scale = await teraziAyarla();
  if (!scale) return;
  // The list is read after the dialog and not before, so the new scale is added to what is stored
  // by then.
  storeScales([...getTeraziSettings(), scale]);
  // Not awaited, so adding is over and the list can be redrawn while the message is still open.
  void showAlert('Başarıyla kaydedildi!');
}

async function teraziConfig({ uuid, productName }: Scale): Promise<void> {
  const remove = { icon: 'trash', text: 'Teraziyi Sil', answer: true };
  if (!(await choose([remove], `${productName} Terazi Seçenekleri`))) return;
  if (!(await askConfirm('Teraziyi silmek istediğinize emin misiniz?'))) return;
  // Compared by `uuid` because the list is read anew, and its objects need not be the one that the
  // row was drawn from.
  storeScales(getTeraziSettings().filter((it) => it.uuid !== uuid));
}

const terazi_ayarlar: Screen = (page) => {
  // Neither action redraws the page itself; `page.redraw` is handed over for that.
  const add = oneAtATime(teraziEkle, page.redraw);
  const edit = oneAtATime(teraziConfig, page.redraw);
  const row = (scale: Scale) => html`
    <li>
      ${icon('weight-scale')}<span>${scale.deviceName} [${scale.productName}]</span>
      <button type="button" class="button button-outline button-large" @click=${() => edit(scale)}>
        Düzenle
      </button>
    </li>
  `;
  return () => {
    const scales = getTeraziSettings();
    return html`
      ${navbar({ title: 'Terazi Ayarları' })}
      <div class="page-content">
        <div class="block">
          <button type="button" class="button button-fill button-large" @click=${add}>Yeni Ekle</button>
        </div>
        ${scales.length > 0 ? html`<div class="printer-section"><ul>${scales.map(row)}</ul></div>` : nothing}
      </div>
    `;
  };
};

export default terazi_ayarlar;
