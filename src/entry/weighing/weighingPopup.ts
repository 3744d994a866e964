/*
 * Weighs a stock on a connected scale and returns the net weight with the packaging deducted.
 * `teraziBilgiPopup` opens the popup, closes the scale's connection afterwards and publishes the
 * outcome. Inside, `weighing` keeps the last reading in `orijinal_dara` and the packaging in
 * `ek_stoklar`, and works out the net weight from both at each drawing. Readings and a lost
 * connection arrive through subscriptions that are tied to the popup's signal.
 */
import { html, nothing } from 'lit-html';
import { formatNumeric } from '../../base/numbers';
import { exact } from '../../document/totals';
import { terazibarkodmu } from '../../document/weighedBarcodes';
import { onTartimAlindiEvent } from '../../domain/events';
import { userNumber } from '../../domain/user';
import {
  getSeciliTeraziSettings,
  getTeraziSettings,
  updateLatestScale,
} from '../../services/scale/settings';
import { terazi } from '../../services/scale/terazi';
import { printWeighedLabel } from '../../templates/labels/labelFlow';
import { checkBluetooth } from '../../templates/printers/sending';
import { actionBar } from '../../ui/actionBar';
import { askConfirm, showAlert } from '../../ui/dialogs';
import { formFields, selectField } from '../../ui/fields';
import { oneAtATime } from '../../ui/guard';
import { navbar } from '../../ui/navbar';
import { openPopup, type Popup } from '../../ui/popup';
import type { Draw } from '../../ui/screen';
import { covered } from '../../ui/waiting';
import { hariciStokEkle } from '../search/pickStock';
import './weighingPopup.less';

const UNREACHABLE = 'Teraziyle Bağlantı Kurulamadı!';

/** Packaging, whose weight is deducted. */
interface EkStok {
  stok_adi: string;
  birimadi: string;
  miktar: number;
  /** Of one unit, in kilograms. */
  agirlik: number;
  katsayi: number;
  /**
   * `miktar` times the weight of one unit, in kilograms.
   */
  dusulecek_agirlik: number;
}

/** `dara` is the net weight in kilograms. */
type Weighing = { dara: number; ek_stoklar: EkStok[] };

/** Weighs the stock with this barcode. Nothing when the popup ends without a weight. */
export async function teraziBilgiPopup(barkod: string): Promise<Weighing | undefined> {
  if (!(await checkBluetooth())) return undefined;
  const data = await openPopup<Weighing>((popup) => weighing(popup, barkod), {
    className: 'weighing',
  });
  void terazi.closeAlive();
  // Published without a weight too, so that whoever waits for the event also learns that the popup
  // was closed.
  onTartimAlindiEvent.publish(data ? { status: true, data } : { status: false, data: null });
  return data;
}

