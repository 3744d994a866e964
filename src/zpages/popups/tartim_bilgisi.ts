/*
 * Shows the live weight of a scale less the packaging that was picked, and publishes the net
 * weight. Readings arrive through the events of terazi and replace the gross weight, while the
 * packaging is kept in a list of its own; the net weight is worked out from both at each drawing.
 * Showing the popup starts the connection, and its abort signal ends the subscriptions and closes
 * the connection.
 */
import { html, nothing } from 'lit-html';
import { formatNumeric } from '../../base/numbers';
import { exact } from '../../base/rounding';
import { terazibarkodmu } from '../../document/weighedBarcodes';
import { onTartimAlindiEvent } from '../../domain/events';
import { userNumber } from '../../domain/user';
import { hariciStokEkle } from '../../entry/search/pickStock';
import { weightIn } from '../../entry/weighing/weighingTools';
import {
  getSeciliTeraziSettings,
  getTeraziSettings,
  updateLatestScale,
} from '../../services/scale/settings';
import { terazi } from '../../services/scale/terazi';
import { barkoddan_stok_getir } from '../../store/stock/stockSearch';
import { printWeighedLabel } from '../../templates/labels/labelFlow';
import { actionBar } from '../../ui/actionBar';
import { askConfirm, showAlert } from '../../ui/dialogs';
import { formFields, selectField } from '../../ui/fields';
import { oneAtATime } from '../../ui/guard';
import { navbar } from '../../ui/navbar';
import { goBack, type Screen } from '../../ui/screen';
import { covered } from '../../ui/waiting';
import './tartim_bilgisi.less';

const UNREACHABLE = 'Teraziyle Bağlantı Kurulamadı!';

/** Packaging, whose weight is deducted. */
interface EkStok {
  stok_kodu: string;
  stok_adi: string;
  birimadi: string;
  miktar: number;
  /** Of one unit, in kilograms. */
  agirlik: number;
  katsayi: number;
  /**
   * Worked out once, when the packaging is added: 3 pieces of 0.25 kg give 0.75.
   */
  dusulecek_agirlik: number;
}

/** Weighs the stock with the barcode of its path, and tells the result on `onTartimAlindiEvent`. */
const tartim_bilgisi: Screen = (popup) => {
  const { barkod = '' } = popup.params;
  const scales = getTeraziSettings();
  // Can be undefined, and then no choice of scale is drawn.
  let scale = getSeciliTeraziSettings();
  let ek_stoklar: EkStok[] = [];
  // The gross weight, packaging included; the screen shows net() instead.
  let orijinal_dara = 0;
  let isLost = false;
  let isSilent = false;
  const packaging = () => ek_stoklar.reduce((sum, it) => sum + it.dusulecek_agirlik, 0);
  // A reading of 5 with 0.75 of packaging gives 4.25. Goes below zero when the packaging weighs
  // more than the reading, which the screen marks as negative.
  const net = () => exact(orijinal_dara - packaging());
  // One guard for the whole popup, so connecting, printing and changing the packaging share it
  // instead of having one each.
  const once = oneAtATime((act: () => Promise<unknown>) => act(), popup.redraw);

  // Answers false instead of throwing: start then closes the popup, while the button for
  // connecting again leaves it open.
  async function connect(): Promise<boolean> {
    try {
      await covered(() => terazi.listenAlive(scale));
      // Reset only after the scale has answered, so a failed attempt keeps the button for another
      // one.
      isLost = false;
      return true;
    } catch (error) {
      console.error(error);
      void showAlert(UNREACHABLE);
      return false;
    }
  }

  // Work that ends after the popup must not take the page below it back.
  const close = () => popup.signal.aborted || goBack();

  async function start(): Promise<void> {
    // A weight from the scale before must not count for the next one.
    orijinal_dara = 0;
    void terazi.closeAlive();
    if (!(await connect())) close();
  }

  function onChangeScale(uuid: string): Promise<void> {
    scale = scales.find((it) => it.uuid === uuid);
    if (scale) updateLatestScale(scale);
    // A full start, because the old weight and the old connection have to go first.
    return start();
  }

  // With 0.75 kg of packaging the gross weight is set to 0.75, and net() gives 0.75 - 0.75 = 0.
  function onDaraAl(): void {
    terazi.daraAl();
    // Reads 0 until the weight changes, with packaging too.
    orijinal_dara = packaging();
    popup.redraw();
  }

  function onEkle(dara: number): void {
    // Nothing is published for zero or less, and the popup stays open without a message.
    if (dara <= 0) return;
    // Has to come before close, because the abort publishes status false; a receiver that takes
    // the first event would otherwise miss the weight.
    onTartimAlindiEvent.publish({ status: true, data: { dara, ek_stoklar } });
    close();
  }

  async function onEtiketYazdir(): Promise<void> {
    // The line gets what the label says, whatever happens on the scale meanwhile.
    const dara = net();
    // The stock is read for its unit, which weightIn needs for the label.
    const { stok } = await barkoddan_stok_getir({ barkod, dovizi_olmayanlar_da_gelsin: true });
    // The line is added only if the label was printed, and with the plain net weight, not the
    // result of weightIn.
    if (await printWeighedLabel(barkod, weightIn(stok?.birim, dara))) onEkle(dara);
  }

  async function stokEkle(): Promise<void> {
    const picked = await hariciStokEkle();
    if (!picked) return;
    const { stok, birim, miktar, agirlik, katsayi } = picked;
    // Needs no redraw of its own, since the guard that runs this was given popup.redraw. The sign
    // of katsayi is dropped.
    ek_stoklar.push({
      stok_kodu: String(stok.stok_kodu ?? ''),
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
      // Compares the objects, so if the same stock was added twice only the chosen row goes.
      ek_stoklar = ek_stoklar.filter((it) => it !== stok);
    }
  }

  terazi.liveScaleResult.subscribe(({ dara }) => {
    orijinal_dara = dara;
    popup.redraw();
  }, popup.signal);
  terazi.onSilence.subscribe((it) => {
    // Silence only marks the shown weight as stale; a lost connection also brings an alert and the
    // button to connect again.
    isSilent = it;
    popup.redraw();
  }, popup.signal);
  terazi.onLost.subscribe(() => {
    isLost = true;
    popup.redraw();
    void showAlert(UNREACHABLE);
  }, popup.signal);
  popup.onShow(() => {
    popup.signal.addEventListener('abort', () => {
      // Also sent after a weight was published, so a receiver has to expect this event following
      // one with status true.
      onTartimAlindiEvent.publish({ status: false, data: null });
      void terazi.closeAlive();
    });
    return once(start);
  });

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

  // Dara Al and Ekle work at once and bypass the guard; the other buttons wait for something and
  // go through it.
  return () => html`
    <div class="page weighing">
      ${navbar({ title: 'Tartım' })}
      ${actionBar(html`
        <button type="button" class="button button-outline button-large" @click=${onDaraAl}>Dara Al</button>
        <button type="button" class="button button-fill button-large" @click=${() => onEkle(net())}>Ekle</button>
      `)}
      <div class="page-content">
        <output class="number ${net() < 0 ? 'negative' : ''} ${isLost || isSilent ? 'stale' : ''}">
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
};

export default tartim_bilgisi;