function weighing(popup: Popup<Weighing>, barkod: string): Draw {
  const scales = getTeraziSettings();
  let scale = getSeciliTeraziSettings();
  let ek_stoklar: EkStok[] = [];
  let orijinal_dara = 0;
  let isLost = false;
  const packaging = () => ek_stoklar.reduce((sum, it) => sum + it.dusulecek_agirlik, 0);
  // A reading of 2.5 with two boxes of 0.1 each gives 2.5 - 0.2 = 2.3. It goes below 0 when the
  // packaging outweighs the reading.
  const net = () => exact(orijinal_dara - packaging());
  const once = oneAtATime((act: () => Promise<unknown>) => act(), popup.redraw);

  // Tells by its result whether the scale answers, and reports a failure itself instead of
  // throwing. The reconnect button calls it directly, so a failed attempt there leaves the popup,
  // the reading and the packaging as they are.
  async function connect(): Promise<boolean> {
    try {
      await covered(() => terazi.listenAlive(scale));
      isLost = false;
      return true;
    } catch (error) {
      console.error(error);
      void showAlert(UNREACHABLE);
      return false;
    }
  }

  // Starts over with the selected scale: the old reading is dropped and the old connection closed
  // before the new one is made. If that fails, the popup closes without a weight.
  async function start(): Promise<void> {
    orijinal_dara = 0;
    void terazi.closeAlive();
    if (!(await connect())) popup.close();
  }

  function onChangeScale(uuid: string): Promise<void> {
    // Must be set before `start`, because `connect` listens to whatever `scale` holds.
    scale = scales.find((it) => it.uuid === uuid);
    if (scale) updateLatestScale(scale);
    return start();
  }

  function onDaraAl(): void {
    // The scale is told to tare, and the reading is set to the packaging's weight: with 0.2 of
    // packaging the net is 0.2 - 0.2 = 0.
    terazi.daraAl();
    // Reads 0 until the weight changes, with packaging too.
    orijinal_dara = packaging();
    popup.redraw();
  }

  function onEkle(dara: number): void {
    // A weight of zero or less is ignored and the popup stays open. The weight handed over is
    // already net; the packaging goes along as detail.
    if (dara > 0) popup.close({ dara, ek_stoklar });
  }

  async function onEtiketYazdir(): Promise<void> {
    // The line gets what the label says, whatever happens on the scale meanwhile.
    const dara = net();
    // The popup ends with this weight only if the label was printed; otherwise the user can go on
    // weighing.
    if (await printWeighedLabel(barkod, dara)) onEkle(dara);
  }

  async function stokEkle(): Promise<void> {
    const picked = await hariciStokEkle();
    if (!picked) return;
    const { stok, birim, miktar, agirlik, katsayi } = picked;
    // The deduction is worked out once, here: 3 units of 0.25 take off 0.75.
    ek_stoklar.push({
      stok_adi: String(stok.stok_adi ?? ''),
      birimadi: birim,
      miktar,
      agirlik,
      katsayi: Math.abs(katsayi),
      dusulecek_agirlik: exact(miktar * agirlik),
    });
  }

  async function stokSil(stok: EkStok): Promise<void> {
    if (await askConfirm('Stoku silmek istediğinize emin misiniz?')) {
      // Compared by identity, so of two equal entries only the tapped one goes.
      ek_stoklar = ek_stoklar.filter((it) => it !== stok);
    }
  }

  terazi.liveScaleResult.subscribe(({ dara }) => {
    // Each reading replaces the last; the packaging is not part of it and is deducted in `net`.
    orijinal_dara = dara;
    popup.redraw();
  }, popup.signal);
  terazi.onLost.subscribe(() => {
    // The last reading stays on show but is marked as stale until `connect` succeeds.
    isLost = true;
    popup.redraw();
    void showAlert(UNREACHABLE);
  }, popup.signal);
  popup.onShow(() => once(start));

  const button = (text: string, act: () => Promise<unknown>, look = '') =>
    html`<button type="button" class="button button-outline button-large ${look}" @click=${() => once(act)}>${text}</button>`;
  const packagingRow = (it: EkStok) => html`
    <li>
      <span>
        <b>${it.stok_adi}</b>
        <span>${formatNumeric(it.miktar)} ${it.birimadi} x ${formatNumeric(it.agirlik)} KG</span>
        <b>= ${formatNumeric(it.dusulecek_agirlik)} KG</b>
      </span>
      ${button('Sil', () => stokSil(it), 'color-red')}
    </li>
  `;

  // The label button is shown only for barcodes that `terazibarkodmu` accepts, and the choice of
  // scale only while one is selected.
  return () => html`
    <div class="page">
      ${navbar({ title: 'Tartım' })}
      ${actionBar(html`
        <button type="button" class="button button-outline button-large" @click=${onDaraAl}>Dara Al</button>
        <button type="button" class="button button-fill button-large" @click=${() => onEkle(net())}>Ekle</button>
      `)}
      <div class="page-content">
        <output class="number ${net() < 0 ? 'negative' : ''} ${isLost ? 'stale' : ''}">
          ${formatNumeric(net(), userNumber('ondalik_basamak_miktar'))} KG
        </output>
        ${isLost ? button('Yeniden Bağlan', connect, 'color-red') : nothing}
        ${button('Dara Alan Stok Seç', stokEkle)}
        ${terazibarkodmu(barkod) ? button('Etiket Bas', onEtiketYazdir) : nothing}
        <ul>${ek_stoklar.map(packagingRow)}</ul>
        ${
          scale
            ? formFields(
                selectField({
                  id: 'bagli-terazi',
                  label: 'Bağlı Terazi',
                  value: scale.uuid,
                  options: scales.map(({ uuid, deviceName }) => ({
                    value: uuid,
                    text: deviceName,
                  })),
                  write: (uuid) => once(() => onChangeScale(uuid)),
                }),
              )
            : nothing
        }
      </div>
    </div>
  `;
}
